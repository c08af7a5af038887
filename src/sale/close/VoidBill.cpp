#include "bill/ChronoFiles.h"
#include "bill/DrinkCards.h"
#include "bill/OrderRounds.h"
#include "bill/SaleInHand.h"
#include "bill/TimedItems.h"
#include "bill/TrackStore.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/system/Dictionary.h"
#include "fiscal/store/FiscalStore.h"
#include "print/devices/Dispenser.h"
#include "sale/close/AfterClose.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/OtherCloses.h"
#include "sale/table/StoredBill.h"
#include "sale/table/split/TableSplitScreen.h"

namespace {

void TellKitchen(TrackRecord& bill) {
    SendToKitchen(bill, KitchenTicket::TakenBack);
    SendToKitchen(bill, KitchenTicket::Cancelled);
    Dispenser_TakeBack(bill);
}

// The queue has it before it is signed: whenever the power goes, the next start finds out whether it was.
bool TakeOut(TrackRecord& bill, ClosedBill& voided) {
    voided.Bill.DocumentType = VoidedBill;
    voided.Bill.DocumentPrinted = 0;
    voided.Bill.KeepBill = 0; // a pre-bill was printed before
    const bool wasStored = bill.State == BillState::Recalled;
    NF525_MarkTakenBack(voided.Bill);
    for (const TrackRow& row : Rows(bill))
        if (!IsSeatPaid(bill, row)) Track_TellMoneyBack(voided.Bill, row);
    if (!voided.Save()) return false;
    if (!NF525_RegisterDocument(bill, FiscalKind::OpenBill)) return voided.Withdraw(), false;
    std::ranges::copy(bill.PreviousSignature, voided.Bill.PreviousSignature);
    std::ranges::copy(bill.ShortSignature, voided.Bill.ShortSignature);
    voided.SavePrinted();
    SaleInHand_DropOf(bill);
    if (wasStored) Chrono_SavePending(bill);
    voided.ReplaceOpen();
    return true;
}

} // namespace

void Reg_EraseOrder(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    Track_RegisterOrderRound(bill, bill.SavedRowCount, false); // lines that were made smaller first
    if (!TableScreen_Void(bill)) return Tell(CloseSays::NotNow, {Word("Void/refund")});
    Ticket_WithdrawPayments(bill);
    if (bill.RunningTotal != 0) Void_Show(bill, bill.RunningTotal, 0); // else its last line was just taken off
    const uint32_t unheard = bill.PrintFailMask;
    Reg_LeaveTable(sale.Event, bill, sale.Entry);
    Kitchen_TellUnheard(unheard);
}

bool Bill_VoidHere(TrackRecord& bill) {
    Track_StampOpening(bill);
    Track_StampNow(bill);
    Track_StopTimers(bill, false);
    Track_SettleDrinkCards(bill);
    ClosedBill voided(bill);
    if (!TakeOut(bill, voided)) return false;
    TellKitchen(bill); // while the queue has it: when the power goes, the next start asks people to do so
    voided.Book();     // or the queue does it
    if (bill.HasStockItems) Stock().ReleaseTrack(StockKey(bill));
    return true;
}
