// Where statistics are kept: a report folder and, on the server, the folders of groups of tills below it.
#pragma once

#include "core/Stringx.h"
#include "data/records/Texts.h"

#include <vector>

enum class StatSite : uint8_t {
    Till, // its own statistics
    Shop  // on the server: those of all tills
};

class CSetupList {
public:
    static CSetupList Of(bool training); // what this till's sales go into
    static CSetupList Of(bool training, StatSite);
    explicit CSetupList(const Path& folder, bool training = false);

    std::vector<Path> FoldersOf(uint8_t terminal) const; // for what a till has sold: the folder and its groups
    std::vector<Path> AllFolders() const;
    Path GroupFolder(uint8_t number) const;

    Path Folder;
    bool IsTraining;
    std::vector<ReportAggregateRecord> Groups;

private:
    std::vector<Path> FoldersWith(uint32_t terminal) const; // its bit, 0: any
};

Path CashMovements_File(StatSite); // their list; training has none
