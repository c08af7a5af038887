// Copies of the till's data for a technician's disk. Folders end with a backslash here.
#pragma once

#include "journal/Journal.h"

bool Journal_BackupToFolder(const Path& folder); // the running journal, into a new folder with the time in its name

enum class ArchiveCopy { Failed, Done, NoneThere };
std::optional<Path> Journal_LatestArchive(Journal);
ArchiveCopy Journal_CopyLatestArchive(Journal, const Path& folder);

bool DataExport_ToFolder(const Path& folder); // settings and master data, in "Q7R_EXPORT.Qgz"
bool PluConfig_ExportText(const Path& file);  // departments, their items and all lists, for people to read
