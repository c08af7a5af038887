#include "bill/ChronoFiles.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowUpkeep.h"
#include "data/system/Role.h"
#include "fiscal/store/FiscalStore.h"
#include "print/devices/Dispenser.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/OtherCloses.h"

namespace {

void TellKitchen(TrackRecord& bill) {
    constexpr int attempts = 2;
    SendToKitchen(bill, KitchenTicket::TakenBack);
    for (int i = 0; i < attempts; ++i)
        if (WasPrinted(SendToKitchen(bill, KitchenTicket::Cancelled).Result)) break;
    if (bill.CreditMode && !DispenserPlugin_SendTrackRows(bill, true))
        DispenserPlugin_ReportFailure(bill.Kind, bill.Number);
}

// A till without a server books no order that was never stored.
bool TakeOut(const TrackRecord& bill) {
    ClosedBill voided(bill);
    voided.Bill.DocumentType = VoidedBill;
    voided.Bill.DocumentPrinted = 1;
    voided.Bill.KeepBill = 0; // a pre-bill was printed before
    const bool wasStored = bill.State == BillState::Recalled;
    const bool isBooked = wasStored || Till_Linked();
    if (isBooked && !voided.Save()) return false;
    if (wasStored) Chrono_SavePending(bill);
    voided.ReplaceOpen();
    if (isBooked) voided.Book(); // or the queue does it
    return true;
}

} // namespace

void Reg_EraseOrder(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (!Bills().Void(bill)) return Tell(CloseSays::NotStored, {"Void/refund"});
    Ticket_WithdrawPayments(bill);
    Reg_LeaveTable(sale.Event, bill, sale.Entry);
}

bool Bill_VoidHere(TrackRecord& bill) {
    Track_StampNow(bill);
    if (!NF525_RegisterDocument(bill, FiscalKind::OpenBill) || !TakeOut(bill)) return false;
    TellKitchen(bill);
    if (bill.HasStockItems) Stock().ReleaseTrack(StockKey(bill));
    return true;
}
