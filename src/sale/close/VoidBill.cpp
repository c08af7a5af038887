#include "bill/ChronoFiles.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/system/Role.h"
#include "fiscal/store/FiscalStore.h"
#include "print/devices/Dispenser.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/OtherCloses.h"

namespace {

// Cards are charged when a bill is closed: only one that was opened again has something to give back.
void ReturnToCards(const TrackRecord& bill) {
    if (bill.CloseStamp == 0) return;
    for (const TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment) || row.Quantity != CardPayment) continue;
        Card_Book(row.Item, {.Operation = CardOperation::Reload,
                             .Amount = static_cast<int32_t>(row.Amount),
                             .Waiter = bill.CurrentOperator,
                             .Terminal = bill.Terminal});
    }
}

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
    if (!NF525_RegisterDocument(bill, FiscalKind::OpenBill) || !TakeOut(bill)) return false;
    TellKitchen(bill);
    ReturnToCards(bill);
    if (bill.HasStockItems) Stock().ReleaseTrack(StockKey(bill));
    return true;
}
