/*
 * Works out which folders a booking or a report has to use. The role of this computer and the
 * training mode choose the main folder, and the table of groups, read once at construction, adds
 * one folder for each group. A booking asks for the folders of its till, upkeep for all of them.
 */
#include "reports/stats/SetupList.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/store/PageStore.h"
#include "data/system/Role.h"

CSetupList CSetupList::Of(bool training) { return Of(training, Till_IsServer() ? StatSite::Shop : StatSite::Till); }

CSetupList CSetupList::Of(bool training, StatSite site) {
    const Path root = training ? PageStore_Path(ReportFolder) : DataFolder(DataFolders::Reports);
    // "CliTrainigReport" is its name on all tills.
    const char* name = site == StatSite::Shop ? (training ? "SrvTrainingReport" : "SrvTrueReport")
                                              : (training ? "CliTrainigReport" : "CliTrueReport");
    // Without a root the folder stays empty, as joining it to the name would give a path from the
    // top of the drive.
    return CSetupList(root.IsEmpty() ? Path() : Path("|t\\|t", {root, name}), training);
}

CSetupList::CSetupList(const Path& folder, bool training) : Folder(folder), IsTraining(training) {
    for (uint16_t n = 1; n <= Table_Capacity<ReportAggregateRecord>(); n++) {
        ReportAggregateRecord group;
        // Gaps in the table and records with number 0 are passed over.
        if (Table_Read(n, group) && group.AggregateNumber != 0) Groups.push_back(group);
    }
}

std::vector<Path> CSetupList::FoldersOf(uint8_t terminal) const {
    // The bounds also keep the shift valid, since the mask has 32 bits. Till 5 becomes 1 << 4 =
    // 16; a till outside 1 to 32 counts in the main folder alone.
    const bool isInGroups = Till_IsServer() && terminal >= 1 && terminal <= 32;
    return isInGroups ? FoldersWith(uint32_t{1} << (terminal - 1)) : std::vector{Folder};
}

std::vector<Path> CSetupList::AllFolders() const { return FoldersWith(0); }

std::vector<Path> CSetupList::FoldersWith(uint32_t terminal) const {
    std::vector<Path> folders{Folder};
    for (const ReportAggregateRecord& group : Groups) {
        const Path folder = GroupFolder(group.AggregateNumber);
        // A mask of 20 has the bits of tills 3 and 5, so 16 passes and 8 doesn't. With 0 the
        // comparison holds for each group. A group whose folder doesn't exist is left out, whereas
        // the main folder is always given.
        if ((group.TerminalMask & terminal) == terminal && Folder_Exists(folder)) folders.push_back(folder);
    }
    return folders;
}

Path CSetupList::GroupFolder(uint8_t number) const {
    return Path("|s\\|s\\|s|2#", {Folder, "ReportAggregate", "ReportAggregate", number});
}

Path CashMovements_File(StatSite site) { return CSetupList::Of(false, site).Folder + "\\ReportCashInOut.bin"; }
