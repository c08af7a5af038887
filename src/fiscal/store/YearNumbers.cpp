/*
 * Keeps the year's highest document numbers in a file of their own and merges them with those in
 * the fiscal files when asked. A missing file, or one of the wrong length, reads as an empty list.
 */
#include "fiscal/store/YearNumbers.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "fiscal/store/DocumentStore.h"

namespace {

Path YearNumbersFile() { return DataFolder(DataFolders::Database) + "\\YearNumbers.bin"; }

DocumentProgressives ReadYear() {
    DocumentProgressives year;
    if (const auto bytes = File_Read(YearNumbersFile())) year.Deserialise(*bytes);
    return year;
}

} // namespace

DocumentProgressives YearNumbers() {
    const Held held(FiscalDocuments.Guard); // first: a closing moves the numbers from one to the other
    DocumentProgressives all = ReadYear();
    all.Merge(FiscalDocuments.LastNumbers(held));
    return all;
}

bool YearNumbers_AreKept() { return File_Exists(YearNumbersFile()); }

bool YearNumbers_Keep(const DocumentProgressives& last) {
    DocumentProgressives year = ReadYear();
    // Merging only raises numbers, so keeping the same list twice does no harm.
    year.Merge(last);
    return File_Replace(YearNumbersFile(), year.Serialise());
}

// The file is emptied, not deleted.
bool YearNumbers_Forget() { return File_Replace(YearNumbersFile(), {}); }
