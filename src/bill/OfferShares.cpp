#include "bill/OfferShares.h"

#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/Rows.h"

namespace {

bool MayEarn(const TrackRecord& bill, const TrackRow& row) {
    const bool isInMenu = row.LinkGroup || MenuNumber(row) || row.Attached;
    return Is(row, RowType::Item) && row.Amount && !isInMenu && !Row_IsFree(row) && Row_Counts(bill, row);
}

int32_t Worth(const TrackRecord& bill, int line) {
    auto worth = static_cast<int32_t>(bill.Row[line].Amount);
    for (const TrackRow& row : Rows(bill).first(EndOfRun(bill, line, AttachedRows)).subspan(line + 1))
        if (SubtractingRows(row)) worth -= static_cast<int32_t>(row.Amount);
    return std::max(worth, 0);
}

} // namespace

std::vector<OfferShare> Offer_Shares(const TrackRecord& bill, const TrackRow& offer) {
    const bool isOnBill = Is(offer, RowType::Promotion) && offer.Promo == PromoKind::Total && offer.PromoGroup;
    // Its rule may be of another till. But where all earn it, no dish is left that hasn't.
    const auto isLeft = [&](const TrackRow& row) { return MayEarn(bill, row) && row.UsedByGroup != offer.PromoGroup; };
    if (!isOnBill || FindRow(bill, isLeft) < 0) return {};

    std::vector<OfferShare> shares;
    int64_t total = 0;
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        if (!MayEarn(bill, row) || row.UsedByGroup != offer.PromoGroup) continue;
        shares.push_back({row, Worth(bill, i)});
        total += shares.back().Amount;
    }
    if (total == 0 || total < offer.Amount) return {}; // others have the rest of them on bills of their own
    int64_t sum = 0, given = 0;
    for (OfferShare& share : shares) {
        sum += share.Amount;
        const int64_t soFar = Amount_DivRound(sum * offer.Amount, total);
        share.Amount = static_cast<int32_t>(soFar - given);
        given = soFar;
    }
    return shares;
}
