#include "net/client/ClosedBills.h"

#include "customers/accounts/Accounts.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "net/client/BillInHand.h"
#include "net/client/BillNews.h"
#include "net/client/Requests.h"
#include "net/client/ServerBillDesk.h"
#include "net/client/ServerWait.h"
#include "sale/bill/ChronoFiles.h"
#include "sale/close/CloseMessages.h"
#include "sale/stock/StockControl.h"

namespace {

constexpr uint32_t StoredOtherwise = 2; // no bill has this checksum

bool IsPart(const TrackHeader& bill) { return bill.SeatFilter || bill.PaysByParts; }

bool IsSignedOnServer(uint16_t document, uint32_t number) {
    const auto reply = Server().Ask<Net::GetDocCounters>();
    return reply && std::ranges::any_of(reply->Data, [&](const Net::LastDocument& last) {
               return last.Terminal == Setup().PosNumber && last.Type == document && last.Number == number;
           });
}

// Asked when the server is back. It has kept a whole bill before anything else, and books what it has signed.
bool WasClosedUnheard(const TrackRecord& bill, const BillWatch& watch) {
    if (!IsPart(bill)) return !Bill_IsStillOpen(bill);
    return watch.Number && !watch.Paper && IsSignedOnServer(bill.DocumentType, *watch.Number);
}

void TellFailedPrinter(const TrackRecord& bill, const BillWatch& watch) {
    CPrinterCursor kitchen;
    if (bill.PrintFailMask) kitchen.Read(static_cast<uint16_t>(std::countr_zero(+bill.PrintFailMask) + 1));
    Tell(CloseSays::PrintError, {watch.Paper ? watch.Paper->Fault() : kitchen.Name});
}

template<class C> ChronoList HistoryOf(const std::optional<Net::Reply<C>>& reply) {
    return reply ? ChronoList(reply->Data) : ChronoList();
}

} // namespace

ServerClose ServerBillDesk::Conclude(TrackRecord& bill, const BillWatch& watch) {
    const Net::News news = *watch.Outcome;
    const bool isClosed = news == Net::News::ClosedByYou || news == Net::News::GoneForYou || news == Net::News::Closed;
    if (watch.Bill && (isClosed || !IsPart(bill))) static_cast<StoredTrack&>(bill) = *watch.Bill;
    if (isClosed || news == Net::News::Prebilled) {
        if (!IsPart(bill) && isClosed) InHand = {};
        if (!IsPart(bill) && !isClosed) InHand = {InHand.Bill, InHand.Waiter, Bill_Checksum(bill)};
        return ServerClose::Closed;
    }
    if (!IsPart(bill)) {
        if (watch.Bill) InHand.Stored = Bill_Checksum(bill);
        TakeAgain();
    }
    if (news == Net::News::HotelNothing) return ServerClose::AskSeat;
    if (news == Net::News::HotelRefused) return ServerClose::NoAnswer;
    TellFailedPrinter(bill, watch);
    return ServerClose::NotPrinted;
}

// Nothing: the link was lost, and the bill is not closed.
std::optional<ServerClose> ServerBillDesk::CloseOnPaper(TrackRecord& bill, uint8_t terminal) {
    const BillKey key = InHand.Bill;
    const auto document = static_cast<uint8_t>(bill.DocumentType);
    const auto reply =
        AskOrHangUp<Net::OrderBill>({key.Number, key.Kind, terminal, bill.CurrentOperator, document, 1}, bill);
    if (!reply || !reply->Answer.IsAccepted()) {
        if (!reply && !IsPart(bill)) InHand.Sent = bill;
        Doubt();
        if (!reply && !Server().IsConnected()) return std::nullopt;
        if (reply && reply->Data) bill = *reply->Data;
        return reply && reply->Data ? ServerClose::NoStock : ServerClose::NoAnswer;
    }
    if (!IsPart(bill)) { // the server has all of it now, and will soon know more of the kitchen than this till
        for (TrackRow& row : Rows(bill)) row.Saved = 1;
        InHand.Stored = StoredOtherwise;
    }
    BillWatch watch(key);
    watch.Wait();
    if (watch.Outcome) return Conclude(bill, watch);

    CDocumentCursor type;
    type.Read(bill.DocumentType);
    const bool isPrinted = watch.Paper && WasPrinted(watch.Paper->Result);
    if (type.Record.NoFinalize) return isPrinted ? ServerClose::Closed : ServerClose::NoAnswer;
    if (!isPrinted && !(ClientLink_LogOn() && WasClosedUnheard(bill, watch))) return std::nullopt;
    if (watch.Bill) static_cast<StoredTrack&>(bill) = *watch.Bill;
    if (watch.Number) {
        bill.CloseStamp = *watch.Number;
        Client_BookOwnCopy(bill);
    }
    if (!IsPart(bill)) InHand = {};
    if (!isPrinted) Tell(CloseSays::PrintError, {type.Name}); // the guest can have a duplicate
    return ServerClose::Closed;
}

// The server knows a document again by its number.
ServerClose ServerBillDesk::CloseUnprinted(TrackRecord& bill) {
    if (!IsPart(bill) && !Store(bill)) return ServerClose::NoAnswer;
    const BillKey key = InHand.Bill;
    if (bill.PrintFailMask) {
        TellFailedPrinter(bill, BillWatch(key));
        return ServerClose::NotPrinted;
    }
    {
        DocumentNumber number(bill.DocumentType);
        if (number.Value() && !number.Use()) return ServerClose::NoAnswer;
        bill.CloseStamp = number.Value();
    }
    const auto document = static_cast<uint8_t>(bill.DocumentType);
    do {
        BillWatch watch(key);
        Server().Send<Net::BillClosed>({key.Number, key.Kind, 1, bill.CurrentOperator, document, 0}, bill);
        watch.Wait();
        if (watch.Outcome) return Conclude(bill, watch);
    } while (ClientLink_LogOn() && (IsPart(bill) || Bill_IsStillOpen(bill)));
    Client_BookOwnCopy(bill);
    InHand = {};
    return ServerClose::Closed;
}

// A bill that has changed on the server is shown first: the guest must see what he pays.
ServerClose ServerBillDesk::Close(TrackRecord& bill, uint16_t number) {
    if (Reconcile(bill) != Standing::Same) return ServerClose::NoAnswer;
    CDocumentCursor document;
    CPrinterCursor printer;
    const bool prints = document.Read(number) && !document.Record.DisablePrinting;
    printer.Read(document.Record.Printer);
    if (bill.HasStockItems && Till_IsClient()) Stock().ReleaseTrack(StockKey(bill));
    bill.Number = InHand.Bill.Number;
    bill.DocumentType = number;
    bill.Terminal = bill.EntryTerminal = Setup().PosNumber;
    Chrono_SavePending(bill);
    if (AccountRecord account{}; bill.AccountCharge && PosLink_FetchListRecord(account, bill.Customer))
        bill.AccountBalance = account.Balance;

    if (prints) {
        if (const auto result = CloseOnPaper(bill, printer.Record.PosId)) return *result;
        return IsPart(bill) ? ServerClose::NoAnswer : Close(bill, number);
    }
    if (!document.Record.NoFinalize) return CloseUnprinted(bill);
    bill.KeepBill = bill.Provisional = 1;
    return IsPart(bill) || Store(bill) ? ServerClose::Closed : ServerClose::NoAnswer;
}

ServerClose Client_CloseBill(TrackRecord& bill, uint16_t document) { return ServerBills().Close(bill, document); }

bool PosLink_SettleAt(const TrackRecord& part, uint8_t terminal) {
    Chrono_SavePending(part);
    const uint8_t own = Setup().PosNumber;
    const auto reply = Server().Ask<Net::SettleAt>({part.DocumentType, terminal ? terminal : own}, part, {own});
    return reply && reply->Answer.IsAccepted();
}

bool PosLink_StoreTrack(TrackRecord bill) {
    bill.AccountCharge = bill.SplitCounter = 0;
    bill.DocumentType = bill.CardIndex = bill.Customer = 0;
    for (TrackRow& row : Rows(bill)) row.Seat = 0;
    return Server().Accepts<Net::StoreBill>({}, bill);
}

bool PosLink_SendChronology(BillKey bill, std::span<const ChronoRecord> events) {
    return events.empty() || Server().Accepts<Net::AddChronology>({bill.Number, bill.Kind}, events);
}

ChronoList PosLink_GetChronology(BillKey bill) {
    return HistoryOf(Server().Ask<Net::GetChronology>({bill.Number, 0, 0, bill.Kind}));
}

ChronoList PosLink_GetChronology(const ChronoDocument& document) {
    return HistoryOf(Server().Ask<Net::GetChronology>(
        {document.Terminal, document.Type, document.CloseStamp & 0xFFFFFF, document.Kind}));
}

bool PosLink_ReopenChronology(const ChronoDocument& document, BillKey bill) {
    return Server().Accepts<Net::ReopenChronology>(
        {bill.Number, bill.Kind, document.Terminal, document.CloseStamp & 0xFFFFFF, document.Type & 0xFFu});
}
