/*
 * Keeps the bills of this till in its own files and answers for them as the desk that screens and
 * closing talk to. Open tests the lock, then the waiter's rights, loads the bill and takes the
 * lock; the caller works on that record, hands it to Store or to one of the moving and splitting
 * methods, and gives the table back with Release. Sales decides at each call whether a server's
 * desk answers instead. Wherever rows change their bill, stock is released under the old key and
 * applied under the new one, so the bill files, TableLocks and Stock have to change together.
 */
#include "sale/table/OwnBillDesk.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "customers/staff/Attendance.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/screen/StatusBar.h"
#include "link/protocol/LockList.h"
#include "print/PrintMessages.h"
#include "print/documents/TransferTicket.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/close/OtherCloses.h"
#include "sale/order/DiscountVouchers.h"
#include "sale/screen/SaleMessages.h"
#include "sale/table/SplitOff.h"
#include "sale/table/TableGroups.h"
#include "sale/table/TableJoin.h"
#include "sale/table/TableState.h"

namespace {

constexpr int MostRows = 200; // of a joined bill

// CanMoveOrJoin tests the target's lock with this holder and MoveOrJoin takes it with the same
// one, so both speak for the same till and waiter.
Holder TillHolding(const TrackRecord& bill) {
    return {.Letter = 'P', .Terminal = Setup().PosNumber, .Waiter = bill.CurrentOperator};
}

} // namespace

// The tests run from left to right, and the waiter's record is read only when the cheaper ones
// fail. If waiter 3 asks for a bill of waiter 7, he gets it only if its guests were just seated, 7
// has no record, or 7 is shut out. The Read has to come before Waiter_IsShutOut, which uses the
// record it fills.
bool Waiter_Serves(uint16_t number, const TrackHeader& bill) {
    CWaiterCursor his;
    return bill.Waiter == 0 || bill.Waiter == number || Table_IsOnlySeated(bill) || !his.Read(bill.Waiter) ||
           Waiter_IsShutOut(bill.Waiter, his.Record);
}

// Sales of the training stay apart from those that count.
bool Waiter_MayOpen(uint16_t number, const TrackHeader& bill) {
    // Training is compared first, so even the right to all tables doesn't open a bill of the other
    // sort. On a training bill that right doesn't count at all, and only Waiter_Serves decides.
    CWaiterCursor waiter;
    waiter.Read(number);
    if (waiter.Record.Training != bill.Training) return false;
    return Waiter_Serves(number, bill) || (!bill.Training && May(waiter.Record, Right::AllTables));
}

// The number is that of the manager who clears, not of the bill's waiter. A waiter whose record is
// gone counts as one who learns no more.
bool Waiter_MayClear(uint16_t number, const TrackHeader& bill) {
    CWaiterCursor manager, learner;
    const bool isLearning = learner.Read(bill.Waiter) && learner.Record.Training;
    return bill.Training && !isLearning && manager.Read(number) && manager.Record.Manager;
}

SalesDesk& Sales() {
    static OwnBillDesk own;
    SalesDesk* server = SalesAtServer();
    return server ? *server : own;
}

BillDesk& Bills() { return Sales(); }

// The lock is taken only after every refusal is behind, so no answer but New or Loaded leaves the
// table held. The header is read first because rights are judged on what is stored, before the
// caller's record is filled.
OpenAnswer OwnBillDesk::Open(BillKey table, const Holder& holder, TrackRecord& bill) {
    if (TableLocks.HolderAgainst(table, holder)) return OpenAnswer::InUse;
    TrackHeader stored;
    const bool exists = Track_LoadHeader(table.Kind, table.Number, stored);
    const auto may = holder.Letter == ClearsPractice ? Waiter_MayClear : Waiter_MayOpen;
    if (exists && (!may(holder.Waiter, stored) || IsSplitBase(stored))) return OpenAnswer::NotAllowed;
    bill.CurrentOperator = holder.Waiter;
    const bool isLoaded = Track_Load(table.Kind, table.Number, bill);
    if (!isLoaded && Track_Exists(table.Kind, table.Number)) return OpenAnswer::NoAnswer; // it can't be read just now
    TableLocks.Take(table, holder);
    if (!isLoaded) {
        Track_UpdateIndex(table.Kind, table.Number, bill);
        return OpenAnswer::New;
    }
    // Set a second time, so that the one who opens the table stands in the record whatever the
    // stored bill brought along.
    bill.CurrentOperator = holder.Waiter;
    bill.CloseStamp = 0; // of the pre-bill that a server has numbered, before this till was alone
    // A bill that has an owner but no rows keeps its stored state, since nothing was ordered there
    // that could be recalled.
    if (bill.Owner == 0 || bill.RowCount) bill.State = BillState::Recalled;
    return OpenAnswer::Loaded;
}

void OwnBillDesk::Release(BillKey table) {
    TableLocks.Release(table);
    if (!Track_Exists(table.Kind, table.Number)) Track_Delete(table.Kind, table.Number); // opened, and nothing ordered
    // Starts at zero, so that for a bill that is gone the alarms below see just its kind and
    // number, and nothing left to complain of.
    TrackHeader left{};
    if (!Track_LoadHeader(table.Kind, table.Number, left)) {
        left.Kind = table.Kind, left.Number = table.Number;
        StatusBar.RemoveMessage(BillAlarm_Of(ClosingAlarm, left)); // a handheld has closed it at the second try
    }
    Kitchen_ShowAlarms(left); // a handheld has had its answer before anybody printed
}

bool OwnBillDesk::Store(TrackRecord& bill) { return Track_Save(bill.Kind, bill.Number, bill); }

// Only asks: no bill and no lock is changed. A target without a stored bill answers Moved before
// rights and size are looked at, as nothing there could conflict.
MoveAnswer OwnBillDesk::CanMoveOrJoin(const TrackRecord& bill, BillKey target) {
    if (TableLocks.HolderAgainst(target, TillHolding(bill))) return MoveAnswer::InUse;
    if (IsSplitPart(bill)) return MoveAnswer::NotAllowed; // its shares mean nothing away from its base
    TrackHeader stored;
    if (!Track_LoadHeader(target.Kind, target.Number, stored)) return MoveAnswer::Moved;
    const bool isDivided = stored.SplitParts || stored.PaysByParts; // what came to it would be in no part
    // Waiter_MayOpen compares the waiter's training with the target, the last test that of the
    // bill in hand. Both are needed to keep practice rows out of a real bill.
    if (!Waiter_MayOpen(bill.CurrentOperator, stored) || isDivided || stored.Training != bill.Training)
        return MoveAnswer::NotAllowed;
    // The limit itself still fits: 120 stored rows and 80 new ones make 200 and are joined, with
    // 81 the answer is Full.
    return stored.RowCount + bill.RowCount > MostRows ? MoveAnswer::Full : MoveAnswer::Joined;
}

MoveAnswer OwnBillDesk::MoveOrJoin(TrackRecord& bill, BillKey target) {
    const MoveAnswer answer = CanMoveOrJoin(bill, target);
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined) return answer;
    // The old kind and number are needed further down, for the chrono file, the stock and the
    // lock, when the bill already stands under the target.
    const TrackRecord before = bill;
    const bool joins = answer == MoveAnswer::Joined;
    TrackRecord stored = bill; // what isn't would be lost, or at the table and in the hand, when the power goes
    if (!Store(stored) ||
        !(joins ? Table_Join(bill, target) : Track_MoveToKind(bill.Kind, target.Kind, bill, target.Number))) {
        TableLocks.Release(target);
        return MoveAnswer::Failed;
    }
    // Makes the next SendOrder register a new note for the bill, though no row was added.
    bill.Changed = 1;
    if (!joins) Chrono_MoveFile(target, {before.Kind, before.Number});
    // Released under the old key before it is applied under the new one. From table 5 to table 12,
    // the items leave 5 and are then counted at 12; without the release they would count at both.
    Stock().ReleaseTrack(StockKey(before));
    Stock().ApplyTrack(bill, true);
    TableLocks.Remove({before.Kind, before.Number});
    TableLocks.Take(target, TillHolding(bill));
    return answer;
}

MoveAnswer OwnBillDesk::MoveRows(TrackRecord& part, BillKey target) {
    // Asked before the rows are stored, because afterwards a bill exists at the target in either
    // case.
    const bool joins = Track_Exists(target.Kind, target.Number);
    if (!SplitOff_StoreAt(target, part)) return MoveAnswer::Failed;
    if (part.HasStockItems) Stock().ApplyTrack(part, true);
    return joins ? MoveAnswer::Joined : MoveAnswer::Moved;
}

PrintOutcome OwnBillDesk::Reprint(TrackRecord& bill) {
    TrackRecord copy = bill; // the rows stay sent as they are
    return SendToKitchen(copy, KitchenTicket::Reprint);
}

bool OwnBillDesk::Drop(TrackRecord& bill) {
    Track_DeleteForGood(bill.Kind, bill.Number);
    Track_EndSplit(bill);
    return true;
}

bool OwnBillDesk::Void(TrackRecord& bill) {
    // Lends a part that was split off the kind and number of its table while it is voided. Its
    // destructor puts the old ones back after the result is known.
    const PartAtItsTable place(bill);
    return Bill_VoidHere(bill);
}

// Answers the new split id, or 0 if there is none to be had or the bill couldn't be divided. The
// stock of the whole table is released before the parts are booked one by one, counted from 1.
uint16_t OwnBillDesk::Split(BillKey table, int parts) {
    const uint16_t splitId = Track_NextSplitId();
    if (!splitId || !Track_SplitEqually(table.Kind, table.Number, parts, splitId)) return 0;
    Stock().ReleaseTrack(table);
    for (int index = 1; index <= parts; ++index) {
        TrackRecord part{};
        if (Track_LoadSplit(part, table.Kind, table.Number, index)) Stock().ApplyTrack(part, true);
    }
    return splitId;
}

uint16_t OwnBillDesk::Rejoin(BillKey table, uint16_t parts, TrackRecord& joined) {
    // Works on a copy, so that a failure answers 0 and leaves the caller's bill as it was.
    TrackRecord bill = joined;
    if (!Track_RejoinSplitParts(bill, table.Kind, table.Number, parts) || !Table_StoreRejoined(bill, parts)) return 0;
    // Each bit stands for a part, the lowest for part 1: a value of 5, binary 101, releases the
    // stock of parts 1 and 3. The joined bill is booked after that, so nothing counts twice.
    for (int index = 1; index <= MostSplitParts; ++index)
        if (parts >> (index - 1) & 1) Stock().ReleaseTrack({table.Kind, PartNumber(table.Number, index)});
    Stock().ApplyTrack(bill, true);
    joined = bill;
    return bill.Number;
}

// The order that somebody has in his hand would come back as that of a single table.
bool OwnBillDesk::Link(LinkAction action, std::span<const uint16_t> tables) {
    // One held table refuses the whole action. An empty list passes, and Dissolve uses the list
    // for nothing but this test.
    if (std::ranges::any_of(tables, [](uint16_t table) { return TableLocks.IsHeld({0, table}); })) return false;
    switch (action) {
    case LinkAction::Link: return Tables_Link(tables);
    case LinkAction::Release: return Tables_Release(tables);
    case LinkAction::Dissolve: return Tables_DissolveEmpty();
    }
    return false;
}

void OwnBillDesk::TellMove(TrackRecord& bill, const Stringx& from, const Stringx& to) {
    if (!TrackSetup_Of(bill.Kind).Record.NoMoveTicket) Kitchen_Tell(Print_TransferTicket(bill, from, to));
}

bool OwnBillDesk::StopTimer(BillKey table) {
    TrackRecord bill{};
    // Works on the stored bill: a table that was opened but never stored has none, and answers
    // false.
    if (!Track_Load(table.Kind, table.Number, bill)) return false;
    bill.TimerStopped = 1;
    return Store(bill);
}

uint16_t OwnBillDesk::NextTable(uint8_t kind) { return Track_NextNumber(kind); }

// Counter sales with a number of their own are counted under HotelKind, unlike the one that waits
// for its waiter under kind 0.
uint16_t OwnBillDesk::NextCounterSale() { return Track_NextNumber(HotelKind); }

// A failure to note the arrival is told on the screen but doesn't keep the waiter from selling:
// the answer is New either way.
OpenAnswer OwnBillDesk::SignOn(uint16_t number, bool isThere) {
    CWaiterCursor waiter;
    if (isThere && waiter.Read(number) && !Attendance_Arrive(waiter)) Tell(SaleSays::Failure, {Word("Journal")});
    return OpenAnswer::New;
}

void OwnBillDesk::ForgetCounterSale(uint16_t waiter) {
    constexpr uint8_t counter = 0;
    TrackHeader sale;
    const uint16_t number = WaitingSaleOf(waiter);
    // Only an empty sale is deleted. One with rows still waits for its waiter and stays.
    if (Track_LoadHeader(counter, number, sale) && sale.RowCount == 0) Track_Delete(counter, number);
}

void OwnBillDesk::BookVoucher(uint16_t waiter, uint16_t discount, int32_t value) {
    DiscountVoucher_Book(waiter, discount, value);
}
