// A file of sheets, read and checked. Nothing is written to any table here.
#pragma once

#include "data/table/SheetImport.h"
#include "net/exchange/Profile.h"

#include <set>

struct CsvCell {
    Stringx Text;
    bool IsGiven = false;                                // else it is the field's default
    enum : uint8_t { Value, Label, Name } Holds = Value; // the last two: of a record that has no number yet
};

struct SheetRow {
    uint16_t Number = 0; // 0: a new record
    bool Appends = false;
    Stringx Label = "";
    std::vector<CsvCell> Cells = {}; // one for each field of its sheet
};

enum class CsvResult : uint8_t { Sound, UnknownSheet = 14, NoFile, WrongLines, UnknownColumn, NotStored, NotNow };

struct SheetErrors : std::multiset<Stringx> { // as the log has them
    Stringx First = "";                       // in the till's language
    void Add(const char* form, Args = {});
};

struct SheetLines {
    CsvResult Result = CsvResult::Sound;
    SheetErrors Errors = {};
    EachSheet<std::vector<SheetRow>> Rows = {};
};

// Lines with one of the known labels came with an earlier file, and are left out.
// Where a person has made the sheets, a number that stands there twice is a mistake.
SheetLines Csv_ParseImportFile(ProfileOf, const CsvProfile&, const Path&, const std::set<Stringx>& knownLabels);

// The sheets of what was erased. A spreadsheet has dropped the leading zeros from the owner's: here they are.
Path Csv_ErasedSheets();
