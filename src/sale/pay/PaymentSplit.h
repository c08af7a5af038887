// A bill that its guests pay in parts. Each part bears its share of every VAT code, and together they are the bill, to
// the cent.
#pragma once

#include "bill/VatTotals.h"

#include <vector>

struct SplitPart {
    int32_t Total = 0;
    int32_t Discount = 0;
    uint16_t DiscountRate = 0; // in ten-thousandths
    uint8_t SingleVat = NoVat; // the code on which all of it goes, NoVat: each amount on its own
    VatAmounts Gross{}, Net{}, Tax{}, Discounts{};
    VatAmounts Spread{}; // the amounts while all goes on one code
};

class PaymentSplit {
public:
    PaymentSplit(const VatAmounts& gross, const VatRates&, int32_t smallestCoin = 1, bool vatComesOnTop = false);

    // After Balance a new division begins.
    void AddPart(int32_t amount);
    void AddEqualParts(int count);     // of what no part has yet
    void AddToCurrent(int32_t amount); // the bill grows with it
    void Balance();                    // makes bill and parts agree, and each part's amounts anew

    void SetDiscount(SplitPart&, uint16_t rate);
    void SetSingleVat(SplitPart&, uint8_t code); // where VAT comes on top, the part's total follows
    bool CloseCurrent();                         // it was paid; false: there is none

    std::vector<SplitPart> Parts;                   // the first one is paid next
    const SplitPart& Rest() const { return Whole; } // of the bill: what isn't paid yet

private:
    VatAmounts Between(int64_t from, int64_t to) const;
    void ComputeTax(SplitPart&) const;
    void ChargeOwnVat(SplitPart&) const;
    void Begin();
    int32_t Allocated() const;

    VatRates Rates;
    int32_t SmallestCoin; // what a part comes to is a multiple of it, unless somebody typed another amount
    bool VatComesOnTop;
    size_t RestSlot = 0; // takes what rounding leaves: the lowest VAT on the bill
    SplitPart Whole;
    bool IsBalanced = false;
};
