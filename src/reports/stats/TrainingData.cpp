/*
 * Chooses the medium for training data, makes folders and journal there, and attaches them to the
 * page store. Prepare attaches the paths before it asks for the journal's, and the two Has
 * functions look theirs up afresh at each call.
 */
#include "reports/stats/TrainingData.h"
#include "core/file/FileSystem.h"
#include "core/file/UsbDisk.h"
#include "core/store/PageStore.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/SetupRecord.h"
#include "journal/store/Maintenance.h"
#include "reports/stats/StatUpkeep.h"

namespace {

// Empty if no medium is set or the chosen one isn't there; the flash disk is taken without a test.
std::optional<Path> TrainingVolume() {
    switch (Setup().TrainingDevice) {
    case TrainingMedium::UsbDisk: return UsbDisk::Find();
    case TrainingMedium::StorageCard:
        return StorageCard_IsUsable() ? std::optional(Path(StorageCard) + "\\") : std::nullopt;
    case TrainingMedium::FlashDisk: return "\\Flash Disk\\";
    default: return {};
    }
}

// One lock spans both attachments, so nobody who takes it meets the new journal path with the old
// state.
void AttachTraining(const Path& journal, const Path& reports) {
    const Held held(JournalLock);
    PageStore_Attach(static_cast<uint8_t>(Journal::Training), journal);
    Journal_LookAnew(held, Journal::Training);
    PageStore_Attach(ReportFolder, reports);
}

} // namespace

bool TrainingData_Prepare() {
    const auto volume = TrainingVolume();
    const Path root = volume.value_or("") + "q7r", reports = root + "\\Report";
    const Path journals = root + (Setup().TrainingDevice == TrainingMedium::UsbDisk ? "" : "\\Dati") + "\\Ej\\TGFE";
    // Without a volume the paths above have no root. It is tested first, so no folder is made from
    // them.
    if (!volume || !Folder_CreatePath(journals) || !Folder_CreatePath(reports)) {
        AttachTraining({}, {});
        return false;
    }
    AttachTraining(journals + "\\TGFE.fls", reports);
    if (!File_Exists(Journal_Path(Journal::Training)) && !Journal_CreateFile(Journal::Training)) return false;
    const CSetupList books = CSetupList::Of(true);
    // With training statistics switched off, no statistics folder is needed for success.
    return !Setup().TrainingStatistics || std::ranges::all_of(books.AllFolders(), StatFolder_Create);
}

bool TrainingData_HasJournal() {
    const Path journal = Journal_Path(Journal::Training);
    return !journal.IsEmpty() && File_Exists(journal);
}

bool TrainingData_HasReports() {
    const Path folder = CSetupList::Of(true).Folder;
    return !folder.IsEmpty() && Folder_Exists(folder);
}
