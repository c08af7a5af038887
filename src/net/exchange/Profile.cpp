/*
 * Reads the descriptors of a profile into lists of fields, each with its position in the record,
 * its default and its checks. Csv_LoadProfile picks the sheet by the number of the file and passes
 * the lines to Csv_ReadDescriptor. There a new DescriptorReader adds up the positions from bit 0,
 * so it needs all lines of a sheet in the order of the record.
 */
#include "net/exchange/Profile.h"

#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "core/file/TextLines.h"

#include <algorithm>

namespace {

struct FieldKind {
    const char* Name;
    CsvField::Kinds Kind;
    uint8_t Bits;                              // of an element, a character, or the word that holds bit fields
    enum { Elements, BitCount, Length } Count; // what the count of a line means
};
// Kinds with 0 bits still become fields, but don't move the position of those behind them.
constexpr FieldKind FieldKinds[] = {
    {"B", CsvField::Number, 8, FieldKind::Elements},    {"I", CsvField::Number, 16, FieldKind::Elements},
    {"L", CsvField::Number, 32, FieldKind::Elements},   {"W", CsvField::Nothing, 0, FieldKind::Elements},
    {"B8", CsvField::Number, 8, FieldKind::BitCount},   {"B16", CsvField::Number, 16, FieldKind::BitCount},
    {"B32", CsvField::Number, 32, FieldKind::BitCount}, {"B64", CsvField::Nothing, 0, FieldKind::Length},
    {"C", CsvField::Text, 8, FieldKind::Length},        {"E", CsvField::Amount, 32, FieldKind::Elements},
    {"E32", CsvField::Amount, 32, FieldKind::BitCount}};

void AddCheck(CsvField& field, Stringx item) {
    item.RemoveAll(" ");
    if (item.IsEmpty()) return;
    if (item[0] == '&') {
        field.Mapping = item;
    } else if (item[0] == '#') {
        // "#3:NAME" refers to sheet 3, whose records are shown by their field NAME. A number from
        // SheetCount up sets no reference.
        const auto sheet = static_cast<size_t>(item.ToLong(1));
        if (sheet < SheetCount) field.Refers = static_cast<Sheet>(sheet);
        field.ShownBy = item.Mid(item.Find(":") + 1);
    } else if (!field.Refers) {
        // "<100" becomes the operator < with 100, and a bare "5" becomes = with 5. Once a
        // reference is set, such items are ignored.
        const bool compares = std::string_view("!<>[]").find(item[0]) != std::string_view::npos;
        field.Checks.push_back({compares ? item[0] : '=', item.ToLong(compares)});
    }
}

// Fields lie one behind the other. Bit fields share a word, which ends only when they fill it exactly.
class DescriptorReader {
public:
    void Take(const Stringx& line);
    SheetFields Fields;

private:
    void Add(CsvField, const FieldKind&, size_t count);
    size_t Word = 0, InWord = 0; // in bits
};

void DescriptorReader::Add(CsvField field, const FieldKind& kind, size_t count) {
    const bool isBitField = kind.Count == FieldKind::BitCount;
    // Two B8 fields of 3 and 5 bits at bit 16 get the first bits 16 and 19; then the word is full
    // and the next field begins at 24. Extra fields take no room. Fillers do, so they are dropped
    // only after this step.
    if (!field.IsExtra) {
        field.Bits = isBitField ? std::min<size_t>(count, kind.Bits) : count * kind.Bits;
        field.FirstBit = isBitField ? Word + InWord : Word;
        (isBitField ? InWord : Word) += field.Bits;
        if (isBitField && InWord == kind.Bits) Word += std::exchange(InWord, 0);
    }
    if (field.Name == "-") { // a filler has a column when it is shown, but nothing of the record goes through it
        if (field.IsHidden) return;
        field.IsExtra = true;
        field.Default = "0";
        field.Bits = 0;
    }
    Fields.push_back(field);
}

void DescriptorReader::Take(const Stringx& line) {
    enum { Name, Kind, Count, Default, Hidden, Header, Mandatory, Checks, Extra, Pieces };
    std::vector<Stringx> piece = line.Split(';', true);
    // A line with another number of pieces or an unknown kind is skipped, and takes no room in the
    // record.
    if (piece.size() != Pieces) return;
    for (Stringx& text : piece) text.Trim();
    const auto* kind = std::ranges::find_if(FieldKinds, [&](const FieldKind& one) { return piece[Kind] == one.Name; });
    if (kind == std::end(FieldKinds)) return;

    CsvField field{kind->Kind,         piece[Name],          piece[Header],
                   piece[Default],     piece[Hidden] == "1", piece[Mandatory] == "1",
                   piece[Extra] == "1"};
    for (const Stringx& item : piece[Checks].Split('|', true)) AddCheck(field, item);
    const auto count = static_cast<uint16_t>(piece[Count].ToLong());
    if (kind->Count != FieldKind::Elements || count == 1 || field.Name == "-") {
        field.Default.MakeUpper();
        return Add(field, *kind, count);
    }
    // Each element becomes a field of its own, numbered from 1: PRICE with a count of 3 gives
    // PRICE1, PRICE2 and PRICE3. A count of 0 gives none.
    for (int n = 1; n <= count; n++) {
        field.Name = Stringx("|t|i", {piece[Name], n});
        Add(field, *kind, 1);
    }
}

} // namespace

SheetFields Csv_ReadDescriptor(const std::vector<Stringx>& lines) {
    DescriptorReader reader;
    for (const Stringx& line : lines) reader.Take(line);
    return reader.Fields;
}

CsvProfile Csv_LoadProfile(ProfileOf whom) {
    const Path folder = DataRoot() + "\\Dati\\XlsCfg" + (whom == ProfileOf::BackOffice ? "\\TOW7N" : "");
    CsvProfile profile;
    for (const FolderEntry& file : Folder_Entries(folder + "\\*.cfg", Files)) {
        // A file whose name begins with 02 describes the items. Sheets without a file keep an
        // empty list of fields.
        const auto sheet = static_cast<size_t>(file.Name.ToLong());
        if (sheet < SheetCount) profile.at(sheet) = Csv_ReadDescriptor(File_ReadLines(file.Full()));
    }
    return profile;
}

std::optional<size_t> Csv_FindField(const SheetFields& fields, const Stringx& name) {
    const auto found = std::ranges::find(fields, name, &CsvField::Name);
    return found == fields.end() ? std::nullopt : std::optional<size_t>(found - fields.begin());
}
