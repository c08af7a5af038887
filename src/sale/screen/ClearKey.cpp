// CL takes back what was done last: a refusal, the typed number, the marked rows; pressed twice, the whole bill.
#include "bill/DrinkCards.h"
#include "bill/RowOrder.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/input/Macros.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "sale/bill/ChangeRows.h"
#include "sale/bill/MarkedRows.h"
#include "sale/close/AfterClose.h"
#include "sale/close/OtherCloses.h"
#include "sale/order/LineKeys.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/CustomerLine.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/WaiterRights.h"

namespace {

void ShowWithoutMarks(Sale& sale) {
    Track_ClearMarks(sale.Bill);
    OrderView_Refresh(sale);
}

void ClearEntry(Sale& sale) {
    if (Macro_IsPlaying()) Macro_StepBack();
    Reg_ResetEntry(sale.Event, sale.Entry);
    sale.Entry.LastKey = 0;
    sale.Event.CaptureLength = 0;
    OrderView_Refresh(sale);
}

bool HasEntry(const RegEntry& entry) {
    return entry.DigitsTyped || entry.PointTyped || entry.PlainEcho || entry.PriceTaken;
}

// The kitchen need not hurry: the course that was called last waits again.
void RecallCourse(TrackRecord& bill, int head) {
    TrackRow& course = bill.Row[head];
    --bill.CoursesSent;
    if (course.Item >= 1 && course.Item <= 16) bill.CalledCourses |= 1u << (course.Item - 1);
    course.Amount = CourseRecalled;
    course.PrinterMask = course.Sent = 0;
    for (TrackRow& row : Rows(bill)) // or the next call would be that of the course behind it
        if (row.Course == course.Course && row.CallState == CourseCall::Called) row.CallState = CourseCall::None;
    if (Setup().LevelCourseDetail) {
        const int end = EndOfRun(bill, head, [](const TrackRow& row) { return !Is(row, RowType::Course); });
        for (int i = head + 1; i < end; ++i) {
            bill.Row[i].Sent = 0;
            for (TrackRow& menu : Rows(bill)) {
                const bool holds = Is(menu, RowType::ComboMenu) && menu.LinkGroup == bill.Row[i].LinkGroup;
                if (holds && menu.LinkGroup) menu.Sent = 0;
            }
        }
    }
    Track_Mark(bill, head, false);
    bill.OrderDue = 1;
}

enum class Recall { NoCourse, Refused, Done };
Recall RecallMarkedCourse(TrackRecord& bill) {
    const int row = Track_FirstMarkedRow(bill);
    if (!Is(bill.Row[row], RowType::Course)) return Recall::NoCourse;
    if (bill.Row[row].Course != bill.CoursesSent) return Recall::Refused;
    if (bill.Row[row].Amount != CourseCalled) return Recall::NoCourse;
    RecallCourse(bill, row);
    return Recall::Done;
}

// Of a combo menu that stands for several, one goes.
bool IsOneMenu(const TrackRow& row) {
    constexpr RowTypes whole = PairRows + RowTypes{RowType::Menu};
    return whole(row) || (Is(row, RowType::ComboMenu) && row.Quantity == 1);
}

// What the next sale would tell of, or a table's guests were to get, though it waits for the call of its course.
bool WasOrdered(const TrackRecord& bill, int row) { return IsCounterSale(bill) || Row_IsStored(bill, row); }

// Of a bill that may be a single item: a drink card on a pre-bill stands behind its charge, and what was ordered, or
// the counter sells, below the head of its course.
int FirstLine(const TrackRecord& bill) {
    if (Row_IsForCards(bill.Row[0]) && bill.RowCount > 1) return 1;
    const int line = FindRow(bill, [](const TrackRow& row) { return !Is(row, RowType::Course); });
    return line > 0 && WasOrdered(bill, line) ? line : 0;
}

// One item with what belongs to it, or a menu with its dishes: at the counter, or the next sale would tell of it, and
// at a table that has ordered it. Who takes back its discount keeps the item.
bool IsSingleItem(const TrackRecord& bill) {
    constexpr RowTypes others = LineRows + RowTypes{RowType::Subtotal, RowType::Payment};
    const int first = FirstLine(bill);
    const TrackRow& item = bill.Row[first];
    const bool isTyped = Is(item, RowType::Payment) && !Row_IsStored(bill, 0); // what a guest has won, perhaps wrongly
    if (bill.RowCount == 1) return !isTyped;
    const bool isMenu = WasOrdered(bill, first) && IsOneMenu(item);
    const auto isOther = [&](const TrackRow& row) {
        if (Row_CameWithGuest(row)) return false;
        const bool isDish = row.LinkGroup == item.LinkGroup && MenuNumber(row) == MenuNumber(item);
        return others(row) && !(isMenu && isDish && row.Marked);
    };
    return (isMenu || Is(item, RowType::Item)) && item.Marked && FindRow(bill, isOther, first + 1) < 0;
}

bool IsErasedAsWhole(const TrackRecord& bill) {
    const int line = FirstLine(bill);
    const TrackRow& first = bill.Row[line];
    if (Is(first, RowType::Covers) || WasOrdered(bill, line)) return true;
    CPluCursor item;
    return Is(first, RowType::Item) && item.Read(first.Item) && item.Record.Links[0] == 0;
}

bool MayErase(const TrackRecord& bill) {
    if (May(CurrentWaiter(bill), Right::VoidRefund)) return true;
    const bool isOneRow = FindRow(bill, std::not_fn(Row_CameWithGuest), FirstLine(bill) + 1) < 0;
    if (IsCounterSale(bill)) return !isOneRow && !bill.Row[FirstLine(bill)].Sent && !Row_IsStored(bill, 0);
    const int marked = Track_FirstMarkedRow(bill);
    return marked >= 0 && Is(bill.Row[marked], RowType::Covers);
}

bool TakeReason(TrackRecord& bill) {
    const auto reason = Void_AskReason();
    if (reason) bill.VoidReason = *reason;
    return reason.has_value();
}

bool EraseSingleItem(Sale& sale) {
    if (!MayErase(sale.Bill)) {
        ShowWithoutMarks(sale);
        return TellNotAllowed(sale, Right::VoidRefund);
    }
    const bool wasOrdered = Setup().ReasonOnRefund && Row_IsStored(sale.Bill, 0);
    if (wasOrdered && !TakeReason(sale.Bill)) return ShowWithoutMarks(sale), false;
    Reg_EraseOrder(sale);
    return true;
}

// The guests get back what they have paid, and the drawer counts on it.
bool ConfirmErasing(const TrackRecord& bill) {
    const int32_t paid = Track_PaidForGood(bill);
    return paid ? Confirm(KeySays::EraseAll, {Stringx("(|t |E)", {Word("Paid"), paid})}) : Confirm(KeySays::EraseAll);
}

bool EraseAll(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (bill.State == BillState::Reopened || bill.SplitParts)
        return RefuseMarked(sale, SaleSays::NotNow,
                            {Word(bill.SplitParts ? "the bill is split" : "the bill was opened again")});
    if (!MayOrTell(sale, Right::VoidRefund)) return false;
    if (!(Setup().ReasonOnRefund ? TakeReason(bill) : ConfirmErasing(bill))) return false;
    if (Promotions_AreShownAtOnce(bill)) Promotions_Reckon(bill); // the owner reads of the bill that was shown
    Reg_EraseOrder(sale);
    return true;
}

// Of a table or parcel that nobody else knows of yet.
bool IsFirstOrder(const Sale& sale) {
    return IsTableBill(sale.Bill) && sale.Bill.State == BillState::Opened && sale.Entry.OpenedAs == RegEntry::NewTable;
}

bool VoidMarked(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (!Track_CanVoidSent(bill)) return RefuseMarked(sale, SaleSays::NotNow, {Word("the bill is split")});
    const int32_t before = bill.RunningTotal;
    Stringx why("");
    if (bill.VoidCount + bill.MarkedCount > VoidRoom) why = Word("close or send this bill first");
    if (!Marked_FitOrderLog(bill)) why = OrderLog_MakeRoom(bill);
    switch (Reg_VoidMarkedRows(sale)) {
    case RowChange::NotAllowed: ShowWithoutMarks(sale); return TellNotAllowed(sale, Right::VoidRefund);
    case RowChange::Refused: return RefuseMarked(sale, SaleSays::NotNow, {why});
    case RowChange::BelowZero: return RefuseMarked(sale, KeySays::SubtotalInTheWay);
    default: break;
    }
    const auto keepsGuest = [](const TrackRow& row) { // also what he has paid in advance
        return (LineRows + RowTypes{RowType::Covers})(row) || (row.Saved && Payment_IsMoney(row));
    };
    const bool isForCaller = IsFirstOrder(sale) && bill.Kind != 0; // who still wants his parcel
    if (!isForCaller && !AnyRow(bill, keepsGuest)) {               // the next one has nothing of this one
        Customer_RemoveFromBill(sale);
        Track_DropPromised(bill);
    }
    sale.Entry.SubtotalShown = bill.RowCount && Is(bill.Row[bill.RowCount - 1], RowType::Subtotal);
    Track_GroupRowsByCourse(bill);
    Track_Recompute(bill);
    OrderView_ScrollToEnd(sale);
    OrderView_Refresh(sale);
    Void_Show(bill, before - bill.RunningTotal, Bill_Owed(Bill_AsCharged(bill)));
    return true;
}

// Whoever goes to another table with nothing in hand isn't asked about this one, where all would still be owed. At the
// counter the next guest has a bill of his own.
bool VoidAndLeave(Sale& sale) {
    const TrackRecord& bill = sale.Bill;
    if (!VoidMarked(sale)) return false;
    const bool isLeft = bill.State == BillState::Recalled || bill.State == BillState::New;
    const bool isLeftEmpty = !Track_HasMoreThanCourses(bill) && isLeft && !bill.SplitParts;
    if (isLeftEmpty) Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::Done), 0, 0, 0);
    return true;
}

bool ClearMarked(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    switch (RecallMarkedCourse(bill)) {
    case Recall::Refused: return RefuseMarked(sale, SaleSays::NotNow, {Word("only the last course sent")});
    case Recall::Done: Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::Done), 0, 0, 0); return true;
    case Recall::NoCourse: break;
    }
    if (!IsSingleItem(bill)) return VoidAndLeave(sale);
    if (bill.State == BillState::Reopened)
        return RefuseMarked(sale, SaleSays::NotNow, {Word("the bill was opened again")});
    const bool isDue = bill.RunningTotal || AnyRow(bill, LineRows); // else it holds covers, which can't be paid
    if (isDue && !Track_CanVoidSent(bill)) return RefuseMarked(sale, SaleSays::NotNow, {Word("the bill is split")});
    const bool wantsOther = IsFirstOrder(sale) && MayErase(bill); // then the same guests go on ordering
    if (!wantsOther && IsErasedAsWhole(bill)) return EraseSingleItem(sale);
    const bool wasOrdered = bill.EventCount != 0; // then nothing is left of the bill but its history
    return wasOrdered ? VoidMarked(sale) && EraseAll(sale) : VoidAndLeave(sale);
}

} // namespace

bool Reg_ClearKey(Sale& sale) {
    if (sale.Event.RefusalCode) {
        App_ClearMessage(sale.Event);
        Reg_ResetEntry(sale.Event, sale.Entry);
        return true;
    }
    if (HasEntry(sale.Entry)) {
        ClearEntry(sale);
        return true;
    }
    if (sale.Bill.MarkedCount) return ClearMarked(sale);
    if (sale.Bill.RowCount == 0 || sale.Event.KeyLayerPanel->Kind == PageKind::Rooms) return true;
    return sale.Event.DoublePress && EraseAll(sale);
}
