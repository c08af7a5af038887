/*
 * Does for a handheld what needs the server: opens and releases bills, stores, voids, closes and
 * moves them. Each request goes out under the node of its holder, and the lock that the server
 * grants is also noted in TableLocks. The answers become Kept, OpenAnswer or MoveAnswer, where a
 * broken link is told apart from a refusal, as the server may have done the work all the same.
 * Store comes before Complete: the first sends the bill and may leave a watch in ForSlip, the
 * second uses that for the change slip and closes seat by seat where Store has held the document
 * back.
 */
#include "handheld/orders/ServerDesk.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "link/ServerLink.h"
#include "link/protocol/BillCommands.h"
#include "link/protocol/LockList.h"
#include "net/client/BillInHand.h"
#include "net/client/BillNews.h"
#include "net/client/ClosedBills.h"
#include "print/documents/PrintDocument.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/close/Drawer.h"
#include "sale/close/Issue.h"
#include "sale/menus/MenuComposition.h"
#include "sale/table/PriceLists.h"

namespace {

Envelope From(const Holder& holder) { return {.Node = holder.Node}; }

// This till prints itself if the document or its printer can't be read, or if the printer belongs
// to no till.
uint8_t TillThatPrints(uint16_t number) {
    CDocumentCursor document;
    CPrinterCursor printer;
    const bool isKnown = document.Read(number) && printer.Read(document.Record.Printer) && printer.Record.PosId;
    return isKnown ? printer.Record.PosId : Setup().PosNumber;
}

// While the link stands, a missing reply counts as a refusal. Once it is gone nobody knows what
// the server did; the order service then leaves the terminal without an answer, so that it asks
// again.
Kept KeptUnanswered() { return Server().IsConnected() ? Kept::No : Kept::NoAnswer; }

template<class C> Kept KeptBy(const std::optional<Net::Reply<C>>& reply) {
    if (!reply) return KeptUnanswered();
    if (reply->Answer.IsAccepted()) return Kept::Yes;
    // A refusal that brings data with it is about stock.
    return reply->Data ? Kept::NoStock : Kept::No;
}

// Only if nothing is lost by it: every row has its seat, all was paid in one way, and each seat then pays what it owes.
bool IsClosedBySeats(const TrackRecord& bill) {
    CDocumentCursor document;
    if (bill.Kind != HotelKind || bill.SplitCounter < 2 || Setup().BistrotDocument == 0) return false;
    if (bill.VoucherExcess || bill.SlipChange || bill.Currency) return false;
    if (!document.Read(bill.DocumentType) || document.Record.NoFinalize || document.Record.DisablePrinting)
        return false;
    const int payment = FindRow(bill, RowTypes{RowType::Payment});
    const auto isInTheWay = [&](const TrackRow& row) {
        // payment may be -1, but this line is reached only for a payment row, and then FindRow has
        // found one.
        if (Is(row, RowType::Payment)) return Payment_IsCard(row) || row.Item != bill.Row[payment].Item;
        return LineRows(row) && row.Seat == 0;
    };
    if (AnyRow(bill, isInTheWay)) return false;
    // Tried on a copy. When what the seats pay doesn't add up to the total of the bill, it is
    // closed as a whole.
    TrackRecord repaid = bill;
    Track_RepayBySeats(repaid);
    repaid.SeatFilter = 0;
    Track_Recompute(repaid);
    return repaid.PaidTotal == bill.RunningTotal;
}

// Whoever waits for a bill that is printed here opens the drawer himself.
void OpenDrawerOf(const BillWatch& watch, const TrackRecord& bill) {
    CDocumentCursor document;
    if (watch.Paper && document.Read(bill.DocumentType)) OpenDrawerFor(bill, document.Record, DrawerMoment::Either);
}

// The server is told first whose turn it is: the seats before him have paid.
bool CloseSeat(TrackRecord& bill, uint8_t document, const Holder& holder) {
    TrackRecord ofSeat;
    // A seat without lines counts as done, so the loop over the seats goes on.
    if (!Track_CopySeat(ofSeat, bill) || !AnyRow(ofSeat, LineRows)) return true;
    const Net::SaveAndFetch::Question keep{bill.Number, bill.Kind, holder.Waiter,
                                           static_cast<uint8_t>(KitchenTicket::Order)};
    if (!AskOrHangUp<Net::SaveAndFetch>(keep, bill, From(holder))) return false;
    ofSeat.DocumentType = document;
    // The watch stands before the document is asked for, or quick news of the closing could be
    // missed.
    BillWatch watch({bill.Kind, bill.Number});
    const auto reply = AskOrHangUp<Net::OrderBill>(
        {bill.Number, bill.Kind, TillThatPrints(document), holder.Waiter, document, 1}, ofSeat, From(holder));
    if (KeptBy(reply) != Kept::Yes) return false;
    watch.Wait();
    if (!watch.HasClosed()) return false;
    OpenDrawerOf(watch, ofSeat);
    Track_ForgetTakenBack(bill); // the first guest's bill told of it
    return true;
}

// Payments are divided and signed once, before the first seat. The first failure ends it: seats
// before that one have their documents, the others stay open, and Complete raises the alarm.
bool PosLink_OrderBySeat(TrackRecord& bill, uint8_t document, const Holder& holder) {
    Track_RepayBySeats(bill);
    PosLink_SignPayments(bill);
    bill.EntryTerminal = Setup().PosNumber;
    for (uint8_t seat = 1; seat <= bill.SplitCounter; ++seat) {
        bill.SeatFilter = seat;
        if (!CloseSeat(bill, document, holder)) return false;
    }
    return PosLink_StoreTrack(bill);
}

// What a voucher pays too much. The till that asks for a document prints its slip, too.
bool GetsSlip(const TrackRecord& ordered) {
    CDocumentCursor document;
    const bool isDue = ordered.SlipChange && Setup().BonusTicket && document.Read(ordered.DocumentType);
    return isDue && !document.Record.NoFinalize;
}

void GiveChange(const TrackRecord& ordered, BillWatch& watch) {
    CDocumentCursor document;
    // GetsSlip has read this document before the watch was made, so the result isn't checked
    // again.
    document.Read(ordered.DocumentType);
    watch.Wait();
    if (!watch.HasClosed()) return;
    // The bill as it was closed, if the watch has brought it; else as it was ordered.
    TrackRecord bill = watch.Bill.value_or(ordered);
    OpenDrawerOf(watch, bill);
    ChangeSlip_Tell(bill, PrintChangeSlip(bill, document.Record));
}

} // namespace

OpenAnswer ServerDesk::Open(BillKey key, const Holder& holder, TrackRecord& bill) {
    CWaiterCursor waiter;
    const bool signsIn = waiter.Read(holder.Waiter) && waiter.Record.MaxWorkingHours != 0;
    const auto reply =
        AskOrHangUp<Net::OpenBill>({key.Number, key.Kind, holder.Waiter, signsIn, holder.Letter}, {}, From(holder));
    if (!reply) return OpenAnswer::NoAnswer;
    // A bill in the reply means Loaded, whatever the decision says. Loaded without a bill is of no
    // use and becomes NoAnswer.
    const auto answer = reply->Data ? OpenAnswer::Loaded : static_cast<OpenAnswer>(reply->Answer.Decision);
    if (answer != OpenAnswer::New && !reply->Data) return answer == OpenAnswer::Loaded ? OpenAnswer::NoAnswer : answer;
    // The server may give another number than the one asked for; lock and bill go by its number.
    key.Number = static_cast<uint16_t>(reply->Answer.Number);
    TableLocks.Take(key, holder);
    if (reply->Data)
        bill = *reply->Data;
    else
        Track_StampIntoKind(key.Kind, key.Number, bill);
    // An empty bill under a number that may be a part of a split has been paid, and the base of a
    // split isn't opened either. The lock is held by now and must be given back. The caller's
    // record is filled already, so it has to go by the answer.
    const bool isPaidShare = answer == OpenAnswer::New && key.Kind != HotelKind && MayBePart(key.Number);
    if (!isPaidShare && !IsSplitBase(bill)) return answer;
    Release(key, holder);
    return OpenAnswer::NotAllowed;
}

void ServerDesk::Release(BillKey key, const Holder& holder) {
    // A lock that someone else has taken meanwhile stays, so a late release does no harm.
    if (TableLocks.HolderAgainst(key, holder)) return;
    TableLocks.Release(key);
    Server().Send<Net::ReleaseBill>({key.Number, key.Kind, 0, 0}, {}, From(holder));
}

bool ServerDesk::Knows(const Holder& holder, uint16_t order) {
    // Number 0 is an order without a number: it is never known, and the server isn't asked.
    return order && PosLink_WasOrdered(order, From(holder));
}

Kept ServerDesk::Store(TrackRecord& bill, const Holder& holder, uint16_t order) {
    // The order's number travels with the bill; Knows asks for it later, when the terminal repeats
    // itself.
    const Envelope envelope{.Subcode = order, .Node = holder.Node};
    if (bill.HasStockItems && Till_IsClient()) Stock().ReleaseTrack(StockKey(bill)); // the server counts it
    bill.Terminal = Setup().PosNumber;
    // Written before the server is asked, so the history is kept even if no answer comes.
    Chrono_SavePending(bill);
    PosLink_SignPayments(bill); // also if another till prints the document
    const bool isForSeats = IsClosedBySeats(bill);
    if (isForSeats) Track_OrderHeld(bill); // its document comes when the kitchen has it
    // A bill for seats is saved without asking for its document, but keeps DocumentType. Complete
    // puts the same question to IsClosedBySeats again, so what that looks at must not change in
    // between.
    if (bill.DocumentType == 0 || isForSeats)
        return KeptBy(AskOrHangUp<Net::SaveBill>({bill.Number, bill.Kind, holder.Waiter, 1, 1}, bill, envelope));
    const auto document = static_cast<uint8_t>(bill.DocumentType);
    bill.EntryTerminal = Setup().PosNumber;
    // Made before the request for the same reason as in CloseSeat, and dropped below unless the
    // server accepts.
    if (GetsSlip(bill)) ForSlip.emplace(BillKey{bill.Kind, bill.Number});
    const Kept kept = KeptBy(AskOrHangUp<Net::OrderBill>(
        {bill.Number, bill.Kind, TillThatPrints(document), holder.Waiter, document, 1}, bill, envelope));
    if (kept != Kept::Yes) ForSlip.reset();
    return kept;
}

// Runs after a Store that said Yes, when the terminal has its answer already. What fails here
// can't be refused any more, so it becomes an alarm at the till.
void ServerDesk::Complete(TrackRecord& ordered, const Holder& holder) {
    if (ForSlip) GiveChange(ordered, *ForSlip);
    ForSlip.reset();
    if (!IsClosedBySeats(ordered)) return;
    const BillKey key{ordered.Kind, ordered.Number};
    TrackRecord bill{};
    const bool isOpen = Open(key, holder, bill) == OpenAnswer::Loaded; // when the kitchen has it
    if (!isOpen || !PosLink_OrderBySeat(bill, static_cast<uint8_t>(ordered.DocumentType), holder))
        Closing_Alarm(ordered);
    Release(key, holder);
}

Kept ServerDesk::Void(TrackRecord& bill, const Holder& holder) {
    constexpr uint8_t wasStored = 1;
    bill.Terminal = Setup().PosNumber;
    Track_StampNow(bill);
    Chrono_SavePending(bill);
    const Net::VoidBill::Question question{bill.Number, bill.Kind, wasStored, holder.Waiter, 0};
    const auto reply = AskOrHangUp<Net::VoidBill>(question, bill, From(holder));
    if (!reply) return KeptUnanswered();
    // Any reply counts as voided. Its value names the printers that failed, of which the caller
    // warns.
    bill.PrintFailMask = reply->Answer.Value;
    bill.DocumentType = VoidedBill;
    if (Till_IsClient()) BookBill(bill, false);
    return Kept::Yes;
}

Kept ServerDesk::Close(const HxuOrder& order, BillParts& parts, const Holder& holder, uint16_t number) {
    const TrackRecord& paid = parts.Paid;
    CDocumentCursor document;
    // The order service has read this document when it split the bill, so the result isn't
    // checked.
    document.Read(paid.DocumentType);
    Net::Route route{};
    route.Number = paid.Number;
    route.Kind = paid.Kind;
    route.Terminal = TillThatPrints(document.Number);
    route.Operator = holder.Waiter;
    route.Document = static_cast<uint8_t>(document.Number);
    route.HasOrder = 1;
    // With nothing left over the bill ends; otherwise the rest stays open.
    route.EndsBill = parts.Rest.RowCount == 0;
    route.IsNotFiled = document.Record.NoFinalize;
    Envelope envelope = From(holder);
    envelope.Terminal = Setup().PosNumber;
    envelope.Subcode = number;
    Chrono_SavePending(paid);
    // What is sent is the terminal's order, not the bill: the till that prints makes the same
    // split again from the stored bill, in TakeRoutedRows.
    const auto reply = AskOrHangUp<Net::CloseAtRoute>(route, {BytesOf(order).begin(), BytesOf(order).end()}, envelope);
    if (!reply) return KeptUnanswered();
    if (!reply->Answer.IsAccepted()) return Kept::No;
    ChangeSlip_Tell(paid, PrintChangeSlip(parts.Paid, document.Record));
    return Kept::Yes;
}

// Two steps: the server first says whether the target can be had and which number it has, then
// takes the bill there. No value means that the link broke and the outcome is unknown.
std::optional<MoveAnswer> ServerDesk::Move(TrackRecord& bill, BillKey target, const Holder& holder, uint16_t order) {
    const auto unanswered = [] { return Server().IsConnected() ? std::optional(MoveAnswer::Failed) : std::nullopt; };
    const auto prepared =
        AskOrHangUp<Net::PrepareTransfer>({bill.Number, target.Number, bill.Kind, 0, target.Kind, holder.Waiter},
                                          {target.Kind, target.Number, {}, bill.SplitId}, From(holder));
    if (!prepared) return unanswered();
    const auto answer = static_cast<MoveAnswer>(prepared->Answer.Result);
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined) return answer;
    target.Number = static_cast<uint16_t>(prepared->Answer.To); // of joined tables the one with the bill
    const auto moved =
        AskOrHangUp<Net::TransferBill>({bill.Number, target.Number, bill.Kind, target.Kind, holder.Waiter}, bill,
                                       {.Subcode = order, .Node = holder.Node});
    const bool isMoved = moved && moved->Answer.Result;
    // Replaces the stored part of the record; what TrackRecord adds to that stays as it was.
    if (isMoved && moved->Data) static_cast<StoredTrack&>(bill) = *moved->Data;
    const bool joins = isMoved && answer == MoveAnswer::Joined;
    // Joined bills may make a menu together, which has to be stored again. If that fails the move
    // still counts.
    if (joins && Menu_ComposeJoined(bill, PriceList_Of(bill, holder.Waiter))) Store(bill, holder, order);
    // Comes before the reply is judged, so the target doesn't stay locked after a failed transfer.
    Release(target, holder);
    if (!moved) return unanswered();
    return isMoved ? answer : MoveAnswer::Failed;
}

// The server calls the course; the record here isn't changed and the reply isn't looked at. Unlike
// Release, this gives up the lock at the till without sending ReleaseBill.
void ServerDesk::CallNextCourse(TrackRecord& bill, const Holder& holder) {
    AskOrHangUp<Net::NextCourse>({bill.Number, bill.Kind, holder.Waiter}, {}, From(holder));
    TableLocks.Release({bill.Kind, bill.Number});
}
