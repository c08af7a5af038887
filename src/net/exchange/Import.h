// A file of sheets into the tables: all of it, or nothing when one of its lines is wrong.
#pragma once

#include "net/exchange/ImportLines.h"

struct CsvImport {
    CsvResult Result;
    SheetErrors Errors;
    ImportLog Labels = {}; // which numbers the labelled lines were given

    bool IsDone() const { return Result == CsvResult::Sound; }
    bool WriteErrorLog(const Path&) const;
    bool WriteLabelFile(const Path&) const; // there is none without labels
};

// Lines whose labels the file of known labels has came before, and are left out. It then tells this import's.
CsvImport Csv_ImportFile(ProfileOf, const Path&, uint16_t waiter, const Path& knownLabels = "");

// What is sold, who sells it, and to whom. Settings, printers, payments and hand-made key pages stay.
// The manager who erases them is the first waiter then, and logs in as before.
bool MasterData_EraseAll(uint16_t manager);
