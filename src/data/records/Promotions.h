// Promotions: when they hold and for whom. Their rules stand in a file of their own.
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] PromotionRecord {
    char Name[20];
    uint32_t Active : 1;
    uint32_t Automatic : 1;
    uint32_t OfferWhenNear : 1;
    uint32_t Weekdays : 7;                 // from Monday
    uint32_t FirstDay : 11, LastDay : 11;  // month x 100 + day
    uint32_t StartTime : 12, EndTime : 12; // hhmm
    uint32_t CardLevel : 2;                // least rank of the customer's card
    uint32_t : 6;
    uint8_t Type;
    uint8_t Unnamed29[15];
    uint16_t Crc;
};
static_assert(sizeof(PromotionRecord) == 46 && alignof(PromotionRecord) == 1);

using CPromotionCursor = TableCursor<PromotionRecord>;
