// Discounts, surcharges and cover charges.
#pragma once

#include "data/table/Table.h"

// Records that the program writes into bill rows by itself.
enum DiscountNumber : uint16_t {
    AdjustmentSurcharge = 2,
    AdjustmentDiscount = 3,
    SubtotalDiscount = 4,
    Truncation = 5,
    RoundingDiscount = 7,
    RoundingSurcharge = 8,
    DrinkCardSettlement = 9,
    PromotionDiscount = 10, // also what customers are given on the whole bill
    FidelityDiscount = 99,
};

struct [[gnu::packed]] DiscountChargeRecord {
    char Name[20];
    uint32_t IsAmount : 1; // else hundredths of a percent
    uint32_t IsDiscount : 1;
    uint32_t IsCover : 1;
    uint32_t Value : 29;
    uint8_t TaxIndex : 3; // of cover charges
    uint8_t Coupon : 1;
    uint8_t : 4;
    uint8_t Unnamed25[3];
    uint16_t Crc;
};
static_assert(sizeof(DiscountChargeRecord) == 30 && alignof(DiscountChargeRecord) == 1);

using CDiscountCursor = TableCursor<DiscountChargeRecord>;
