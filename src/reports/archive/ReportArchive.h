// The files that reports leave: the text on the screen, the image of the paper, and a folder with both for each Z.
#pragma once

#include "core/Stringx.h"
#include "data/system/SystemData.h"

#include <optional>

Path Report_ScreenFile(const Path& folder = {}); // of a group of tills, or that of all reports
Path Report_ImageFile(uint16_t waiter);

struct ArchiveName { // of a folder: "00042_240305_M"
    uint32_t Number, Date;
    ReportPeriod Period;

    static std::optional<ArchiveName> Parse(const Stringx&);
    Stringx Letter() const; // of its period; the day has none
    Stringx Text() const;
};
constexpr const char* ArchivedReportPrefix = "Q7RReport_"; // of the files in it

enum class ArchiveSite { Card, Till };
Path ReportArchive_Root(ArchiveSite);
std::vector<ArchiveName> ReportArchive_List(ArchiveSite); // the newest first

// The till keeps the last thirty of each period, the card all. Without an image only the text is kept.
bool Report_BackupToStorageCard(ArchiveName, const Path& text, const Path& image);
