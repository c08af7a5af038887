// All master data as one file of sheets.
#pragma once

#include "net/exchange/Profile.h"

// A record refers to another one by its name, but for the back office by its number. False: the file was not written.
bool Csv_ExportAll(ProfileOf, const Path& file);

Path Csv_StampedName(const Path& folder, const char* title); // "title_yymmdd_hhmmss.csv"
