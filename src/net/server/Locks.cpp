// Who may work on which bill.
#include "net/server/OpenBills.h"

#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/file/FileSystem.h"
#include "customers/staff/Attendance.h"
#include "data/bill/BillNumbers.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SystemData.h"
#include "fiscal/rows/AuditTrail.h"
#include "sale/table/OwnBillDesk.h"

namespace Net {
namespace {

// A string_view leaves out the closing zero of the literal, so a letter of 0 matches nothing.
bool IsOneOf(char letter, std::string_view letters) { return letters.find(letter) != letters.npos; }

// The order decides: clearing practice bills has its own rule and skips the rest. A bill paid by
// parts opens for 'G' alone, and a waiting sale that the waiter serves opens before his general
// rights are asked. The '?' of PosServer_TrackQuery is not among the letters refused for split
// bills, so such a bill can still be found out.
bool MayOpen(const Holder& holder, const TrackHeader& bill) {
    if (holder.Letter == ClearsPractice) return Waiter_MayClear(holder.Waiter, bill);
    if (bill.PaysByParts && holder.Letter != 'G') return false;
    if (IsWaitingSale(bill.Number) && Waiter_Serves(holder.Waiter, bill))
        return true; // or he could not sign on once he no longer learns
    if (bill.SplitParts && IsOneOf(holder.Letter, "ncCs")) return false;
    return Waiter_MayOpen(holder.Waiter, bill);
}

// A bill that can't be read just now stays shut. But nobody could sign on over his own sale at the counter.
bool PutAside(BillKey key) {
    const Path file = Track_File(key.Kind, key.Number);
    // The audit entry is written only once the file is out of the way. If that fails, the caller
    // answers NoAnswer and takes no lock.
    if (!File_SetAside(file)) return false;
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::IntegrityFault, 0, AuditCode::None, file);
    return true;
}

// A linked table stands for its head: the key is then that one's.
OpenAnswer Track_OpenForTerminal(_CPosServer& server, const Holder& holder, BillKey& key, TrackRecord& bill) {
    // This reads key by reference, so the second call below tests the head after key.Number has
    // been changed.
    const auto isInUse = [&] { return server.Locks.HolderAgainst(key, holder) || server.IsBusy(key); };
    if (isInUse()) return OpenAnswer::InUse;
    if (const uint16_t head = Track_ReadOwner(key.Kind, key.Number); head && Track_Exists(key.Kind, head)) {
        key.Number = head;
        if (isInUse()) return OpenAnswer::InUse;
    }
    bill.CurrentOperator = holder.Waiter;
    const bool signsOn = holder.Letter == 'G' && key.Number == WaitingSaleOf(holder.Waiter, holder.Terminal);
    const bool exists = Track_Load(key.Kind, key.Number, bill);
    // A file that is there but doesn't load must not pass for a new bill, or the next save would
    // overwrite it. PutAside stands last because it moves the file: it may run only for a waiter
    // who signs on to his own waiting sale, who then goes on with a new bill.
    if (!exists && Track_Exists(key.Kind, key.Number) && !(signsOn && PutAside(key))) return OpenAnswer::NoAnswer;
    if (exists && !MayOpen(holder, bill)) return OpenAnswer::NotAllowed;
    if (IsOneOf(holder.Letter, "nc") && bill.RowCount > JoinedRows) return OpenAnswer::TooManyRows;
    // The lock is taken after the last refusal, so a refused request leaves none behind. From here
    // on the caller has to release it if the bill isn't to stay open.
    server.Locks.Take(key, holder, signsOn);
    if (!exists) return OpenAnswer::New;
    // A linked table without rows keeps the state it was stored with.
    if (bill.Owner == 0 || bill.RowCount) bill.State = BillState::Recalled;
    bill.Operator = holder.Waiter;
    return OpenAnswer::Loaded;
}

// Who signs on right after he has sent an order elsewhere isn't there any more.
bool WaitsForLastOrder(const Call<OpenBill>& call, uint16_t waiter) {
    return std::ranges::any_of(call.Server.Locks.All(), [&](const TrackLockEntry& lock) {
        return lock.IsHeld && lock.Waiter == waiter && call.WaitsFor({lock.Kind, lock.Number}, KitchenWaitMs);
    });
}

// Both waits come before attendance is noted and a number is drawn, so a call that has to wait
// leaves neither behind. After that the lock is taken, the asking till gets its answer, and the
// others hear of the lock.
void PosServer_OpenTrack(Call<OpenBill>& call) {
    BillKey key = call.Key();
    if (call.WaitsFor(key, KitchenWaitMs)) return;
    const Holder holder = call.As(call.Question.Waiter, call.Question.Letter);
    if (IsWaitingSale(key.Number) && WaitsForLastOrder(call, holder.Waiter)) return;
    CWaiterCursor waiter;
    // Read stands first because the record is needed further down for the training entry, also
    // when he doesn't sign in here.
    if (waiter.Read(holder.Waiter) && call.Question.SignsIn)
        Attendance_Arrive(waiter, call.From.Terminal); // also for his second shift
    // Number 0 asks for the next free one, where the kind numbers its own bills. For the hotel
    // kind with C, c or n the counter is only looked at: if it stands at 41, the bill gets 42 and
    // nothing is stored here. A sum of 65536 would be cut to 0, which is then answered with
    // NotAllowed.
    const bool isNumbered = key.Number == 0 && TrackSetup_Of(key.Kind).Record.AutoTrackId;
    const bool keepsCounter = key.Kind == HotelKind && IsOneOf(holder.Letter, "Ccn");
    if (isNumbered)
        key.Number =
            keepsCounter ? static_cast<uint16_t>(SystemData_GetNumber(key.Kind) + 1) : Track_NextNumber(key.Kind);

    TrackRecord bill{};
    const OpenAnswer answer =
        key.Number ? Track_OpenForTerminal(call.Server, holder, key, bill) : OpenAnswer::NotAllowed;
    const bool isOpen = answer == OpenAnswer::New || answer == OpenAnswer::Loaded;
    if (isOpen && waiter.Record.Training)
        NF525_AuditEvent(AuditedOn::ShopTill, AuditType::SpecialFunction, holder.Waiter, AuditCode::TrainingOn);
    // The number can differ from the one asked for: it may have been drawn just now or be that of
    // the head. The bill goes along only when one was loaded.
    call.Reply({static_cast<uint32_t>(answer), key.Number},
               answer == OpenAnswer::Loaded ? std::optional(bill) : std::nullopt);
    if (isOpen && !IsWaitingSale(key.Number)) call.Server.TellLock(AllBut(call.From), key);
}

// Only a bill that is split stays locked.
void PosServer_TrackQuery(Call<QueryBill>& call) {
    BillKey key = call.Key();
    if (call.WaitsFor(key, KitchenWaitMs)) return;
    TrackRecord bill{};
    const OpenAnswer answer = Track_OpenForTerminal(call.Server, call.As(call.Question.Waiter, '?'), key, bill);
    // A refusal isn't whole either, but it took no lock: its answer is passed on, and nothing is
    // released or told.
    const bool isWhole = answer == OpenAnswer::New || (answer == OpenAnswer::Loaded && !bill.SplitParts);
    if (isWhole) call.Server.Locks.Release(key);
    call.Reply({isWhole ? uint32_t{QueryBill::NotSplit} : static_cast<uint32_t>(answer)});
    if (!isWhole && answer == OpenAnswer::Loaded) call.Server.TellLock(AllBut(call.From), key);
}

// A table that was only looked at is free again, also for reservations.
void LetGo(_CPosServer& server, BillKey key) {
    Track_Release(server, Everyone, key);
    const BillKey table = WholeTable(key);
    if (IsTableNumber(table.Number) && !Track_Exists(table.Kind, table.Number)) server.Locks.Remove(table);
}

void PosServer_ReleaseTrack(Call<ReleaseBill>& call) {
    const BillKey key = call.Key();
    const TrackLockEntry* lock = call.Server.Locks.Of(key);
    // The terminal counts here, not the waiter.
    const bool isHis = lock && lock->Terminal == call.From.Terminal; // also while a printer has the bill
    CWaiterCursor manager;
    // A manager can free the lock of another till, but not while the server is busy with the bill.
    const bool isUnlocked = call.Question.IsAudited == 1 && !call.Server.IsBusy(key) &&
                            manager.Read(call.Question.Waiter) && manager.Record.Manager;
    const bool isFreed = lock && lock->IsHeld && (isUnlocked || isHis);
    // The lock pointer must not be used after this, since its entry is removed. That is why
    // isFreed is worked out before, and LetGo gets the key.
    if (isFreed && isUnlocked && lock->IsPlace) call.Server.Locks.Remove(key);
    if (isFreed) LetGo(call.Server, key);
    if (call.Question.IsAudited != 1) return;
    const CTrackSetupCursor kind = TrackSetup_Of(key.Kind);
    // An audited request is recorded even if nothing was freed. Kinds count from 1 in the text:
    // kind 0 with number 12 gives "1)", the name and "#12".
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::SpecialFunction, call.Question.Waiter, AuditCode::ServerRequest,
                     Stringx("|i) |t #|i", {key.Kind + 1, kind.Name, key.Number}));
}

void PosServer_DropTrack(Call<DropBill>& call) {
    const BillKey key = call.Key();
    if (call.WaitsFor(key) || !MayWrite(call.Server, call.From, key)) return;
    // The bill leaves the disk first, so that a till that hears of it can't load it again.
    Track_Delete(key.Kind, key.Number);
    Stock_Release(call.Server, key);
    Track_Forget(call.Server, Everyone, key);
}

void PosServer_WaiterBusy(Call<WaiterBusy>& call) {
    const auto isHis = [&](const TrackLockEntry& lock) { return lock.IsHeld && lock.Waiter == call.Question.Waiter; };
    // Waiter 0 is reported free without a look at the locks, as an entry that names no waiter
    // would match him.
    const bool isBusy = call.Question.Waiter && std::ranges::any_of(call.Server.Locks.All(), isHis);
    call.Reply({isBusy ? WaiterBusy::Busy : WaiterBusy::Free});
}

void PosServer_ReleaseWaiter(Call<ReleaseWaiter>& call) {
    const uint16_t waiter = call.Question.Waiter, number = OrCounterSale({}, waiter, call.From).Number;
    const auto locks = call.Server.Locks.All();
    // The entry is found by number alone, and its kind is taken from there. A table number is
    // never removed this way.
    const auto own = std::ranges::find_if(locks, [&](const TrackLockEntry& lock) { return lock.Number == number; });
    const bool isThere = own != locks.end() && !IsTableNumber(number);
    if (isThere) call.Server.Locks.Remove({own->Kind, number});
    call.Accept(isThere);
    if (CWaiterCursor record; record.Read(waiter) && record.Record.Training)
        NF525_AuditEvent(AuditedOn::ShopTill, AuditType::SpecialFunction, waiter, AuditCode::TrainingOff);
}

void PosServer_StopCourseTimer(Call<StopCourseTimer>& call) {
    const BillKey key = call.Key();
    const TrackLockEntry* lock = call.Server.Locks.Of(key);
    TrackRecord bill{};
    // A bill that somebody holds is left alone: he works on a copy, and saving it would undo this
    // change.
    if ((lock && lock->IsHeld) || call.Server.IsBusy(key) || !Track_Load(key.Kind, key.Number, bill))
        return call.Accept(false);
    bill.TimerStopped = 1;
    const bool isSaved = Track_Save(key.Kind, key.Number, bill);
    if (isSaved) call.Server.Tell(Everyone, key, News::Changed, &bill);
    call.Accept(isSaved);
}

constexpr Handler LocksFamily[] = {
    OnOrRefuse<PosServer_OpenTrack>(), OnOrRefuse<PosServer_TrackQuery>(), On<PosServer_ReleaseTrack>(),
    On<PosServer_DropTrack>(),         On<PosServer_WaiterBusy>(),         On<PosServer_ReleaseWaiter>(),
    On<PosServer_StopCourseTimer>(),
};

} // namespace
} // namespace Net

Handlers LockHandlers() { return Net::LocksFamily; }

// Waiting sales are only released, and no other till is told, just as PosServer_OpenTrack doesn't
// tell of them. Entries of this terminal that aren't held stay as they are.
void Locks_End(_CPosServer& server, uint8_t terminal) {
    const auto all = server.Locks.All();
    // The loop walks over a copy, because Release and LetGo change the list of locks.
    for (const TrackLockEntry& lock : std::vector(all.begin(), all.end())) {
        const BillKey key{lock.Kind, lock.Number};
        if (lock.Terminal != terminal) continue;
        if (IsWaitingSale(lock.Number))
            server.Locks.Release(key); // whose waiter may be back at once
        else if (lock.IsHeld)
            Net::LetGo(server, key);
    }
}
