/*
 * Moves what closed journals have left in their folder to EjStore on the USB disk. Packing is
 * finished first, then the files are listed and the disk and its room are checked, all before the
 * first file is moved. If archives were among them, the plain files they were made from are
 * deleted last.
 */
#include "journal/ArchiveExport.h"

#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "core/file/TextLines.h"
#include "core/file/UsbDisk.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/Messages.h"
#include "journal/export/PeriodExport.h"
#include "journal/store/JournalFile.h"
#include "journal/xml/XmlExport.h"
#include "platform/Paths.h"

#include <numeric>

namespace {

bool HasTextJournals(Region country) {
    constexpr Region countries[] = {Region::England, Region::France, Region::Portugal, Region::Spain, Region::Sweden};
    return std::ranges::find(countries, country) != std::end(countries);
}

std::vector<FolderEntry> ArchivesOf(Journal journal, const Path& folder) {
    // The archives must come first: Journal_ExportArchives looks at the first entry to learn
    // whether there are any.
    std::vector<const char*> patterns{journal == Journal::Main ? "EJ*.qgz" : "TGFE*.qgz"};
    if (HasTextJournals(Setup().Country)) patterns.push_back("KRT*.txt");
    patterns.push_back("EJ*.xml");

    std::vector<FolderEntry> all;
    for (const char* pattern : patterns)
        std::ranges::move(Folder_Entries(folder + "\\" + pattern, Files), std::back_inserter(all));
    // Packages that are still queued stay on the till.
    for (const char* pattern : {"\\EjStore\\EJ*.sha1", "\\EjStore\\EJ*.zip"})
        for (FolderEntry& file : Folder_Entries(folder + pattern, Files | Deep))
            if (!GfeXml_IsQueued(file.Full().FileTitle())) all.push_back(std::move(file));
    for (FolderEntry& file : all) file.Name = Name_Folded(file.Name.View());
    return all;
}

// Both sets of patterns also match EJ_DownLoadData.txt, so that list goes with the plain files.
void DeletePacked(Journal journal, const Path& folder) {
    if (journal == Journal::Main) {
        Files_Delete(folder + "\\*EJ_*.*");
    } else {
        Files_Delete(folder + "\\TGFE_*.*");
        Files_Delete(folder + "\\EJ_*.txt");
    }
}

} // namespace

ArchiveExport Journal_ExportArchives(Journal journal) {
    const Path folder = Journal_Path(journal).FolderPart();
    const auto exports = [&] { return File_ReadLines(folder + "\\EJ_DownLoadData.txt"); };
    // Read before the packing is finished: a line added from here on makes the comparison at the
    // end fail, and the plain files stay.
    const std::vector<Stringx> packed = exports();
    if (!JournalPacking_Finish()) return ArchiveExport::Failed;
    const auto files = ArchivesOf(journal, folder);
    if (files.empty()) return ArchiveExport::NothingThere;
    const auto stick = UsbDisk::Find();
    if (!stick) return ArchiveExport::NoDisk;
    // The start value sets the type of the sum; a plain 0 would add up in int.
    const uint64_t size = std::accumulate(files.begin(), files.end(), uint64_t{0},
                                          [](uint64_t sum, const FolderEntry& file) { return sum + file.Size; });
    // An exact fit counts as no room.
    if (UsbDisk::FreeBytes() <= size) return ArchiveExport::NoRoom;

    const WaitBox box(Says::Executing, {Word("EJ Saving")});
    const Path target = *stick + "EjStore";
    if (!Folder_Create(target) || !Files_MoveOut(files, target)) return ArchiveExport::Failed;
    const bool areOut = files.front().Name.Extension() == ".qgz"; // what went into an archive lies beside it, too
    // Held over both the comparison and the deletion, so that no other holder of the lock comes
    // between them, but not while the files are moved.
    const Held held(JournalLock);
    if (areOut && std::ranges::equal(exports(), packed))
        DeletePacked(journal, folder); // else a day was closed meanwhile
    return ArchiveExport::Done;
}
