/*
 * Carries a table safely through the time when some of its rows are split off to be paid or moved.
 * SplitOff_Begin writes a note with what remains to the disk, while the table's own file still
 * holds everything. SplitOff_Settle, after payment, or SplitOff_StoreAt, for a move, then stores
 * the rest and drops the note; SplitOff_End drops one that wasn't used. After a restart
 * SplitOff_Resume finishes or forgets what it finds. Waiting mirrors the files by till, and Guard
 * has to be held for each access, which the helpers demand with their Held parameter.
 */
#include "sale/table/SplitOff.h"

#include "bill/BillDesk.h"
#include "bill/BillName.h"
#include "bill/ChronoFiles.h"
#include "bill/SalesDesk.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "core/file/StepNote.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "journal/reader/Lookup.h"
#include "sale/menus/MenuComposition.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/PartsOfBill.h"
#include "sale/table/PriceLists.h"
#include "sale/table/TableGroups.h"
#include "sale/table/TableJoin.h"

namespace {

// Goes to the disk as it lies in memory, so a changed field makes the notes of an earlier program
// unreadable. The opening date and time identify the part, because its number alone may belong to
// another bill.
struct [[gnu::packed]] SplitNote {
    uint32_t OpenDate, OpenTime; // of the part
    uint16_t Target;             // 0: the part is to be paid
    uint16_t TargetCrc;          // before it got the part
    StoredTrack Rest;
    uint16_t Crc;
};

Lock Guard;                           // the queue of closed bills has a thread of its own, and so has a server
std::map<uint8_t, SplitNote> Waiting; // by till
bool HasLeft = false;

// SplitOff_Resume finds these files by mask and reads the till from what follows "Split", as in
// Split3.bin. Both places have to change together.
Path SplitNoteFile(uint8_t till) {
    return DataFolder(DataFolders::Tracks) + Stringx(till == ThisTill ? "\\Split.bin" : "\\Split|i.bin", {till}).View();
}

// The file is touched only if Waiting had a note for this till, so a second call does nothing.
void DropNote(const Held&, uint8_t till) {
    if (Waiting.erase(till)) StepNote_Drop(SplitNoteFile(till));
}

// Replaces the till's earlier note. If the file can't be written, the entry is erased again: erase
// gives 1, its negation false, and memory holds no note that the disk lacks.
bool WriteNote(const Held&, uint8_t till, const SplitNote& note) {
    if (till == ThisTill) HasLeft = false;
    return Record_Save(SplitNoteFile(till), Waiting[till] = note) || !Waiting.erase(till);
}

// Only the stored portion comes from the note; all other fields of the record are zero.
TrackRecord RestOf(const SplitNote& note) {
    TrackRecord rest{};
    static_cast<StoredTrack&>(rest) = note.Rest;
    return rest;
}

// At the counter the part has got more items, or waits to be paid. Other tills may sell there in the same second, or
// serve the parcel that has the number of the table.
std::optional<uint8_t> TillOf(const Held&, const TrackHeader& part) {
    const bool isAtCounter = IsCounterSale(part) && part.Terminal == Setup().PosNumber;
    for (const auto& [till, note] : Waiting) {
        const bool isAtTable = part.Kind == note.Rest.Kind && part.Number == note.Rest.Number;
        const bool isOfTable = isAtTable || (isAtCounter && till == ThisTill);
        // A note with a target belongs to a move that is under way and is no longer found here, so
        // that a payment can't settle it.
        if (isOfTable && !note.Target && part.OpenDate == note.OpenDate && part.OpenTime == note.OpenTime) return till;
    }
    return std::nullopt;
}

// The other guests who share the rows have still to pay. That waits for the waiter like a sale at the counter, unless
// he has one already.
void StoreOpenParts(const TrackRecord& closed, uint8_t till) {
    const uint16_t number = WaitingSaleOf(closed.Operator, till == ForHandheld ? ThisTill : till);
    TrackHeader waiting;
    // Nothing is stored over a waiting sale that has rows.
    if (Track_LoadHeader(0, number, waiting) && waiting.RowCount) return;
    // Starts from the closed bill and strips its payments, its document and its closing marks, or
    // the open shares would look paid. The new kind and number are set before stock is applied and
    // the file saved, as both go by them.
    TrackRecord open = closed;
    DropRows(open, RowTypes{RowType::FixedText});
    Track_DropPaymentRows(open);
    open.LinkedTrack = Bill_LinkTo({closed.Kind, closed.Number});
    open.Kind = 0;
    open.Number = number;
    open.CloseStamp = open.Owner = open.DocumentType = 0;
    open.PaysByParts = open.DocumentPrinted = open.AccountCharge = 0;
    open.ShortSignature[0] = '\0';
    Track_Recompute(open);
    Parts_TakeOff(open, closed);
    if (open.HasStockItems) Stock().ApplyTrack(open, true);
    Track_Save(open.Kind, open.Number, open);
}

void StoreRest(const Held& held, uint8_t till) {
    // A copy, since the note it comes from is dropped at the end.
    TrackRecord rest = RestOf(Waiting[till]);
    HasLeft |= till == ThisTill;
    if (rest.HasStockItems) Stock().ApplyTrack(rest, true);
    if (Track_HasNoSaleRows(rest))
        Table_Forget(rest);
    else if (!Track_SaveNoted(rest.Kind, rest.Number, rest))
        return; // whoever ends the split stores the table once more
    // Comes last: if the power goes before, or the save above fails, the note is still there to
    // finish from.
    DropNote(held, till);
}

} // namespace

// Target 0 marks a part to be paid. For a move, SplitOff_StoreAt writes the note again with the
// target.
bool SplitOff_Begin(const TrackHeader& part, const TrackRecord& rest, uint8_t till) {
    const Held held(Guard);
    return WriteNote(held, till, {part.OpenDate, part.OpenTime, 0, 0, rest, 0});
}

// Hands out a copy, which stays valid when another thread changes the notes after the lock is
// gone.
std::optional<TrackRecord> SplitOff_Rest(const TrackHeader& part) {
    const Held held(Guard);
    const auto till = TillOf(held, part);
    return till ? std::optional(RestOf(Waiting[*till])) : std::nullopt;
}

void Bill_HoldStock(TrackRecord& inHand) {
    const auto rest = Till_IsClient() ? std::nullopt : SplitOff_Rest(inHand); // a client's server counts that
    Stock().ApplyTrack(inHand, true, rest ? Rows(*rest) : std::span<const TrackRow>());
}

// Gives the part its table's kind and number for as long as this object lives. Without a note
// Place stays empty and nothing is changed. TillOf still finds the part under the borrowed number,
// as it compares with the table too.
PartAtItsTable::PartAtItsTable(TrackHeader& part) : Part(part) {
    const auto rest = SplitOff_Rest(part);
    if (!rest) return;
    Place = {part.Kind, part.Number};
    part.Kind = rest->Kind;
    part.Number = rest->Number;
}

// Writes back through the reference, so the part has to outlive this object. A kind or number set
// in between is lost.
PartAtItsTable::~PartAtItsTable() {
    if (!Place) return;
    Part.Kind = Place->Kind;
    Part.Number = Place->Number;
}

bool SplitOff_Settle(const TrackRecord& closed) {
    const Held held(Guard);
    const auto till = TillOf(held, closed);
    // A bill that is kept open leaves the note alone, so its rest can still be settled later.
    if (!till || closed.KeepBill) return false;
    const TrackRecord rest = RestOf(Waiting[*till]);
    const DocumentId id = DocumentId_Of(closed);
    if (Chrono_IsEnabled(rest.Kind) && !Till_IsClient())
        Chrono_CloseToDocument({rest.Kind, rest.Number}, {rest.Kind, id.Terminal, id.Type, id.Number},
                               !Track_HasNoSaleRows(rest));
    // With PartsOpen at 1 nobody else owes anything. From 2 on, the shares of the others are put
    // aside before the note is gone.
    if (closed.PaysByParts && closed.PartsOpen > 1) StoreOpenParts(closed, *till);
    StoreRest(held, *till);
    return true;
}

// True if the rest of the table was stored since the last note of this till, and false when asked
// again. A note still there is dropped, and the table keeps all its rows, as its file was never
// changed.
bool SplitOff_End() {
    const Held held(Guard);
    DropNote(held, ThisTill);
    return std::exchange(HasLeft, false);
}

void SplitOff_Forget(const TrackHeader& part) {
    const Held held(Guard);
    if (const auto till = TillOf(held, part)) DropNote(held, *till);
}

void SplitOff_EndResumed() {
    // Takes and frees Guard itself, so it is called before the lock is held here.
    SplitOff_End();
    const Held held(Guard);
    DropNote(held, ForHandheld);
}

bool SplitOff_StoreAt(BillKey target, TrackRecord& part) {
    const Held held(Guard);
    const auto till = TillOf(held, part);
    // The target and the checksum of its bill go to the disk before the rows do. Only so can
    // SplitOff_Resume tell whether they arrived.
    if (till && !WriteNote(held, *till, {0, 0, target.Number, Table_StoredCrc(target), Waiting[*till].Rest, 0}))
        return false;
    part.Kind = target.Kind;
    const bool joins = Track_Exists(target.Kind, target.Number);
    // Asked before the merge, while the part and the target's bill are still apart.
    const uint16_t waiter = Table_WaiterWith(part, target);
    if (!joins) Track_AddKindCharge(part); // a fixed one has stayed with the others
    const bool isStored =
        joins ? Track_LoadMerge(target.Kind, target.Number, part) : Track_SaveAsNumber(part, target.Number);
    // If the rows didn't arrive, the note is dropped and the old table keeps them; otherwise it is
    // stored without them.
    if (till) isStored ? StoreRest(held, *till) : DropNote(held, *till);
    if (joins && isStored) { // guests who only sat there have none yet
        Track_AddKindCharge(part);
        if (part.Waiter != waiter) Track_GiveTo(part, waiter);
        // The joined rows may make up menus that neither bill had alone, so they are composed
        // after the merge and the bill is saved once more.
        Menu_ComposeJoined(part, PriceList_Of(part, part.CurrentOperator));
        Track_Save(target.Kind, target.Number, part);
    }
    return isStored;
}

MoveAnswer SplitOff_MoveTo(BillKey target, const TrackRecord& part, const TrackRecord& rest) {
    TrackRecord moved = part;
    // The move is asked for and made as from the table, and by this number TillOf finds the note
    // again.
    moved.Number = rest.Number;
    MoveAnswer answer = Bills().CanMoveOrJoin(moved, target);
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined) return answer;
    // Who gets a dish that was noted at a regular's table has nothing to do with his points.
    const bool isRegularLeft = moved.PromotionCard == rest.PromotionCard && !Track_HasNoSaleRows(rest);
    // The points stay with the regular's table as long as something is left there; a part that
    // takes everything, or opens a new table, keeps the card.
    if (answer == MoveAnswer::Joined && isRegularLeft) moved.PromotionCard = moved.CardPoints = 0;
    if (!SplitOff_Begin(part, rest)) return MoveAnswer::Failed;
    answer = Sales().MoveRows(moved, target);
    SplitOff_End();
    return answer;
}

void SplitOff_Resume() {
    const Held held(Guard);
    Waiting.clear();
    for (const FolderEntry& file : Folder_Entries(DataFolder(DataFolders::Tracks) + "\\Split*.bin", Look::Files)) {
        const auto till = static_cast<uint8_t>(file.Name.ToLong(sizeof "Split" - 1));
        SplitNote& note = Waiting[till];
        // Suppose the note has checksum 4711 for the target. If its bill now gives 815, the rows
        // arrived and the rest is stored; if it still gives 4711, they didn't, and the note is
        // dropped. A note without a target stays in Waiting until its part is paid or given up.
        if (!StepNote_Load(file.Full(), note))
            Waiting.erase(till);
        else if (note.Target && Table_StoredCrc({note.Rest.Kind, note.Target}) != note.TargetCrc)
            StoreRest(held, till);
        else if (note.Target)
            DropNote(held, till);
    }
}

// Covers count as well: a table where only those are left isn't forgotten.
bool Track_HasNoSaleRows(const TrackRecord& bill) { return !AnyRow(bill, LineRows + RowTypes{RowType::Covers}); }

void Table_Forget(const TrackHeader& table) {
    // The bills that belong to the head of a group are deleted before the head, or they would
    // point to an owner that is gone.
    if (table.Owner == HeadOfGroup) Track_DeleteByOwner(table.Kind, table.Number);
    Track_DeleteForGood(table.Kind, table.Number);
}
