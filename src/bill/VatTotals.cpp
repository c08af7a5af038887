/*
 * Divides what a bill comes to among its VAT codes. VatWalk takes the rows in order and adds them
 * to buckets, one for each code and a last one for what bears no VAT. Changes to a menu or a
 * subtotal are gathered first and spread in proportion once a later row or the end closes them, so
 * the buckets are complete only after End. From the walk come the totals of the header and the
 * rows divided by rate for printing; smaller helpers split a single amount.
 */
#include "bill/VatTotals.h"

#include "bill/OfferShares.h"
#include "bill/TrackTotals.h"
#include "bill/VatRows.h"
#include "core/Money.h"
#include "data/bill/RowLook.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "data/table/Table.h"

#include <numeric>
#include <utility>

namespace {

constexpr int Untaxed = VatCodes; // the bucket of what bears no VAT
using VatShares = std::array<int32_t, VatCodes + 1>;

// Behind a menu. What changes its price does so for each of its parts: a child sleeps and eats for less.
constexpr RowTypes OfMenu =
    AdjustmentRows + ModifierRows + CondimentRows + RowTypes{RowType::Info, RowType::Instruction};

// By shares in ten-thousandths, as receipts show them; the last amount that is not 0 takes the rest.
std::vector<int32_t> InProportion(int64_t amount, std::span<const int32_t> amounts) {
    // Zeros at the end are passed over, as the rest would otherwise go to a code that has nothing.
    // Amounts of 300, 0 and 600 give shares of 3333, 0 and 6667.
    size_t last = amounts.size();
    while (last > 0 && amounts[last - 1] == 0) --last;
    // Without a proportion the amount is not placed at all; a caller that must not lose it has to
    // check, as Settle does.
    if (last == 0) return std::vector<int32_t>(amounts.size());

    const int64_t total = std::accumulate(amounts.begin(), amounts.end(), int64_t{0});
    std::vector<int32_t> shares(amounts.size());
    if (amount == -total) { // nothing is left, of none of them
        std::ranges::transform(amounts, shares.begin(), std::negate());
        return shares;
    }
    int32_t left = 10000;
    for (size_t i = 0; i + 1 < last; ++i) {
        shares[i] = Amount_DivRound(int64_t{amounts[i]} * 10000, total);
        left -= shares[i];
    }
    shares[last - 1] = left;
    return Spread(amount, shares, last - 1);
}

// Follows the same rows as the total of the bill, so that both agree.
class VatWalk {
public:
    VatWalk(const TrackRecord& bill, bool onlyUnsent) : Bill(bill), OnlyUnsent(onlyUnsent) {}

    void Count(TrackRow row) {
        if (!Row_Counts(Bill, row)) return;
        if (row.OfferReason || (OnlyUnsent && row.Sent)) row.Amount = 0; // what follows still belongs to it
        Take(row);
    }
    void End() {
        Settle();
        SpreadUntaxedLoss();
    }

    VatShares Buckets{};
    int32_t Rounding = 0; // lowers no VAT that comes on top: else it would change by more than the cents to round

private:
    // Changes for a Line reach its bucket at once; those for Menu and Total wait in Pending until
    // Settle.
    enum class Target { Line, Menu, Total };

    void Take(const TrackRow& row) {
        if (row.SecondTotal && (AdjustmentRows(row) || Is(row, RowType::Promotion))) return;
        const bool isOfMenu = AdjustmentsFor == Target::Menu && OfMenu(row);
        if (AdjustmentRows(row) || (isOfMenu && ModifierRows(row))) {
            const int32_t amount = SubtractingRows(row) ? -row.Amount : row.Amount;
            if (Setup().TaxExcluded && Row_IsRounding(row))
                Rounding += amount;
            else
                Adjust(amount);
            return;
        }
        if (Is(row, RowType::Promotion)) return Promote(row);
        if (Is(row, RowType::Subtotal)) {
            // A further subtotal behind the adjustments of the first does not settle them, so they
            // are spread together with its own.
            if (AdjustmentsFor != Target::Total) Settle();
            SecondTotal = row.SecondTotal;
            AdjustmentsFor = Target::Total;
            return;
        }
        if (!isOfMenu) Settle();
        if (LineRows(row)) SecondTotal = row.SecondTotal;
        if (LineRows(row) && row.SecondTotal) GivenAway = BucketOf(row);
        // Extras go with their line into the second total by the remembered flag. Covers are asked
        // for their own mark instead.
        if (row.SecondTotal || (SecondTotal && !Is(row, RowType::Covers))) return;
        if (LineRows(row) || Is(row, RowType::Covers))
            Sell(row);
        else if (AddingRows(row))
            Buckets[Current] += row.Amount;
        else if (SubtractingRows(row))
            Buckets[Current] -= row.Amount;
    }

    void Sell(const TrackRow& row) {
        Current = BucketOf(row);
        if (Is(row, RowType::Menu)) {
            // The price waits in Pending, so that a discount behind the menu is divided together
            // with it. Current is set all the same, for menus whose parts give no proportion.
            AdjustmentsFor = Target::Menu;
            Menu = row;
            Pending = row.Amount;
        } else {
            Buckets[Current] += row.Amount;
        }
    }

    void Adjust(int32_t amount) {
        if (SecondTotal) return;
        if (AdjustmentsFor == Target::Line)
            Buckets[Current] += amount;
        else
            Pending += amount;
    }

    // An offer whose lines are known comes off their codes; otherwise it counts like a discount,
    // if it lowers the total. Items above BillItem::First concern the whole bill: they close what
    // is open, and from BillItem::Discount on their amount counts with its sign.
    void Promote(const TrackRow& row) {
        const auto amount = static_cast<int32_t>(row.Amount);
        if (row.Item <= BillItem::First) {
            const auto shares = Offer_Shares(Bill, row);
            if (!shares.empty()) return TakeOff(shares, amount);
            if (LowersTotal(row.Promo)) Adjust(-amount);
            return;
        }
        if (AdjustmentsFor != Target::Total) Settle();
        AdjustmentsFor = Target::Total;
        if (row.Item >= BillItem::Discount) Pending += Row_BillSign(row) * amount;
    }

    // Discounts of the subtotal may have left less of them than that.
    void TakeOff(const std::vector<OfferShare>& shares, int32_t amount) {
        Settle();
        AdjustmentsFor = Target::Total;
        VatShares left = Buckets;
        for (const auto& [line, share] : shares) left[BucketOf(line)] -= share;
        // A share of 800 from a bucket of 500 would leave -300. Then the whole offer, not just the
        // excess, is spread over the buckets in proportion.
        if (std::ranges::min(left) < 0)
            Pending = -amount;
        else
            Buckets = left;
    }

    // What was gathered for a menu or a subtotal goes to its codes.
    void Settle() {
        const Target target = std::exchange(AdjustmentsFor, Target::Line);
        const int32_t amount = std::exchange(Pending, 0);
        if (target == Target::Line || amount == 0) return;
        std::vector<int32_t> parts;
        if (target == Target::Menu) {
            const auto split = Track_SplitMenuVat(Menu.Item, amount, static_cast<uint8_t>(Menu_PriceLevel(Menu)));
            parts.assign(split.begin(), split.end());
        } else {
            // Goes by the buckets as they stand now: with 6000 and 4000 in two of them, a discount
            // of 1000 takes 600 and 400.
            parts = InProportion(amount, Buckets);
        }
        // A fee on a bill of which all else was given away is taxed as that would have been.
        const int last = Current == Untaxed ? GivenAway : Current;
        if (std::ranges::all_of(parts, [](int32_t part) { return part == 0; })) Buckets[last] += amount;
        for (size_t i = 0; i < parts.size(); ++i) Buckets[i] += parts[i];
    }

    // More was taken off than was sold without VAT: the rates must not come to more than the guest pays.
    void SpreadUntaxedLoss() {
        // With -200 untaxed and 600 and 400 at two rates, these become 480 and 320 and the untaxed
        // bucket 0. The sum of the buckets does not change.
        if (Buckets[Untaxed] >= 0) return;
        const auto parts = InProportion(Buckets[Untaxed], std::span(Buckets).first(VatCodes));
        for (size_t i = 0; i < parts.size(); ++i) {
            Buckets[i] += parts[i];
            Buckets[Untaxed] -= parts[i];
        }
    }

    int BucketOf(const TrackRow& row) const {
        // A code with a rate of 0 shares the bucket of what has no code; Track_PlaceUntaxed tells
        // such amounts apart again.
        if (row.VatCode >= VatCodes || Setup().VatRates[row.VatCode] == 0) return Untaxed;
        return Row_VatCode(Bill, row);
    }

    const TrackRecord& Bill;
    const bool OnlyUnsent;
    int Current = Untaxed, GivenAway = Untaxed;
    bool SecondTotal = false;
    Target AdjustmentsFor = Target::Line;
    TrackRow Menu{};
    int32_t Pending = 0;
};

// What each row adds to the buckets. All of them come to the totals of the header, by which the bill was signed.
std::vector<VatShares> SharesOfRows(const TrackRecord& bill) {
    const auto more = [](const VatShares& a, const VatShares& b) {
        VatShares difference;
        std::ranges::transform(a, b, difference.begin(), std::minus());
        return difference;
    };
    std::vector<VatShares> shares;
    VatWalk walk(bill, false);
    VatShares sum{}, due{};
    for (const TrackRow& row : Rows(bill)) {
        walk.Count(row);
        // A copy is ended, because End closes what is pending and the walk has to go on. The
        // difference from the state before is the share of the row, so a discount behind a menu
        // gets the codes of its parts.
        VatWalk ended = walk;
        ended.End();
        const std::vector<int32_t> rounding = InProportion(ended.Rounding, ended.Buckets);
        std::ranges::transform(ended.Buckets, rounding, ended.Buckets.begin(), std::plus());
        shares.push_back(more(ended.Buckets, sum));
        sum = ended.Buckets;
    }
    // The header holds net and tax, or has the tax on top and the net alone counts. Untaxed gets
    // what is missing to the sum, so the correction below moves amounts between codes and leaves
    // their total as it is.
    for (int code = 0; code < VatCodes; ++code)
        due[code] = bill.VatBase[code] + (Setup().TaxExcluded ? 0 : +bill.VatAmount[code]);
    due[Untaxed] = std::reduce(sum.begin(), sum.end()) - std::reduce(due.begin(), due.end());
    // Equal menus were joined, or prices have changed since: what that makes out goes to the largest divided row.
    const auto rank = [](const VatShares& row) {
        // Fewer zeros than there are codes means at least two filled buckets. Such rows come
        // before undivided ones whatever their amount; among equals the larger amount wins.
        return std::pair(std::ranges::count(row, 0) < Untaxed, std::abs(std::reduce(row.begin(), row.end())));
    };
    const auto largest = std::ranges::max_element(shares, {}, rank);
    if (largest != shares.end()) *largest = more(*largest, more(sum, due));
    return shares;
}

// Amounts are stored without a sign, which follows from the type. A share that runs against the
// sign of its row therefore becomes a fixed discount or surcharge.
TrackRow ShareOf(const TrackRecord& bill, TrackRow row, int32_t amount, int code) {
    const auto isUntaxed = [](int vat) { return vat >= VatCodes || Setup().VatRates[vat] == 0; };
    if ((Row_Look(bill, row).Sign < 0) != (amount < 0)) {
        row.Type = amount < 0 ? RowType::FixedDiscount : RowType::FixedSurcharge;
        row.Item = 0;
    }
    row.Amount = RowAmount(std::abs(amount));
    // A line whose own code is untaxed keeps it; other rows get the first code with a rate of 0,
    // or NoVat if there is none.
    if (code == Untaxed && (LineRows + RowTypes{RowType::Covers})(row) && isUntaxed(row.VatCode)) return row;
    if (code == Untaxed)
        for (code = 0; !isUntaxed(code);) ++code;
    row.VatCode = code < VatCodes ? code : NoVat;
    return row;
}

} // namespace

VatTotals Track_ComputeVatTotals(const TrackRecord& bill, const VatScope& scope) {
    VatWalk walk(bill, scope.OnlyUnsent);
    for (const TrackRow& row : Rows(bill)) walk.Count(row);
    walk.End();

    const std::vector<int32_t> rounding = InProportion(walk.Rounding, walk.Buckets);
    VatTotals totals;
    totals.WithoutVat = walk.Buckets[Untaxed] + rounding[Untaxed];
    for (int code = 0; code < VatCodes; ++code) {
        const int32_t rate = scope.Rates ? (*scope.Rates)[code] : Setup().VatRates[code];
        int64_t gross = walk.Buckets[code];
        if (Setup().TaxExcluded) {
            totals.Net[code] = walk.Buckets[code] + rounding[code];
            totals.Tax[code] = Amount_Percent(gross, rate);
            totals.Added += totals.Tax[code];
            continue;
        }
        if (scope.Share) gross = Amount_Percent(gross, scope.Share);
        totals.Net[code] = Amount_WithoutVat(gross, rate);
        // The tax is what the net leaves and is not rounded by itself, so both add up to the gross
        // amount.
        totals.Tax[code] = static_cast<int32_t>(gross) - totals.Net[code];
    }
    return totals;
}

void Track_StoreVatTotals(TrackRecord& bill) {
    if (bill.PaysByParts) return; // they are its share of those of the rows
    const VatTotals totals = Track_ComputeVatTotals(bill);
    std::ranges::copy(totals.Tax, bill.VatAmount);
    std::ranges::copy(totals.Net, bill.VatBase);
}

void Track_DivideByVat(TrackRecord& bill, DividedRows which) {
    if (bill.PaysByParts) return;
    const std::vector<VatShares> shares = SharesOfRows(bill);
    std::vector<TrackRow> rows;
    for (int first = 0, end = 0; first < bill.RowCount; first = end) {
        const bool isMenu = Is(bill.Row[first], RowType::Menu);
        end = isMenu ? EndOfRun(bill, first, OfMenu) : first + 1; // each part with what is taken off it
        const auto isDivided = [&](int row) {
            return (isMenu || which == DividedRows::All) && shares[row] != VatShares{};
        };
        // Goes code by code through the group, so a menu and its discount stand together at each
        // rate. A menu of 2000 with 200 off and two equal parts becomes 1000 less 100, then once
        // more 1000 less 100. Rows without a share, such as texts, follow unchanged.
        for (int code = 0; code <= VatCodes; ++code)
            for (int row = first; row < end; ++row)
                if (isDivided(row) && shares[row][code])
                    rows.push_back(ShareOf(bill, bill.Row[row], shares[row][code], code));
        for (int row = first; row < end; ++row)
            if (!isDivided(row)) rows.push_back(bill.Row[row]);
    }
    SetRows(bill, rows);
}

VatAmounts Track_PlaceUntaxed(const TrackRecord& bill, int32_t untaxed) {
    VatRates rates;
    std::copy_n(Setup().VatRates, VatCodes, rates.begin());
    const auto isAtNoRate = [&](const TrackRow& row) {
        const bool isSold = (LineRows + RowTypes{RowType::Covers})(row) && !row.SecondTotal && !row.OfferReason;
        return isSold && row.VatCode < VatCodes && rates[row.VatCode] == 0;
    };
    VatAmounts placed{};
    int code = Untaxed; // of the line that a row belongs to
    for (const TrackRow& row : Rows(bill)) {
        // Attached rows keep the code of their line; other rows that are not sold at a rate of 0
        // stop the counting until the next one that is.
        if (!AttachedRows(row)) code = isAtNoRate(row) ? +row.VatCode : Untaxed;
        if (code == Untaxed) continue;
        const auto amount = static_cast<int32_t>(row.Amount);
        if (isAtNoRate(row) || AddingRows(row)) placed[code] += amount;
        if (SubtractingRows(row)) placed[code] -= amount;
    }
    int32_t rest = std::max(untaxed, 0);
    for (int32_t& amount : placed) {
        amount = std::clamp(amount, 0, rest);
        rest -= amount;
    }
    // Searched from the back, so that among equal rates the last is found: of 20, 0, 10 and 0 it
    // is the fourth.
    placed[rates.rend() - std::min_element(rates.rbegin(), rates.rend()) - 1] += rest;
    return placed;
}

// Step holds the level plus 1, so 0 can mean that none was set and Menu_PriceLevel falls back to
// the system's.
void Menu_SetPriceLevel(TrackRow& menu, int level) { menu.Step = static_cast<uint8_t>(level + 1); }

int Menu_PriceLevel(const TrackRow& menu) {
    return menu.Step >= 1 && menu.Step <= PriceLevels ? menu.Step - 1 : SystemData.PriceLevel;
}

// The prices of the parts give the proportion, not the amounts: with parts of 1500 and 1000, a
// menu sold for 2000 is divided into 1200 and 800. Parts that cannot be read are left out, and a
// menu that cannot be read gives zeros.
MenuVat Track_SplitMenuVat(uint16_t menu, int32_t amount, uint8_t priceLevel) {
    MenuVat prices{};
    CPluCursor item;
    if (!item.Read(menu)) return prices;
    for (const Component& part : Composition_Read(item).Parts()) {
        if (!item.Read(part.Item)) continue;
        prices[item.Record.TaxFree ? Untaxed : item.Record.TaxIndex(priceLevel)] += item.Record.Prices[priceLevel];
    }
    MenuVat parts;
    std::ranges::copy(InProportion(amount, prices), parts.begin());
    return parts;
}

VatAmounts Vat_NetAmounts(const VatAmounts& gross, const VatRates& rates) {
    VatAmounts net;
    for (int code = 0; code < VatCodes; ++code) {
        net[code] = Amount_WithoutVat(gross[code], rates[code]);
    }
    return net;
}

// Raises the totals in place, but the parts follow from what these were before. Where they are all
// 0, nothing is distributed.
VatParts Vat_DistributeAmount(VatAmounts& totals, int32_t amount, const VatRates& rates) {
    VatParts result;
    std::ranges::copy(InProportion(amount, totals), result.Parts.begin());
    for (int code = 0; code < VatCodes; ++code) totals[code] += result.Parts[code];
    result.NetParts = Vat_NetAmounts(result.Parts, rates);
    return result;
}

// Rounds at each code by itself, so the parts may not add up exactly to the percentage of the sum.
// The untaxed part is returned without its sign, while the others keep theirs.
VatParts Vat_ApplyPercent(std::array<int32_t, VatCodes + 1>& totals, int32_t hundredths, const VatRates& rates) {
    VatParts result;
    for (int code = 0; code <= VatCodes; ++code) {
        const int32_t part = Amount_Percent(totals[code], hundredths);
        totals[code] += part;
        if (code == Untaxed)
            result.WithoutVat = std::abs(part);
        else
            result.Parts[code] = part;
    }
    result.NetParts = Vat_NetAmounts(result.Parts, rates);
    return result;
}
