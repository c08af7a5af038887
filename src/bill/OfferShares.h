// Offers that chosen items earn, but the whole bill is given: "10 % off wine from 100,00 on".
#pragma once

#include "data/bill/TrackRecord.h"

int64_t Offer_Worth(const TrackRecord&, const TrackRow& offer); // of its items there; other rows than offers have none

struct OfferShare {
    const TrackRow& Line;
    int32_t Amount;
};
std::vector<OfferShare> Offer_ByItem(const TrackRecord&, const TrackRow& offer); // also where all have earned it
std::vector<OfferShare> Offer_Shares(const TrackRecord&, const TrackRow& offer); // none: it is for all that was sold
