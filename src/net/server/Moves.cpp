// Bills move, join, split and share tables.
#include "net/server/OpenBills.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/SystemData.h"
#include "fiscal/store/FiscalStore.h"
#include "print/documents/TransferTicket.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/table/OpenTable.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/SplitOff.h"
#include "sale/table/TableGroups.h"
#include "sale/table/TableJoin.h"

namespace Net {
namespace {

Moved ResultOf(MoveAnswer answer, uint16_t to = 0) { return {static_cast<uint32_t>(answer), to}; }

// Says what a move would come to, without changing anything. A target with no stored bill is
// simply taken. Otherwise the waiter must serve it or have the right to all tables, and practice
// must not mix with real sales: if the source isn't stored yet, the waiter's own training mark
// stands for it. A practice bill takes rows from its own waiter only.
MoveAnswer Transfer_CheckTarget(uint16_t number, BillKey source, BillKey target) {
    TrackHeader to, from;
    if (!Track_LoadHeader(target.Kind, target.Number, to)) return MoveAnswer::Moved;
    CWaiterCursor waiter;
    waiter.Read(number);
    const bool isHis = Waiter_Serves(number, to);
    if ((!isHis && !May(waiter.Record, Right::AllTables)) || IsSplitBase(to)) return MoveAnswer::NotAllowed;
    const bool isStored = Track_LoadHeader(source.Kind, source.Number, from);
    if ((isStored ? from.Training : waiter.Record.Training) != to.Training || (to.Training && !isHis))
        return MoveAnswer::NotAllowed;
    // Exactly JoinedRows rows in all can still be joined; one more is Full.
    return from.RowCount + to.RowCount > JoinedRows ? MoveAnswer::Full : MoveAnswer::Joined;
}

// First step of a move: it settles the real target, checks it and locks it for the asking till.
// PosServer_TransferTrack then does the work and asks with MayWrite whether that till may write to
// both bills.
void PosServer_PrepareTransfer(Call<PrepareTransfer>& call) {
    _CPosServer& server = call.Server;
    const PrepareTransfer::Question asked = call.Question;
    BillKey target{asked.ToKind, asked.To};
    if (call.WaitsFor(target)) return;
    // target is read by reference, so a refusal names the number as it stands by then, drawn or
    // turned into the head's.
    const auto refuse = [&](MoveAnswer why) { call.Reply(ResultOf(why, target.Number)); };
    TrackHeader table;
    // The whole table is looked up, even if a part of it is the target. A part is allowed only
    // when the table's SplitId is the one the till has sent.
    const bool exists = Track_LoadHeader(target.Kind, WholeTable(target).Number, table);
    if (exists && WholeTable(target) != target && table.SplitId != call.Data.SplitId)
        return refuse(MoveAnswer::NotAllowed);
    if (exists && table.PaysByParts) return refuse(MoveAnswer::InUse);
    // Where the kind numbers its own bills, a number without a bill is replaced by the next free
    // one.
    if (!exists && TrackSetup_Of(target.Kind).Record.AutoTrackId) target.Number = Track_NextNumber(target.Kind);
    target = Track_HeadOf(target);
    // The comparison has to come after the head is known. If table 5 is linked to 3 and the bill
    // of 3 is to go to 5, the target becomes 3, the source itself.
    if (target.Number == 0 || target == call.Key()) return refuse(MoveAnswer::NotAllowed);
    if ((asked.ChecksSource && IsLocked(server, call.Key())) || IsLocked(server, target))
        return refuse(MoveAnswer::InUse);

    const MoveAnswer answer = Transfer_CheckTarget(asked.Waiter, call.Key(), target);
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined) return refuse(answer);
    // Taken only after the last refusal, so that no lock is left on a table that nothing moves to.
    server.Locks.Take(target, call.As(asked.Waiter));
    call.Reply(ResultOf(answer, target.Number));
    server.TellLock(AllBut(call.From), target);
}

// The bill that came with the request, else the stored one.
template<class C> bool TakeBill(Call<C>& call, TrackRecord& bill) {
    // Kind and number come from the request's key, and replace those in a bill that was sent
    // along. Without one, the result is that of the load.
    const BillKey source = call.Key();
    if (call.Data) bill = *call.Data;
    bill.Kind = source.Kind;
    bill.Number = source.Number;
    bill.CurrentOperator = call.Question.Waiter;
    return call.Data || Track_Load(source.Kind, source.Number, bill);
}

// The kind is stored one higher, so kind 0 becomes 1 and can be told from a field that was never
// set.
void MarkArrived(TrackRecord& bill, BillKey source) {
    for (TrackRow& row : Rows(bill)) row.Transferred = 1;
    bill.JoinedKind = source.Kind + 1;
    bill.JoinedNumber = source.Number;
}

// A waiting sale has no table to name, so its waiter's name stands for it.
Stringx Label(BillKey bill, uint16_t waiter) {
    if (!IsWaitingSale(bill.Number)) return Table_Label(bill);
    CWaiterCursor owner;
    owner.Read(waiter);
    return Stringx("|t |t", {owner.Name, Word("Data")});
}

void PostTransferTicket(_CPosServer& server, const TrackRecord& bill, BillKey source) {
    if (TrackSetup_Of(bill.Kind).Record.NoMoveTicket) return;
    // source is captured by value, as the job may run after this function has returned.
    const auto print = [source](TrackRecord& moved) {
        const Stringx from = Label(source, moved.Waiter), to = Label(KeyOf(moved), 0);
        return WasPrinted(Print_TransferTicket(moved, from, to).Result);
    };
    // After a failed print the alarm names the printers. The bill may have changed since the job
    // was posted, so it is loaded again and only the failed printers are added: a stored mask of 1
    // and a new one of 4 give 5. The tills are told of this, but it isn't saved here.
    const auto warn = [&server](TrackRecord& moved, bool printed) {
        if (!printed) Kitchen_Alarm(moved, Kitchen_Names(moved.PrintFailMask));
        TrackRecord stored{};
        if (printed || !Track_Load(moved.Kind, moved.Number, stored)) return;
        stored.PrintFailMask |= moved.PrintFailMask;
        server.Tell(Everyone, KeyOf(stored), News::Changed, &stored);
    };
    server.Printer.Post({bill, true, print, warn});
}

// The bill is taken by value: the marks of its arrival belong in the fiscal document, not in the
// bill that the callers go on to send to the tills.
void RegisterMove(TrackRecord bill, BillKey source) {
    MarkArrived(bill, source);
    NF525_RegisterDocument(bill, FiscalKind::KitchenOrder);
}

void PosServer_TransferTrack(Call<TransferBill>& call) {
    _CPosServer& server = call.Server;
    const BillKey source = call.Key(), target{call.Question.ToKind, call.Question.To};
    // Both bills are waited for before anything is changed.
    if (call.WaitsFor(source) || call.WaitsFor(target)) return;
    TrackRecord bill{};
    // TakeBill stands last, so a stored bill is read only for a till that may write to both.
    const bool may = target.Number && source != target && MayWrite(server, call.From, source) &&
                     MayWrite(server, call.From, target) && TakeBill(call, bill);
    // Both are noted before the move. Afterwards the target exists in either case, and a join may
    // have changed the bill.
    const bool joins = Track_Exists(target.Kind, target.Number), isKnown = bill.PrintedMask != 0;
    // Its till has taken it off a hotel room, which is signed: it is an open bill again.
    const bool wasCharged = bill.HotelOrderNumber != 0;
    // The charge is taken off before the bill is stored at its target. wasCharged remembers it,
    // because no kitchen order is registered for such a move.
    bill.HotelOrderNumber = 0;
    if (wasCharged) std::ranges::fill(bill.RoomText, '\0');
    if (!may || !(joins ? Table_Join(bill, target) : Track_MoveToKind(source.Kind, target.Kind, bill, target.Number)))
        return call.Reply(ResultOf(MoveAnswer::Failed), StoredTrack(bill));

    call.NoteOrder();
    // Only an empty target takes over the source's file. In a join the target has a bill of its
    // own already.
    if (!joins) Chrono_MoveFile(target, source);
    // The stock held for the source is given back before the bill is booked at its new place, or
    // the same goods would count twice.
    Stock().ReleaseTrack(source);
    Stock_Book(server, bill);
    if (!wasCharged) RegisterMove(bill, source);
    // The asking till goes on with the bill at the target, so the lock stays.
    server.Locks.Take(target, call.As(call.Question.Waiter));
    server.Tell(Everyone, target, News::Changed, &bill, call.From.Index);
    server.TellLock(AllBut(call.From), target);
    // Between parts of one table only the source part is reported gone, and the table isn't
    // forgotten. A source with number 0 has nothing to forget.
    if (WholeTable(source) == WholeTable(target))
        server.Tell(Everyone, source, News::Gone);
    else if (source.Number)
        Track_Forget(server, Everyone, source);
    call.Reply(ResultOf(joins ? MoveAnswer::Joined : MoveAnswer::Moved), StoredTrack(bill));
    if (isKnown) PostTransferTicket(server, bill, source); // else nobody would know of whom it speaks
}

// The till has taken the rows out of its bill already, and stores what is left of that itself.
void PosServer_MoveRows(Call<MoveRows>& call) {
    _CPosServer& server = call.Server;
    const BillKey source = call.Key(), target = Track_HeadOf({call.Question.ToKind, call.Question.To});
    if (call.WaitsFor(source) || call.WaitsFor(target)) return;
    TrackRecord rows{};
    const bool may = target.Number && source != target && !IsLocked(server, target) &&
                     MayWrite(server, call.From, source) && TakeBill(call, rows);
    // Asked before SplitOff_StoreAt, after which the target would be there in any case.
    const bool joins = Track_Exists(target.Kind, target.Number);
    const bool isSplitOff = SplitOff_Rest(rows).has_value();
    if (!may || !SplitOff_StoreAt(target, rows)) return call.Reply(ResultOf(MoveAnswer::Failed));
    call.NoteOrder();

    if (call.Question.RemovesSource) Track_DeleteForGood(source.Kind, source.Number);
    // What is on the disk now decides. If the source is gone, its stock is given back and the
    // tills forget it. If it is still there after a split-off, its rest is booked and sent out. In
    // other cases nothing is told of it here, as the till stores the rest itself.
    if (TrackRecord rest{}; !Track_Load(source.Kind, source.Number, rest)) {
        Stock().ReleaseTrack(source);
        Track_Forget(server, Everyone, source);
    } else if (isSplitOff) {
        Stock_Book(server, rest);
        server.Tell(Everyone, source, News::Changed, &rest);
    }
    Stock_Book(server, rows);
    RegisterMove(rows, source);
    // Taken and released at once: the target doesn't stay held, since the till goes on with its
    // source.
    server.Locks.Take(target, call.As(call.Question.Waiter));
    server.Locks.Release(target);
    server.Tell(Everyone, target, News::Changed, &rows, call.From.Index);
    call.Reply(ResultOf(joins ? MoveAnswer::Joined : MoveAnswer::Moved));
}

// The request brings the table's bill as data, and the part is known by its opening date and time
// alone. Without a bill there is nothing to note, and that is accepted. The right to write is
// checked for the key in the bill, not the one in the request.
void PosServer_NoteSplitOff(Call<NoteSplitOff>& call) {
    if (!call.Data) return call.Accept();
    TrackHeader part{};
    part.OpenDate = call.Question.OpenDate;
    part.OpenTime = call.Question.OpenTime;
    const BillKey table = KeyOf(*call.Data);
    call.Accept(IsTableNumber(table.Number) && MayWrite(call.Server, call.From, table) &&
                SplitOff_Begin(part, *call.Data, call.From.Terminal));
}

void PosServer_SplitBill(Call<SplitBill>& call) {
    const auto [number, kind, parts] = call.Question;
    if (call.WaitsFor(call.Key())) return;
    // A serial of 0 stands for both a missing right and a split that failed. The other tills hear
    // only of a real one.
    const uint16_t serial = MayWrite(call.Server, call.From, call.Key()) ? OwnBillDesk().Split(call.Key(), parts) : 0;
    call.Reply(Verdict::Of(serial != 0, serial));
    if (serial) call.Server.Push<BillWasSplit>(AllBut(call.From), {number, kind, parts, serial});
}

void PosServer_RejoinSplit(Call<RejoinSplit>& call) {
    if (call.WaitsFor(call.Key())) return;
    const auto parts = static_cast<uint16_t>(call.Question.Parts);
    TrackRecord joined{};
    // Rejoin runs only if the till may write to the bill. Otherwise, or if it fails, the answer is
    // empty and no other till is told.
    if (!MayWrite(call.Server, call.From, call.Key()) || !OwnBillDesk().Rejoin(call.Key(), parts, joined))
        return call.Reply();
    call.Reply({joined.Number, parts}, joined);
    call.Server.Push<BillWasRejoined>(AllBut(call.From), call.Question, joined);
}

// Each table as it is now, also after a change that went only half way.
void TellTables(_CPosServer& server, const Holder& holder, std::span<const uint16_t> tables) {
    for (const uint16_t number : tables) {
        const BillKey key{0, number};
        TrackRecord bill{};
        // A table without a stored bill has lost its link or was never opened, so the tills drop
        // it.
        if (!Track_Load(key.Kind, number, bill)) {
            Track_Forget(server, Everyone, key);
            continue;
        }
        // The link is entered while the table is held, and the release then sends the bill along.
        // An Owner of 0 is entered in the same way.
        server.Locks.Take(key, holder);
        server.Locks.SetLink(key, bill.Owner);
        Track_Release(server, Everyone, key, &bill);
    }
}

// Only tables are linked: those of the first kind.
template<class C> bool AreFreeTables(const Call<C>& call) {
    // One table that is out of range or locked refuses the whole request, so that no group is
    // changed in part.
    const auto isFree = [&](uint16_t table) {
        return table >= 1 && table <= LastTable && !IsLocked(call.Server, {0, table});
    };
    // The set finds a table named twice: 4, 7, 4 leaves two numbers out of three, and the request
    // is refused.
    return call.Question.Kind == 0 && !call.Data.empty() && std::ranges::all_of(call.Data, isFree) &&
           std::set(call.Data.begin(), call.Data.end()).size() == call.Data.size();
}

void PosServer_LinkTables(Call<LinkTables>& call) {
    if (!AreFreeTables(call)) return call.Reply({0});
    const bool isDone = Tables_Link(call.Data);
    TellTables(call.Server, call.As(call.Question.Waiter), call.Data);
    call.Reply({isDone});
}

void PosServer_UnlinkTables(Call<UnlinkTables>& call) {
    if (!AreFreeTables(call)) return call.Reply({0});
    const bool isDone = Tables_Release(call.Data);
    TellTables(call.Server, call.As(call.Question.Waiter), call.Data);
    call.Reply({isDone});
}

// Dissolves the groups of one kind whose head has no rows and isn't locked. Members are passed
// over in the outer loop, since they go together with their head.
void PosServer_ClearLinks(Call<ClearLinks>& call) {
    _CPosServer& server = call.Server;
    const uint8_t kind = call.Question.Kind;
    ClearLinks::AnswerData dissolved;
    // The kinds are asked for as bits: kind 2 gives 4.
    for (const OwnedTrack& table : TrackIndex_ListOwned(static_cast<uint8_t>(1 << kind))) {
        TrackHeader head;
        if (table.Member || !Track_LoadHeader(kind, table.Number, head) || head.RowCount ||
            IsLocked(server, KeyOf(head)))
            continue;
        // The head comes first with member 0, then a line for each member. Head 3 with tables 5
        // and 6 gives three entries, and all of them count.
        dissolved.push_back({table.Number, kind, 0, 0});
        for (const uint16_t member : Track_DeleteByOwner(kind, table.Number)) {
            dissolved.push_back({table.Number, kind, 0, member});
            server.Locks.Remove({kind, member});
        }
        Track_Delete(kind, table.Number);
        server.Locks.Remove({kind, table.Number});
    }
    const auto count = static_cast<uint32_t>(dissolved.size());
    server.Push<LinksCleared>(AllBut(call.From), {count}, dissolved);
    // The server's own till gets just a 1, even when nothing was dissolved. Another till gets the
    // count and the list, as it was left out of the push.
    if (call.From.IsOwnTill()) return call.Reply({1});
    call.Reply({count}, dissolved);
}

constexpr Handler MovesFamily[] = {
    On<PosServer_PrepareTransfer>(static_cast<uint32_t>(MoveAnswer::NotAllowed)),
    OnOrRefuse<PosServer_TransferTrack>(),
    OnOrRefuse<PosServer_MoveRows>(),
    On<PosServer_NoteSplitOff>(),
    On<PosServer_SplitBill>(),
    On<PosServer_RejoinSplit>(0),
    On<PosServer_LinkTables>(0),
    On<PosServer_UnlinkTables>(0),
    On<PosServer_ClearLinks>(0),
};

} // namespace
} // namespace Net

Handlers MoveHandlers() { return Net::MovesFamily; }
