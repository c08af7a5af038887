/*
 * Keeps each reservation as a file in the folder of its day, named by an identity that stays the
 * same when the booking moves. Entries read from these folders become a DayBook, sorted by date
 * and time, whose Shown, In and Covers work with places in All. Changes waiting for the server lie
 * in a second folder, under the same identity, from Reservation_NoteUnsent until
 * Reservation_NoteSent. The service ranges decide which service a time belongs to.
 */
#include "data/records/Reservations.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/records/ServiceRanges.h"
#include "data/system/SetupRecord.h"

#include <numeric>

namespace {

Path DayFolder(uint32_t date) { return {"|t\\|l", {Reservation_Folder(), date}}; }

Path FileOf(const ReservationRecord& record) {
    return {"|t\\PRENO_|6#|6#.bin", {DayFolder(record.Date), +record.IdDate, +record.IdTime}};
}

// Stands beside the reservation folder, not in it, so DayFolders doesn't take it for a day.
Path UnsentFolder() { return DataRoot() + "\\Dati\\ReservationNews"; }

// The name leaves out the day, so a booking that moves to another date still finds its earlier
// note.
Path UnsentFile(const ReservationRecord& record) {
    return {"|t\\PRENO_|6#|6#.bin", {UnsentFolder(), +record.IdDate, +record.IdTime}};
}

std::vector<FolderEntry> DayFolders() { return Folder_Entries(Reservation_Folder() + "\\*", Look::Folders); }

// The same one at each day that has it.
std::vector<ReservationRecord> PlacesOf(ReservationRecord record) {
    // Only Date differs between the results: the other fields are the caller's, not what the files
    // hold.
    std::vector<ReservationRecord> places;
    for (const FolderEntry& day : DayFolders()) {
        record.Date = static_cast<uint32_t>(day.Name.ToLong());
        if (File_Exists(FileOf(record))) places.push_back(record);
    }
    return places;
}

// Two guests who call in the same second are two reservations, also at two of a shop's 32 tills. The name of the file
// has six digits for each: behind the last hour and the last month they are free.
void GiveIdentity(ReservationRecord& record) {
    // Four tills share a month offset and differ by the hour offset. Till 6 has index 5, so it
    // adds 1200 to the date and 240000 to the time: 10:15:00 becomes 341500. The last of 32 tills
    // adds 8400 and 720000, which still fits six digits each.
    constexpr uint32_t months = 1200, hours = 240000;
    const uint32_t till = std::max<uint32_t>(Setup().PosNumber, 1) - 1;
    record.IdDate = Date_TodayYYMMDD() + till / 4 * months;
    // If the identity is taken, on any day or by an unsent note, the time counts up until one is
    // free.
    record.IdTime = static_cast<uint32_t>(Time_NowHHMMSS()) + till % 4 * hours;
    while (!PlacesOf(record).empty() || Reservation_IsUnsent(record)) ++record.IdTime;
}

void AddFolder(const Path& folder, std::vector<ReservationEntry>& entries) {
    for (const FolderEntry& file : Folder_Entries(folder + "\\*.bin", Look::Files)) {
        auto entry = Reservation_ReadFile(file.Full());
        if (!entry) continue;
        // Counted before sorting, so it keeps the order in which the files were read.
        entry->ListIndex = static_cast<uint16_t>(entries.size());
        entries.push_back(std::move(*entry));
    }
}

// Entries with equal date and time keep their reading order. Shown starts over with every place,
// so a book whose All has changed must come through here again.
DayBook Ordered(std::vector<ReservationEntry> entries) {
    std::ranges::stable_sort(
        entries, {}, [](const ReservationEntry& entry) { return std::pair(+entry.Record.Date, +entry.Record.Time); });
    DayBook book;
    book.All = std::move(entries);
    book.Shown.resize(book.All.size());
    std::iota(book.Shown.begin(), book.Shown.end(), uint16_t{0});
    return book;
}

} // namespace

Path Reservation_Folder() { return DataRoot() + "\\Dati\\Reservation"; }

std::optional<ReservationEntry> Reservation_ReadFile(const Path& path) {
    ReservationEntry entry;
    if (!Record_Load(path, entry.Record)) return {};
    entry.File = path;
    return entry;
}

// Changes the caller's entry: it receives the identity and the time of writing even if the save
// then fails, but File only after success.
bool Reservation_Write(ReservationEntry& entry) {
    ReservationRecord& record = entry.Record;
    if (!Folder_CreatePath(DayFolder(record.Date))) return false;
    // A record that already has an identity, such as one from another till, keeps it; a new one
    // would make it a second reservation.
    if (entry.File.IsEmpty() && record.IdTime == 0 && record.IdDate == 0) GiveIdentity(record);
    record.WrittenDate = Date_TodayYYMMDD();
    record.WrittenTime = static_cast<uint32_t>(Time_NowHHMMSS());
    // An entry with a File goes back to that file, whatever its Date says now.
    const Path file = entry.File.IsEmpty() ? FileOf(record) : entry.File;
    if (!Record_Save(file, record)) return false;
    entry.File = file;
    return true;
}

// False can also mean that the file is gone but the flush of its folder failed.
bool Reservation_DeleteFile(const ReservationRecord& record) { // a power cut can't bring it back
    return File_Delete(FileOf(record)) && TheDisk().FlushFolder(DayFolder(record.Date).View()) == 0;
}

// The places are collected before the first delete. The file at the record's own date is left
// alone, and nothing checks that it exists.
void Reservation_LeaveOtherDays(const ReservationRecord& record) {
    for (const ReservationRecord& place : PlacesOf(record))
        if (place.Date != record.Date) Reservation_DeleteFile(place);
}

// Looks only in the folder of the known date, so a booking moved to another day counts as changed.
// The fields that may differ without a real change are made equal first; then every byte must
// match, even those behind the end of a text.
bool Reservation_IsAsKnown(const ReservationRecord& known) {
    auto stored = Reservation_ReadFile(FileOf(known));
    if (!stored) return false;
    ReservationRecord& record = stored->Record;
    record.Service = known.Service; // a day's book works it out anew
    record.WrittenDate = known.WrittenDate;
    record.WrittenTime = known.WrittenTime; // the server sends them all after a log-on
    record.Crc = known.Crc;
    return std::ranges::equal(BytesOf(record), BytesOf(known));
}

bool Reservation_NoteUnsent(const ReservationRecord& before, const ReservationRecord& now) {
    UnsentReservation note{before, now, 0};
    // Known must stay what the server has. If A was changed to B and then to C before sending, the
    // second note holds A and C; the B passed as before is dropped.
    if (UnsentReservation earlier; Record_Load(UnsentFile(now), earlier)) note.Known = earlier.Known;
    return Folder_CreatePath(UnsentFolder()) && Record_Save(UnsentFile(now), note);
}

bool Reservation_IsUnsent(const ReservationRecord& record) { return File_Exists(UnsentFile(record)); }
bool Reservation_IsShared(const ReservationRecord& record) {
    return record.State != ReservationDone && !Reservation_IsUnsent(record);
}
void Reservation_NoteSent(const ReservationRecord& record) { File_Delete(UnsentFile(record)); }

// Notes that can't be loaded are left out, but their files still make Reservation_IsUnsent true.
std::vector<UnsentReservation> Reservation_AllUnsent() {
    std::vector<UnsentReservation> notes;
    for (const FolderEntry& file : Folder_Entries(UnsentFolder() + "\\*.bin", Look::Files))
        if (UnsentReservation note; Record_Load(file.Full(), note)) notes.push_back(note);
    return notes;
}

// Splits yymmdd and joins it again: 250131 and one day give 31, 1 and 25, then 250201. Days may be
// negative, as in DayBook::Expected.
uint32_t DayAfter(uint32_t date, int days) {
    uint8_t day = 0, month = 0, year = 0;
    Date_AddDays(static_cast<int>(date % 100), static_cast<int>(date / 100 % 100), static_cast<int>(date / 10000), days,
                 &day, &month, &year);
    return (year % 100 * 100u + month) * 100 + day;
}

// Service is worked out from the present ranges, so a changed table applies to old files too.
// Since and OfAllDays keep the stored value.
DayBook DayBook::Of(uint32_t yymmdd) {
    const ServiceRanges ranges = ServiceRanges::Current();
    std::vector<ReservationEntry> entries;
    AddFolder(DayFolder(yymmdd), entries);
    for (ReservationEntry& entry : entries)
        entry.Record.Service = static_cast<uint8_t>(ranges.ServiceOf(entry.Record.Time));
    return Ordered(std::move(entries));
}

DayBook DayBook::Expected() {
    const uint32_t today = Date_TodayYYMMDD();
    const int dayBegins = static_cast<int>(Setup().StartingHour);
    DayBook book = Of(today);
    if (Time_NowHHMM() >= dayBegins) return book;
    // With a day that begins at 500, at 01:30 today's bookings from 05:00 on are dropped and
    // yesterday's second service is added. All no longer matches Shown until Ordered rebuilds the
    // book.
    std::erase_if(book.All, [=](const ReservationEntry& entry) { return entry.Record.Time >= dayBegins; });
    constexpr int ofTheEvening = 1;
    for (const ReservationEntry& entry : Of(DayAfter(today, -1)).All)
        if (entry.Record.Service == ofTheEvening) book.All.push_back(entry);
    return Ordered(std::move(book.All));
}

DayBook DayBook::Since(uint32_t yymmdd) {
    std::vector<ReservationEntry> entries;
    // Folder names are compared as numbers, the given day included.
    for (const FolderEntry& day : DayFolders())
        if (std::cmp_greater_equal(day.Name.ToLong(), yymmdd)) AddFolder(day.Full(), entries);
    return Ordered(std::move(entries));
}

DayBook DayBook::OfAllDays() {
    std::vector<ReservationEntry> entries;
    for (const FolderEntry& day : DayFolders()) {
        if (Folder_Entries(day.Full() + "\\*.bin", Look::Files).empty())
            Folder_Delete(day.Full());
        else
            AddFolder(day.Full(), entries);
    }
    return Ordered(std::move(entries));
}

// Both sides are in capitals, so case doesn't matter. Each search goes through All again and
// doesn't narrow the one before.
void DayBook::Search(const Stringx& name) {
    Stringx pattern = name;
    pattern.MakeUpper();
    Shown.clear();
    for (uint16_t i = 0; i < All.size(); ++i) {
        if (Stringx("|U", {All[i].Record.Name}).MatchWildcard(pattern.CStr())) Shown.push_back(i);
    }
}

// Returns places in All, not positions in Shown, so the result can go straight to Covers.
std::vector<uint16_t> DayBook::In(int from, int to) const {
    std::vector<uint16_t> places;
    std::ranges::copy_if(Shown, std::back_inserter(places), [&](uint16_t place) {
        const int time = All[place].Record.Time;
        return time >= from && time <= to;
    });
    return places;
}

int DayBook::Covers(const std::vector<uint16_t>& places) const {
    return std::accumulate(places.begin(), places.end(), 0, [&](int sum, uint16_t place) {
        const ReservationRecord& record = All[place].Record;
        return sum + (record.State == ReservationCancelled ? 0 : record.Covers);
    });
}

// Finds the earliest match, and guests who have already come still hold the table. The pointer
// leads into All and is good only until All changes.
const ReservationEntry* DayBook::ForTable(int table, int service) const {
    const auto found = std::ranges::find_if(All, [&](const ReservationEntry& entry) {
        return entry.Record.Table == table && entry.Record.State != ReservationCancelled &&
               (service == AnyService || entry.Record.Service == service);
    });
    return found == All.end() ? nullptr : &*found;
}

// Who sits down shortly before a service begins still sits there when its first guests come.
std::vector<ReservationRecord> DayBook::Due(int kind, int table) const {
    // In hhmm, 100 is one hour: 1830 becomes 1930. 2330 becomes 2430, which is no time of day but
    // still compares as later.
    constexpr int hour = 100;
    const ServiceRanges ranges = ServiceRanges::Current();
    const int now = ranges.ServiceOf(Time_NowHHMM()), soon = ranges.ServiceOf(Time_NowHHMM() + hour);
    const uint32_t today = Date_TodayYYMMDD();
    std::vector<ReservationRecord> due;
    for (const ReservationEntry& entry : All) {
        const ReservationRecord& guests = entry.Record;
        // Guests of an earlier date count whatever their service, since their evening isn't over.
        const bool isNow = guests.Date < today || guests.Service == now || guests.Service == soon;
        if (guests.TrackKind != kind || guests.Table != table || guests.State != ReservationComing || !isNow) continue;
        due.push_back(guests);
        // Relies on the order of All. At 20:00, with bookings for 19:30, 20:15 and 21:30, the
        // first two are returned: those who are late and the next to come.
        if (guests.Date == today && guests.Time > Time_NowHHMM()) break; // the others come after them
    }
    return due;
}

// Compares identities, so an edited copy with a new time doesn't meet its own stored entry. The
// day isn't compared: the book's own span decides which days count.
std::vector<ReservationRecord> DayBook::Others(const ReservationRecord& record) const {
    std::vector<ReservationRecord> others;
    for (const ReservationEntry& entry : All) {
        const ReservationRecord& other = entry.Record;
        const bool isItself = other.IdDate == record.IdDate && other.IdTime == record.IdTime;
        if (other.Table == record.Table && other.State == ReservationComing && !isItself) others.push_back(other);
    }
    return others;
}

// Only the very same minute clashes; 20:00 and 20:15 don't.
bool DayBook::Clashes(const ReservationRecord& record) const {
    return std::ranges::any_of(Others(record), [&](const auto& other) { return other.Time == record.Time; });
}
