/*
 * Keeps the text and image of each closing in a folder of its own, on the till and on the storage
 * card. The folder's name holds number, date and period, and listing, sorting and pruning rely on
 * that name alone, without an index. A backup first prunes the till, then copies to the till and
 * to a usable card, and at last fills the card's gaps from what the till still has.
 */
#include "reports/archive/ReportArchive.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/Role.h"

#include <algorithm>

namespace {

constexpr size_t MostOnTill = 30; // of each period
// Indexed by ReportPeriod, so the order must follow that enum; the day comes first and has no
// letter.
constexpr const char* Letters[] = {"", "M", "A", "T"};

Path FolderOf(ArchiveSite site, const ArchiveName& name) {
    return ReportArchive_Root(site) + "\\" + name.Text().View();
}

// Stops at the first failure, so a text may be left without its image. An empty image path counts
// as success.
bool Report_ArchiveCopy(ArchiveSite site, const ArchiveName& name, const Path& text, const Path& image) {
    const Path folder = FolderOf(site, name);
    const Path file("|s\\|s|5#_|6#", {folder, ArchivedReportPrefix, name.Number, name.Date});
    return Folder_CreatePath(folder) && File_CopyAndVerify(file + ".txt", text) &&
           (image.IsEmpty() || File_CopyAndVerify(file + ".prt", image));
}

// A new one, or one that was out or full, gets what it lacks while the till still has it.
bool CompleteCard() {
    for (const ArchiveName& name : ReportArchive_List(ArchiveSite::Till)) {
        const Path folder = FolderOf(ArchiveSite::Card, name);
        for (const FolderEntry& file : Folder_Entries(FolderOf(ArchiveSite::Till, name) + "\\*.*", Files)) {
            const Path copy = folder + "\\" + file.Name.View();
            // Only the existence of a file is tested, not its content. The folder is made just
            // when something is lacking, and the first failed copy ends the pass.
            if (!File_Exists(copy) && !(Folder_CreatePath(folder) && File_CopyAndVerify(copy, file.Full())))
                return false;
        }
    }
    return true;
}

// The newest report stays also when the clock was set back, and a month's doesn't go because thirty days have passed.
void Prune(const ArchiveName& newest) {
    std::vector<ArchiveName> others = ReportArchive_List(ArchiveSite::Till);
    std::erase_if(
        others, [&](const ArchiveName& name) { return name.Period != newest.Period || name.Text() == newest.Text(); });
    // The list runs from newest to oldest and the new report takes one of the thirty places: of 35
    // others, indexes 0 to 28 stay and 29 to 34 go.
    for (size_t i = MostOnTill - 1; i < others.size(); i++) Folder_Delete(FolderOf(ArchiveSite::Till, others[i]));
}

} // namespace

Path Report_ScreenFile(const Path& folder) {
    return Path("|t\\XZ_POS|2#.txt", {folder.IsEmpty() ? DataFolder(DataFolders::Reports) : folder, Setup().PosNumber});
}

Path Report_ImageFile(uint16_t waiter) {
    // The waiter is part of the name, so images of different waiters don't overwrite each other.
    return Path("|t\\|i_XZ_POS|2#.tmp", {DataFolder(DataFolders::Reports), waiter, Setup().PosNumber});
}

std::optional<ArchiveName> ArchiveName::Parse(const Stringx& folder) {
    const std::vector<Stringx> parts = folder.Split('_', true);
    if (parts.size() < 2) return {};
    // Tries each period and takes the one whose text gives the folder's name again: 00042_240305_M
    // fails as a day and matches as a month. A folder with any other name matches none and is left
    // out of the lists.
    for (size_t period = 0; period < std::size(Letters); period++) {
        const ArchiveName name{static_cast<uint32_t>(parts[0].ToLong()), static_cast<uint32_t>(parts[1].ToLong()),
                               static_cast<ReportPeriod>(period)};
        if (name.Text().IsSame(folder.View())) return name;
    }
    return {};
}

Stringx ArchiveName::Letter() const { return Letters[static_cast<size_t>(Period)]; }

Stringx ArchiveName::Text() const {
    return Stringx(Period == ReportPeriod::Day ? "|5#_|6#" : "|5#_|6#_|s", {Number, Date, Letter()});
}

Path ReportArchive_Root(ArchiveSite site) {
    return site == ArchiveSite::Card ? Path(CardBackupRoot) + "\\Q7RZReportBkp"
                                     : DataFolder(DataFolders::Reports) + "\\Q7RReportBackup";
}

std::vector<ArchiveName> ReportArchive_List(ArchiveSite site) {
    std::vector<ArchiveName> names;
    for (const FolderEntry& folder : Folder_Entries(ReportArchive_Root(site) + "\\*.*", Folders))
        if (const auto name = ArchiveName::Parse(folder.Name)) names.push_back(*name);
    // By date first, then by number: 240305 comes before 240229 whatever their numbers. Prune
    // counts on this order.
    std::ranges::stable_sort(names, std::greater(),
                             [](const ArchiveName& name) { return std::pair(name.Date, name.Number); });
    return names;
}

// The name is a copy because a client may raise its number: if 00042_240305 exists on the till,
// the new one becomes 00043_240305.
bool Report_BackupToStorageCard(ArchiveName name, const Path& text, const Path& image) {
    // A client counts no closings of its own, but its earlier reports of the day stay.
    while (Till_IsClient() && Folder_Exists(FolderOf(ArchiveSite::Till, name))) name.Number++;
    Prune(name);
    // A failure here doesn't stop the copy to the card, but it still makes the whole result false.
    const bool isOnTill = Report_ArchiveCopy(ArchiveSite::Till, name, text, image);
    if (!StorageCard_IsUsable()) return isOnTill;
    return Report_ArchiveCopy(ArchiveSite::Card, name, text, image) && CompleteCard() && isOnTill;
}
