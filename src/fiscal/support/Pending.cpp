/*
 * Answers each call with no operator, whatever the reader holds.
 */
#include "fiscal/support/SupportKeys.h"

std::optional<Stringx> NF525_GetSupportKeyOperator() { return std::nullopt; }
