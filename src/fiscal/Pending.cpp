#include "fiscal/store/FiscalStore.h"

bool NF525_RegisterDocument(TrackRecord&, FiscalKind) { return true; }
std::optional<ShortSignatures> NF525_SignDocument(const MoneyOperation&) { return ShortSignatures(); }
