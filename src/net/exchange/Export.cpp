/*
 * Builds all master data as one text, a release line followed by a header line and the records of
 * each sheet, and writes it in one go at the end. Most sheets are made field by field after the
 * profile of the receiver, while lists, tax rates, combo parts and menu parts have functions of
 * their own. SheetWriter::Column steps in where a stored number must become a name or take another
 * form, and leaves the rest to CsvField_Text.
 */
#include "net/exchange/Export.h"

#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/items/PluRecord.h"
#include "data/records/ListSheets.h"
#include "data/records/TaxRates.h"
#include "data/system/Release.h"
#include "net/exchange/FieldCodec.h"
#include "net/exchange/ItemSheets.h"
#include "net/exchange/Sheets.h"

namespace {

// What others refer to comes first.
constexpr Sheet ExportOrder[] = {Sheet::Categories, Sheet::Groups,    Sheet::Departments,    Sheet::Items,
                                 Sheet::ComboParts, Sheet::MenuParts, Sheet::Waiters,        Sheet::WaiterProfiles,
                                 Sheet::Printers,   Sheet::Modifiers, Sheet::Cooks,          Sheet::Condiments,
                                 Sheet::Customers,  Sheet::Cards,     Sheet::Discounts,      Sheet::Payments,
                                 Sheet::Documents,  Sheet::ItemLists, Sheet::CondimentLists, Sheet::CookLists,
                                 Sheet::TaxRates,   Sheet::Notes,     Sheet::Menus};

class SheetWriter {
public:
    // Only the USB disk gets names; every other receiver gets the numbers as they are stored.
    explicit SheetWriter(ProfileOf whom) : Profile(Csv_LoadProfile(whom)), UsesNames(whom == ProfileOf::UsbDisk) {}

    std::string Header(Sheet) const;
    std::string Lines(Sheet);

private:
    Stringx Column(Sheet, const CsvField&, uint16_t n, Bytes record);
    Stringx Reference(const CsvField&, uint16_t n);

    const CsvProfile Profile;
    const bool UsesNames;
    // Must stay below Profile, because members are initialized in the order of their declaration
    // and this one is built from it.
    SheetNames Names{Profile};
};

std::string SheetWriter::Header(Sheet sheet) const {
    std::string line = Sheet_Info(sheet).Name;
    // Hidden fields are left out here and in Lines alike, which keeps the columns under their
    // headings. A field without a heading of its own shows its name.
    for (const CsvField& field : Profile[sheet])
        if (!field.IsHidden) line.append(";").append((field.Header.IsEmpty() ? field.Name : field.Header).View());
    return line + ";\n";
}

// A name that would lead the import to another record gives way to the number.
Stringx SheetWriter::Reference(const CsvField& field, uint16_t n) {
    const auto name = Names.NameOf(field, n);
    if (!name) return "";
    const bool isClear = !name->IsEmpty() && !name->IsInteger() && (*name)[0] != '$' && (*name)[0] != '#';
    // If records 12 and 40 are both called "Cola" and Find leads to 12, then 12 is written as
    // "Cola" and 40 as "#40". Names that look like a number or begin with '$' or '#' also give
    // way.
    return isClear && Names.Find(field, *name) == n ? *name : Stringx("#|i", {n});
}

Stringx SheetWriter::Column(Sheet sheet, const CsvField& field, uint16_t n, Bytes record) {
    const int64_t number = CsvField_Number(field, record);
    if (field.Refers && UsesNames) return Reference(field, static_cast<uint16_t>(number));
    // A tax number above 7 is written as an empty column.
    if (sheet == Sheet::Customers && field.Name == "TAX" && number > 7) return "";
    // The column counts from 0 and the records from 1, so category 1 has index 0.
    if (sheet == Sheet::Categories && field.Name == "INDEX") return Stringx(n - 1);
    if (sheet == Sheet::Items) {
        const auto& item = *reinterpret_cast<const PluRecord*>(record.data());
        // For an item with stock, the threshold comes from stock control and not from its record.
        if (field.Name == "UNDER_STOCK" && item.Stock) return Stringx(+StockControl_GetLevel(n).Threshold);
        // The subtraction is unsigned: a field before Links wraps round to a huge value, so this
        // one comparison tests both ends of the range. Where the item's type keeps no numbers in
        // its links, the column says 0.
        if (field.FirstBit / 8 - offsetof(PluRecord, Links) < sizeof item.Links && !Item_LinksNumbers(item.Type))
            return "0";
    }
    return CsvField_Text(field, record);
}

std::string SheetWriter::Lines(Sheet sheet) {
    // These sheets do not follow the profile field by field, and they return before the blank
    // lines below are added.
    switch (sheet) {
    case Sheet::ItemLists: return Lists_Sheet(ListKind::Items);
    case Sheet::CondimentLists: return Lists_Sheet(ListKind::Condiments);
    case Sheet::CookLists: return Lists_Sheet(ListKind::Cooks);
    case Sheet::TaxRates: return TaxRates_ExportCsv();
    case Sheet::ComboParts: return Combos_Export();
    case Sheet::MenuParts: return Menus_Export();
    default: break;
    }
    std::string lines;
    for (const auto& [n, record] : Sheet_Records(sheet)) {
        lines += std::to_string(n);
        for (const CsvField& field : Profile[sheet])
            if (!field.IsHidden) lines.append(";").append(Column(sheet, field, n, record).View());
        lines += ";\n";
    }
    return lines + "\n\n";
}

} // namespace

bool Csv_ExportAll(ProfileOf whom, const Path& file) {
    SheetWriter writer(whom);
    std::string text = std::string("!;REL=") + FullRelease + ";\n";
    for (const Sheet sheet : ExportOrder) text += writer.Header(sheet) + writer.Lines(sheet);
    return File_Replace(file, TextBytes(text));
}

Path Csv_StampedName(const Path& folder, const char* title) {
    return {"|t\\|s_|6#_|6#.csv", {folder, title, Date_TodayYYMMDD(), Time_NowHHMMSS()}};
}
