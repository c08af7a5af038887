/*
 * Brings the statistics files in line with closed periods, grown tables, changed VAT rates and the
 * present groups of tills. Clearing, deleting and copying work on the files directly, so
 * Statistics_Rest must come first and leave nothing in the log that could be written over them
 * later. Moving counters to another place goes through a StatStep, so a power cut can't lose or
 * double them. StatLock is taken before Statistics_Rest is asked and kept until the files are
 * done.
 */
#include "reports/stats/StatUpkeep.h"

#include "core/file/FileSystem.h"
#include "data/system/Role.h"
#include "reports/WaiterLog.h"
#include "reports/stats/ItemModifiers.h"
#include "reports/stats/ReportDay.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatLog.h"

#include <algorithm>

namespace {

using Periods = uint8_t; // one bit each
constexpr Periods Bit(ReportPeriod period) { return static_cast<Periods>(1 << static_cast<int>(period)); }
constexpr Periods AllPeriods = 15;
// The end of the day also ends the shifts; in training it ends all four periods.
constexpr Periods EndingWith(ReportPeriod period, bool isTraining) {
    if (period != ReportPeriod::Day) return Bit(period);
    return isTraining ? AllPeriods : Bit(period) | Bit(ReportPeriod::Shifts);
}

struct KindFile {
    StatKind Kind;
    Path File;
};

// Tax stands for the whole of ReportSystem here. Listing the kinds behind it too would treat that
// file several times.
std::vector<StatKind> KindsOfOneFile() { // of those who share a file only the first
    std::vector<StatKind> kinds;
    for (int i = 0; i < static_cast<int>(StatKind::Count); i++)
        if (const auto kind = static_cast<StatKind>(i); StatInfo(kind).Base == 0) kinds.push_back(kind);
    return kinds;
}

// Those that are there: a waiter may be gone, but not what was counted for him.
std::vector<KindFile> FilesIn(const Path& folder) {
    std::vector<KindFile> files;
    for (const StatKind kind : KindsOfOneFile()) {
        const char* pattern = Stat_IsPerWaiter(kind) ? "|t\\|t_*.bin" : "|t\\|t.bin";
        for (const FolderEntry& entry : Folder_Entries(Path(pattern, {folder, StatInfo(kind).File}), Files))
            files.push_back({kind, entry.Full()});
    }
    return files;
}

void Clear(StatRecord& record, Periods periods) {
    for (int slot = 0; slot < StatPeriods; slot++)
        if (periods >> slot & 1) record.Quantity[slot] = record.Amount[slot] = 0;
}

// The present shift keeps its hours of coming and going. Leaving will count it whole in every period, so the next one
// begins with what was reported of it taken off.
void ClearWorkingTime(StatRecord& record, Periods periods, int32_t reportedAt) {
    const int32_t arrival = record.Amount[ThisArrival];
    const int reported = Moment_Date(arrival) ? Moment_MinutesBetween(arrival, reportedAt) : 0;
    for (int slot = 0; slot < StatPeriods; slot++) {
        if (!(periods >> slot & 1)) continue;
        // Came at 0900, reported at 1200: the counter starts at -180. Leaving at 1500 adds 360,
        // and 180 remain for the new period.
        record.Quantity[slot] = -reported;
        // The amounts of this counter are StatShift moments and not sums by period, so the slot
        // says which moment it is.
        if (slot != LastLeave && slot != ThisArrival) record.Amount[slot] = 0;
    }
}

bool ClearFile(const KindFile& file, Periods periods, int32_t reportedAt) {
    const OpenedFile opened(file.File.View(), ShareAll);
    std::vector<StatRecord> records(static_cast<size_t>(std::max<int64_t>(opened.Size(), 0)) / sizeof(StatRecord));
    if (records.empty()) return true;
    opened.Read({RoomOf(records[0]).data(), records.size() * sizeof(StatRecord)}, 0);
    for (size_t i = 0; i < records.size(); i++) {
        const StatRecord before = records[i];
        const bool isWorkingTime = file.Kind == StatKind::Waiter && i % static_cast<size_t>(WaiterItem::Count) ==
                                                                        static_cast<size_t>(WaiterItem::WorkingTime);
        isWorkingTime ? ClearWorkingTime(records[i], periods, reportedAt) : Clear(records[i], periods);
        const bool isChanged = !std::ranges::equal(BytesOf(before), BytesOf(records[i]));
        if (isChanged && !opened.Write(BytesOf(records[i]), static_cast<int64_t>(i * sizeof(StatRecord)))) return false;
    }
    return opened.Flush();
}

bool ClearFolder(const Held& held, const Path& folder, Periods periods, int32_t reportedAt) {
    bool done = true;
    for (const KindFile& file : FilesIn(folder)) done &= ClearFile(file, periods, reportedAt);
    for (int slot = 0; slot < StatPeriods; slot++)
        if (periods >> slot & 1) done &= ItemModifiers_Clear(held, folder, slot);
    if (periods & Bit(ReportPeriod::Day)) File_Delete(ReportDay_File(folder));
    return done;
}

bool ClearPeriods(const CSetupList& list, Periods periods, int32_t reportedAt) {
    const Held held(StatLock);
    // From here on the files are written past the log. A step still in it would bring old counts
    // back after a power cut.
    if (!Statistics_Rest(held)) return false;
    bool done = true;
    for (const Path& folder : list.AllFolders()) done &= ClearFolder(held, folder, periods, reportedAt);
    return done;
}

bool GrowFile(const Held& held, const KindFile& file) {
    constexpr uint32_t size = sizeof(StatRecord);
    const uint32_t length = Stat_FileRecords(file.Kind) * size;
    const int64_t before = File_GetSize(file.File);
    if (before < 0 || before == length) return before >= 0;
    // Without a last counter to move, a short file is lengthened at its end and a longer one stays
    // as it is.
    if (!StatInfo(file.Kind).KeepsLast || before < size)
        return before > length || OpenedFile(file.File.View(), ShareAll).Cut(length);

    const auto last = static_cast<uint32_t>(before) - size; // behind the end when a backup has brought a smaller table
    StatStep step;
    StatStep::File& counters = step.In(file.File, length);
    // Payment growing from 20 to 30 entries: 640 bytes become 960, and the change moves from 608
    // to 928. When the file is longer than the table, the new place may have counts already, hence
    // the sum.
    const auto moved = counters.ReadRecord<StatRecord>(last);
    auto there = counters.ReadRecord<StatRecord>(length - size);
    for (int period = 0; period < StatPeriods; period++) {
        there.Quantity[period] = there.Quantity[period] + moved.Quantity[period];
        there.Amount[period] = there.Amount[period] + moved.Amount[period];
    }
    counters.WriteRecord(length - size, there);
    // In a grown table the old place becomes an ordinary entry and must start empty. Behind the
    // end of a smaller one it is zeroed because the file isn't cut, and the next run would add it
    // again.
    counters.WriteRecord(last, StatRecord{});
    return step.Commit(held);
}

// Moves what was sold at a former rate out of Tax, so that the code starts at zero with its new
// one. If entry 2 is the first free one, the counts go to record 3 of TaxBefore and the label to
// record 4.
void KeepOldRates(StatStep& step, const Path& folder, const SetupRecord& before, const SetupRecord& now) {
    constexpr auto year = static_cast<size_t>(ReportPeriod::Year);
    const auto counter = [&](StatKind kind, uint16_t key, uint8_t part = 0) {
        return StatCounter_In(step, folder, StatOf(kind, key, part));
    };
    const auto isEmpty = [](const StatRecord& record) {
        return std::ranges::equal(BytesOf(record), BytesOf(StatRecord{}));
    };
    const uint16_t room = Stat_Entries(StatKind::TaxBefore);
    uint16_t entry = 1;
    for (uint16_t code = 1; code <= Stat_Entries(StatKind::Tax); code++) {
        const StatCounter tax = counter(StatKind::Tax, code);
        const StatRecord sold = tax.Read();
        if (before.VatRates[code - 1] == now.VatRates[code - 1] || isEmpty(sold)) continue;
        while (entry <= room && !isEmpty(counter(StatKind::TaxBefore, entry).Read())) entry++;
        // With no entry free, this code and those after it keep their counts in Tax.
        if (entry > room) return;
        StatRecord label{};
        label.Quantity[year] = before.VatRates[code - 1];
        label.Amount[year] = code;
        counter(StatKind::TaxBefore, entry).Write(sold);
        counter(StatKind::TaxBefore, entry, 1).Write(label);
        tax.Write({});
        // The step's writes aren't in the file yet: the search would find this entry empty again
        // and use it twice.
        entry++;
    }
}

} // namespace

bool StatFolder_Create(const Path& folder) {
    if (!Folder_CreatePath(folder)) return false;
    bool done = true;
    for (const StatKind kind : KindsOfOneFile()) {
        if (Stat_IsPerWaiter(kind)) continue;
        const OpenedFile file(Stat_File(folder, kind).View(), Create | ShareAll);
        const int64_t length = int64_t{Stat_FileRecords(kind)} * static_cast<int64_t>(sizeof(StatRecord));
        // A file with content is left alone, so this may be called for a folder in use.
        done &= file.Size() > 0 || file.Cut(length);
    }
    return done;
}

bool StatFolder_Reset(const Path& folder) {
    const Held held(StatLock);
    // Repeating a step creates files that are missing, so a log not at rest could bring deleted
    // counts back.
    if (!Statistics_Rest(held)) return false;
    bool done = true;
    for (const KindFile& file : FilesIn(folder)) done &= File_Delete(file.File);
    File_Delete(ItemModifiers_File(folder));
    File_Delete(ReportDay_File(folder));
    return StatFolder_Create(folder) && done;
}

bool Report_ClearStatistics(const CSetupList& list, ReportPeriod period, int32_t reportedAt) {
    if (!ClearPeriods(list, EndingWith(period, list.IsTraining), reportedAt)) return false;
    // The cash movements and the waiter log go with the real day, and not before the counters are
    // cleared: a failure above keeps them.
    if (period != ReportPeriod::Day || list.IsTraining) return true;
    for (const StatSite site : {StatSite::Till, StatSite::Shop}) File_Delete(CashMovements_File(site));
    Folder_Delete(WaiterLog_Folder());
    return true;
}

bool Report_ClearUpperPeriods(const CSetupList& list) {
    return ClearPeriods(list, AllPeriods & ~Bit(ReportPeriod::Day), Moment_Now());
}

// Nothing is counted again from earlier sales. A number that some group uses gets a folder of
// empty files, and the folder of an unused number is deleted.
bool ReportAggregates_Rebuild(const CSetupList& list) {
    bool done = true;
    for (uint8_t n = 1; n <= Table_Capacity<ReportAggregateRecord>(); n++) {
        const Path folder = list.GroupFolder(n);
        if (std::ranges::any_of(list.Groups,
                                [n](const ReportAggregateRecord& group) { return group.AggregateNumber == n; }))
            done &= StatFolder_Reset(folder);
        else if (Folder_Exists(folder))
            done &= Folder_Delete(folder);
    }
    return done;
}

// The copy is made under another name and moved at the end, so a folder with the shop's name is a
// complete one. A half copy left by an interruption is deleted and begun again.
bool Report_BeginShop() {
    const Path shop = CSetupList::Of(false, StatSite::Shop).Folder, half = shop + ".new";
    const Held held(StatLock);
    if (Folder_Exists(shop)) return true; // it has been one before
    if (Folder_Exists(half) && !Folder_Delete(half)) return false;
    return Statistics_Rest(held) && Folder_Copy(CSetupList::Of(false, StatSite::Till).Folder, half) &&
           Folder_Move(half, shop);
}

bool Report_GrowStatFiles() {
    const Held held(StatLock);
    bool done = true;
    for (const bool training : {false, true}) {
        for (const StatSite site : {StatSite::Till, StatSite::Shop}) {
            for (const Path& folder : CSetupList::Of(training, site).AllFolders())
                for (const KindFile& file : FilesIn(folder)) done &= GrowFile(held, file);
        }
    }
    return done;
}

bool Report_KeepOldRates(const SetupRecord& before, const SetupRecord& now) {
    if (std::ranges::equal(BytesOf(before.VatRates), BytesOf(now.VatRates))) return true;
    const CSetupList list = CSetupList::Of(false);
    const Held held(StatLock);
    if (!Statistics_Rest(held)) return false;
    // One step spans the folders, so the old rates are set aside in all of them or in none. The
    // list's own folder takes part only on a client.
    StatStep step;
    for (const Path& folder : list.AllFolders())
        if (Till_IsClient() || folder != list.Folder) KeepOldRates(step, folder, before, now);
    return step.Commit(held);
}

bool TrueReport_ResetServer() {
    const Path file = Stat_File(CSetupList::Of(false, StatSite::Shop).Folder, StatKind::Waiter);
    const Held held(StatLock);
    // Tested first because In would create the file.
    if (File_GetSize(file) < 0 || !Statistics_Rest(held)) return false;
    StatStep step;
    StatStep::File& counters = step.In(file);
    for (uint32_t n = 0; n < counters.Length() / sizeof(StatRecord); n++) {
        // Of waiter 1 the records 34 to 42 are treated, of waiter 2 those from 77 to 85; the
        // counters before them keep their month and year.
        if (n % static_cast<uint32_t>(WaiterItem::Count) < static_cast<uint32_t>(WaiterItem::VoidedAfterNote)) continue;
        const auto at = static_cast<uint32_t>(n * sizeof(StatRecord));
        const auto before = counters.ReadRecord<StatRecord>(at);
        StatRecord record = before;
        Clear(record, Bit(ReportPeriod::Month) | Bit(ReportPeriod::Year));
        if (!std::ranges::equal(BytesOf(before), BytesOf(record))) counters.WriteRecord(at, record);
    }
    return step.Commit(held);
}
