/*
 * Finds the items that have earned an offer given on the whole bill, and how much of the offer
 * falls to each. Items are tied to it by their group number and weighed by their amount less the
 * subtracting rows behind them. The offer is then split in that proportion; the bill itself stays
 * unchanged.
 */
#include "bill/OfferShares.h"

#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"

namespace {

bool MayEarn(const TrackRecord& bill, const TrackRow& row) {
    return Is(row, RowType::Item) && row.Amount && !Row_IsPart(row) && !Row_IsFree(row) && Row_Counts(bill, row);
}

int32_t Worth(const TrackRecord& bill, int line) {
    auto worth = static_cast<int32_t>(bill.Row[line].Amount);
    for (const TrackRow& row : Rows(bill).first(EndOfRun(bill, line, AttachedRows)).subspan(line + 1))
        if (SubtractingRows(row)) worth -= static_cast<int32_t>(row.Amount);
    // Attached rows may take off more than the item costs. It then weighs nothing, instead of
    // lowering the total.
    return std::max(worth, 0);
}

bool HasEarned(const TrackRecord& bill, const TrackRow& row, const TrackRow& offer) {
    return MayEarn(bill, row) && row.UsedByGroup == offer.PromoGroup;
}

// Without a group, HasEarned would match items whose UsedByGroup is 0.
bool IsForBill(const TrackRow& row) {
    return Is(row, RowType::Promotion) && row.Promo == PromoKind::Total && row.PromoGroup;
}

} // namespace

int64_t Offer_Worth(const TrackRecord& bill, const TrackRow& offer) {
    int64_t worth = 0;
    for (int i = 0; i < bill.RowCount && IsForBill(offer); ++i)
        if (HasEarned(bill, bill.Row[i], offer)) worth += Worth(bill, i);
    return worth;
}

std::vector<OfferShare> Offer_ByItem(const TrackRecord& bill, const TrackRow& offer) {
    const int64_t total = Offer_Worth(bill, offer);
    if (total == 0 || total < offer.Amount) return {}; // others have the rest of them on bills of their own

    std::vector<OfferShare> shares;
    int64_t sum = 0, given = 0;
    for (int i = 0; i < bill.RowCount; ++i) {
        if (!HasEarned(bill, bill.Row[i], offer)) continue;
        sum += Worth(bill, i);
        // Rounding the running sum makes the shares add up to the offer: 100 over three items of
        // 1000 gives 33, 67, 100 so far, thus 33, 34 and 33.
        const int64_t soFar = Amount_DivRound(sum * offer.Amount, total);
        shares.push_back({bill.Row[i], static_cast<int32_t>(soFar - given)});
        given = soFar;
    }
    return shares;
}

std::vector<OfferShare> Offer_Shares(const TrackRecord& bill, const TrackRow& offer) {
    // Its rule may be of another till. But where all earn it, no dish is left that hasn't.
    const auto isLeft = [&](const TrackRow& row) { return MayEarn(bill, row) && !HasEarned(bill, row, offer); };
    return FindRow(bill, isLeft) < 0 ? std::vector<OfferShare>() : Offer_ByItem(bill, offer);
}
