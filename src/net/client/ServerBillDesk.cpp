/*
 * Keeps the bill in hand in step with the one that the server stores. InHand remembers the table,
 * the checksum and contents last known to be stored, and what was sent without an answer. Before
 * an order, void, move or drop goes out, Reconcile makes sure that the server has the table open
 * for this till, and puts what is new here onto what others have stored meanwhile. When the link
 * breaks before an answer, the order number or a new look at the stored bills tells whether the
 * request had arrived.
 */
#include "net/client/ServerBillDesk.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/TrackPayments.h"
#include "bill/TrackSplit.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "link/Requests.h"
#include "link/ServerWait.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/LockList.h"
#include "link/protocol/OlderTills.h"
#include "net/client/BillInHand.h"
#include "net/client/BillNews.h"
#include "net/client/PlainServer.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/pick/HotelCharge.h"
#include "sale/table/OpenTable.h"
#include "sale/table/SplitOff.h"

namespace {

// Key is the place that the server has opened, which may differ from the one asked for. Bill is
// there just when Answer is Loaded.
struct Opened {
    OpenAnswer Answer = OpenAnswer::NoAnswer;
    BillKey Key{};
    std::optional<TrackRecord> Bill{};

    bool IsOpen() const { return Answer == OpenAnswer::New || Answer == OpenAnswer::Loaded; }
};

// With isThere false the table is opened in the waiter's name without signing him in; otherwise he
// is signed in if his record sets working hours.
Opened PosLink_OpenTrack(BillKey key, uint16_t number, char letter = 'G', bool isThere = true) {
    CWaiterCursor waiter;
    const bool signsIn = isThere && waiter.Read(number) && waiter.Record.MaxWorkingHours != 0;
    auto reply = AskOrHangUp<Net::OpenBill>({key.Number, key.Kind, number, signsIn, letter});
    if (!reply) return {};
    const auto answer = reply->Data ? OpenAnswer::Loaded : static_cast<OpenAnswer>(reply->Answer.Decision);
    // Loaded without a bill could pass for an empty table, and what stands there might be lost
    // with the next order; so it counts as no answer.
    if (answer == OpenAnswer::Loaded && !reply->Data) return {};
    return {answer, {key.Kind, static_cast<uint16_t>(reply->Answer.Number)}, std::move(reply->Data)};
}

// Asks again only if the link broke on the way and the log-on has brought it back. A server that
// is still linked but gives no answer isn't asked twice.
Opened OpenWhenLinked(BillKey key, uint16_t waiter, char letter = 'G', bool isThere = true) {
    while (ClientLink_LogOn()) {
        Opened opened = PosLink_OpenTrack(key, waiter, letter, isThere);
        if (opened.Answer != OpenAnswer::NoAnswer || Server().IsConnected()) return opened;
    }
    return {};
}

void PosLink_SendOperatorLogoff(uint16_t waiter) { Server().Accepts<Net::ReleaseWaiter>({waiter}); }

// From now on the server counts what the bill holds.
void StampForServer(TrackRecord& bill) {
    if (bill.HasStockItems && Till_IsClient()) Stock().ReleaseTrack(StockKey(bill));
    bill.Terminal = Setup().PosNumber;
    PosLink_SignPayments(bill);
    Track_StampNow(bill);
    Chrono_SavePending(bill);
}

void BookOwnVoid(TrackRecord bill) {
    Track_StampOpening(bill);
    bill.DocumentType = VoidedBill;
    BookBill(bill, false);
}

// It was free while the link was down. Else it only waits for the kitchen's printer.
bool IsTaken(const Opened& opened, BillKey key) {
    const TrackLockEntry* lock = TableLocks.Of(key);
    return opened.Answer == OpenAnswer::NotAllowed ||
           (opened.Answer == OpenAnswer::InUse && lock && lock->IsHeld && lock->Terminal != Setup().PosNumber);
}

// As this till has heard of it.
std::optional<TrackRecord> CopyOf(BillKey key) {
    std::optional<TrackRecord> bill{std::in_place};
    if (!Track_Load(key.Kind, key.Number, *bill)) bill.reset();
    return bill;
}

// Null: nothing of what was sent.
const TrackRecord* ArrivedOf(const std::optional<TrackRecord>& sent, const std::optional<TrackRecord>& stored,
                             bool wasOrdered) {
    return sent && (wasOrdered || (stored && Bill_HasArrived(*sent, *stored))) ? &*sent : nullptr;
}

constexpr Msg TakeBackAgain{100, "|t has changed meanwhile_Check what you took back"};
constexpr Msg GiveAgain{100, "|t has changed meanwhile_Check what you gave away"};
constexpr Msg CallAgain{100, "|t has changed meanwhile_Check what you called"};

// Its rows don't tell.
bool HasNewHead(const TrackRecord& there, const TrackRecord& known) {
    return !Bill_HasSameLog(there, known) || !Bill_HasSameCustomer(there, known) || Bill_HasCalled(there, known);
}

// Gives what the waiter has to do once more, null: nothing is lost. Nothing: there is no room for both.
std::optional<const Msg*> PutNewsOnto(TrackRecord& bill, const TrackRecord& before,
                                      const std::optional<TrackRecord>& there, const TrackRecord* arrived) {
    // What has arrived is the newer base: only what was entered after it still counts as new.
    const TrackRecord& known = arrived ? *arrived : before;
    const bool isWhole = there && !IsPartOfBill(bill);
    const bool takesBack = (bill.RoundHeader && !arrived) || (isWhole && Bill_LacksPiecesOf(known, bill));
    const bool calls = isWhole && Bill_HasCalled(bill, known);
    // Reckoned before Bill_PutOnto rewrites the bill. With 100 known and 300 here, 200 was given
    // away; if the server's bill has 150 by now, the joined one must have 350, or the waiter is
    // told to give it again.
    const int32_t given = bill.SecondTotal - known.SecondTotal;
    if (!Bill_PutOnto(bill, before, there, arrived)) return std::nullopt;
    const bool losesGifts = isWhole && bill.SecondTotal - there->SecondTotal != given;
    return takesBack ? &TakeBackAgain : losesGifts ? &GiveAgain : calls ? &CallAgain : nullptr;
}

} // namespace

void PosLink_SignPayments(TrackRecord& bill) {
    if (TheServerKnows(LinkLevel::Deposits)) Track_SignPayments(bill, Setup().PosNumber);
}

ServerBillDesk& ServerBills() {
    static ServerBillDesk desk;
    return desk;
}

std::optional<BillKey> ServerBillDesk::OpenBill() const {
    return InHand.Bill.Number ? std::optional(WholeTable(InHand.Bill)) : std::nullopt;
}

// From here on Stored is what Reconcile compares with the server's bill, and Known the base from
// which it tells new rows from old ones.
void ServerBillDesk::Hold::Know(const TrackRecord& stored) {
    Stored = Bill_Checksum(stored);
    Known = stored;
    AwaitsRest = false;
}

// Starts a new hold: nothing sent, and checksum 0 unless a bill is stored. Drop relies on that 0
// to succeed without asking. A hold of the same bill in Divided is out of date then.
void ServerBillDesk::Take(BillKey key, uint16_t waiter, const std::optional<TrackRecord>& stored) {
    InHand = {key, waiter, 0, true};
    if (Divided.Bill == key) Divided = {};
    if (stored) InHand.Know(*stored);
}

void ServerBillDesk::Heard(BillKey key, const TrackRecord& stored) {
    const bool isPaidInParts = stored.PaysByParts || stored.SeatFilter;
    // Without this a payment in parts would count as another till's rows at the next Reconcile
    // that opens the table.
    if (isPaidInParts && InHand.IsLocked && InHand.Bill == key) InHand.Know(stored);
}

OpenAnswer ServerBillDesk::TakeAgain() {
    const auto take = [](BillKey bill, uint16_t waiter) { // who may have clocked out since
        return PosLink_OpenTrack(bill, waiter, 'G', false).Answer;
    };
    Doubt();
    Target = AskedTarget = {};
    if (const auto rest = InHand.AwaitsRest ? CopyOf(InHand.Bill) : std::nullopt) InHand.Know(*rest);
    // A server that was restarted would let its waiter sign on elsewhere, and his next sale here could not be paid.
    if (SignedOn && !IsWaitingSale(InHand.Bill.Number)) take({0, WaitingSaleOf(SignedOn)}, SignedOn);
    return InHand.Bill.Number ? take(InHand.Bill, InHand.Waiter) : OpenAnswer::NoAnswer;
}

// A bill that was not opened here is taken as it is.
void ServerBillDesk::TurnTo(BillKey key, uint16_t waiter) {
    // Say table 12 is pending and the sale turns to 7: the hold of 12 goes to Divided, and 7 is
    // taken from its copy. Back at 12 its old hold returns, with the checksum and the unanswered
    // order that a new one would lack.
    if (InHand.Bill.Number && InHand.Bill.Number == SystemData.PendingTable) Divided = InHand;
    if (Divided.Bill == key)
        InHand = std::exchange(Divided, {});
    else
        Take(key, waiter, CopyOf(key));
}

// Gives Same or Changed once the table is held for this till, and only then may a caller send the
// bill as it is. Taken and Gone say that the bill is no longer this till's, Told that the waiter
// has had a message and must look first, NotAvailable that it can't go on now. A hold that is
// still locked is Same without a question.
ServerBillDesk::Standing ServerBillDesk::Reconcile(TrackRecord& bill) {
    const BillKey key = Bill_PlaceOf(bill);
    if (InHand.Bill != key) TurnTo(key, bill.CurrentOperator);
    // Logs on before the look at the lock, because a link that was lost may have left the hold in
    // doubt.
    if (!ClientLink_LogOn()) return Standing::NotAvailable;
    if (InHand.IsLocked) return Standing::Same;

    const Opened opened = OpenWhenLinked(key, InHand.Waiter);
    // Comes before the test for IsOpen: a table that others hold isn't open either, but it is
    // Taken, not NotAvailable.
    if (IsTaken(opened, key)) return Standing::Taken;
    if (!opened.IsOpen()) return Standing::NotAvailable;
    const bool isPart = IsPartOfBill(bill); // only rows of a whole bill can be put on another
    if (opened.Answer == OpenAnswer::New) BillCopy_Delete(key);
    if (opened.Key != key) return isPart ? Standing::NotAvailable : Follow(bill, opened.Key); // of joined tables
    if (opened.Bill && IsSplitBase(*opened.Bill)) return LetGo(), Standing::Taken;
    // Asked only when something was sent without an answer; else the last order number belongs to
    // another order.
    const bool wasOrdered = InHand.Sent && PosLink_WasOrdered(LastOrder()); // and perhaps paid since
    // A table that had a stored bill and now has none or a different one: the bill was moved, and
    // is followed, or it was closed. If this till's own order had arrived, the bill goes on to
    // PutOntoStored all the same.
    if (InHand.Stored && !isPart && IsTableNumber(key.Number) && !(opened.Bill && IsSameBill(*opened.Bill, bill))) {
        const auto place = Bill_FindMoved(InHand.Known);
        if (place && *place != key) return Follow(bill, *place);
        if (!wasOrdered) return LetGo(), Standing::Gone;
    }
    return PutOntoStored(bill, opened.Bill, wasOrdered);
}

ServerBillDesk::Standing ServerBillDesk::PutOntoStored(TrackRecord& bill, const std::optional<TrackRecord>& there,
                                                       bool wasOrdered) {
    // Both are taken first, since putting the news on and skipping paid seats can change the bill.
    const uint32_t before = Bill_Checksum(bill);
    const int32_t owed = bill.RunningTotal;
    const bool isPart = IsPartOfBill(bill), isWhole = there && !isPart;
    // No bill counts as 0, like a hold that was never stored: 0 against 0 is no change, while 0
    // against a checksum means that the stored rows have gone.
    const bool hasOtherRows = (there ? Bill_Checksum(*there) : 0) != InHand.Stored;
    if (hasOtherRows && isPart && !InHand.Sent)
        return Tell(CloseSays::NotNow, {Word("another till has changed it")}), Standing::Told;
    const Msg* again = nullptr;
    // An order of this till's that arrived is a reason, too: its rows are on the server's bill
    // already and must not count as new again.
    if (wasOrdered || hasOtherRows || (isWhole && HasNewHead(*there, InHand.Known))) {
        const auto lost = PutNewsOnto(bill, InHand.Known, there, ArrivedOf(InHand.Sent, there, wasOrdered));
        if (!lost) return Standing::NotAvailable;
        again = *lost;
    }
    if (there) Track_SkipPaidSeats(bill, *there); // booked while the link was down
    // Only now: Take forgets Known and Sent, which the steps above still needed.
    Take(InHand.Bill, InHand.Waiter, there);
    if (again) return Tell(*again, {Table_Label(InHand.Bill)}), Standing::Told;
    const bool owesSame = !isWhole || bill.RunningTotal == owed; // not once another till has given something away
    return Bill_Checksum(bill) == before && owesSame ? Standing::Same : Standing::Changed;
}

// Its guests sit there now, and pay there.
ServerBillDesk::Standing ServerBillDesk::Follow(TrackRecord& bill, BillKey place) {
    // Hold and bill must name the same place, or Reconcile would turn to another hold and lose
    // Known.
    LetGo();
    InHand.Bill = place;
    bill.Kind = place.Kind;
    bill.Number = place.Number;
    return Reconcile(bill);
}

// For the other tills; this one still compares its bill with what it was.
void ServerBillDesk::LetGo() {
    // Release empties InHand, so the hold is put back afterwards; Doubt then makes the next
    // Reconcile open the table anew.
    const Hold hold = InHand;
    Release(hold.Bill);
    InHand = hold;
    Doubt();
}

// They have paid or joined others, and perhaps somebody else sits there: only the waiter knows who is to get the order.
bool ServerBillDesk::OrdersAllTheSame(TrackRecord& bill) {
    constexpr Msg gone{39, "|t: the guests have gone_Order there all the same ?"};
    return Confirm(gone, {Table_Label(InHand.Bill)}) && BeginAnew(bill, WholeTable(InHand.Bill));
}

// What was entered since another till took the table, or closed it, is a bill of its own.
bool ServerBillDesk::BeginAnew(TrackRecord& bill, BillKey place) {
    // Works on a copy until all steps have succeeded, so a failure leaves the caller's bill as it
    // was.
    TrackRecord fresh = bill;
    const bool wasOrdered = InHand.Sent && PosLink_WasOrdered(LastOrder());
    // Put onto nothing, so that the rows known before or arrived fall away and only later ones
    // remain.
    Bill_PutOnto(fresh, InHand.Known, std::nullopt, ArrivedOf(InHand.Sent, CopyOf(InHand.Bill), wasOrdered));
    const Opened opened = OpenWhenLinked(place, InHand.Waiter);
    if (!opened.IsOpen()) return false;
    fresh.Kind = opened.Key.Kind;
    fresh.Number = opened.Key.Number;
    if (opened.Bill && !Bill_PutOnto(fresh, {}, opened.Bill, nullptr)) return false;
    bill = fresh;
    Take(opened.Key, InHand.Waiter, opened.Bill);
    return true;
}

// Another till has the table, or has closed it, and can't tell what was added and taken back here: that becomes an
// erased sale at the counter, or goes onto the one that waits there.
bool ServerBillDesk::LeaveToOthers(TrackRecord bill) {
    const Hold hold = InHand;
    TrackRecord news = bill;
    const bool hasNews = Bill_KeepNewVoids(news, hold.Known) || HasNewRows(bill);
    const auto tell = [&] {
        if (!BeginAnew(bill, {0, WaitingSaleOf(bill.CurrentOperator)})) return false;
        return InHand.Stored ? Store(bill) : VoidInHand(bill);
    };
    const bool isTold = !hasNews || tell();
    // BeginAnew may have turned the hold to the waiting sale. If the news didn't reach the server,
    // the old hold comes back, so that it can be tried again.
    InHand = isTold ? Hold{} : hold;
    return isTold;
}

OpenAnswer ServerBillDesk::Open(BillKey key, const Holder& holder, TrackRecord& bill) {
    const Opened opened = OpenWhenLinked(key, holder.Waiter, holder.Letter);
    if (!opened.IsOpen()) return opened.Answer;
    // The base of a split isn't sold on itself. The server has opened it already, so it is
    // released again.
    if (opened.Bill && IsSplitBase(*opened.Bill)) {
        Release(opened.Key);
        return OpenAnswer::NotAllowed;
    }
    TableLocks.Take(opened.Key, holder);
    Take(opened.Key, holder.Waiter, opened.Bill);
    bill.CurrentOperator = holder.Waiter;
    if (opened.Bill)
        bill = *opened.Bill;
    else
        Track_UpdateIndex(opened.Key.Kind, opened.Key.Number, bill);
    return opened.Answer;
}

OpenAnswer ServerBillDesk::SignOn(uint16_t waiter, bool isThere) {
    const Opened opened = OpenWhenLinked({0, WaitingSaleOf(waiter)}, waiter, 'G', isThere);
    if (!opened.IsOpen()) return opened.Answer;
    // The waiter before is logged off only when the new one is on, so a failure leaves him signed
    // on. From 3 to 5, 3 is logged off; 5 again logs off nobody.
    if (const uint16_t before = std::exchange(SignedOn, waiter); before && before != waiter)
        PosLink_SendOperatorLogoff(before);
    Take(opened.Key, waiter, opened.Bill);
    if (opened.Bill)
        BillCopy_Store(opened.Key, *opened.Bill);
    else
        BillCopy_Delete(opened.Key);
    return opened.Answer;
}

void ServerBillDesk::SignOff(uint16_t waiter) {
    SignedOn = 0;
    if (IsWaitingSale(InHand.Bill.Number)) InHand = {};
    PosLink_SendOperatorLogoff(waiter); // he is off here whatever the server says
}

// One key may have sent several. The server knows the last one.
bool ServerBillDesk::HasTakenSince(uint16_t order) {
    constexpr int most = 5;
    if (!ClientLink_LogOn()) return false;
    uint16_t next = order;
    for (int i = 0; i < most; ++i) {
        // Steps past 0: 41 gives 42, and 65535 gives 1.
        next = static_cast<uint16_t>(next % UINT16_MAX + 1);
        if (PosLink_WasOrdered(next)) return true;
    }
    // Starts over from the same number if the link broke; it ends when the log-on fails.
    return !Server().IsConnected() && HasTakenSince(order); // no answer is none
}

void ServerBillDesk::Release(BillKey key) {
    if (WholeTable(key) == WholeTable(InHand.Bill)) InHand = {};
    if (key == Target) Target = AskedTarget = {};
    const TrackLockEntry* lock = TableLocks.Of(key);
    if (lock && lock->IsHeld && lock->Terminal != Setup().PosNumber) return; // another till has taken it
    TableLocks.Release(key);
    if (!Track_Exists(key.Kind, key.Number)) Track_Delete(key.Kind, key.Number); // opened, and nothing ordered
    Server().Send<Net::ReleaseBill>({key.Number, key.Kind, 0, 0});
}

// All tills hear of it, also the one that had it.
void ServerBillDesk::Unlock(BillKey key, uint16_t manager) {
    Server().Send<Net::ReleaseBill>({key.Number, key.Kind, manager, 1});
}

bool ServerBillDesk::HasNewRows(const TrackRecord& bill) const {
    return std::ranges::any_of(Track_NewRows(bill),
                               [&](const TrackRow& row) { return !Bill_HasMoney(InHand.Known, row); });
}

// Guests who have paid need no gift, no customer and no call.
bool ServerBillDesk::HasNewsFor(Standing now, const TrackRecord& bill) const {
    TrackRecord known = InHand.Known;
    Track_DropAdded(known); // for a document that failed, as here
    if (HasNewRows(bill) || Bill_Checksum(bill) != Bill_Checksum(known)) return true;
    const bool isChanged =
        HasGiven(bill) || !Bill_HasSameCustomer(bill, InHand.Known) || Bill_HasCalled(bill, InHand.Known);
    return now == Standing::Taken && isChanged;
}

// Asking for the stock is what makes the server answer.
OrderAnswer ServerBillDesk::SendOrder(TrackRecord& bill) {
    for (Standing now; (now = Reconcile(bill)) != Standing::NotAvailable;) {
        const bool isAsSent = InHand.Sent && Bill_Checksum(*InHand.Sent) == Bill_Checksum(bill);
        if (now == Standing::Taken && isAsSent && PosLink_WasOrdered(LastOrder()))
            return InHand = {}, OrderAnswer::Stored; // only the answer was lost
        if (IsElsewhere(now) && !HasNewsFor(now, bill)) {
            if (HasGiven(bill)) Tell(GiveAgain, {Table_Label(InHand.Bill)});
            return LeaveToOthers(bill) ? OrderAnswer::Stored : OrderAnswer::NotStored;
        }
        if (now == Standing::Gone && OrdersAllTheSame(bill)) continue;
        if (now == Standing::Taken) Table_TellHolder(InHand.Bill);
        if (IsElsewhere(now) || now == Standing::Told) return OrderAnswer::InUse;
        if (bill.RowCount == 0 && InHand.Stored == 0) return OrderAnswer::Stored; // it was paid meanwhile
        const BillKey key = InHand.Bill;
        StampForServer(bill);
        const auto reply =
            AskOrHangUp<Net::SaveBill>({key.Number, key.Kind, bill.CurrentOperator, 1, 1}, bill, TakeOrderNumber());
        if (!reply && !Server().IsConnected()) {
            InHand.Sent = bill;
            continue;
        }
        if (reply && reply->Answer.IsAccepted()) {
            InHand = {};
            return OrderAnswer::Stored;
        }
        // Refused, or no answer over a link that still stands: the table must be opened anew
        // before the next try. A bill that comes back with the refusal replaces the one here and
        // means NoStock.
        Doubt();
        if (!reply || !reply->Data) break;
        bill = *reply->Data;
        return OrderAnswer::NoStock;
    }
    return OrderAnswer::NotStored;
}

// Gives the printers that have failed. Nothing: it is not stored.
std::optional<uint32_t> ServerBillDesk::Keep(TrackRecord& bill, uint8_t ticket) {
    // Like SendOrder, but the table stays in hand with the bill as the server has stored it. A
    // standing other than Same or Changed ends it as not stored.
    for (Standing now; (now = Reconcile(bill)) == Standing::Same || now == Standing::Changed;) {
        const BillKey key = InHand.Bill;
        StampForServer(bill);
        const auto reply = AskOrHangUp<Net::SaveAndFetch>({key.Number, key.Kind, bill.CurrentOperator, ticket}, bill,
                                                          TakeOrderNumber());
        if (reply) {
            static_cast<StoredTrack&>(bill) = reply->Data;
            Take(Bill_PlaceOf(bill), bill.CurrentOperator, bill);
            return reply->Answer.Value;
        }
        Doubt();
        if (Server().IsConnected()) break;
        InHand.Sent = bill;
    }
    return std::nullopt;
}

bool ServerBillDesk::Store(TrackRecord& bill) {
    return Keep(bill, static_cast<uint8_t>(KitchenTicket::Order)).has_value();
}

std::optional<Stringx> ServerBillDesk::OrderWhatIsNew(TrackRecord& bill) {
    // An empty text means not stored, another text tells of the printer fault, and no text that
    // all went well.
    if (!Store(bill)) return "";
    return bill.PrintFailMask ? std::optional(Kitchen_Fault(bill)) : std::nullopt;
}

PrintOutcome ServerBillDesk::Reprint(TrackRecord& bill) {
    // Not stored compares unequal to 0 as well, so it also gives NotPrinted.
    if (Keep(bill, static_cast<uint8_t>(KitchenTicket::Reprint)) == 0u) return {};
    return {PrintResult::NotPrinted, PrinterState::Ready, Word("KP Printing")}; // the server doesn't say which printer
}

bool ServerBillDesk::StopTimer(BillKey table) { return PosLink_StopCourseTimer(table.Kind, table.Number); }
uint16_t ServerBillDesk::NextCounterSale() { return PosLink_NextCounter(); }
void ServerBillDesk::BookVoucher(uint16_t waiter, uint16_t discount, int32_t value) {
    PosLink_WaiterOffer({waiter, discount, value});
}

// What another till has ordered meanwhile stays.
bool ServerBillDesk::Drop(TrackRecord& bill) {
    // Changed ends the loop with false: another till's rows would go with the bill.
    for (Standing now; (now = Reconcile(bill)) == Standing::Same || IsElsewhere(now);) {
        if (IsElsewhere(now)) return InHand = {}, true;
        const BillKey key = InHand.Bill;
        if (InHand.Stored == 0) return true;
        // A save without a bill empties the table. If only its answer was lost, the next round
        // finds the table's bill gone and gives true.
        const auto reply = AskOrHangUp<Net::SaveBill>({key.Number, key.Kind, bill.CurrentOperator, 1, 1});
        if (!reply && !Server().IsConnected()) continue;
        if (!reply || !reply->Answer.IsAccepted()) break;
        BillCopy_Delete(key);
        InHand = {};
        return true;
    }
    return false;
}

// Of a part that was split off, the rest of its table stays.
bool ServerBillDesk::Void(TrackRecord& bill) {
    const auto rest = SplitOff_Rest(bill);
    const PartAtItsTable place(bill);
    const bool isVoided = VoidInHand(bill);
    if (rest && isVoided) {
        SplitOff_Settle(bill);
        TakeRest(*rest);
    }
    return isVoided;
}

bool ServerBillDesk::VoidInHand(TrackRecord& bill) {
    const auto rest = SplitOff_Rest(bill);
    const auto isGone = [&] {
        // For a part the table itself must have changed, as it stays open with the rest; a whole
        // bill must be gone.
        return rest ? Bill_StoredChecksum(InHand.Bill) != InHand.Stored : !Bill_IsStillOpen(bill);
    };
    // The same when it is sent again: nothing else tells of a bill that was never stored.
    std::optional<Envelope> number;
    for (Standing now; (now = Reconcile(bill)) != Standing::NotAvailable && now != Standing::Told;) {
        if (now == Standing::Changed) return Tell(CloseSays::NotNow, {Word("another till has changed it")}), false;
        bill.PrintFailMask = 0;                                             // this void's own is told by the server
        if (now == Standing::Taken && !rest) Table_TellHolder(InHand.Bill); // its guests still owe what they had
        if (IsElsewhere(now) && !rest) return LeaveToOthers(bill);
        if (IsElsewhere(now)) return InHand = {}, true;
        const BillKey key = InHand.Bill;
        const bool wasStored = InHand.Stored != 0;
        // The server must have the note of the rest before it voids the part, or it could take the
        // part for the whole bill.
        if (!NoteSplitOff(bill)) return false;
        StampForServer(bill);
        const Net::VoidBill::Question question{key.Number, key.Kind, wasStored || bill.Ordered, bill.CurrentOperator,
                                               static_cast<uint8_t>(bill.VoidReason)};
        if (!number) number = TakeOrderNumber();
        const auto reply = AskOrHangUp<Net::VoidBill>(question, bill, *number);
        // No answer over a standing link is a failure. After a lost one the void is taken as done
        // if the bill was stored and is gone now; else the next round sends it again under the
        // same number.
        if (!reply && Server().IsConnected()) break;
        if (reply || (ClientLink_LogOn() && wasStored && isGone())) {
            if (!reply && !rest) Release(InHand.Bill); // the log-on has taken its table again
            InHand = {};
            if (Till_IsClient()) BookOwnVoid(bill);
            if (reply) bill.PrintFailMask = reply->Answer.Value;
            return true;
        }
    }
    return false;
}

// The server keeps the target for this till until the bill is there, or the target is released.
MoveAnswer ServerBillDesk::CanMoveOrJoin(const TrackRecord& bill, BillKey target) {
    if (IsSplitPart(bill)) return MoveAnswer::NotAllowed; // its shares mean nothing away from its base
    if (!ClientLink_LogOn()) return MoveAnswer::Failed;
    if (Target.Number) Release(Target);
    const BillKey source = Bill_PlaceOf(bill);
    const auto reply = AskOrHangUp<Net::PrepareTransfer>(
        {source.Number, target.Number, source.Kind, 0, target.Kind, bill.CurrentOperator},
        {target.Kind, target.Number, {}, bill.SplitId});
    if (!reply) return MoveAnswer::Failed;
    const auto answer = static_cast<MoveAnswer>(reply->Answer.Result);
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined) return answer;
    // The server may give another place than was asked for, as with joined tables: 12 was asked,
    // 10 is reserved. Both are kept, so that MoveInHand knows either one and doesn't ask again.
    AskedTarget = target;
    Target = {target.Kind, static_cast<uint16_t>(reply->Answer.To)};
    return answer;
}

// A target that was only reserved is free again for the other tills.
MoveAnswer ServerBillDesk::MoveOrJoin(TrackRecord& bill, BillKey wanted) {
    const MoveAnswer answer = MoveInHand(bill, wanted);
    if (Target.Number) Release(BillKey(Target));
    return answer;
}

MoveAnswer ServerBillDesk::MoveInHand(TrackRecord& bill, BillKey wanted) {
    const Standing now = Reconcile(bill);
    const BillKey place = Target.Number ? Target : wanted;
    // Reconcile may have followed the bill to the target, say when an earlier move had arrived;
    // then there is nothing left to send. Of a bill that is elsewhere only the new rows are left,
    // and they begin a bill at the target.
    const bool isThere = (now == Standing::Same || now == Standing::Changed) && InHand.Bill == place;
    if (isThere || (IsElsewhere(now) && BeginAnew(bill, place))) {
        Target = AskedTarget = {};
        return InHand.Stored ? MoveAnswer::Joined : MoveAnswer::Moved;
    }
    if (now != Standing::Same) return MoveAnswer::Failed;
    if (Target.Number == 0 || (wanted != Target && wanted != AskedTarget)) {
        const MoveAnswer possible = CanMoveOrJoin(bill, wanted);
        if (possible != MoveAnswer::Moved && possible != MoveAnswer::Joined) return possible;
    }
    // Target is emptied here, so that MoveOrJoin doesn't release the table after the bill has come
    // to it; the failures below release it themselves.
    const BillKey source = InHand.Bill, target = std::exchange(Target, {});
    const uint32_t hotelOrder = bill.HotelOrderNumber;
    if (hotelOrder && HotelCharge_TakeBack(bill) != true) {
        Release(target);
        return MoveAnswer::Failed;
    }
    // Read before the transfer: it tells afterwards whether the target has changed, and whether
    // the bill was moved, with 0, or joined.
    const uint32_t before = Bill_StoredChecksum(target);
    const uint16_t waiter = bill.CurrentOperator;
    StampForServer(bill);
    bill.Changed = 1;
    bill.HotelOrderNumber = hotelOrder; // the server has signed that it was taken back
    const auto reply = AskOrHangUp<Net::TransferBill>({source.Number, target.Number, source.Kind, target.Kind, waiter},
                                                      bill, TakeOrderNumber());
    bill.HotelOrderNumber = 0;
    if (!reply) InHand.Sent = bill; // others may have opened the target when the server is back
    std::optional<StoredTrack> moved = reply && reply->Answer.Result ? reply->Data : std::nullopt;
    const auto hasGone = [&] { // what was never stored can't be missed at the server
        const bool wasThere = InHand.Stored || Server_IsPlain();
        return wasThere && !Bill_IsStillOpen(bill) && Bill_StoredChecksum(target) != before;
    };
    // The transfer is taken as done if the server knows the order number, or if the bill has gone
    // from its table while the target has changed.
    if (!reply && ClientLink_LogOn() && (PosLink_WasOrdered(LastOrder()) || hasGone()))
        moved = OpenWhenLinked(target, waiter).Bill; // only the answer was lost
    if (!moved) {
        Release(target);
        return MoveAnswer::Failed;
    }
    // The source goes before Take: Release empties InHand if it still names that table.
    Release(source);
    static_cast<StoredTrack&>(bill) = *moved;
    Take(Bill_PlaceOf(bill), bill.CurrentOperator, bill);
    TableLocks.Take(target, {.Letter = 'P', .Terminal = Setup().PosNumber, .Waiter = waiter});
    return before ? MoveAnswer::Joined : MoveAnswer::Moved;
}

// The server's own till has written the note itself.
bool ServerBillDesk::NoteSplitOff(const TrackRecord& part) {
    const auto rest = Till_IsClient() && !Server_IsPlain() ? SplitOff_Rest(part) : std::nullopt;
    // Nothing to note counts as success: no rest, a plain server, or the server's own till.
    return !rest || Server().Accepts<Net::NoteSplitOff>({part.OpenDate, part.OpenTime}, *rest);
}

// The part's unanswered order says nothing about the rest, so it is forgotten; with no sale rows
// left, no bill stays in hand.
void ServerBillDesk::TakeRest(const TrackRecord& rest) {
    InHand.Know(rest);
    InHand.Sent.reset();
    if (Track_HasNoSaleRows(rest)) InHand = {};
}

MoveAnswer ServerBillDesk::MoveRows(TrackRecord& part, BillKey target) {
    const auto rest = SplitOff_Rest(part);
    if (Target.Number) Release(target = Target);
    if (!rest || Reconcile(part) != Standing::Same || !NoteSplitOff(part)) return MoveAnswer::Failed;
    const uint32_t before = Bill_StoredChecksum(target);
    const bool isLast = Track_HasNoSaleRows(*rest);
    const auto reply = AskOrHangUp<Net::MoveRows>(
        {part.Number, target.Number, part.Kind, target.Kind, isLast, part.CurrentOperator}, part, TakeOrderNumber());
    // Without an answer both ends must show it: the table differs from what was stored, and the
    // target from what it was before. The rows aren't sent again.
    const bool isMoved = reply ? static_cast<MoveAnswer>(reply->Answer.Result) != MoveAnswer::Failed
                               : ClientLink_LogOn() && Bill_StoredChecksum(InHand.Bill) != InHand.Stored &&
                                     Bill_StoredChecksum(target) != before; // only the answer was lost
    if (!isMoved) return MoveAnswer::Failed;
    if (isLast) BillCopy_Delete(InHand.Bill); // an older server says so only after its answer
    TakeRest(*rest);
    return before ? MoveAnswer::Joined : MoveAnswer::Moved;
}

uint16_t ServerBillDesk::Split(BillKey table, int parts) {
    if (!ClientLink_LogOn()) return 0;
    const auto reply = AskOrHangUp<Net::SplitBill>({table.Number, table.Kind, static_cast<uint8_t>(parts)});
    // If only the answer was lost, this till's copy of the base tells: with SplitParts set,
    // SplitId is the serial. 0 means that no split is known.
    if (TrackHeader base; !reply && ClientLink_LogOn() && Track_LoadHeader(table.Kind, table.Number, base))
        return base.SplitParts ? base.SplitId : 0;
    if (!reply || !reply->Answer.IsAccepted()) return 0;
    const auto serial = static_cast<uint16_t>(reply->Answer.Value);
    // A client divides its own copy with the server's serial, so that the parts carry the same one
    // on both.
    if (Till_IsClient()) Track_SplitEqually(table.Kind, table.Number, parts, serial, true);
    return serial;
}

uint16_t ServerBillDesk::Rejoin(BillKey table, uint16_t parts, TrackRecord& joined) {
    if (!ClientLink_LogOn()) return 0;
    const auto reply = AskOrHangUp<Net::RejoinSplit>({table.Number, table.Kind, parts});
    if (!reply || !reply->Data) return 0;
    BillCopy_Rejoin(table, reply->Answer.Parts, *reply->Data);
    static_cast<StoredTrack&>(joined) = *reply->Data;
    Take(Bill_PlaceOf(joined), joined.CurrentOperator, joined);
    return joined.Number;
}

bool ServerBillDesk::Link(LinkAction action, std::span<const uint16_t> tables) {
    if (!ClientLink_LogOn()) return false;
    // The argument only carries the command's type. Copies of bills that the server has dissolved
    // are deleted on any answer, even one with value 0.
    const auto ask = [&]<class C>(C) {
        const auto reply = AskOrHangUp<C>({0, SystemData.OperatorNumber, static_cast<uint16_t>(tables.size())}, tables);
        if (reply) BillCopy_DeleteDissolved(reply->Data);
        return reply && reply->Answer.Value != 0;
    };
    if (action == LinkAction::Dissolve) return ask(Net::ClearLinks());
    return action == LinkAction::Link ? ask(Net::LinkTables()) : ask(Net::UnlinkTables());
}
