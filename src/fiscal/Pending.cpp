#include "fiscal/store/FiscalStore.h"
#include "fiscal/support/SupportKeys.h"

bool NF525_RegisterDocument(TrackRecord&, FiscalKind) { return true; }
std::optional<ShortSignatures> NF525_SignDocument(const MoneyOperation&) { return ShortSignatures(); }
std::optional<Stringx> NF525_GetSupportKeyOperator() { return std::nullopt; }
