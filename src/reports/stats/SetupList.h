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
    explicit CSetupList(const Path& folder);

    std::vector<Path> FoldersOf(uint8_t terminal) const; // for what this till has sold: the folder and its groups
    Path GroupFolder(uint8_t number) const;

    Path Folder;
    std::vector<ReportAggregateRecord> Groups;
};
