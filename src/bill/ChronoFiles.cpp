/*
 * Keeps histories as files of fixed-size records and takes them along when a bill is closed,
 * reopened, copied or moved. Events gathered by the thread come in through Chrono_SavePending,
 * which puts an opening at their head and hands them to Chrono_Append. On a client, storing and
 * loading by bill, loading by document and reopening go through the hooks; the other calls work on
 * the local files. Chrono_Init makes the folder they write to, so it comes first.
 */
#include "bill/ChronoFiles.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/bill/TrackRecord.h"
#include "data/system/Role.h"
#include "platform/DiskFile.h"

namespace {

Path Folder() { return DataFolder(DataFolders::Tracks) + "\\Chronology"; }

Path PathOf(BillKey bill) { return Stringx("|t\\C|i_|5#.chr", {Folder(), bill.Kind, bill.Number}); }
Path PathOf(const ChronoDocument& document) {
    constexpr uint32_t askedFor = 0xFFFFFF; // that much of a number a client can name
    // The mask keeps the low 24 bits: a stamp of 0x12345678 gives 0x345678, which is 3430008.
    // Storing and loading both come through here and so agree on the name.
    return Stringx("|t\\D|i_|2#_|6#_|8#.chr",
                   {Folder(), document.Kind, document.Terminal, document.Type, document.CloseStamp & askedFor});
}

// A power cut may leave a part of a record, which would shift all that follow.
bool DropTornRecord(const Path& path) {
    // A record has 15 bytes, so a file of 47 has 2 torn ones and is cut to 45. A negative size
    // gives a negative remainder and leaves the file alone.
    const int64_t size = File_GetSize(path), torn = size % static_cast<int64_t>(sizeof(ChronoRecord));
    return torn <= 0 || OpenedFile(path.View(), WriteOnly | ShareAll).Cut(size - torn);
}

bool Append(const Path& path, std::span<const ChronoRecord> events) {
    const Bytes bytes = ArrayBytes(events);
    // Having no events is a success that makes no file. A failed cut stops the append, as the new
    // records would start in the middle of one.
    return events.empty() || (DropTornRecord(path) && File_Append(path, bytes));
}

ChronoList Load(const Path& path) {
    const Buffer bytes = File_Read(path).value_or(Buffer());
    // The division leaves out a torn end: 47 bytes give 3 records. A file that cannot be read
    // gives an empty list.
    ChronoList list(bytes.size() / sizeof(ChronoRecord));
    std::copy_n(bytes.begin(), list.size() * sizeof(ChronoRecord), reinterpret_cast<uint8_t*>(list.data()));
    return list;
}

// One history goes on with another one, whose file is gone then.
bool Join(const Path& to, const Path& from) {
    if (!File_Exists(from)) return true;
    if (!File_Exists(to)) return File_Move(from, to);
    // The source is deleted only after the append has succeeded, so a failed one leaves it in
    // place.
    return Append(to, Load(from)) && File_Delete(from);
}

void DeleteMatching(char letter, uint8_t kind) {
    // The underscore ends the number, so kind 1 does not take the files of kind 12 with it.
    const Stringx names = kind == AllChronoKinds ? Stringx("*") : Stringx("|i_*", {kind});
    Files_Delete(Folder() + "\\" + std::string(1, letter) + names.View() + ".chr");
}

} // namespace

void Chrono_Init() { Folder_CreatePath(Folder()); }

bool Chrono_SavePending(const TrackRecord& bill) {
    ChronoList events = Chrono_TakePending();
    if (events.empty() || bill.Number == 0) return true; // nobody asks for the history of a sale at the counter
    Chrono_SetOpening(events, Chrono_OpeningOf(bill));
    if (Chrono_Append(BillKey{bill.Kind, bill.Number}, events)) return true;
    // Taking the events has emptied the list, so they go back in their order, opening first. The
    // next call replaces that opening instead of adding a second.
    for (const ChronoRecord& event : events) Chrono(bill, event);
    return false;
}

bool Chrono_SaveTrack(const TrackRecord& bill) {
    ChronoList list{Chrono_OpeningOf(bill)};
    Chrono_AddRows(list, bill, ChronoCode::RowAdded);
    if (bill.ClosedOnce) list.push_back({ChronoCode::ClosedBill, 0, bill.DocumentType, bill.Terminal, bill.CloseStamp});
    return Chrono_Append(BillKey{bill.Kind, bill.Number}, list);
}

bool Chrono_Append(BillKey bill, std::span<const ChronoRecord> events) {
    return Till_IsClient() ? SendChronology(bill, events) : Append(PathOf(bill), events);
}
bool Chrono_Append(const ChronoDocument& document, std::span<const ChronoRecord> events) {
    return Append(PathOf(document), events);
}

ChronoList Chrono_Load(BillKey bill) { return Till_IsClient() ? FetchChronology(bill) : Load(PathOf(bill)); }
ChronoList Chrono_Load(const ChronoDocument& document) {
    return Till_IsClient() ? FetchDocumentChronology(document) : Load(PathOf(document));
}

bool Chrono_CloseToDocument(BillKey bill, const ChronoDocument& document, bool keepsOpen) {
    const Path from = PathOf(bill), to = PathOf(document);
    return keepsOpen ? File_Copy(from, to, true) : Join(to, from); // voided bills share one name
}

bool Chrono_ReopenFromDocument(const ChronoDocument& document, BillKey bill) {
    return Till_IsClient() ? ReopenChronology(document, bill) : Join(PathOf(bill), PathOf(document));
}

bool Chrono_CopyFile(BillKey to, BillKey from) {
    return !Chrono_IsEnabled(to.Kind) || File_Copy(PathOf(from), PathOf(to), true);
}

bool Chrono_MoveFile(BillKey to, BillKey from) {
    if (Chrono_IsEnabled(to.Kind)) return Join(PathOf(to), PathOf(from));
    // A kind without histories drops the old file, or a later bill with that number would go on
    // with it.
    return !File_Exists(PathOf(from)) || File_Delete(PathOf(from));
}

void Chrono_DeleteKind(uint8_t kind) {
    DeleteMatching('C', kind);
    DeleteMatching('D', kind);
}

void Chrono_DeleteOpen(uint8_t kind) { DeleteMatching('C', kind); }
