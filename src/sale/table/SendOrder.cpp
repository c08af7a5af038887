#include "sale/table/SendOrder.h"

#include "bill/BillDesk.h"
#include "bill/ChronoFiles.h"
#include "bill/DrinkCards.h"
#include "bill/KitchenSplit.h"
#include "bill/OrderRounds.h"
#include "bill/RowOrder.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "fiscal/store/FiscalStore.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Screen.h"
#include "print/PrintMessages.h"
#include "print/devices/CustomerDisplay.h"
#include "print/devices/Dispenser.h"
#include "print/documents/KitchenOrders.h"
#include "sale/bill/MarkedRows.h"
#include "sale/bill/RowSelection.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/screen/OrderView.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/SplitOff.h"
#include "zones/Screens.h"

namespace {

void Leave(Sale& sale) {
    if (sale.Bill.Number) Bills().Release({sale.Bill.Kind, sale.Bill.Number});
    Reg_LeaveTable(sale.Event, sale.Bill, sale.Entry);
}

// Nothing is left on it. A table that others are joined with stays if nothing was ever ordered there.
bool LeaveEmpty(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (Track_HasTakenBack(bill)) { // that stays in the books
        Reg_EraseOrder(sale);
        return !Track_HasTakenBack(bill);
    }
    if (bill.Owner) {
        bill.Waiter = 0; // he has served nobody there
        std::ranges::fill(bill.WaiterSlots, uint16_t{0});
        if (!Bills().Store(bill)) return false;
    } else if (bill.Number && !Sales().Drop(bill)) {
        return false;
    }
    Leave(sale);
    return true;
}

// Who was to order, and has left again, leaves nothing to the next guest: neither his card, which would pay, nor what a
// regular is given, nor a table that is taken because a course was begun.
void ForgetWhoOrderedNothing(TrackRecord& bill) {
    const auto isNothing = [&](const TrackRow& row) {
        return Row_CameWithGuest(row) || (Is(row, RowType::Course) && !bill.SplitParts);
    };
    if (SystemData.PendingTable || AnyRow(bill, std::not_fn(isNothing))) return;
    if (DropRows(bill, isNothing)) Bill_ForgetCustomer(bill);
}

// A guest paid at once for what was then taken back: he has his money again, and it pays nothing for the next one. What
// was stored with the bill is a deposit.
bool IsPaidForNothing(const TrackRecord& bill) {
    const auto isNewPayment = [](const TrackRow& row) { return Is(row, RowType::Payment) && !row.Saved; };
    return Track_HasTakenBack(bill) && std::ranges::all_of(Rows(bill), isNewPayment) &&
           !Track_OnlyExcludedPayments(bill);
}

// What was ordered behind a menu, for an earlier course or for none, doesn't stand there yet.
bool HasStrayRows(const TrackRecord& bill) {
    int course = -1; // of the head above
    return AnyRow(bill, [&](const TrackRow& row) {
        if (Is(row, RowType::Course)) {
            const int before = std::exchange(course, row.Course);
            return course != 0 && course <= before;
        }
        const bool isForNone = course == 0 && !row.LastCourse;
        return LineRows(row) && (isForNone || row.Course != std::max(course, 0));
    });
}

void StampStored(TrackRecord& bill) {
    Track_StampNow(bill);
    if (bill.State != BillState::New || IsTableBill(bill)) return;
    bill.Number = WaitingSaleOf(bill.CurrentOperator);
    bill.Waiter = bill.CurrentOperator;
    bill.State = BillState::Opened;
}

// An order is due as long as the power went before the kitchen had it.
bool HasNews(const TrackRecord& bill) {
    return bill.Changed || bill.SavedRowCount < bill.RowCount || bill.PrintFailMask || bill.OrderDue ||
           bill.CreditMode == Dispensed::Due;
}

OrderAnswer StoreAndTell(TrackRecord& bill) {
    const TrackRecord before = bill;
    if (bill.State == BillState::Recalled) Track_RegisterOrderRound(bill, bill.SavedRowCount, false);
    StampStored(bill);
    const OrderAnswer answer = Sales().SendOrder(bill);
    if (answer == OrderAnswer::NothingDone) bill = before;
    return answer;
}

void ShowTotal(int32_t total) {
    if (!CustomerDisplay_ShowsSales()) return;
    CustomerDisplay_ShowLines(Stringx(20, " "), Stringx("|t |t|12_|8E", {Word("Total"), Currency_Text(), total}));
}

PrintOutcome PrintForKitchen(TrackRecord& bill, const char* meanwhile) {
    const bool isCooked = IsTableBill(bill) || Setup().PrintingOnCounter;
    if (!isCooked || !HasNews(bill)) return {};
    const WaitBox wait(CloseSays::Executing, {Word(meanwhile)});
    return Kitchen_SendOrder(bill);
}

// What is new on a bill, and what was taken back. A printer that didn't print gets its part with the next order.
PrintOutcome TellKitchen(TrackRecord& bill, const char* meanwhile) {
    const PrintOutcome kitchen = PrintForKitchen(bill, meanwhile);
    if (WasPrinted(kitchen.Result) && !bill.PrintFailMask) Dispenser_Serve(bill);
    return kitchen;
}

} // namespace

void Order_GroupCourses(TrackRecord& bill) {
    Track_JoinMenus(bill);
    if (Setup().PresetLevelCourse || HasStrayRows(bill)) Track_GroupRowsByCourse(bill);
    Track_Recompute(bill);
}

// The bill is on the disk before the kitchen hears of it, and once more with what the kitchen has.
OrderAnswer OwnBillDesk::SendOrder(TrackRecord& bill) {
    if (bill.Changed) bill.ShortSignature[0] = 0; // until its note is signed
    if (!Store(bill)) return OrderAnswer::NothingDone;
    const CTrackSetupCursor kind = TrackSetup_Of(bill.Kind);
    if (bill.HasStockItems) Stock().ApplyTrack(bill, true);
    const PrintOutcome kitchen = TellKitchen(bill, "KP Printing");
    if (kind.Record.AutoCompacting) Track_FoldEqualLines(bill);
    const bool isSigned = !bill.Changed || NF525_RegisterDocument(bill, FiscalKind::KitchenOrder);
    if (isSigned) bill.Changed = 0;              // sent again, it needs no second note
    const bool stored = Store(bill) && isSigned; // else the waiter sends it again
    Chrono_SavePending(bill);
    if (WasPrinted(kitchen.Result))
        Kitchen_Tell(kitchen);
    else
        Tell(CloseSays::PrintError, {Stringx("|t, |t", {kitchen.Fault(), Word("open the table and send again")})});
    return stored ? OrderAnswer::Stored : OrderAnswer::NotStored;
}

std::optional<Stringx> OwnBillDesk::OrderWhatIsNew(TrackRecord& bill) {
    const PrintOutcome kitchen = TellKitchen(bill, "Processing");
    Store(bill); // with what the kitchen has
    if (!WasPrinted(kitchen.Result)) return kitchen.Fault();
    Kitchen_Tell(kitchen);
    return {};
}

// What was open at the last closing stands in its books: another note would begin a day that somebody has to close.
void Orders_SignMissed() {
    for (TrackRecord& bill : Track_LoadAllOpen()) {
        if (bill.ShortSignature[0] || !AnyRow(bill, LineRows)) continue;
        const bool isSigned =
            NF525_IsRegistered(bill, FiscalKind::KitchenOrder) || NF525_IsRegistered(bill, FiscalKind::OpenAtClosure);
        if (!isSigned && NF525_RegisterDocument(bill, FiscalKind::KitchenOrder))
            Track_Save(bill.Kind, bill.Number, bill);
    }
}

// As if its printers had failed: whoever opens the table sends it again.
void Orders_ShowUnheard() {
    for (TrackRecord& bill : Track_LoadAllOpen()) {
        const uint32_t known = bill.PrintFailMask;
        if (IsTableBill(bill) && bill.OrderDue) bill.PrintFailMask |= KitchenOrders_Due(bill);
        if (bill.PrintFailMask != known) {
            KitchenOrders_NoteCut(bill);
            Track_Save(bill.Kind, bill.Number, bill);
        }
        Kitchen_ShowAlarms(bill);
    }
}

bool Order_PutAway(TrackRecord& bill) {
    ForgetWhoOrderedNothing(bill);
    if (bill.RowCount == 0) return !Track_HasTakenBack(bill) || Bills().Void(bill);
    Order_GroupCourses(bill);
    return StoreAndTell(bill) == OrderAnswer::Stored;
}

bool Reg_SendOrder(Sale& sale, bool alsoCounterSale) {
    TrackRecord& bill = sale.Bill;
    ForgetWhoOrderedNothing(bill);
    if (bill.RowCount == 0 || IsPaidForNothing(bill)) return LeaveEmpty(sale);
    if (Track_HaveSeatsPaid(bill)) return SeatBills_End(sale);
    bill.LastSeat = 0; // his receipt failed: the kitchen's order would end the bill of the seats
    if (alsoCounterSale) Track_ClearMarks(bill);
    if (bill.MarkedCount) return Reg_FinishMarkedRows(sale); // the last dish stays the last one
    Order_GroupCourses(bill);
    if (!IsTableBill(bill) && !alsoCounterSale) {
        if (SystemData.PendingTable) Screen_GoTo(sale.Event, Screens::TableSplit); // with what was added to the part
        sale.Event.FollowUpPage = 0;
        return true;
    }
    if (!Promo_Apply(sale, false)) return false;

    Track_Recompute(bill);
    const int32_t total = Bill_Owed(bill);
    const bool isPractice = bill.Training;
    if (const OrderAnswer answer = StoreAndTell(bill); answer != OrderAnswer::Stored) {
        if (bill.HasStockItems && Till_IsClient()) Bill_HoldStock(bill); // the server doesn't
        OrderView_Refresh(sale);
        if (answer != OrderAnswer::InUse)
            Tell(answer == OrderAnswer::NoStock ? CloseSays::NoStock : CloseSays::NotStored);
        return false;
    }
    Leave(sale);
    if (!isPractice) ShowTotal(total);
    return true;
}
