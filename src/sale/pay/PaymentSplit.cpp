/*
 * Divides a bill into parts and keeps the VAT amounts of each. Adding parts only notes their
 * totals; Balance then deals out the VAT codes, after which a discount or a single code can be set
 * on a part. CloseCurrent takes the first part off Whole, the unpaid bill. The first part added
 * after Balance clears the old division.
 */
#include "sale/pay/PaymentSplit.h"

#include "core/Money.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int32_t Hundred = 10000; // percent, in their hundredths

int32_t Sum(const VatAmounts& amounts) { return std::accumulate(amounts.begin(), amounts.end(), 0); }

// What each VAT code gets of the total, by its weight; the slot at rest takes what rounding leaves.
VatAmounts Shares(int32_t total, const VatAmounts& weights, size_t rest) {
    VatAmounts shares{};
    std::ranges::copy(Spread(total, weights, rest), shares.begin());
    return shares;
}

} // namespace

PaymentSplit::PaymentSplit(const VatAmounts& gross, const VatRates& rates, int32_t smallestCoin, bool vatComesOnTop)
    : Rates(rates), SmallestCoin(smallestCoin), VatComesOnTop(vatComesOnTop) {
    // An empty slot gives way to the next one, so the search settles on the lowest rate that has
    // an amount. With 0, 500, 300 at rates 0, 2100, 900 it goes from slot 0 to 1, then 2.
    const auto isLower = [&](size_t a, size_t b) { return gross[b] == 0 || (gross[a] != 0 && rates[a] < rates[b]); };
    for (size_t i = 1; i < VatCodes; ++i) {
        if (isLower(i, RestSlot)) RestSlot = i;
    }
    Whole.Gross = gross;
    Whole.Total = Sum(gross);
    ComputeTax(Whole);
}

int32_t PaymentSplit::Allocated() const {
    return std::accumulate(Parts.begin(), Parts.end(), 0,
                           [](int32_t sum, const SplitPart& part) { return sum + part.Total; });
}

void PaymentSplit::Begin() {
    if (std::exchange(IsBalanced, false)) Parts.clear();
}

void PaymentSplit::AddPart(int32_t amount) {
    Begin();
    Parts.push_back({.Total = amount});
}

void PaymentSplit::AddEqualParts(int count) {
    if (count <= 0) return;
    // Must precede Allocated, or a finished division would still count as taken.
    Begin();
    for (const int32_t amount : SplitAmount(Whole.Total - Allocated(), count, SmallestCoin))
        Parts.push_back({.Total = amount});
}

void PaymentSplit::AddToCurrent(int32_t amount) {
    if (Parts.empty()) return;
    SplitPart& part = Parts.front();
    const uint8_t single = part.SingleVat;
    // Back to the amounts by code first, so that the addition gets into Spread too and outlives a
    // change of code.
    SetSingleVat(part, NoVat);
    part.Total += amount;
    part.Gross[RestSlot] += amount;
    SetSingleVat(part, single);
    Whole.Gross[RestSlot] += amount;
    Whole.Total += amount;
}

void PaymentSplit::Balance() {
    if (Parts.empty()) return;
    const int32_t missing = Whole.Total - Allocated();
    if (missing > 0) Parts.front().Total += missing;
    if (missing < 0) { // the guests give more than the bill asks
        Whole.Gross[RestSlot] -= missing;
        Whole.Total -= missing;
    }
    int64_t before = 0;
    for (SplitPart& part : Parts) {
        // Forgotten first, or SetSingleVat would put the old Spread over the new amounts.
        const uint8_t single = std::exchange(part.SingleVat, NoVat);
        part.Gross = Between(before, before + part.Total);
        before += part.Total;
        SetSingleVat(part, single);
    }
    IsBalanced = true;
}

// By VAT code, when the bill is laid out in a line. So the parts add up to it in each code, whatever is rounded.
VatAmounts PaymentSplit::Between(int64_t from, int64_t to) const {
    VatAmounts amounts{};
    // A share is the difference of two rounded places, so rounding cancels out along the line.
    // With 700 of 1000 on a code, parts of 333, 333 and 334 get 233, 233 and 234.
    const auto upTo = [&](size_t i, int64_t place) { return Amount_DivRound(Whole.Gross[i] * place, Whole.Total); };
    for (size_t i = 0; i < VatCodes; ++i) {
        if (i != RestSlot) amounts[i] = static_cast<int32_t>(upTo(i, to) - upTo(i, from));
    }
    amounts[RestSlot] = static_cast<int32_t>(to - from) - Sum(amounts);
    return amounts;
}

void PaymentSplit::ComputeTax(SplitPart& part) const {
    for (size_t i = 0; i < VatCodes; ++i) {
        const int32_t price = part.Gross[i] - part.Discounts[i];
        part.Net[i] = Amount_DivRound(int64_t{price} * Hundred, Hundred + Rates[i]);
        // By subtraction, so net and tax make up the price exactly: 1210 at 2100 gives 1000 and
        // 210.
        part.Tax[i] = price - part.Net[i];
    }
}

void PaymentSplit::SetDiscount(SplitPart& part, uint16_t rate) {
    part.DiscountRate = rate;
    part.Discount = Amount_DivRound(int64_t{part.Total} * rate, Hundred);
    // Raises the discount until the rest fits the coin: 1003 at rate 1000 with coin 5 gives 100,
    // then 103, leaving 900.
    if (part.Discount) part.Discount += (part.Total - part.Discount) % SmallestCoin;
    part.Discounts = Shares(part.Discount, part.Gross, part.SingleVat == NoVat ? RestSlot : part.SingleVat);
    ComputeTax(part);
}

// As on the sales screen, what bears no VAT stays without.
void PaymentSplit::ChargeOwnVat(SplitPart& part) const {
    int32_t net = 0;
    for (size_t i = 0; i < VatCodes; ++i)
        if (Rates[i]) net += Amount_DivRound(int64_t{std::exchange(part.Gross[i], 0)} * Hundred, Hundred + Rates[i]);
    // 1090 at 900 is 1000 net, which at 2100 becomes 1210.
    part.Gross[part.SingleVat] += net + Amount_DivRound(int64_t{net} * Rates[part.SingleVat], Hundred);
    part.Gross[part.SingleVat] -= Sum(part.Gross) % SmallestCoin;
    part.Total = Sum(part.Gross);
}

void PaymentSplit::SetSingleVat(SplitPart& part, uint8_t code) {
    // Undoes the former code, so a second change starts from the original amounts, not from
    // converted ones.
    if (part.SingleVat != NoVat) {
        part.Gross = part.Spread;
        part.Total = Sum(part.Gross);
    }
    part.SingleVat = code < VatCodes ? code : NoVat;
    part.Spread = {};
    if (part.SingleVat != NoVat) {
        part.Spread = part.Gross;
        if (VatComesOnTop) {
            ChargeOwnVat(part);
        } else {
            part.Gross = {};
            part.Gross[code] = part.Total;
        }
    }
    SetDiscount(part, part.DiscountRate);
}

bool PaymentSplit::CloseCurrent() {
    if (Parts.empty()) return false;
    SplitPart paid = Parts.front();
    // Whole holds amounts by their own codes, so the copy returns to them before it is subtracted.
    SetSingleVat(paid, NoVat);
    for (size_t i = 0; i < VatCodes; ++i) Whole.Gross[i] = std::max(Whole.Gross[i] - paid.Gross[i], 0);
    Whole.Total = Sum(Whole.Gross);
    ComputeTax(Whole);
    Parts.erase(Parts.begin());
    return true;
}
