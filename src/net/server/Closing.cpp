// How a bill becomes a document in a shop of several tills. The till that prints gives the number, the server signs,
// that till prints, the server books. A signed bill is a sale whatever becomes of the link or the power: only its till
// can take it back, by saying that it did not print.
#include "net/server/OpenBills.h"

#include "bill/ChronoFiles.h"
#include "bill/TrackIndex.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "core/Checksum.h"
#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/cards/CardPoints.h"
#include "data/records/DocumentRanges.h"
#include "data/records/Documents.h"
#include "data/records/DrawerLabels.h"
#include "data/system/SetupRecord.h"
#include "fiscal/rows/AuditTrail.h"
#include "journal/reader/Lookup.h"
#include "link/protocol/OlderTills.h"
#include "net/client/BillInHand.h"
#include "platform/Thread.h"
#include "print/devices/Dispenser.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Issue.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/BillCustomer.h"
#include "sale/table/SplitOff.h"

namespace Net {
namespace {

// Closings_Watch holds both waits to this, for the number and for the paper. WaitFor starts the
// clock anew at each step, so a slow till may take up to 90 seconds twice.
constexpr uint32_t PaperMs = 90'000; // for a till to print
// IsBooked looks through these when a till asks again. The 257th closing pushes out the first, and
// from then on only the journal can tell that the first one is booked.
constexpr size_t RememberedDocuments = 256;

DocumentRecord DocumentOf(const TrackHeader& bill) {
    CDocumentCursor document;
    document.Read(bill.DocumentType);
    return document.Record;
}

// A bill that goes to a hotel room has no number: it is known by where and when it was opened.
std::array<uint32_t, 3> NameOf(const TrackHeader& bill) {
    // With a CloseStamp, the till, the document type and the number are enough. Without one,
    // UINT32_MAX stands where the type would be, so that a checksum is not taken for a document
    // number.
    if (bill.CloseStamp) return {bill.EntryTerminal, bill.DocumentType, bill.CloseStamp};
    // Parts of one table share kind, number and opening time, so PartsClosed, SeatFilter and the
    // total are there to tell them apart. A repeated request must carry the same seven values, or
    // it gets another name.
    const uint32_t marks[] = {bill.Kind,
                              bill.Number,
                              bill.OpenDate,
                              bill.OpenTime,
                              bill.PartsClosed,
                              bill.SeatFilter,
                              static_cast<uint32_t>(bill.RunningTotal)};
    return {bill.EntryTerminal, UINT32_MAX, Crc32_Compute(BytesOf(marks))};
}

// The closing is the caller's from now on.
std::optional<OpenClosing> TakeClosing(_CPosServer& server, BillKey key, ClosingStep step, uint8_t target) {
    // The step and the till must match as well as the bill, so an answer from another till, or one
    // meant for an earlier step, finds nothing.
    const auto found = std::ranges::find_if(server.Closings, [&](const OpenClosing& closing) {
        return KeyOf(closing.Bill) == key && closing.Waits == step && closing.Target == target;
    });
    if (found == server.Closings.end()) return std::nullopt;
    OpenClosing closing = std::move(*found);
    // It leaves the list before anyone acts on it, so the same answer arriving twice cannot sign
    // or book twice. A caller that still has to wait must put it back with WaitFor.
    server.Closings.erase(found);
    return closing;
}

void WaitFor(_CPosServer& server, OpenClosing closing, ClosingStep step) {
    closing.Waits = step;
    closing.Since = Ticks_Now();
    server.Closings.push_back(std::move(closing));
}

// Being connected is not enough: a till that noted 3 log-ons when the closing began and has 4 now
// was away in between, and may have lost what it knew of the bill.
bool HasStayed(_CPosServer& server, uint8_t till, uint32_t logOns) {
    return server.SlotOf(till) && server.LogOns[till] == logOns;
}

// The bill is open as before. A part that was split off goes back to its till, which alone keeps it.
void GiveBack(_CPosServer& server, OpenClosing& closing, News news = News::JobEnded) {
    TrackRecord& bill = closing.Bill;
    // Only a plain failure without a PrintFailMask sets this. A refusal by the hotel comes with
    // its own news and leaves it at 0.
    bill.PrintFailed = news == News::JobEnded && !bill.PrintFailMask;
    bill.OnServer = 0;
    // The type and number belong to the attempt that failed. Left in place, they would give the
    // open bill the name of that document in NameOf.
    bill.DocumentType = 0;
    bill.CloseStamp = 0;
    const Audience asker = server.Till(closing.AskedBy);
    if (IsPartOfBill(bill)) {
        const bool isSplitOff = SplitOff_Rest(bill).has_value();
        // There is one place per till, so a newer part replaces an older one. Kitchen_TakeMade
        // collects it when the till sends the bill again.
        if (isSplitOff && !HasStayed(server, closing.AskedBy, closing.AskerLogOns))
            server.Unheard.insert_or_assign(closing.AskedBy, bill);
        // The part travels with the news only if it was split off and its till understands parts
        // given back. Otherwise the till hears the news alone.
        const bool isTaken = isSplitOff && TillKnows(closing.AskedBy, LinkLevel::PartsGivenBack);
        return server.Tell(asker, KeyOf(bill), news, isTaken ? &bill : nullptr);
    }
    // Pouring and giving up the refund may change the bill, so both come before it is saved and
    // sent out.
    Dispenser_Pour(server, bill);
    Refund_GiveUp(bill);
    Track_Save(bill.Kind, bill.Number, bill);
    // The asker hears the reason first. The release then goes to everyone but him, so that he does
    // not get the bill twice.
    server.Tell(asker, KeyOf(bill), news, &bill);
    Track_Release(server, Everyone - asker, KeyOf(bill), &bill);
}

// A till that was away while the kitchen printed has found the bill still open, and asks for it again.
void AskForNumber(_CPosServer& server, OpenClosing closing) {
    if (!HasStayed(server, closing.Target, closing.TargetLogOns)) return GiveBack(server, closing);
    const TrackRecord& bill = closing.Bill;
    // The answer comes back as DocumentNumbered. The push must stand before WaitFor, because bill
    // refers into closing, which is moved away there.
    server.Push<PrintAtTerminal>(server.Till(closing.Target),
                                 {bill.CurrentOperator, bill.DocumentType, bill.Number, bill.Kind, bill.Training});
    WaitFor(server, std::move(closing), ClosingStep::Number);
}

// Without a document on paper the till has numbered it itself.
void BookUnprinted(_CPosServer& server, OpenClosing closing) {
    ClosedBill closed(closing.Bill);
    // Only the copy for the queue is changed. If it cannot be saved, GiveBack still has the bill
    // as it came.
    closed.Bill.KeepBill = closed.Bill.OnServer = 0;
    closed.Bill.DocumentPrinted = 1;
    closed.Bill.ShortSignature[0] = 0; // of the table's last order
    if (!closed.Save()) return GiveBack(server, closing);
    Document_RegisterClosed(server, closed, closing.Target, closing.AskedBy);
}

using NextStep = void (*)(_CPosServer&, OpenClosing);

// The queue has it before the hotel is asked: whenever the power goes, the next start finds out who has the charge.
void ChargeRoom(_CPosServer& server, OpenClosing closing) {
    // Shared, because the hotel's callbacks need the queued copy and the result after this
    // function has returned.
    const auto closed = std::make_shared<ClosedBill>(closing.Bill);
    closed->Bill.KeepBill = closed->Bill.OnServer = closed->Bill.DocumentPrinted = 0;
    if (!closed->Save()) return GiveBack(server, closing);
    const auto result = std::make_shared<HotelResult>();
    // The callback that follows learns only yes or no. The shared result keeps the difference
    // between nothing to charge and a refusal, which decides the news for the till.
    const auto post = [result](TrackRecord& bill) {
        return (*result = HotelPlugin_PostTrack(bill)) == HotelResult::Sent;
    };
    const auto then = [&server, closing, closed, result](TrackRecord& bill, bool isPosted) mutable {
        // No charge was made, so the entry must leave the queue before the bill is opened again,
        // or it would count as a sale while its table is still open.
        if (!isPosted) {
            closed->Withdraw();
            closing.Bill = bill;
            return GiveBack(server, closing,
                            *result == HotelResult::NothingToCharge ? News::HotelNothing : News::HotelRefused);
        }
        // The bill comes back from the hotel with what the posting wrote in it. It was posted from
        // closing.Bill, where OnServer may still be set, so the flags are cleared a second time.
        closed->Bill = bill;
        closed->Bill.KeepBill = closed->Bill.OnServer = 0;
        closed->SavePrinted();
        Document_RegisterClosed(server, *closed, closing.Target, closing.AskedBy);
    };
    server.Hotel.Post({closing.Bill, true, post, then});
}

void AfterOrder(_CPosServer& server, OpenClosing closing, NextStep goOn) {
    // When a card falls short, Cards_Cover has already spread the payments anew, and the till gets
    // the bill back with those rows.
    if (!Cards_Cover(server, closing.Bill)) return GiveBack(server, closing);
    const TrackRecord& due = closing.Bill;
    // With a document he pays here: the room is left over from a till whose power went.
    const bool isForRoom = due.RoomText[0] && !due.HotelOrderNumber && !due.DocumentType;
    // A bill that already has a HotelOrderNumber takes the ordinary way, so its room is not
    // charged again.
    if (isForRoom) return ChargeRoom(server, std::move(closing));
    goOn(server, std::move(closing));
}

void AfterKitchen(_CPosServer& server, OpenClosing closing, NextStep goOn) {
    // A document with NoFinalize leaves the table open, so what is held back stays held. Any other
    // document ends the bill, and held rows must be ordered now.
    if (!DocumentOf(closing.Bill).NoFinalize) Track_OrderHeld(closing.Bill);
    const bool isOrdered = closing.Bill.SeatFilter || closing.Bill.PaysByParts; // with the whole bill
    if (isOrdered || !Kitchen_IsDue(closing.Bill)) return AfterOrder(server, std::move(closing), goOn);
    StockDocument_WriteForTrack(closing.Bill);
    // The closing is copied into the callback and is in no list while the kitchen prints. Only
    // AskForNumber puts it among those that Closings_Watch looks after.
    const auto then = [&server, closing, goOn](TrackRecord& bill, bool printed) mutable {
        closing.Bill = bill;
        if (!printed) return GiveBack(server, closing);
        // A part is not saved here, since under its kind and number the whole table is stored.
        if (!IsPartOfBill(bill)) Track_Save(bill.Kind, bill.Number, bill); // with what the kitchen has
        AfterOrder(server, std::move(closing), goOn);
    };
    server.Printer.Post({closing.Bill, true, Kitchen_Print, then});
}

// A part never takes the place of the bill that it is a part of.
bool Keep(_CPosServer& server, const _CPosPeer& from, const Holder& holder, BillKey key, TrackRecord& bill) {
    bill.Kind = key.Kind;
    bill.Number = key.Number;
    bill.CurrentOperator = holder.Waiter;
    bill.PrintFailed = 0;
    // For a part nothing is stored, locked or booked from stock here, and the caller goes on as if
    // it had been kept.
    if (IsPartOfBill(bill)) return true;
    // Marks the stored bill as being in the server's hands. GiveBack and the closing steps clear
    // it again.
    bill.OnServer = 1;
    if (bill.ReasonIndex) Refund_MarkMoney(bill);
    Stock_Book(server, bill);
    return Track_SaveAndLock(server, from, holder, key, bill);
}

void PosServer_OrderTrack(Call<OrderBill>& call) {
    _CPosServer& server = call.Server;
    const OrderBill::Question asked = call.Question;
    const BillKey key = OrCounterSale(call.Key(), asked.Waiter, call.From);
    if (call.WaitsFor(key)) return;
    TrackRecord& bill = call.Data;
    // Only such a till gets the stock check, and an answer as soon as the bill is kept. The others
    // hear at once only of a refusal, and otherwise through the later news.
    const bool isAnswered = asked.ChecksStock == 1;
    if (!MayWrite(server, call.From, key) || (bill.Training && Books_Missing(bill))) return call.Accept(false);
    Kitchen_TakeMade(server, call.From, bill);
    if (isAnswered && !IsPartOfBill(bill) && !Stock_CheckTrack(call.From, key, bill))
        return call.Reply(Verdict::Of(false), bill);

    // A route for the document goes before the till that was asked for, and that before the asker.
    // With no route and Terminal 0, a request from till 3 prints at till 3.
    const uint8_t routed = DocRoute_FindTerminal(bill.DocumentType, key);
    const uint8_t target = routed ? routed : asked.Terminal ? asked.Terminal : call.From.Terminal;
    // The printing till, not the asking one, becomes part of the document's name in NameOf and
    // decides how deposits are counted in Document_RegisterClosed.
    bill.EntryTerminal = target;
    if (!Keep(server, call.From, call.As(asked.Waiter), key, bill)) return call.Accept(false);
    call.NoteOrder();
    if (isAnswered) call.Accept();
    const uint8_t asker = call.From.Terminal;
    // Both log-on counts are noted now, before the kitchen prints, because HasStayed compares them
    // with the counts found afterwards.
    AfterKitchen(server, {bill, asker, target, server.LogOns[asker], server.LogOns[target]}, AskForNumber);
}

// The table stays open, with the time of its last order. It is stored as told before its till prints: the guests may
// have the paper when the power goes. Without paper it is given back as it was.
bool SignPrebill(TrackRecord& bill) {
    // Signing stamps the bill with the present moment, so the old stamp is put back whether or not
    // it succeeds.
    const uint32_t date = bill.StampDate, time = bill.StampTime;
    const bool isSigned = Document_SignOnServer(bill);
    bill.StampDate = date;
    bill.StampTime = time;
    if (!isSigned || IsPartOfBill(bill)) return isSigned;
    // The mark goes on a copy, and only the copy is stored. The closing keeps the unmarked bill,
    // which GiveBack saves over it if no paper comes out.
    TrackRecord told = bill;
    Bill_SetTold(told, told);
    Track_Save(told.Kind, told.Number, told);
    return true;
}

bool Sign(OpenClosing& closing) {
    if (DocumentOf(closing.Bill).NoFinalize) return SignPrebill(closing.Bill);
    const auto closed = std::make_shared<ClosedBill>(closing.Bill);
    if (!Document_QueueSigned(*closed)) return false;
    // From here on this pointer tells the two kinds apart: set, it is a sale waiting in the queue;
    // empty, it is a prebill whose table stays open.
    closing.Signed = closed;
    return true;
}

void PosServer_DocumentNumbered(Call<DocumentNumbered>& call) {
    _CPosServer& server = call.Server;
    auto closing = TakeClosing(server, call.Key(), ClosingStep::Number, call.From.Terminal);
    if (!closing) return;
    // On failure Value holds the printer, not a document number, so it must not get into
    // CloseStamp.
    if (call.Question.HasFailed) {
        Audit_PrinterFailed(call.Question.Operator, static_cast<uint8_t>(call.Question.Value), call.From.Terminal);
        return GiveBack(server, *closing);
    }
    closing->Bill.CloseStamp = call.Question.Value;
    if (DispenserPlugin_IsBound()) Dispenser_Pour(server, closing->Bill); // once, also when the paper fails
    if (!Sign(*closing)) return GiveBack(server, *closing);

    // A sale was signed on its queued copy, so the till must print from that one. The bill in the
    // closing has no signature.
    TrackRecord& bill = closing->Signed ? closing->Signed->Bill : closing->Bill;
    server.Tell(Only(call.From), KeyOf(bill), closing->Signed ? News::CloseHere : News::PrebillHere, &bill,
                closing->AskedBy);
    if (bill.SeatFilter) server.Tell(AllBut(call.From), KeyOf(bill), News::AlarmOver);
    WaitFor(server, std::move(*closing), ClosingStep::Paper);
}

// A till whose disk was put back gives its numbers again.
bool IsOlderSale(uint32_t date, uint32_t time, const TrackHeader& bill) {
    // The last two digits of the time are dropped for the comparison: 143025 becomes 1430.
    return Track_IsStampedAfter(bill, date, time / 100);
}

// A till that missed the answer asks again. It needs the number that its bill has in the hotel.
bool IsBooked(const _CPosServer& server, TrackRecord& bill) {
    // Without a number or a room there is nothing to look up in the journal, and only the
    // remembered documents can answer.
    const bool isOnRoom = bill.RoomText[0] != 0;
    const auto booked = bill.CloseStamp || isOnRoom
                            ? Journal_FindTrack(bill, bill.Training ? Journal::Training : Journal::Main)
                            : std::nullopt;
    // Guests of one table may have the same on one room.
    const bool isIt = booked && !IsOlderSale(booked->Bill.StampDate, booked->Bill.StampTime, bill) &&
                      (!isOnRoom || (booked->Bill.HotelOrderNumber == HotelPlugin_LastOrder(bill) &&
                                     Text(booked->Bill.RoomText) == Text(bill.RoomText)));
    // Copied into the bill so that the answer to the till carries the hotel's number.
    if (isIt) bill.HotelOrderNumber = booked->Bill.HotelOrderNumber;
    // Document_RegisterClosed notes each document here whether or not it could be booked at once,
    // so a sale still waiting in the queue is found too.
    return isIt || std::ranges::any_of(server.LastClosed, [&, name = NameOf(bill)](const ClosedDocument& last) {
               return last.Name == name && !IsOlderSale(last.Date, last.Time, bill);
           });
}

void PosServer_TrackClosed(Call<BillClosed>& call) {
    _CPosServer& server = call.Server;
    const uint8_t till = call.From.Terminal;
    const BillKey key = OrCounterSale(call.Key(), call.Question.Waiter, call.From);
    // The same message has two uses: it confirms the paper the server is waiting for, or it brings
    // a bill that the till closed by itself. The waiting closing must be tried first.
    if (auto closing = TakeClosing(server, key, ClosingStep::Paper, till)) {
        if (!closing->Signed) return GiveBack(server, *closing);
        return Document_RegisterClosed(server, *closing->Signed, till, closing->AskedBy);
    }
    if (call.WaitsFor(key)) return;
    TrackRecord& bill = call.Data;
    bill.Number = key.Number;
    // This must come before the checks for a new sale. Its table may be gone by now, and a repeat
    // that got past them would be booked twice.
    if (IsBooked(server, bill)) return server.Tell(Only(call.From), key, News::ClosedByYou, &bill); // it comes late
    // A whole bill for a room whose table is no longer stored is refused, since another till may
    // have closed it.
    const bool isGone = bill.RoomText[0] && !IsPartOfBill(bill) && !Track_Exists(key.Kind, key.Number);
    const bool mayClose = !isGone && MayWrite(server, call.From, key) && !(bill.Training && Books_Missing(bill));
    if (!mayClose || !Keep(server, call.From, call.As(call.Question.Waiter), key, bill))
        return server.Tell(Only(call.From), key, News::JobEnded);
    Kitchen_TakeMade(server, call.From, bill);
    Dispenser_Pour(server, bill);
    // Asker and target are the same till. The target's log-ons are left out, as only AskForNumber
    // compares them and this bill goes to BookUnprinted.
    AfterKitchen(server, {bill, till, till, server.LogOns[till]}, BookUnprinted);
}

// The stamp is taken from the bill, so it must be stamped first. A cancelled document signs the
// opposite amount: 500 and then -500 leave nothing.
void SignGameRefund(const TrackRecord& bill, int32_t amount) {
    if (amount == 0 || bill.Training || DocumentOf(bill).NoFinalize) return;
    NF525_SignDocument({.Stamp = Stringx("|6#|6#", {+bill.StampDate, +bill.StampTime}),
                        .Operator = bill.CurrentOperator,
                        .Number = GameRefundLabel,
                        .Description = "Refund Game       ",
                        .Total = amount,
                        .RowAmount = amount,
                        .Terminal = bill.Terminal});
}

void PosServer_JobDone(Call<JobFailed>& call) {
    auto closing = TakeClosing(call.Server, call.Key(), ClosingStep::Paper, call.From.Terminal);
    if (!closing) return;
    if (ClosedBill* closed = closing->Signed.get()) {
        closed->Bill.DocumentPrinted = 0; // so a start looks whether it was cancelled
        closed->Save();
        Document_Cancel(closed->Bill);
        SignGameRefund(closed->Bill, -closed->Bill.ExcludedPayments); // which its next document pays again
        // Withdrawn last: while the cancelling is under way, the entry in the queue is what a new
        // start would find.
        closed->Withdraw();
    }
    GiveBack(call.Server, *closing);
}

void PosServer_PrebillDone(Call<PrebillDone>& call) {
    _CPosServer& server = call.Server;
    auto closing = TakeClosing(server, KeyOf(call.Data), ClosingStep::Paper, call.From.Terminal);
    if (!closing) return;
    // News of a prebill does not settle a signed sale. It goes back to waiting for its own paper,
    // with a fresh 90 seconds.
    if (closing->Signed) return WaitFor(server, std::move(*closing), ClosingStep::Paper);
    TrackRecord& bill = closing->Bill;
    // Only the lowest bit counts, so 0 and 2 both mean that no paper came out.
    if (!(call.Question.IsPrinted & 1)) {
        Document_Cancel(bill);
        return GiveBack(server, *closing);
    }
    const BillKey key = KeyOf(bill);
    if (IsPartOfBill(bill)) {
        // The stored table is loaded over the part, which is why the key was copied before. The
        // asker then gets the whole table, not the part.
        if (Track_Load(key.Kind, key.Number, bill))
            server.Tell(server.Till(closing->AskedBy), key, News::Prebilled, &bill);
        return;
    }
    Chrono_DocumentIssued(bill);
    Chrono_SavePending(bill);
    bill.DocumentType = 0;
    bill.OnServer = 0;
    Bill_SetTold(bill, bill);
    bill.TimerStopped |= Track_AllCoursesCalled(bill);
    Dispenser_Pour(server, bill);
    Track_Save(key.Kind, key.Number, bill);
    // The lock stays only when the asking till printed it itself, did not ask to tell all, and the
    // bill keeps a chronology. The others then merely hear that the bill has changed.
    const bool isReleased = call.Question.TellsAll == 1 || bill.NoChronology || closing->AskedBy != closing->Target;
    const Audience told = isReleased ? Everyone : Only(call.From);
    server.Tell(told, key, News::Prebilled, &bill, call.From.Index);
    server.Tell(Everyone - told, key, News::Changed, &bill);
    if (isReleased) server.Locks.Release(key);
}

// Once the void has booked it, which waits while the disk is full.
void TellGivenBack(_CPosServer& server, const TrackRecord& erased, uint8_t giver) {
    constexpr uint32_t retryMs = 1000;
    const auto again = [&server, giver](TrackRecord& bill, bool) { TellGivenBack(server, bill, giver); };
    // While the bill is still stored, an empty job is posted that calls this again a second later.
    // The erased bill travels along, as its rows are needed at the end.
    if (TrackHeader there; Track_LoadHeader(erased.Kind, erased.Number, there) && IsSameBill(there, erased))
        return server.Printer.Post({erased, false, [](TrackRecord&) { return true; }, again, retryMs});
    for (const TrackRow& row : Rows(erased)) {
        // Rows without a till and those of the giver are passed over. A payment from till 5 on a
        // bill voided at till 2 sends new deposits to both.
        if (!Is(row, RowType::Payment) || row.Till == 0 || row.Till == giver) continue;
        PosServer_PushDeposits(server, row.Till);
        PosServer_PushDeposits(server, giver);
    }
}

// Of a part that was split off, the rest of its table stays open.
void TellVoided(_CPosServer& server, const TrackRecord& voided, bool isPart, std::span<const uint16_t> members) {
    if (voided.HasStockItems) Stock_PushLevels(server, nullptr); // also what was taken off before
    if (TrackRecord rest{}; isPart && Track_Load(voided.Kind, voided.Number, rest))
        return server.Tell(Everyone, KeyOf(voided), News::Changed, &rest);
    for (const uint16_t member : members) Track_Forget(server, Everyone, {voided.Kind, member});
    Track_Forget(server, Everyone, KeyOf(voided));
}

// The kitchen hears of it, which takes its time.
void PosServer_CloseTrack(Call<VoidBill>& call) {
    _CPosServer& server = call.Server;
    const BillKey key = OrCounterSale(call.Key(), call.Question.Waiter, call.From);
    if (call.WaitsFor(key)) return;
    // A repeated request is known by its node and subcode. It must not void again, since the same
    // number may already hold a new bill.
    if (server.Orders.Has(call.Head.Node, call.Head.Subcode)) { // only its answer was lost
        if (!Track_Exists(key.Kind, key.Number)) Track_Forget(server, Everyone, key);
        return call.Reply();
    }
    if (!MayWrite(server, call.From, key)) return call.Refuse();
    TrackRecord& bill = call.Data;
    Kitchen_TakeMade(server, call.From, bill);
    bill.Kind = key.Kind;
    bill.Number = key.Number;
    bill.CurrentOperator = call.Question.Waiter;
    // Keeps the reason within 0 to 31: a 37 would become 5.
    bill.VoidReason = call.Question.Reason & 31;
    const bool isPart = SplitOff_Rest(bill).has_value();
    const auto stored = std::make_shared<TrackRecord>();
    if (!isPart) Track_Load(key.Kind, key.Number, *stored);
    if (bill.OpenDate == 0) { // stored only while its refund was to be printed
        bill.OpenDate = stored->OpenDate;
        bill.OpenTime = stored->OpenTime;
    }
    // The members are listed and the bill copied before the void runs, because the callback needs
    // both as they were.
    const auto then = [&server, stored, asker = call.Back(), members = TrackIndex_Members(bill.Kind, bill.Number),
                       head = call.Head, isPart, poured = bill](TrackRecord& voided, bool isVoided) {
        if (!isVoided) return server.Answer(asker, {{.Command = Refused, .Param1 = head.Param1}, {}});
        // Noted only after success, so a void that failed can be sent again and is then really
        // tried.
        server.Orders.Note(head.Node, head.Subcode);
        const LinkFrame answer = AnswerOf<VoidBill>({{.Value = voided.PrintFailMask}}); // who has not heard of it
        // The stored bill is used, not the voided one, because its payment rows show which tills
        // had taken deposits.
        if (!isPart) TellGivenBack(server, *stored, asker.Terminal);
        if (poured.CreditMode) Dispenser_TellClient(server, poured, true);
        TellVoided(server, voided, isPart, members);
        server.Answer(asker, answer);
    };
    server.Printer.Post({bill, true, Bill_VoidHere, then});
}

constexpr Handler ClosingFamily[] = {
    OnOrRefuse<PosServer_OrderTrack>(),  On<PosServer_DocumentNumbered>(),
    OnOrRefuse<PosServer_TrackClosed>(), On<PosServer_JobDone>(),
    OnOrRefuse<PosServer_PrebillDone>(), OnOrRefuse<PosServer_CloseTrack>(),
};

} // namespace
} // namespace Net

Handlers ClosingHandlers() { return Net::ClosingFamily; }

void Kitchen_TakeMade(_CPosServer& server, const _CPosPeer& from, TrackRecord& bill) {
    const auto made = server.Unheard.find(from.Terminal);
    if (made == server.Unheard.end()) return;
    const auto rest = SplitOff_Rest(made->second);
    const bool isBack = rest && IsSameBill(*rest, bill); // on its table, whose own rows are stored
    // A kept part that fits neither this bill nor its table stays where it is, for a later request
    // from the same till.
    if (!isBack && !IsSameBill(made->second, bill)) return;
    Track_TakeMade(bill, made->second, isBack);
    // Events are matched by position, and only as far as both bills have them: with 5 and 3, the
    // first three. What the kitchen knows is only ever added.
    for (int i = 0; i < std::min(+bill.EventCount, +made->second.EventCount); i++)
        if (!bill.Events[i].IsRound) bill.Events[i].KitchenKnows |= made->second.Events[i].KitchenKnows;
    server.Unheard.erase(made);
}

void Closings_Watch(_CPosServer& server) {
    for (auto at = server.Closings.begin(); at != server.Closings.end();) {
        // A till that has gone is not given the rest of its time. Its closing is settled at the
        // next look.
        if (server.SlotOf(at->Target) && Ticks_Now() - at->Since < Net::PaperMs) {
            ++at;
            continue;
        }
        // Taken out of the list before it is settled. The erase gives the next place, so the loop
        // goes on without skipping one.
        OpenClosing closing = std::move(*at);
        at = server.Closings.erase(at);
        if (closing.Signed) {
            Document_RegisterClosed(server, *closing.Signed, closing.Target, closing.AskedBy);
            continue;
        }
        const bool isPrebill = closing.Waits == ClosingStep::Paper; // which its guests may have
        // SignPrebill stored the bill as told, but GiveBack saves this copy over it, so it must
        // carry the mark too.
        if (isPrebill && !IsPartOfBill(closing.Bill)) Bill_SetTold(closing.Bill, closing.Bill);
        Net::GiveBack(server, closing);
    }
}

bool Cards_Cover(const _CPosServer& server, TrackRecord& bill) {
    // What waiting closings will take counts as spent already. With 5000 on the card and 3000 in
    // another closing, 2000 are left, and a row of 2500 is short. An unknown card has 0.
    const auto creditOf = [&](uint16_t card) -> std::optional<int32_t> {
        int32_t credit = Card_Balance(card).value_or(CardBalance{}).Amount;
        for (const OpenClosing& other : server.Closings)
            for (const TrackRow& row : Rows(other.Bill))
                if (Payment_IsCard(row) && row.Item == card) credit -= static_cast<int32_t>(row.Amount);
        return std::max(credit, 0);
    };
    const auto isShort = [&](const TrackRow& row) {
        return Payment_IsCard(row) && creditOf(row.Item) < static_cast<int32_t>(row.Amount);
    };
    // A prebill takes no money yet, so neither cards nor points can stop it.
    if (Net::DocumentOf(bill).NoFinalize) return true;
    int points = 0;
    for (const OpenClosing& other : server.Closings)
        if (other.Bill.PromotionCard == bill.PromotionCard) points += Card_PointsSpentOn(other.Bill);
    const bool hasPoints = Fidelity_HasPoints(bill, points); // all that was paid looks like a deposit here
    if (!AnyRow(bill, isShort)) return hasPoints;
    // The payments are changed in the caller's bill even though the answer is false, so the caller
    // must hand that bill back, not an older copy.
    Track_RedistributeCardPayments(bill, creditOf);
    return false;
}

bool Document_SignOnServer(TrackRecord& bill) {
    Track_StampNow(bill);
    Net::SignGameRefund(bill, bill.ExcludedPayments);
    return Document_Register(bill);
}

bool Document_QueueSigned(ClosedBill& closed, const std::function<void()>& whenQueued) {
    TrackRecord& bill = closed.Bill;
    bill.KeepBill = bill.OnServer = bill.DocumentPrinted = 0;
    bill.ShortSignature[0] = 0;
    // Saved before it is signed, so that a signature never exists without an entry in the queue.
    // If signing fails, the entry is withdrawn again.
    if (!closed.Save()) return false;
    if (whenQueued) whenQueued();
    if (!Document_SignOnServer(bill)) {
        closed.Withdraw();
        return false;
    }
    closed.SavePrinted(); // by its till, not here
    return true;
}

void Document_RegisterClosed(_CPosServer& server, ClosedBill& closed, uint8_t closedBy, uint8_t askedBy) {
    const BillKey key = KeyOf(closed.Bill);
    // Must be worked out before ReplaceOpen, while the table still stands as it was. It decides
    // whether the table itself is deleted below.
    const bool isLastPart = closed.Bill.PaysByParts && closed.Bill.PartsOpen == 1 && !closed.Bill.ClosedOnce &&
                            Bill_IsStillOpen(closed.Bill);
    const std::vector<uint16_t> members = TrackIndex_Members(closed.Bill.Kind, closed.Bill.Number);
    TrackRecord poured = closed.Bill; // that stays as it was signed
    Dispenser_Pour(server, poured);
    Chrono_DocumentIssued(closed.Bill);
    Chrono_SavePending(closed.Bill);
    closed.ReplaceOpen();
    PaidAlone_Compare(closed.Bill);
    if (closed.Bill.HasStockItems) Stock_PushLevels(server, &closed.Bill);
    // Done before booking, so the sale is stored without these tills, and the loop after it sends
    // no deposits for them.
    if (!TillKnows(closed.Bill.EntryTerminal, LinkLevel::Deposits)) // it counts them as its own
        for (TrackRow& row : Rows(closed.Bill)) row.Till = 0;
    closed.Book(); // or the queue does it
    for (const TrackRow& row : Rows(closed.Bill))
        if (Is(row, RowType::Payment) && row.Till) PosServer_PushDeposits(server, row.Till);
    if (isLastPart) Track_DeleteByOwner(key.Kind, key.Number);
    if (isLastPart) Track_DeleteForGood(key.Kind, key.Number);
    server.LastClosed.push_back({Net::NameOf(closed.Bill), closed.Bill.StampDate, closed.Bill.StampTime});
    if (server.LastClosed.size() > Net::RememberedDocuments) server.LastClosed.pop_front();

    // If one till both asked and printed, it is taken out of the askers and hears only that it
    // closed the bill.
    const Audience closer = server.Till(closedBy), asker = server.Till(askedBy) - closer;
    if (IsWaitingSale(key.Number)) server.Push<Net::ListVersion>(Everyone, {++server.ListVersion});
    TrackRecord rest{};
    // Read again after the closing: if something is still stored under the key, the rest of the
    // table is open, and everyone gets that instead of being told to forget it.
    const bool staysOpen = Track_Load(key.Kind, key.Number, rest);
    if (!staysOpen) {
        for (const uint16_t member : members) Track_Forget(server, Everyone, {key.Kind, member});
        Track_Forget(server, Everyone - closer - asker, key, Net::News::Closed);
    }
    server.Tell(closer, key, Net::News::ClosedByYou, &closed.Bill);
    server.Tell(asker, key, Net::News::GoneForYou);
    if (staysOpen) server.Tell(Everyone, key, Net::News::Changed, &rest);
}

uint8_t DocRoute_FindTerminal(uint16_t number, BillKey bill) {
    CDocumentCursor document;
    if (!document.Read(number) || !document.Record.Range) return 0;
    for (const auto& cursor : Table<DocRangeRecord>()) {
        const DocRangeRecord& range = cursor.Record;
        // A RangeMax of 0 has no upper end: from 100 to 0 holds bill 100 and all above. Track 0
        // fits any kind, otherwise it is the kind plus one. The first range that fits and names a
        // till wins.
        const bool holds = range.RangeMin <= bill.Number && (range.RangeMax == 0 || range.RangeMax >= bill.Number);
        if (range.Document == number && (range.Track == 0 || range.Track == bill.Kind + 1) && holds && range.Terminal)
            return range.Terminal;
    }
    return 0;
}

void Audit_PrinterFailed(uint16_t waiter, uint8_t printer, uint8_t terminal) {
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::PrinterUnavailable, waiter == NoOperator ? 0 : waiter,
                     AuditCode::None, Stringx("|i|||2#", {printer, terminal}));
}
