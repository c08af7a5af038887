// The VAT of a bill by its eight codes.
#pragma once

#include "data/bill/TrackRecord.h"

#include <array>

constexpr int VatCodes = 8;
using VatAmounts = std::array<int32_t, VatCodes>;
using VatRates = std::array<uint16_t, VatCodes>; // hundredths of a percent

struct VatTotals {
    VatAmounts Tax{}, Net{};
    int32_t WithoutVat = 0; // of rows that bear none
    int32_t Added = 0;      // on top of the prices, when these are without VAT
};

struct VatScope {
    const VatRates* Rates = nullptr; // of the settings, if not given
    uint16_t Share = 0;              // in ten-thousandths of the bill, 0: all of it; for prices with VAT
    bool OnlyUnsent = false;
};

VatTotals Track_ComputeVatTotals(const TrackRecord&, const VatScope& = {});
void Track_StoreVatTotals(TrackRecord&); // into its header, when it is closed

// The parts of a menu have their VAT by the price list that it was sold by. It keeps that where choices have their
// step; menus of older tills don't, and go by the list of this one.
void Menu_SetPriceLevel(TrackRow& menu, int level);
int Menu_PriceLevel(const TrackRow& menu);

// The price of a menu by the VAT codes of its parts, the last for those that bear none; nothing when these cost nothing
// or can't be read.
using MenuVat = std::array<int32_t, VatCodes + 1>;
MenuVat Track_SplitMenuVat(uint16_t menu, int32_t amount, uint8_t priceLevel);

// An amount spread over totals by VAT code, which take their parts.
struct VatParts {
    VatAmounts Parts{}, NetParts{};
    int32_t WithoutVat = 0; // without a sign
};
VatParts Vat_DistributeAmount(VatAmounts& totals, int32_t amount, const VatRates&);

// Raises or lowers each total; the last one bears no VAT.
VatParts Vat_ApplyPercent(std::array<int32_t, VatCodes + 1>& totals, int32_t hundredths, const VatRates&);

VatAmounts Vat_NetAmounts(const VatAmounts& gross, const VatRates&);
