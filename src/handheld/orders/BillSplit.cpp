#include "handheld/orders/BillSplit.h"

#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/Courses.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "handheld/orders/OrderRows.h"

namespace {

constexpr RowTypes Payable{RowType::Item, RowType::Covers, RowType::Menu, RowType::ComboMenu};

// Which of the menus of one link are paid.
uint32_t PaidMenus(const HxuOrder& order, uint8_t link) {
    uint32_t menus = 0;
    for (const HxuOrderRow& row : order.Rows()) {
        if (row.Type == RowType::ComboMenu && row.LinkGroup == link) menus = row.Parts;
    }
    return menus;
}

void ShareMenus(uint32_t paidMenus, std::span<TrackRow> paid, std::span<TrackRow> rest) {
    for (TrackRow& row : paid) row.Parts &= paidMenus;
    for (TrackRow& row : rest) row.Parts &= ~paidMenus;
}

void Settle(TrackRecord& part, std::span<const TrackRow> rows) {
    SetRows(part, rows);
    Track_CollapseCourseSeparators(part);
    Track_CompactInfoTexts(part);
    Track_Recompute(part);
    if (part.ServiceMode != BillOffer::None) Track_SetServiceMode(part);
}

// What was voided and taken back is told once, with the last of the bill.
void ForgetLogs(TrackRecord& part) {
    Track_ForgetTakenBack(part);
    part.Owner = 0;
}

// What the waiter gives away while he takes the money.
bool OfferPaid(std::span<TrackRow> rows, const HxuOrderRow& asked) {
    if (!asked.SecondTotal || rows.empty() || rows[0].SecondTotal) return false;
    for (TrackRow& row : rows) row.SecondTotal = 1;
    return true;
}

void Recount(TrackRecord& part) {
    Track_Recompute(part);
    Track_SetServiceMode(part);
    Track_Recompute(part);
}

} // namespace

std::optional<BillParts> HxuBill_Split(const HxuOrder& order, TrackRecord stored) {
    const RowMatches matches = MatchRows(order, stored, [](const HxuOrderRow&) { return true; });
    for (int i = 0; i < order.RowCount; ++i) {
        if (Payable(order.Row[i].Type) && !matches.IsOnBill[i]) return {};
    }
    std::vector<TrackRow> paid, rest;
    bool hasOffers = false;
    for (const auto [first, end] : RunsOf(stored)) {
        const HxuOrderRow* asked = Payable(stored.Row[first]) ? matches.OfBillRow[first] : nullptr;
        const bool isPaid = asked && asked->Quantity == 0;
        if (isPaid) hasOffers |= OfferPaid({stored.Row + first, stored.Row + end}, *asked);
        std::vector<TrackRow> run(stored.Row + first, stored.Row + end), cut;
        if (isPaid) {
            cut.swap(run);
        } else if (asked && asked->Quantity < run[0].Quantity) {
            cut = CutPieces(run, run[0].Quantity - asked->Quantity);
            hasOffers |= OfferPaid(cut, *asked);
            if (run[0].LinkGroup) ShareMenus(PaidMenus(order, run[0].LinkGroup), cut, run);
        }
        paid.insert(paid.end(), cut.begin(), cut.end());
        rest.insert(rest.end(), run.begin(), run.end());
    }

    BillParts parts{stored, stored};
    parts.Paid.CurrentOperator = order.Waiter;
    parts.Paid.DocumentType = HxuOrder_CloseDocument(order);
    if (std::ranges::none_of(rest, Payable)) {
        EndRows(parts.Rest, 0);
        if (hasOffers) Recount(parts.Paid);
        return parts;
    }
    if (paid.empty() || stored.PaysByParts) return {};
    Settle(parts.Paid, paid);
    Settle(parts.Rest, rest);
    if (hasOffers) Recount(parts.Paid);
    ForgetLogs(parts.Paid);
    parts.Rest.DocumentType = 0;
    return parts;
}
