// Master data travel as one text file of sheets. A profile, a folder with a file "nn*.cfg" for each sheet, tells which
// columns a sheet has, where they lie in its records, and what they may hold.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <array>
#include <optional>

// By their numbers in profiles
enum class Sheet : uint8_t {
    Groups,
    Departments,
    Items,
    Waiters,
    Printers,
    Cooks,
    ItemLists,
    CondimentLists,
    CookLists,
    Modifiers,
    Condiments,
    Customers,
    Cards,
    Discounts,
    Payments,
    Documents,
    TaxRates,
    Categories,
    ComboParts,
    Notes,
    Menus,
    WaiterProfiles,
    MenuParts
};
constexpr size_t SheetCount = 23;

template<class T> struct EachSheet : std::array<T, SheetCount> {
    T& operator[](Sheet sheet) { return this->at(static_cast<size_t>(sheet)); }
    const T& operator[](Sheet sheet) const { return this->at(static_cast<size_t>(sheet)); }
};

struct CsvCheck {
    char Operator; // one of ! < = > [ ]
    int64_t Value;
};

struct CsvField {
    enum Kinds : uint8_t { Nothing, Number, Amount, Text } Kind = Nothing;
    Stringx Name = "", Header = "", Default = "";
    bool IsHidden = false, IsMandatory = false;
    bool IsExtra = false;          // travels beside the record
    size_t FirstBit = 0, Bits = 0; // in the record

    std::vector<CsvCheck> Checks = {};
    Stringx Mapping = "";             // "&PAGE": a name stands for a number
    std::optional<Sheet> Refers = {}; // it holds the number of a record of that sheet,
    Stringx ShownBy = "";             // which this field of it names
};

using SheetFields = std::vector<CsvField>;
using CsvProfile = EachSheet<SheetFields>;

enum class ProfileOf { UsbDisk, BackOffice };
CsvProfile Csv_LoadProfile(ProfileOf);
SheetFields Csv_ReadDescriptor(const std::vector<Stringx>& lines);

std::optional<size_t> Csv_FindField(const SheetFields&, const Stringx& name);
