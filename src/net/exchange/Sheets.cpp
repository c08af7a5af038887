/*
 * Ties each sheet to its name, the length of its records and, where it has one, its table.
 * Sheet_Records copies out the stored records that belong on a sheet, and SheetNames builds on
 * these copies to turn the number of a record into the name that a profile shows for it, and back.
 * Names are compared after Csv_Folded, so case and outer spaces don't count.
 */
#include "net/exchange/Sheets.h"

#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/ListSheets.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Texts.h"
#include "data/records/Waiters.h"
#include "net/exchange/FieldCodec.h"

namespace {

template<class R> constexpr SheetInfo SheetOfTable(const char* name) { return {name, sizeof(R), &TableTraits<R>}; }

// The order must be that of the enum Sheet, which serves as the index here and is made from the
// position in Sheet_Named. The names must be in capitals, as they are compared with folded text.
constexpr EachSheet<SheetInfo> AllSheets{{{SheetOfTable<GroupRecord>("G"),     SheetOfTable<PluRecord>("D"),
                                           SheetOfTable<PluRecord>("A"),       SheetOfTable<WaiterRecord>("W"),
                                           SheetOfTable<PrinterRecord>("S"),   SheetOfTable<CookRecord>("K"),
                                           {"LP", sizeof(ListLine)},           {"LC", sizeof(ListLine)},
                                           {"LK", sizeof(ListLine)},           SheetOfTable<ModifierRecord>("M"),
                                           SheetOfTable<CondimentRecord>("C"), SheetOfTable<CustomerRecord>("CU"),
                                           SheetOfTable<CardRecord>("CA"),     SheetOfTable<DiscountChargeRecord>("DC"),
                                           SheetOfTable<PaymentRecord>("PAY"), SheetOfTable<DocumentRecord>("DOC"),
                                           {"TAX", sizeof(TaxRateLine)},       SheetOfTable<CategoryRecord>("CAT"),
                                           {"FM", sizeof(ComboPartLine)},      SheetOfTable<NoteRecord>("NT"),
                                           SheetOfTable<MenuRecord>("MN"),     SheetOfTable<WaiterProfile>("WPROF"),
                                           {"FIX", sizeof(MenuPartLine)}}}};

// Departments and items share one table, and the type tells them apart. The record is cast for
// every sheet, but item may be read only in the cases of these two.
bool BelongsOn(Sheet sheet, uint16_t n, Bytes record) {
    const auto& item = *reinterpret_cast<const PluRecord*>(record.data());
    switch (sheet) {
    case Sheet::Groups: return n < Table_Capacity<GroupRecord>();
    case Sheet::Departments: return item.Type == PluType::Department && item.DeptNumber != 0;
    case Sheet::Items: return item.Type != PluType::Department && item.Type != PluType::OptionalLevel;
    case Sheet::Waiters: return n < Table_Capacity<WaiterRecord>();
    case Sheet::Cards: return static_cast<CardType>(record[0]) != CardType::Waiter; // its code logs somebody in
    default: return true;
    }
}

} // namespace

const SheetInfo& Sheet_Info(Sheet sheet) { return AllSheets[sheet]; }

std::optional<Sheet> Sheet_Named(const Stringx& name) {
    const auto found =
        std::ranges::find_if(AllSheets, [&](const SheetInfo& one) { return Csv_Folded(name) == one.Name; });
    return found == AllSheets.end() ? std::nullopt : std::optional(static_cast<Sheet>(found - AllSheets.begin()));
}

uint16_t Sheet_HighestNumber(Sheet sheet) {
    constexpr int placesOfDepartments = 201;
    switch (sheet) {
    // The last 200 places are left to new departments: a capacity of 5000 gives 4799, and
    // Depts_Import begins its search at 4800.
    case Sheet::Items: return static_cast<uint16_t>(std::max(Table_Capacity<PluRecord>() - placesOfDepartments, 0));
    case Sheet::Waiters: return Table_Capacity<WaiterRecord>() - 1;
    case Sheet::Payments: return Table_Capacity<PaymentRecord>() - 1;
    case Sheet::TaxRates: return 8;
    case Sheet::ComboParts:
    case Sheet::MenuParts: return UINT16_MAX;
    // Of the sheets without a table, only the three of lists get here, so they take the limit of
    // the lists.
    default: return Table_Capacity(AllSheets[sheet].Table ? *AllSheets[sheet].Table : TableTraits<ListRecord>);
    }
}

// The bytes are copied, so the result still shows the former state after the table has been
// written. A sheet without a table gives an empty result.
SheetRecords Sheet_Records(Sheet sheet) {
    SheetRecords records;
    const SheetInfo& info = AllSheets[sheet];
    if (!info.Table) return records;
    Table_ReadAll(*info.Table, info.Length, MainStore, [&](uint16_t n, Bytes record) {
        if (BelongsOn(sheet, n, record)) records[n].assign(record.begin(), record.end());
    });
    return records;
}

Stringx Csv_Folded(Stringx text) {
    text.MakeUpper();
    text.Trim();
    return text;
}

const SheetNames::Index& SheetNames::IndexFor(const CsvField& reference) {
    // The reference must have a sheet in Refers. An index is built at the first request for a
    // sheet and field and returned unchanged afterwards, so records stored in between don't show
    // up in it.
    const auto [entry, isNew] = Indexes.try_emplace({*reference.Refers, reference.ShownBy});
    if (!isNew) return entry->second;
    const SheetFields& fields = Profile[*reference.Refers];
    const auto shown = Csv_FindField(fields, reference.ShownBy);
    for (const auto& [n, record] : Sheet_Records(*reference.Refers)) {
        const Stringx name = shown ? CsvField_Text(fields[*shown], record) : "";
        entry->second.Names[n] = name;
        // The first record with a name keeps it: if 3 is "Bar" and 7, met later, is "BAR", Find
        // gives 3 for both spellings, while NameOf still knows 7.
        entry->second.Numbers.try_emplace(Csv_Folded(name), n);
    }
    return entry->second;
}

// No value means that there is no such record; an empty text means that it has no name, or that
// the profile lacks the field ShownBy.
std::optional<Stringx> SheetNames::NameOf(const CsvField& reference, uint16_t n) {
    const auto& names = IndexFor(reference).Names;
    return names.contains(n) ? std::optional(names.at(n)) : std::nullopt;
}

// Gives 0 if no record has the name.
uint16_t SheetNames::Find(const CsvField& reference, const Stringx& name) {
    const auto& numbers = IndexFor(reference).Numbers;
    const auto found = numbers.find(Csv_Folded(name));
    return found == numbers.end() ? 0 : found->second;
}
