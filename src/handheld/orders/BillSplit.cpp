#include "handheld/orders/BillSplit.h"

#include "bill/DrinkCards.h"
#include "bill/ItemPrices.h"
#include "bill/KindCharge.h"
#include "bill/PortionMasks.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "handheld/orders/OrderRows.h"
#include "sale/order/SecondTotal.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/split/TableSplit.h"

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

// The rows of a bill, and how many pieces of each are paid.
class PaidRows {
public:
    PaidRows(const HxuOrder& order, const TrackRecord& stored)
        : Order(order), Stored(stored), Matches(MatchRows(order, stored, [](const HxuOrderRow&) { return true; })) {}

    bool AreOnBill() const {
        for (int i = 0; i < Order.RowCount; ++i)
            if (Payable(Order.Row[i].Type) && !Matches.IsOnBill[i]) return false;
        return true;
    }

    // Covers that cost nothing would keep the table open when all guests have paid apart.
    bool AreAll() const {
        const bool hasSales = AnyRow(Stored, Payable - RowTypes{RowType::Covers});
        for (int i = 0; i < Stored.RowCount; ++i) {
            const TrackRow& row = Stored.Row[i];
            const bool isFree = hasSales && Is(row, RowType::Covers) && (row.Amount == 0 || row.SecondTotal);
            if (Payable(row) && !isFree && Pieces(i) < row.Quantity) return false;
        }
        return true;
    }

    std::optional<TableSplit::Parting> TakeApart() const {
        if (Track_IsDiscountedAsWhole(Stored) || HasChoiceLeft()) return {};
        TableSplit split(Stored);
        bool hasRoom = Move(split, TableSplit::Everything,
                            [&](int i) { return Pieces(i) == Stored.Row[i].Quantity && !GoesWithItsMenu(i); });
        for (int i = 0; i < Stored.RowCount; ++i) {
            const TrackRow& row = Stored.Row[i];
            if (Pieces(i) == 0 || Pieces(i) == row.Quantity || (row.LinkGroup && !Is(row, RowType::ComboMenu)))
                continue;
            const TransferOrder pieces{Pieces(i), Pieces(i), PaidMenus(Order, row.LinkGroup)};
            hasRoom &= Move(split, pieces, [&](int other) {
                return other == i || (row.LinkGroup && row.LinkGroup == Stored.Row[other].LinkGroup && Pieces(other));
            });
        }
        return hasRoom && split.Part.RowCount ? std::optional(split.Apart()) : std::nullopt;
    }

    // What the waiter gives away while he takes the money. False: he may not.
    bool Offer(TrackRecord& paid) const {
        const TrackRecord before = paid;
        std::vector<uint8_t> promotions;
        const HxuOrderRow* asked = nullptr;
        for (TrackRow& row : Rows(paid)) {
            if (!Row_IsOfLine(row)) asked = row.WorkIndex ? Matches.OfBillRow[row.WorkIndex - 1] : nullptr;
            if (!asked || !asked->SecondTotal || row.SecondTotal) continue;
            Track_GiveAway(paid, row);
            promotions.push_back(row.UsedByGroup);
        }
        if (promotions.empty()) return true;
        if (!May(CurrentWaiter(paid), Right::Offer)) return false;
        Promotions_GiveAnew(paid, promotions);
        Track_Recompute(paid);
        Track_SetServiceMode(paid);
        Track_Recompute(paid);
        if (paid.Provisional) Track_TellLowerCharges(paid, before); // the gift is told without its service
        if (paid.Provisional) Track_TellLostCards(paid, before);
        return true;
    }

private:
    uint16_t Pieces(int row) const {
        if (!DishesOfPair(Stored, row).empty())
            return static_cast<uint16_t>(PairsOf(Stored, row, [&](int dish) { return Pieces(dish); }));
        if (const int menu = Track_SetMenuOf(Stored, Stored.Row[row]); menu >= 0) // or they would stay without it
            return static_cast<uint16_t>(Stored.Row[row].Quantity * Pieces(menu) / Stored.Row[menu].Quantity);
        const HxuOrderRow* asked = Payable(Stored.Row[row]) ? Matches.OfBillRow[row] : nullptr;
        return asked ? Stored.Row[row].Quantity - std::min(+asked->Quantity, +Stored.Row[row].Quantity) : 0;
    }

    // A dessert that is chosen later would stay on the table without its menu.
    bool HasChoiceLeft() const {
        return AnyRow(Stored, [&](const TrackRow& row) {
            const int menu = Is(row, RowType::OpenCombo) ? Track_MenuOfLink(Stored, row.LinkGroup) : -1;
            const int paid = menu < 0 ? 0 : Pieces(menu);
            return paid && (paid == Stored.Row[menu].Quantity || row.Parts & PaidMenus(Order, row.LinkGroup));
        });
    }

    // Of several menus some are paid: what those cost hangs on their dishes.
    bool GoesWithItsMenu(int row) const {
        const uint8_t link = Stored.Row[row].LinkGroup;
        const int menu = link ? Track_MenuOfLink(Stored, link) : -1;
        return menu >= 0 && Pieces(menu) && Pieces(menu) < Stored.Row[menu].Quantity;
    }

    bool Move(TableSplit& split, const TransferOrder& pieces, const std::function<bool(int)>& goes) const {
        for (int i = 0; i < split.Table.RowCount; ++i)
            if (const int id = split.Table.Row[i].WorkIndex; id && goes(id - 1)) Track_Mark(split.Table, i, true);
        return split.Table.MarkedCount == 0 || split.MoveToPart(pieces);
    }

    const HxuOrder& Order;
    const TrackRecord& Stored;
    const RowMatches Matches;
};

} // namespace

std::optional<BillParts> HxuBill_Split(const HxuOrder& order, const TrackRecord& stored) {
    const PaidRows rows(order, stored);
    if (stored.PaysByParts || !rows.AreOnBill()) return {}; // who pays an equal part does so at a till
    BillParts parts{stored, stored};
    const bool areAll = rows.AreAll();
    const auto apart = areAll ? std::nullopt : rows.TakeApart();
    if (areAll || (apart && Bill_HasOnlyIncluded(apart->Rest))) {
        for (int i = 0; i < stored.RowCount; ++i) parts.Paid.Row[i].WorkIndex = static_cast<uint8_t>(i + 1);
        EndRows(parts.Rest, 0);
    } else {
        const bool isLeftOver =
            apart && apart->Rest.PaidTotal > apart->Rest.RunningTotal && !Bill_CostsMoreLater(apart->Rest);
        if (!apart || isLeftOver) return {}; // a payment goes with what it was for
        parts = {apart->Part, apart->Rest};
        if (stored.KeepBill) Promotions_End(parts.Paid); // its guests were told what they owe
        parts.Paid.OpenDate = stored.OpenDate;           // whoever closes it tells the two apart
        parts.Paid.OpenTime = stored.OpenTime;
        parts.Paid.CloseStamp = stored.CloseStamp; // the till that prints it has numbered it
        parts.Rest.DocumentType = 0;
    }
    parts.Paid.CurrentOperator = order.Waiter;
    Track_SetWaiterSlot(parts.Paid); // who has the money
    if (!rows.Offer(parts.Paid)) return {};
    Track_CountVoided(parts.Paid, order.VoidedQuantity, order.VoidedAmount); // before it was sent
    parts.Paid.DocumentType = HxuOrder_CloseDocument(order);
    return parts;
}
