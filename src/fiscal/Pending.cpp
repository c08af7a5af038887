/*
 * Answers with constants and keeps no state: starting and registering succeed, no document counts
 * as registered, signatures are default ones, and there is no support operator.
 */
#include "fiscal/files/FiscalStart.h"
#include "fiscal/store/FiscalStore.h"
#include "fiscal/support/SupportKeys.h"

bool NF525_Start() { return true; }
bool NF525_RegisterDocument(TrackRecord&, FiscalKind) { return true; }
bool NF525_IsRegistered(const TrackRecord&, FiscalKind) { return false; }
std::optional<ShortSignatures> NF525_SignDocument(const MoneyOperation&) { return ShortSignatures(); }
std::optional<Stringx> NF525_GetSupportKeyOperator() { return std::nullopt; }
