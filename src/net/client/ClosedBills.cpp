#include "net/client/ClosedBills.h"

#include "bill/ChronoFiles.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "data/accounts/Accounts.h"
#include "data/bill/Courses.h"
#include "data/bill/Rows.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "history/ListedDocuments.h"
#include "link/Requests.h"
#include "link/ServerWait.h"
#include "net/client/BillInHand.h"
#include "net/client/BillNews.h"
#include "net/client/PlainServer.h"
#include "net/client/ServerBillDesk.h"
#include "net/server/OpenBills.h"
#include "print/PrintMessages.h"
#include "print/documents/SmallTickets.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/Drawer.h"
#include "sale/close/Issue.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/table/OpenTable.h"
#include "sale/table/SplitOff.h"

namespace {

constexpr uint32_t StoredOtherwise = 2; // no bill has this checksum

bool IsSignedOnServer(uint16_t document, uint32_t number) {
    auto reply = Server().Ask<Net::GetDocCounters>();
    while (!reply && !Server().IsConnected() && ClientLink_LogOn()) reply = Server().Ask<Net::GetDocCounters>();
    return reply && std::ranges::any_of(reply->Data, [&](const Net::LastDocument& last) {
               return last.Terminal == Setup().PosNumber && last.Type == document && last.Number == number;
           });
}

// It signs nothing that has no paper.
bool IsBookedOnServer(const TrackRecord& bill) {
    const DocumentId sale{Setup().PosNumber, bill.DocumentType, bill.CloseStamp};
    while (ClientLink_LogOn()) {
        const bool isBooked = Document_AtServer(sale).has_value();
        if (isBooked || Server().IsConnected()) return isBooked;
    }
    return false;
}

// Asked when the server is back, which books what it has signed. A whole bill that is gone may only have been moved or
// joined by others.
bool WasClosedUnheard(const TrackRecord& bill, const BillWatch& watch, bool isPart, bool printsHere) {
    const auto isSigned = [&] { return watch.Number && IsSignedOnServer(bill.DocumentType, *watch.Number); };
    if (isPart) return !watch.Paper && isSigned();
    return !Bill_IsStillOpen(bill) && (!printsHere || bill.Training || isSigned());
}

bool PrintsHere(uint16_t document, BillKey bill, uint8_t printersTill) {
    const uint8_t routed = DocRoute_FindTerminal(document, bill), till = routed ? routed : printersTill;
    return till == 0 || till == Setup().PosNumber;
}

void TellFailedPrinter(const TrackRecord& bill, uint16_t document, const BillWatch& watch) {
    if (watch.Paper) return Tell(CloseSays::PrintError, {watch.Paper->Fault()});
    if (bill.PrintFailMask) return Tell(CloseSays::PrintError, {Kitchen_Fault(bill)});
    CDocumentCursor type; // another till was to print it, and doesn't say what is wrong
    type.Read(document);
    Tell(CloseSays::PrintError, {type.Name});
}

bool HasFiscalPrinter(const CDocumentCursor& document) {
    CPrinterCursor printer;
    printer.Read(document.Record.Printer);
    return printer.Record.CountsSales();
}

// It was signed, but this till never heard that it was to print it.
void MakeUpForPaper(const TrackRecord& bill, const CDocumentCursor& document, const BillWatch& watch) {
    const bool isLate = !watch.Paper && !bill.Training;
    const auto sold = isLate && !HasFiscalPrinter(document)
                          ? Document_AtServer({Setup().PosNumber, bill.DocumentType, bill.CloseStamp})
                          : std::optional(bill);
    if (isLate && sold)
        Print_Tell(PosLink_PrintLate(*sold));
    else
        Tell(CloseSays::PrintError, {document.Name});
}

// The server could not sign the sale for which it had asked this till for a number.
void GiveNumberBack(uint16_t document, const BillWatch& watch) {
    CDocumentCursor type;
    const bool isSale = type.Read(document) && !type.Record.NoFinalize;
    if (!isSale || watch.Paper || watch.Number.value_or(0) == 0) return;
    DocumentNumber next(document);
    if (next.Value() == *watch.Number + 1) next.GiveBack();
}

// A day that was closed while this till had no server has ended here, too.
void BookOwnCopyOf(uint32_t day, const TrackRecord& bill) {
    if (day == SystemData_GetCounter32(ReportPeriod::Day)) Client_BookOwnCopy(bill);
}

bool IsLastPart(const TrackRecord& bill) { return bill.PaysByParts ? bill.PartsOpen == 1 : bill.LastSeat != 0; }

template<class C> ChronoList HistoryOf(const std::optional<Net::Reply<C>>& reply) {
    return reply ? ChronoList(reply->Data) : ChronoList();
}

// The server has stored what the guest gave for a document that failed. He may still take it back.
void TakeAsTyped(TrackRecord& bill, const TrackRecord& before) {
    for (TrackRow& row : Rows(bill)) {
        const auto isTyped = [&](const TrackRow& own) {
            return Is(own, RowType::Payment) && !own.Saved && own.Sequence == row.Sequence;
        };
        if (Is(row, RowType::Payment) && AnyRow(before, isTyped)) row.Saved = 0;
    }
}

} // namespace

ServerClose ServerBillDesk::Conclude(TrackRecord& bill, const BillWatch& watch) {
    const Net::News news = *watch.Outcome;
    const bool isClosed = watch.HasClosed();
    const TrackHeader asked = bill;
    const bool isIt = watch.Bill && (isClosed || !ClosesPart || SplitOff_Rest(*watch.Bill));
    if (isIt) static_cast<StoredTrack&>(bill) = *watch.Bill;                               // with what the kitchen has
    if (news == Net::News::HotelNothing) std::ranges::copy(asked.RoomText, bill.RoomText); // for its amount alone
    if (isClosed || news == Net::News::Prebilled) {
        if (watch.Paper) Print_Tell(*watch.Paper); // it may have ended there
        if (ClosesPart) {
            InHand.AwaitsRest = isClosed && !Bill_StoredChecksum(InHand.Bill);
        } else if (isClosed) {
            InHand = {};
        } else {
            InHand = {InHand.Bill, InHand.Waiter};
            InHand.Know(bill);
        }
        return ServerClose::Closed;
    }
    GiveNumberBack(asked.DocumentType, watch);
    if (!ClosesPart) {
        if (watch.Bill) InHand.Know(bill);
        TakeAgain();
    }
    if (news == Net::News::HotelNothing) return ServerClose::AskSeat;
    if (news == Net::News::HotelRefused) return ServerClose::NotPrinted; // told by whoever charges the room
    if (bill.HasCardPayment && bill.PaidTotal < asked.PaidTotal)
        Bill_TellPayments(PaymentCheck::CardTooLow); // another bill was quicker
    else if (bill.RunningTotal > asked.RunningTotal)
        Bill_TellPayments(PaymentCheck::CheckPayments); // or has spent its points
    else
        TellFailedPrinter(bill, asked.DocumentType, watch);
    if (ClosesPart) bill.PrintFailMask = bill.RoundHeader = 0; // nobody stores it, which would find out anew
    return ServerClose::NotPrinted;
}

// Nothing: the link was lost, and the bill is not closed.
std::optional<ServerClose> ServerBillDesk::CloseOnPaper(TrackRecord& bill, uint8_t terminal) {
    const BillKey key = InHand.Bill;
    const auto document = static_cast<uint8_t>(bill.DocumentType);
    const bool printsHere = PrintsHere(document, key, terminal);
    // Another till closes it also while this one is away: only a bill that was stored tells so by being gone.
    const bool isStoredFirst = !printsHere && !ClosesPart;
    const TrackRecord typed = bill;
    if (!NoteSplitOff(bill) || (isStoredFirst && !Store(bill))) return ServerClose::NoAnswer;
    if (bill.ReasonIndex) TakeAsTyped(bill, typed); // nobody has paid it if the refund fails
    bill.DocumentType = document;
    BillWatch watch(key);
    const auto reply = AskOrHangUp<Net::OrderBill>({key.Number, key.Kind, terminal, bill.CurrentOperator, document, 1},
                                                   bill, TakeOrderNumber());
    const bool isCut = !reply && !Server().IsConnected();
    if (!(reply && reply->Answer.IsAccepted()) && !(isCut && isStoredFirst)) {
        if (!reply && !ClosesPart) InHand.Sent = bill;
        Doubt();
        if (isCut) return std::nullopt;
        if (reply && reply->Data) bill = *reply->Data;
        return reply && reply->Data ? ServerClose::NoStock : ServerClose::NoAnswer;
    }
    if (!ClosesPart) { // the server has all of it now, and will soon know more of the kitchen than this till
        for (TrackRow& row : Rows(bill)) row.Saved = 1;
        bill.RoundHeader = 0;
        InHand.Known = bill; // or what was taken back would be told twice
        InHand.Stored = StoredOtherwise;
    }
    watch.Wait();
    return watch.Outcome ? Conclude(bill, watch) : AfterLostLink(bill, watch, printsHere);
}

std::optional<ServerClose> ServerBillDesk::AfterLostLink(TrackRecord& bill, BillWatch& watch, bool printsHere) {
    const uint32_t day = SystemData_GetCounter32(ReportPeriod::Day);
    CDocumentCursor type;
    type.Read(bill.DocumentType);
    const bool isPrinted = watch.Paper && WasPrinted(watch.Paper->Result);
    if (type.Record.NoFinalize) return isPrinted ? ServerClose::Closed : ServerClose::NoAnswer;
    if (!isPrinted) {
        if (!ClientLink_LogOn()) return std::nullopt;
        if (!printsHere && TakeAgain() == OpenAnswer::InUse) watch.Wait(); // the other till is still at it
        if (!WasClosedUnheard(bill, watch, ClosesPart, printsHere)) return std::nullopt;
        if (!ClosesPart) Release(InHand.Bill); // the log-on has taken its table again
    }
    const bool isHis = watch.Bill && IsSameBill(*watch.Bill, bill); // other guests may sit there by now
    if (isHis) static_cast<StoredTrack&>(bill) = *watch.Bill;
    if (watch.Number) {
        bill.CloseStamp = *watch.Number;
        BookOwnCopyOf(day, bill);
    }
    if (!ClosesPart)
        InHand = {};
    else if (isPrinted) // the log-on is still to come
        InHand.AwaitsRest = true;
    else if (InHand.Stored = Bill_StoredChecksum(InHand.Bill); !InHand.Stored && !IsLastPart(bill))
        InHand.Stored = StoredOtherwise; // others have taken the money for the rest
    if (!isPrinted && printsHere) MakeUpForPaper(bill, type, watch);
    return ServerClose::Closed;
}

// The server knows a document again by its number.
ServerClose ServerBillDesk::CloseUnprinted(TrackRecord& bill) {
    if (!ClosesPart && Till_IsClient() && !Stock_CheckTrack(InHand.Bill, bill)) return ServerClose::NoStock;
    if (!ClosesPart && !Store(bill)) return ServerClose::NoAnswer;
    const BillKey key = InHand.Bill;
    if (bill.PrintFailMask) {
        TellFailedPrinter(bill, bill.DocumentType, BillWatch(key));
        return ServerClose::NotPrinted;
    }
    {
        DocumentNumber number(bill.DocumentType);
        if (number.Value() && !number.Use()) return ServerClose::NoAnswer;
        bill.CloseStamp = number.Value();
    }
    const auto document = static_cast<uint8_t>(bill.DocumentType);
    uint32_t day = 0;
    do {
        day = SystemData_GetCounter32(ReportPeriod::Day);
        if (!NoteSplitOff(bill) && Server().IsConnected()) return ServerClose::NoAnswer;
        BillWatch watch(key);
        Server().Send<Net::BillClosed>({key.Number, key.Kind, 1, bill.CurrentOperator, document, 0}, bill);
        watch.Wait();
        if (watch.Outcome) return Conclude(bill, watch);
        // Only the server knows which number a bill has in the hotel.
    } while (ClientLink_LogOn() && (ClosesPart || bill.RoomText[0] || Bill_IsStillOpen(bill)));
    const bool isNumbered = bill.CloseStamp && !bill.Training;
    if (isNumbered && Server().IsStarted() && !IsBookedOnServer(bill))
        return ServerClose::NoAnswer; // others have moved or erased it
    BookOwnCopyOf(day, bill);
    if (!ClosesPart) InHand = {};
    return ServerClose::Closed;
}

// A bill that has changed on the server is shown first: the guest must see what he pays.
ServerClose ServerBillDesk::CloseAs(TrackRecord& bill, uint16_t number) {
    // First: it may wait for the server, and others may order there meanwhile.
    if (AccountRecord account{}; bill.AccountCharge && PosLink_FetchListRecord(account, bill.Customer))
        bill.AccountBalance = account.Balance;
    const Standing now = Reconcile(bill);
    if (now == Standing::Taken) Table_TellHolder(InHand.Bill);
    // They have paid there. What is new here is money, and what comes with it: coins' rounding, offers.
    if (now == Standing::Gone && std::ranges::none_of(Track_NewRows(bill), LineRows)) {
        if (DropRows(bill, [](const TrackRow& row) { return !row.Saved; })) Track_Recompute(bill);
        return Tell(CloseSays::NotNow, {Word("the guests have gone")}), ServerClose::InUse;
    }
    if (now == Standing::Gone) OrdersAllTheSame(bill);
    if (IsElsewhere(now) || now == Standing::Told) return ServerClose::InUse;
    if (now == Standing::Changed)
        return Tell(CloseSays::NotNow, {Word("another till has changed it")}), ServerClose::InUse;
    if (now != Standing::Same) return ServerClose::NoAnswer;
    CDocumentCursor document;
    CPrinterCursor printer;
    const bool prints = document.Read(number) && !document.Record.DisablePrinting;
    printer.Read(document.Record.Printer);
    if (bill.HasStockItems && Till_IsClient()) Stock().ReleaseTrack(StockKey(bill));
    bill.Number = InHand.Bill.Number;
    bill.DocumentType = number;
    bill.Terminal = bill.EntryTerminal = Setup().PosNumber;
    // What is stored only with its document: a guest's part, and a deposit on a bill that stays open.
    if (ClosesPart || document.Record.NoFinalize) PosLink_SignPayments(bill);
    Chrono_SavePending(bill);

    if (prints) {
        if (const auto result = CloseOnPaper(bill, printer.Record.PosId)) return *result;
        return ClosesPart ? ServerClose::NoAnswer : CloseAs(bill, number);
    }
    if (!document.Record.NoFinalize) return CloseUnprinted(bill);
    Track_SetTold(bill, bill);
    return ClosesPart || Store(bill) ? ServerClose::Closed : ServerClose::NoAnswer;
}

ServerClose ServerBillDesk::CloseThere(TrackRecord& bill, uint16_t document) {
    const auto rest = SplitOff_Rest(bill);
    if (Server_IsPlain() && rest) return CloseAtCounter(bill, *rest, document);
    if (Server_IsPlain() && bill.PaysByParts) return SettleAtItsPrinter(bill, document);
    const uint16_t number = bill.Number;
    ClosesPart = IsPartOfBill(bill);
    if (rest) bill.Number = rest->Number;
    const ServerClose result = CloseAs(bill, document);
    if (!rest) return result;
    CDocumentCursor type;
    const bool isPaid = result == ServerClose::Closed && !(type.Read(document) && type.Record.NoFinalize);
    if (isPaid) SplitOff_Settle(bill); // in a client's copy
    if (!SplitOff_Rest(bill)) TakeRest(*rest);
    bill.Number = number;
    return result;
}

CloseAnswer ServerBillDesk::Close(TrackRecord& bill, const CDocumentCursor& document) {
    if (!document.Record.NoFinalize) Bill_AddTruncationRows(bill);
    const WaitBox wait(CloseSays::Executing, {document.Name});
    const TrackRecord before = bill;
    switch (CloseThere(bill, document.Number)) {
    case ServerClose::Closed:
        if (bill.HasCardPayment && document.Record.DisablePrinting) CardSlip_Print(bill, Setup().TicketPrinter);
        Print_Tell(PrintChangeSlip(bill, document.Record));
        return CloseAnswer::Closed;
    case ServerClose::AskSeat: return CloseAnswer::AskSeat;
    case ServerClose::NotPrinted:
    case ServerClose::InUse: break;
    case ServerClose::NoStock: Tell(CloseSays::NoStock); break;
    case ServerClose::NoAnswer: Tell(CloseSays::NotNow, {document.Name}); break;
    }
    TakeAsTyped(bill, before);
    if (bill.HasStockItems && Till_IsClient()) Bill_HoldStock(bill); // the server doesn't
    return CloseAnswer::Refused;
}

bool ServerBillDesk::ClosePart(TrackRecord part, const CDocumentCursor& document) {
    static constexpr Msg waiting{75, "..Waiting for Answer from "};
    const WaitBox wait(waiting);
    const TrackRecord paid = part;
    OpenDrawerFor(paid, document.Record, DrawerMoment::OnRequest);
    const ServerClose answer = CloseThere(part, document.Number);
    if (answer == ServerClose::Closed) OpenDrawerFor(paid, document.Record, DrawerMoment::OnFinalize);
    if (answer == ServerClose::NoAnswer) Tell(CloseSays::NotNow, {document.Name});
    return answer == ServerClose::Closed;
}

bool ServerBillDesk::CloseRefund(TrackRecord& refund) {
    const ServerClose answer = CloseThere(refund, refund.DocumentType);
    const bool isTold = answer == ServerClose::NotPrinted || answer == ServerClose::InUse;
    if (answer != ServerClose::Closed && !isTold) Tell(CloseSays::NotNow, {Word("Refund")});
    return answer == ServerClose::Closed;
}

// The server keeps what is still to be paid. For it no seat is the last one before that has paid. False also when it
// tells that this seat has paid already.
bool ServerBillDesk::StoreSeats(TrackRecord& bill) {
    const int seat = bill.SeatFilter;
    const bool isLast = bill.LastSeat;
    bill.LastSeat = 0;
    Track_OrderHeld(bill);
    const bool isStored = Store(bill);
    bill.LastSeat = isLast;
    return isStored && bill.SeatFilter == seat;
}

bool ServerBillDesk::EndSeats(TrackRecord& bill) { return PosLink_StoreTrack(bill); }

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
