// The tables behind the sheets.
#pragma once

#include "data/table/TableTraits.h"
#include "net/exchange/Profile.h"

#include <map>

// The lines of those sheets that are no tables
struct [[gnu::packed]] ComboPartLine {
    uint16_t Combo; // 0: that of the line before
    char Level[20];
    uint8_t IsAutomatic, Course;
    uint16_t Item;
    int32_t Supplement;
    uint8_t Place; // of its level, from 1
};
struct [[gnu::packed]] MenuPartLine {
    uint16_t Menu;
    uint8_t Course;
    uint16_t Item;
};
struct [[gnu::packed]] TaxRateLine {
    int32_t Rate;
    char Letter;
};

struct SheetInfo {
    const char* Name;
    size_t Length;                    // of its records
    const TableInfo* Table = nullptr; // null: its lines are put together
};
const SheetInfo& Sheet_Info(Sheet);
std::optional<Sheet> Sheet_Named(const Stringx&); // whatever its case
uint16_t Sheet_HighestNumber(Sheet);              // that a line may give

using SheetRecords = std::map<uint16_t, Buffer>;
SheetRecords Sheet_Records(Sheet); // those of its table that belong on it

Stringx Csv_Folded(Stringx); // as names and labels are compared

// The stored records of sheets by the texts that show them. Each sheet is read once, when it is first asked for.
class SheetNames {
public:
    explicit SheetNames(const CsvProfile& profile) : Profile(profile) {}

    // Of the record that this field refers to
    std::optional<Stringx> NameOf(const CsvField&, uint16_t n);
    uint16_t Find(const CsvField&, const Stringx& name); // the first of that name, 0: none

private:
    struct Index {
        std::map<uint16_t, Stringx> Names;
        std::map<Stringx, uint16_t> Numbers;
    };
    const Index& IndexFor(const CsvField&);

    const CsvProfile& Profile;
    std::map<std::pair<Sheet, Stringx>, Index> Indexes;
};
