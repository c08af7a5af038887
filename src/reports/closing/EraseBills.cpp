#include "reports/closing/EraseBills.h"

#include "bill/SpareRoom.h"
#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "bill/VoidLog.h"
#include "core/file/DataFolders.h"
#include "core/file/StepNote.h"
#include "data/records/TrackSetups.h"
#include "data/system/SystemData.h"
#include "fiscal/rows/AuditTrail.h"
#include "journal/Journal.h"
#include "journal/reader/Lookup.h"
#include "journal/store/JournalFile.h"
#include "platform/Trouble.h"
#include "reports/booking/BookItems.h"
#include "reports/stats/StatBatch.h"

#include <random>

namespace {

// What waiters had taken back from them stays in the report. Of a table that was split equally its parts tell, and of
// a bill that is paid in parts it is there since the first guest paid.
void BookTakenBackFrom(StatBatch& batch, uint8_t kind) {
    for (const TrackSummary& open : TrackIndex_CollectOwed(static_cast<uint8_t>(1 << kind))) {
        TrackRecord bill{};
        const bool isThere = Track_Load(kind, open.Number, bill) && !bill.Training;
        if (!isThere || bill.PaysByParts) continue;
        Track_TellLateDiscounts(bill);
        BookTakenBack(batch, bill);
    }
}

struct [[gnu::packed]] EraseNote {
    uint8_t Kind;
    uint16_t Waiter;
    uint32_t Transaction; // the journal's next one, before
    uint32_t Mark;        // of the statistics
    uint16_t Crc;
};

Path NoteFile() { return DataFolder(DataFolders::Tracks) + "\\Erasing.bin"; }

void BookErased(const EraseNote& note, const OpenBillSums& open) {
    const CTrackSetupCursor setup = TrackSetup_Of(note.Kind);
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::SpecialFunction, note.Waiter, AuditCode::RoomCleared,
                     Stringx("(|i) |t; |i x EUR |E", {note.Kind + 1, setup.Name, open.Bills, open.Total}));
    StatBatch erased;
    erased.MarkMoney(note.Mark);
    erased.Add(StatOf(note.Waiter, WaiterItem::TracksErased), 1, open.Total);
    BookTakenBackFrom(erased, note.Kind);
    erased.Commit(CSetupList::Of(false), 0);
}

OpenBillSums ListInJournal(const EraseNote& note) {
    const auto list = Journal_FindSince(note.Transaction, JournalEvent::OpenBills, Journal::Main);
    if (list) return {static_cast<uint16_t>(list->Count - 2), static_cast<int32_t>(list->Change + list->SlipChange)};
    return Journal_WriteOpenBills(note.Waiter, static_cast<uint8_t>(1 << note.Kind), Journal::Main);
}

// Each step looks whether it was done before the power went.
bool Erase(const EraseNote& note) {
    if (!Statistics_HaveMoney(note.Mark)) BookErased(note, ListInJournal(note));
    const bool isPurged = Track_PurgeKind(note.Waiter, note.Kind);
    if (note.Kind < TrackKinds) SystemData_SetNumber(note.Kind, 0);
    StepNote_Drop(NoteFile());
    return isPurged;
}

} // namespace

bool OpenBills_Erase(uint8_t kind, uint16_t waiter) {
    if (!SpareRoom_IsLeft()) { // some books would tell of it, and the bills stay
        LastTrouble = Trouble::DiskFull;
        return false;
    }
    const uint32_t next = Journal_NextNumber(Held(JournalLock), Journal::Main).value_or(0);
    EraseNote note{kind, waiter, next, std::random_device()() | 1, 0};
    Record_Save(NoteFile(), note);
    return Erase(note);
}

void OpenBills_FinishErasing() {
    if (EraseNote note{}; StepNote_Load(NoteFile(), note)) Erase(note);
}
