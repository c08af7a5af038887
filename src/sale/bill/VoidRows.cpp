#include "bill/Chronology.h"
#include "bill/DrinkCards.h"
#include "bill/OrderRounds.h"
#include "bill/PortionMasks.h"
#include "bill/TimedItems.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/Money.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "sale/bill/ChangeRows.h"
#include "sale/pay/Adjustments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/WaiterRights.h"

#include <bit>

namespace {

constexpr RowTypes Followers = AttachedRows - RowTypes{RowType::Promotion};

// What was given away is taken back at its price.
void PriceGifts(TrackRecord& bill) {
    for (TrackRow& row : Rows(bill))
        if (row.Marked && LineRows(row)) row.Amount = RowAmount(Row_Worth(row));
}

// Pieces that are not taken back stay given away.
void GiveRestAway(TrackRecord& bill) {
    for (TrackRow& row : Rows(bill)) {
        if (!LineRows(row) || !row.OfferReason || row.Amount == 0) continue;
        row.OfferedAmount = static_cast<int32_t>(row.Amount);
        row.Amount = 0;
    }
}

// Works on a copy. What others must hear of waits until nothing can be refused any more.
class Voiding {
public:
    explicit Voiding(const TrackRecord& bill) : Bill(bill), Before(bill) {}

    bool Run(uint8_t sentRows) {
        const bool hasRounds =
            Bill.PartsClosed == 0 && (Bill.State == BillState::Recalled || Bill.State == BillState::Reopened);
        // Pieces that went earlier have their own amount.
        if (hasRounds) Track_RegisterOrderRound(Bill, sentRows, false);
        for (int i = 0; i < Bill.RowCount; ++i) Take(i);
        if (hasRounds && !Track_HasRoomForRound(Bill, sentRows)) return false;
        const RoundResult round =
            hasRounds ? Track_RegisterOrderRound(Bill, sentRows, false) : RoundResult::NothingToSend;
        if (round == RoundResult::DoesNotFit) return false;
        return Log(round == RoundResult::Registered ? LeftByRound() : Taken);
    }

    void TellOthers() const {
        for (const int i : Taken) {
            const TrackRow &row = Bill.Row[i], &old = Before.Row[i];
            if (Is(row, RowType::Payment)) TellPayment(old);
            const int back = row.StockTracked && !Row_IsPortion(row) ? PiecesForStock(old, row) : 0;
            if (back) StockControl_Book(Bill, row.Item, -back);
        }
    }

    void Finish(uint8_t visibleRows) {
        for (const int i : Taken) Track_TellMoneyBack(Bill, Before.Row[i]);
        const bool hadCourse = std::ranges::any_of(Taken, [&](int i) { return Is(Bill.Row[i], RowType::Course); });
        bool headGone = false;
        int stored = 0; // else the next new line would count as served
        const int dropped = DropRows(Bill, [&](const TrackRow& row) {
            const bool gone = row.Marked && row.Quantity == 0;
            if (!Followers(row)) headGone = gone;
            const bool drops = gone || (headGone && Followers(row));
            stored += drops && Row_IsStored(Before, static_cast<int>(&row - Bill.Row));
            return drops;
        });
        Bill.SavedRowCount -= stored;
        Track_KeepMenuPrices(Bill, Before);
        GiveRestAway(Bill);
        Track_ClearMarks(Bill);
        if (hadCourse) CountCourses();
        if (std::ranges::any_of(Taken, [&](int i) { return Is(Before.Row[i], RowType::Menu); })) DropCoursesOfMenu();
        if (dropped) Bill.PrintFailed = 0;
        Bill.ViewTop = static_cast<uint8_t>(std::clamp(Bill.RowCount - visibleRows, 0, int{Bill.ViewTop}));
        Bill.EndOfMeal = Track_HasEndOfMeal(Bill);
        Bill.Changed = 1;
        if (std::ranges::any_of(Taken, [&](int i) { return !Is(Before.Row[i], RowType::Payment); })) Bill.KeepBill = 0;
        Track_CompactInfoTexts(Bill);
        // What it was given on is gone: the closing would drop the discount when the guest has paid the lower total.
        if (dropped && Bill.RowCount && !Row_IsForBill(Bill.Row[0])) Track_DropLeadingSubtotal(Bill);
        Track_Recompute(Bill);
    }

    TrackRecord Bill;

private:
    // A round gives back lines that were sent by itself, but neither what was added to one since nor some of its menus.
    static int PiecesForStock(const TrackRow& old, const TrackRow& row) {
        const bool wasInRound = row.Quantity == 0 && row.RoundQuantity == 0;
        if (wasInRound) return old.RoundQuantity ? std::max(old.Quantity - old.RoundQuantity, 0) : 0;
        return row.Sent && row.Quantity == 0 ? 0 : old.Quantity - row.Quantity;
    }

    void Take(int index) {
        TrackRow& row = Bill.Row[index];
        if (!Followers(row)) Head = {row.Marked != 0, std::max<int32_t>(row.Quantity, 1), 0};
        if (!row.Marked && !Head.Voided) return;
        Track_Mark(Bill, index, true);
        Taken.push_back(index);
        if (Is(row, RowType::Promotion)) Unlock(index);

        const bool goesWithHead = Followers(row) && Head.Voided;
        if (goesWithHead && Head.Left) {
            row.Amount = Amount_DivRound(int64_t{row.Amount} * Head.Left, Head.Before);
            return;
        }
        const int left = row.Quantity - PiecesOf(row);
        if (!Followers(row)) Head.Left = left;
        Reduce(row, left);
    }

    // Of a combo menu and its items one piece goes, or the parts that were taken out of them.
    static int PiecesOf(const TrackRow& row) {
        constexpr RowTypes parts{RowType::Item, RowType::ComboMenu, RowType::OpenCombo};
        if (!parts(row) || row.LinkGroup == 0) return row.Quantity;
        const int chosen = row.Quantity - std::popcount(+row.Parts);
        return std::min<int>(std::max(chosen, 1), row.Quantity);
    }

    void Reduce(TrackRow& row, int left) {
        const uint32_t rest = left ? row.Amount / row.Quantity * left : 0;
        if (row.RoundQuantity == 0) row.RoundQuantity = row.Quantity;
        row.Quantity = static_cast<uint16_t>(left);
        if (left == 0) return;                               // its amount is still to be logged
        if (!Is(row, RowType::OpenCombo)) row.Amount = rest; // there it names what is still to be chosen
        while (row.Parts && std::popcount(+row.Parts) > left) row.Parts &= row.Parts - 1;
    }

    // Where each piece has its own, the others keep theirs.
    void Unlock(int promotion) {
        const TrackRow& gone = Bill.Row[promotion];
        if (!LowersTotal(gone.Promo) || gone.PromoGroup == 0) return;
        const bool isOneOfSeveral = AnyRow(Bill, [&](const TrackRow& row) {
            return Is(row, RowType::Promotion) && !row.Marked && LowersTotal(row.Promo) &&
                   row.PromoGroup == gone.PromoGroup;
        });
        const int own = FindRowBack(Bill, LineRows, promotion);
        for (int i = 0; i < Bill.RowCount; ++i) {
            TrackRow& row = Bill.Row[i];
            if (!LineRows(row) || row.UsedByGroup != gone.PromoGroup || (isOneOfSeveral && i != own)) continue;
            row.UsedByGroup = 0;
            row.Locked = 0;
        }
    }

    // Of a menu the kitchen may have a part. A line that a round has told of has no earlier quantity any more.
    std::vector<int> LeftByRound() const {
        std::vector<int> left;
        bool isTold = false; // what is taken off a line that stays isn't
        for (int i = 0; i < Bill.RowCount; ++i) {
            const TrackRow& row = Bill.Row[i];
            if (!Followers(row)) isTold = row.Marked && row.RoundQuantity == 0;
            if (row.Marked && !isTold) left.push_back(i);
        }
        return left;
    }

    bool Log(const std::vector<int>& rows) {
        TrackRecord log = Bill;
        for (const int i : rows) log.Row[i].Amount = Before.Row[i].Amount;
        if (!Track_LogVoids(log, rows)) return false;
        Track_TakeVoidLog(Bill, log);
        for (const int i : Taken) // or the next piece would be logged with this one
            if (Bill.Row[i].Quantity && !Bill.Row[i].Sent) Bill.Row[i].RoundQuantity = 0;
        return true;
    }

    void TellPayment(const TrackRow& payment) const {
        Ticket_WithdrawPayment(payment);
        Chrono(Bill, ChronoCode::Voided, payment);
    }

    void CountCourses() {
        Bill.CourseCount = Bill.CurrentCourse = 0;
        for (const TrackRow& row : Rows(Bill)) {
            if (!Is(row, RowType::Course)) continue;
            Bill.CurrentCourse = row.Course;
            Bill.CourseCount = std::max<uint8_t>(Bill.CourseCount, row.Course);
        }
    }

    // They would stand above whatever is sold next.
    void DropCoursesOfMenu() {
        const auto isOver = [&](const TrackRow& row) {
            return Is(row, RowType::Course) && row.Course != Bill.CurrentCourse;
        };
        while (Bill.RowCount > 0 && isOver(Bill.Row[Bill.RowCount - 1])) DropRow(Bill, Bill.RowCount - 1);
        Bill.SavedRowCount = std::min(Bill.SavedRowCount, Bill.RowCount);
    }

    struct VoidedHead {
        bool Voided = false;
        int32_t Before = 1, Left = 0;
    };

    const TrackRecord Before;
    std::vector<int> Taken;
    VoidedHead Head; // of the rows that follow it
};

} // namespace

bool Track_CanVoidSent(const TrackRecord& bill) {
    if (bill.SplitParts == 0) return true;
    const int share = FindRow(bill, [](const TrackRow& row) { return row.Marked && row.ExtraSelection; });
    return share < 0 || !Row_IsStored(bill, share);
}

RowChange Track_UnmarkStoredRows(TrackRecord& bill) {
    bool unmarked = false;
    for (int i = 0; i < bill.RowCount; ++i) {
        TrackRow& row = bill.Row[i];
        if (!row.Marked || !Row_IsStored(bill, i) || Is(row, RowType::Covers)) continue;
        if (row.ExtraSelection) return RowChange::OnlyNewRows;
        Track_Mark(bill, i, false);
        if (!Is(row, RowType::Payment)) row.RoundQuantity = 0;
        unmarked = true;
    }
    if (!unmarked) return RowChange::Done;
    return bill.MarkedCount ? RowChange::OnlyNewRows : RowChange::NotAllowed;
}

RowChange Track_VoidMarkedRows(TrackRecord& bill, uint8_t visibleRows, uint8_t sentRows) {
    if (!Track_CheckTotalsAfterChange(bill, 0)) return RowChange::BelowZero;
    if (!Track_CanVoidSent(bill)) return RowChange::NotAllowed;
    const RowChange allowed =
        May(CurrentWaiter(bill), Right::VoidRefund) ? RowChange::Done : Track_UnmarkStoredRows(bill);
    if (allowed == RowChange::NotAllowed) return allowed;

    TrackRecord atFullPrice = bill;
    Track_StopTimers(atFullPrice, true);
    PriceGifts(atFullPrice);
    const auto lost = Promotions_FreeMarked(atFullPrice);
    sentRows -= std::min<uint8_t>(sentRows, bill.SavedRowCount - atFullPrice.SavedRowCount);
    Voiding voiding(atFullPrice);
    if (!voiding.Run(sentRows)) {
        Track_ClearMarks(bill);
        return RowChange::Refused;
    }
    voiding.TellOthers();
    voiding.Finish(visibleRows);
    Promotions_GiveAgain(voiding.Bill, lost);
    Track_TellLostCards(voiding.Bill, bill);
    DropRows(bill, [](const TrackRow& row) { return row.Marked && SurchargeRows(row); }); // told by themselves
    Track_TellLowerCharges(voiding.Bill, bill);
    bill = voiding.Bill;
    Track_DropCashRounding(bill);
    Track_RenewCardCharge(bill);
    return allowed;
}
