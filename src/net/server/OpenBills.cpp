/*
 * Keeps an open bill in step between the disk, the locks, the tills, the stock, the kitchen
 * printers and the drinks dispenser. A handler asks MayWrite, books the stock, then stores the
 * bill and takes its lock through Track_SaveAndLock. When the print job has ended,
 * Track_CompleteOrder clears the marks of the job, stores the bill again, tells the tills and ends
 * the lock. The state they share lies in the server (Locks, Drinks, Slots) and in Stock().
 */
#include "net/server/OpenBills.h"

#include "bill/KitchenSplit.h"
#include "bill/TrackIndex.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Documents.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"
#include "link/protocol/BookCommands.h"
#include "net/client/BillInHand.h"
#include "print/devices/Dispenser.h"
#include "reports/booking/BookBill.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"

namespace {

TrackSetupRecord SetupOf(const TrackHeader& bill) { return TrackSetup_Of(bill.Kind).Record; }

bool IsShort(BillKey key, const TrackRecord& bill, uint16_t item) {
    CPluCursor record;
    const StockEntry entry = Stock().GetLevel(item);
    if (!record.Read(item) || !record.Record.StockLock || entry.Item == 0) return false;
    // An item without StockLock or without a stock entry has passed already. With 2 available, 3
    // new pieces are short and 2 are not; a bill that adds nothing passes even at 0.
    const int more = Stock().NewPiecesOf(key, bill, item);
    return more > 0 && entry.Available < more;
}

// A waiter keeps his place until he signs off: signed on elsewhere, too, he couldn't close his next sale there.
void EndLock(_CPosServer& server, BillKey key) {
    const TrackLockEntry* lock = server.Locks.Of(key);
    if (!lock || !lock->IsPlace) server.Locks.Release(key);
}

} // namespace

bool MayWrite(const _CPosServer& server, const _CPosPeer& from, BillKey bill) {
    const TrackLockEntry* lock = server.Locks.Of(bill);
    // A busy bill refuses even the till that holds its lock. An entry that is not held counts as
    // free: while till 3 holds it, till 4 is refused, and after the release both may write.
    return !server.IsBusy(bill) && (!lock || !lock->IsHeld || lock->Terminal == from.Terminal);
}

bool IsLocked(const _CPosServer& server, BillKey bill) { return server.Locks.IsHeld(bill) || server.IsBusy(bill); }

bool Deposits_GiveBack(_CPosServer& server, const TrackRecord& before, const TrackRecord& now, uint8_t giver) {
    const auto tills = Statistics_BookGivenBack(before, now, giver);
    // No result is a failure, and no till is told; an empty list is a success.
    if (!tills) return false;
    for (const uint8_t till : *tills) PosServer_PushDeposits(server, till);
    return true;
}

// The seats and parts of a bill take their payments with them.
bool Deposits_Follow(_CPosServer& server, const _CPosPeer& from, BillKey key, const TrackRecord* now) {
    // The header alone settles a bill that isn't stored or has no payments, without loading its
    // rows.
    if (TrackHeader head{}; !Track_LoadHeader(key.Kind, key.Number, head) || head.PaidTotal == 0) return true;
    const auto stored = std::make_unique<TrackRecord>();
    if (!Track_Load(key.Kind, key.Number, *stored) || stored->SeatFilter || stored->PaysByParts) return true;
    if (now && (now->SeatFilter || now->PaysByParts || !IsSameBill(*stored, *now))) return true;
    // Without a new state an empty record takes its place, so that whatever was paid on the stored
    // bill counts as gone.
    return Deposits_GiveBack(server, *stored, now ? *now : TrackRecord{}, from.Terminal);
}

bool Track_SaveAndLock(_CPosServer& server, const _CPosPeer& from, const Holder& holder, BillKey key,
                       TrackRecord& bill) {
    bill.Kind = key.Kind;
    bill.Number = key.Number;
    bill.SavingSlot = from.Index;
    // Deposits_Follow reads the stored bill, so it must run before Track_Save replaces it. If
    // either fails, the lock is not taken.
    if (!Deposits_Follow(server, from, key, &bill) || !Track_Save(key.Kind, key.Number, bill)) return false;
    server.Locks.Take(key, holder);
    return true;
}

void Refund_MarkMoney(TrackRecord& refund) {
    // Assigns each row, so that a mark left on a dish or on a saved payment is cleared as well.
    for (TrackRow& row : Rows(refund)) row.Fresh = Is(row, RowType::Payment) && !row.Saved;
}

void Refund_GiveUp(TrackRecord& bill) {
    // Without this check a bill that is no refund would lose the rows just added to it.
    if (bill.ReasonIndex == 0) return;
    bill.ReasonIndex = 0;
    Track_DropAdded(bill);
}

void Track_Release(_CPosServer& server, Audience to, BillKey key, const TrackRecord* stored) {
    EndLock(server, key);
    server.Tell(to, key, Net::News::Released, stored, stored ? stored->SavingSlot : 0);
}

// The lock of a part is that of its whole table, which may have others.
void Track_Forget(_CPosServer& server, Audience to, BillKey key, Net::News news) {
    server.Tell(to, key, news);
    const BillKey table = WholeTable(key);
    // The caller must have deleted the file first: a table still on the disk keeps its lock entry
    // here.
    if (!IsTableNumber(key.Number) || Track_Exists(table.Kind, table.Number)) return EndLock(server, key);
    server.Locks.Remove(key);
    if (table != key) server.Tell(Everyone, table, news);
}

bool Kitchen_IsDue(const TrackRecord& bill) {
    const bool isCooked =
        IsTableNumber(bill.Number) || Setup().PrintingOnCounter || bill.ServiceMode == BillOffer::Self;
    return bill.OrderDue && isCooked && !bill.ReasonIndex; // of a refund nothing is made again
}

bool Kitchen_PrintOrder(TrackRecord& bill) { return Kitchen_NoteSheet(bill, Kitchen_SendNews(bill)); }

bool Kitchen_Print(TrackRecord& bill) {
    const bool isPrinted = Kitchen_NoteSheet(bill, Kitchen_SendOrder(bill));
    StockFile_Delete(bill.Kind, bill.Number);
    return isPrinted;
}

bool Dispenser_IsDue(const TrackRecord& bill) {
    if (bill.ReasonIndex && !bill.DocumentPrinted) return false; // a refund takes drinks back when it is closed
    const auto events = std::span(bill.Events, bill.EventCount);
    const bool hasTakenBack = std::ranges::any_of(events, [](const OrderEvent& event) { return event.ForDispenser; });
    // Any bit in PrintFailMask holds the drinks back, even if they are due.
    return (bill.CreditMode == Dispensed::Due || hasTakenBack) && !bill.PrintFailMask;
}

void Dispenser_TellClient(_CPosServer& server, const TrackRecord& bill, bool takesBack) {
    // With the plugin bound here nothing is queued and no till is told. Otherwise the entry is
    // also there for PosServer_HasPoured, which sends the queue to a till that logs on later.
    const DueDrinks* due = DispenserPlugin_IsBound() ? nullptr : server.Drinks.Add(bill, takesBack);
    for (const _CPosPeer& slot : server.Slots)
        if (due && slot.HasDispenser) server.Push<Net::PourDrinks>(Only(slot), {due->Number, due->TakesBack}, bill);
}

bool Dispenser_Pour(_CPosServer& server, TrackRecord& bill) {
    if (!Dispenser_IsDue(bill)) return false;
    Dispenser_TellClient(server, bill, false);
    Dispenser_Serve(bill);
    return true;
}

bool Track_WasToClose(const TrackHeader& bill) {
    CDocumentCursor document;
    return document.Read(bill.DocumentType) && !document.Record.NoFinalize;
}

// The till of a bill that was to be closed waits to hear that it wasn't.
void Track_CompleteOrder(_CPosServer& server, TrackRecord& bill, uint8_t savedBy) {
    if (SetupOf(bill).AutoCompacting) Track_FoldEqualLines(bill);
    // Asked before DocumentType is cleared below, or no till would hear JobEnded.
    const bool wasToClose = Track_WasToClose(bill);
    bill.DocumentType = 0;
    bill.OnServer = 0;
    // Must come before Refund_GiveUp clears ReasonIndex, by which Dispenser_IsDue holds back the
    // drinks of a refund.
    Dispenser_Pour(server, bill);
    Refund_GiveUp(bill);
    Track_Save(bill.Kind, bill.Number, bill);
    // A till hears one of the two news: if till 3 was closing, it gets JobEnded and the others
    // Released. If nothing was to be closed, this audience is empty and all get Released.
    const Audience waiting = wasToClose ? server.Till(savedBy) : Audience{0};
    server.Tell(waiting, KeyOf(bill), Net::News::JobEnded, &bill);
    Track_Release(server, Everyone - waiting, KeyOf(bill), &bill);
}

bool Stock_CheckTrack(BillKey key, TrackRecord& bill) {
    if (bill.ReasonIndex) return true; // a refund brings them back
    std::set<uint16_t> missing;
    for (const TrackRow& row : Rows(bill))
        if (row.StockTracked && IsShort(key, bill, row.Item)) missing.insert(row.Item);
    // The mark goes by item, so two new rows of a missing item both get it, and rows of an item
    // that has enough again lose it. Rows already booked without a RoundQuantity keep the mark
    // they have.
    for (TrackRow& row : Rows(bill))
        if (row.StockTracked && (!row.StockBooked || row.RoundQuantity)) row.Highlighted = missing.contains(row.Item);
    return missing.empty();
}

// The server's own till has booked each row into this very stock as it was entered.
bool Stock_CheckTrack(const _CPosPeer& from, BillKey key, TrackRecord& bill) {
    return from.IsOwnTill() || Stock_CheckTrack(key, bill);
}

void Stock_Book(_CPosServer& server, TrackRecord& bill) {
    if (!bill.HasStockItems) return;
    // Only ever sets the mark: a row booked before stays booked.
    for (TrackRow& row : Rows(bill)) row.StockBooked |= row.StockTracked;
    if (Stock().ApplyTrack(bill, true)) Stock_PushLevels(server, &bill);
}

void Stock_PushLevels(_CPosServer& server, const TrackRecord* bill) {
    Net::StockLevels::Data entries;
    const auto push = [&] {
        if (!entries.empty()) server.Push<Net::StockLevels>(Everyone, {static_cast<uint32_t>(entries.size())}, entries);
        entries.clear();
    };
    for (const StockEntry& entry : Stock().Entries()) {
        const auto isOfIt = [&](const TrackRow& row) { return row.StockTracked && row.Item == entry.Item; };
        if (!bill || entry.IsLow() || AnyRow(*bill, isOfIt)) entries.push_back(entry);
        // A full frame goes out at once. With exactly twice StockPerFrame entries the loop sends
        // two frames, and the last push finds nothing to send.
        if (entries.size() == Net::StockPerFrame) push();
    }
    push();
}

// The server's own till asks nobody: others may have heard that the last piece is in a sale there.
void Stock_Watch(_CPosServer& server) {
    if (Stock().TakeNews()) Stock_PushLevels(server, nullptr);
}

void Stock_Release(_CPosServer& server, BillKey key) {
    if (Stock().ReleaseTrack(key)) Stock_PushLevels(server, nullptr);
}

void StockDocument_WriteForTrack(const TrackRecord& bill) {
    if (!Setup().KpStockWarning) return;
    std::vector<StockLevel> low;
    for (const StockEntry& entry : Stock().UnderStock()) {
        // Only rows not yet sent count, so this has to run before the order goes to the kitchen.
        const auto isOrdered = [&](const TrackRow& row) {
            return row.StockTracked && !row.Sent && row.Item == entry.Item;
        };
        if (AnyRow(bill, isOrdered)) low.push_back({entry.Item, entry.Available, entry.Threshold});
    }
    StockFile_Write(low, bill.Kind, bill.Number);
}
