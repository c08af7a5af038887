#include "net/exchange/ImportLines.h"

#include "core/Letters.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/TextFile.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Cards.h"
#include "data/system/CodePage.h"
#include "data/system/Dictionary.h"
#include "net/exchange/FieldCodec.h"
#include "net/exchange/Sheets.h"

#include <sstream>

namespace {

constexpr const char* InvalidValue = "Invalid value at Row : |5L Field : |s";
constexpr const char* MissingValue = "unknown value at Row : |5L Field : |s";
constexpr const char* MarkerColumn = "MAC";

// The key pages that were made by hand for selling, from 0
std::map<Stringx, int> Csv_BuildPageMap() {
    std::map<Stringx, int> pages;
    const auto page = std::make_unique<KeypadLayoutRecord>();
    for (const KeypadSummary& one : Keypad_Summaries()) {
        if (one.Kind == PageKind::Sales && !one.IsGenerated && Keypad_Read(*page, one.Number))
            pages.try_emplace(Csv_Folded(Text(page->Name)), one.Number - 1);
    }
    return pages;
}

// Items, departments and the levels of combo menus share one table. None may take the place of another.
bool IsTakenByAnotherKind(Sheet sheet, uint16_t n) {
    CPluCursor stored;
    if ((sheet != Sheet::Items && sheet != Sheet::Departments) || !stored.Read(n)) return false;
    const bool isDepartment = stored.Record.Type == PluType::Department;
    if (sheet == Sheet::Items) return isDepartment || stored.Record.Type == PluType::OptionalLevel;
    return !isDepartment || stored.Record.DeptNumber == 0;
}

// It is on no sheet that is exported: who gives its number to a new card can't know.
bool IsCardOfWaiter(Sheet sheet, uint16_t n) {
    CCardCursor card;
    return sheet == Sheet::Cards && card.Read(n) && card.Record.Type == CardType::Waiter;
}

// A spreadsheet puts cells that hold a separator or a quotation mark between quotation marks, and doubles those inside.
// The till's own sheets don't: a name like "Chef" stands there as it is. Takes the cell off the front of the line.
std::optional<Stringx> TakeQuotedCell(std::string_view& line) {
    std::string text;
    bool needsMarks = false;
    for (size_t at = 1; line.starts_with('"') && at < line.size(); at++) {
        if (line[at] == '"' && !line.substr(at).starts_with("\"\"")) {
            const std::string_view rest = line.substr(at + 1);
            if (!needsMarks || !(rest.empty() || rest[0] == ';')) return {};
            line = rest.substr(std::min<size_t>(1, rest.size()));
            return text;
        }
        needsMarks |= line[at] == '"' || line[at] == ';';
        text += line[at];
        at += line[at] == '"';
    }
    return {};
}

std::vector<Stringx> CellsOf(std::string_view line) {
    std::vector<Stringx> cells;
    while (!line.empty()) {
        auto cell = TakeQuotedCell(line);
        if (!cell) {
            const size_t end = std::min(line.find(';'), line.size());
            cell = line.substr(0, end);
            line.remove_prefix(std::min(end + 1, line.size()));
        }
        cell->Trim();
        cells.push_back(*cell);
    }
    return cells;
}

bool IsWrittenWithPower(std::string_view cell) { // "1,23457E+13"
    return !cell.empty() && IsDecimalDigit(cell[0]) && cell.find("E+") != cell.npos &&
           cell.find_first_not_of("0123456789,.E+") == cell.npos;
}

// A spreadsheet takes a telephone number or a card's code for an amount: it saves 472001122 or 4,72001E+08 for
// "0472001122".
bool IsSavedFrom(const Stringx& stored, const Stringx& cell) {
    std::string_view number = stored.View();
    if (number.empty()) return false;
    number.remove_prefix(std::min(number.find_first_not_of("+0"), number.size() - 1));
    if (!std::ranges::all_of(number, IsDecimalDigit)) return false;
    if (cell == number || !IsWrittenWithPower(cell.View())) return cell == number;
    std::string rounded(cell.View());
    std::ranges::replace(rounded, ',', '.');
    const size_t point = rounded.find('.');
    const size_t decimals = point == rounded.npos ? 0 : rounded.find('E') - point - 1;
    char again[40];
    snprintf(again, sizeof again, "%.*E", static_cast<int>(std::min<size_t>(decimals, 20)),
             std::strtod(std::string(number).c_str(), nullptr));
    return rounded == again;
}

class SheetParser {
public:
    SheetParser(ProfileOf whom, const CsvProfile& profile, const std::set<Stringx>& known)
        : Whom(whom), Profile(profile), Known(known) {}

    void Read(const std::string& text);
    SheetLines Found;

private:
    bool Take(std::string_view line); // false: it can't go on
    bool Stop(CsvResult);
    void Complain(const char* form, const Stringx& field = "");
    bool TakeHeader(Sheet, std::span<const Stringx> names);
    void TakeData(const Stringx& first, std::span<const Stringx> texts);
    bool TakeNumber(const Stringx& first, SheetRow&);
    void TakeCells(std::span<const Stringx> texts, SheetRow&);
    void CheckNumber(uint16_t n);
    bool LosesPrice(const CsvField&, uint16_t n);
    void KeepTextsOfDigits(SheetRow&);
    std::optional<Stringx> TextBefore(size_t field, uint16_t n);
    bool Settle(const CsvField&, CsvCell&);
    bool Resolve(const CsvField&, CsvCell&);
    const SheetRow* EarlierRow(Sheet, auto isIt) const;

    const ProfileOf Whom;
    const CsvProfile& Profile;
    const std::set<Stringx>& Known;
    SheetNames Stored{Profile};
    const std::map<Stringx, int> Pages = Csv_BuildPageMap();
    std::optional<SheetLines> Erased; // read when it is first asked for
    bool HasNoEnd = false;            // the line: perhaps the disk was pulled out while the file was written
    int LineNumber = 0;
    std::optional<Sheet> Current;
    std::vector<std::optional<size_t>> Columns; // their fields; nothing: the marker
    std::set<uint16_t> Numbers;                 // below this header
};

bool SheetParser::Stop(CsvResult why) {
    if (Found.Result == CsvResult::Sound) Found.Result = why;
    return false;
}

void SheetParser::Complain(const char* form, const Stringx& field) {
    Found.Errors.Add(form, {LineNumber, field});
    Found.Result = CsvResult::WrongLines;
}

bool SheetParser::Take(std::string_view line) {
    LineNumber++;
    const std::vector<Stringx> pieces = CellsOf(line);
    if (std::ranges::all_of(pieces, &Stringx::IsEmpty) || pieces[0][0] == '!') return true;
    const Stringx& first = pieces[0];
    const auto rest = std::span(pieces).subspan(1);
    const bool isData = first.IsEmpty() || first.IsInteger() || first[0] == '$';
    if (isData && Current) return TakeData(first, rest), true;
    if (const auto sheet = Sheet_Named(first); sheet && !isData) return TakeHeader(*sheet, rest);
    Found.Errors.Add("Invalid value at Row : |5L", {LineNumber});
    return Stop(CsvResult::UnknownSheet);
}

bool SheetParser::TakeHeader(Sheet sheet, std::span<const Stringx> names) {
    Current = sheet;
    Columns.clear();
    Numbers.clear();
    for (const Stringx& name : names) {
        if (name.IsEmpty()) continue;
        Columns.push_back(Csv_FindField(Profile[sheet], name));
        if (Columns.back() || name == MarkerColumn) continue;
        Found.Errors.Add(InvalidValue, {LineNumber, name});
        return Stop(CsvResult::UnknownColumn);
    }
    return true;
}

void SheetParser::TakeData(const Stringx& first, std::span<const Stringx> texts) {
    SheetRow row;
    if (!TakeNumber(first, row)) return;
    TakeCells(texts, row);
    if (Whom == ProfileOf::UsbDisk) KeepTextsOfDigits(row);
    const SheetFields& fields = Profile[*Current];
    for (size_t i = 0; i < fields.size(); i++) {
        if (fields[i].IsMandatory && (!row.Cells[i].IsGiven || row.Cells[i].Text.IsEmpty()))
            Complain(MissingValue, fields[i].Name);
    }
    if (!row.Appends) CheckNumber(row.Number);
    Found.Rows[*Current].push_back(std::move(row));
}

// False: nothing is to be done with the line.
bool SheetParser::TakeNumber(const Stringx& first, SheetRow& row) {
    if (first[0] == '$') {
        row.Label = Csv_Folded(first);
        return !Known.contains(row.Label);
    }
    if (first.IsEmpty()) return true;
    const int64_t number = first.Length() < 10 ? first.ToInt64() : INT32_MAX;
    if (number <= 0) return Complain(InvalidValue, "0"), false;
    if (number > Sheet_HighestNumber(*Current)) Complain("Overflow Index at Row : |5L");
    row.Number = static_cast<uint16_t>(number);
    return true;
}

void SheetParser::TakeCells(std::span<const Stringx> texts, SheetRow& row) {
    const bool isCut = HasNoEnd && texts.size() < Columns.size();
    if (isCut) Complain("The file ends in Row : |5L");
    const SheetFields& fields = Profile[*Current];
    for (const CsvField& field : fields) row.Cells.push_back({field.Default});
    const auto textOf = [&](size_t column) { return column < texts.size() ? texts[column] : Stringx(""); };
    for (size_t i = 0; i < Columns.size(); i++)
        if (!Columns[i]) row.Appends = textOf(i).Find("#") != Stringx::All;
    const bool isStored = row.Number != 0 && !row.Appends && Stored.NameOf({.Refers = Current}, row.Number);
    const bool mayLeaveOut = Whom == ProfileOf::UsbDisk && !isStored; // the price of a new item on other price lists
    for (size_t i = 0; i < Columns.size(); i++) {
        if (!Columns[i]) continue;
        const Stringx text = textOf(i);
        const CsvField& field = fields[*Columns[i]];
        if (mayLeaveOut && text.IsEmpty() && field.Kind != CsvField::Text && !field.Refers) continue;
        CsvCell& cell = row.Cells[*Columns[i]] = {text, true};
        if (!field.IsExtra && !(field.IsMandatory && text.IsEmpty()) && !Settle(field, cell))
            Complain(InvalidValue, field.Name);
        if (isStored && !isCut && text.IsEmpty() && LosesPrice(field, row.Number)) Complain(MissingValue, field.Name);
    }
}

void SheetParser::CheckNumber(uint16_t n) {
    if (IsTakenByAnotherKind(*Current, n)) Complain(InvalidValue, "0");
    if (n == 0 || Whom != ProfileOf::UsbDisk) return;
    const bool isFirst = !Sheet_Info(*Current).Table || Numbers.insert(n).second;
    if (!isFirst || IsCardOfWaiter(*Current, n)) Complain("Number used twice at Row : |5L");
}

// Who leaves an item's price out does not give it away: for that he types 0.
bool SheetParser::LosesPrice(const CsvField& field, uint16_t n) {
    return Whom == ProfileOf::UsbDisk && *Current == Sheet::Items && field.Kind == CsvField::Amount &&
           Stored.NameOf({.Refers = Current, .ShownBy = field.Name}, n) != Stringx("|E", {0});
}

// Of the stored record, or of the one that was erased
std::optional<Stringx> SheetParser::TextBefore(size_t field, uint16_t n) {
    const CsvField itself{.Refers = Current, .ShownBy = Profile[*Current][field].Name};
    if (const auto stored = Stored.NameOf(itself, n)) return stored;
    if (!Erased) {
        SheetParser before(Whom, Profile, Known);
        before.Erased.emplace();
        before.Read(File_ReadText(Csv_ErasedSheets()).value_or(""));
        Erased = std::move(before.Found);
    }
    const auto& rows = Erased->Rows[*Current];
    const auto row = std::ranges::find(rows, n, &SheetRow::Number);
    return row == rows.end() ? std::nullopt : std::optional(row->Cells[field].Text);
}

void SheetParser::KeepTextsOfDigits(SheetRow& row) {
    for (size_t i = 0; i < row.Cells.size(); i++) {
        const CsvField& field = Profile[*Current][i];
        CsvCell& cell = row.Cells[i];
        if (field.Kind != CsvField::Text || field.IsExtra || !IsDecimalDigit(cell.Text[0])) continue;
        const bool isKnown = row.Number != 0 && !row.Appends;
        const auto before = isKnown ? TextBefore(i, row.Number) : std::nullopt;
        if (before && IsSavedFrom(*before, cell.Text))
            cell.Text = *before;
        else if (IsWrittenWithPower(cell.Text.View()))
            Complain(InvalidValue, field.Name);
    }
}

bool SheetParser::Settle(const CsvField& field, CsvCell& cell) {
    if (!field.Mapping.IsEmpty() && !cell.Text.IsEmpty() && !cell.Text.IsInteger()) {
        const auto page = Pages.find(Csv_Folded(cell.Text));
        if (Csv_Folded(field.Mapping) != "&PAGE" || page == Pages.end()) return false;
        cell.Text = Stringx(page->second);
    }
    if (field.Refers && !Resolve(field, cell)) return false;
    return cell.Holds != CsvCell::Value || CsvField_Accepts(field, cell.Text);
}

const SheetRow* SheetParser::EarlierRow(Sheet sheet, auto isIt) const {
    const auto found = std::ranges::find_if(Found.Rows[sheet], isIt);
    return found == Found.Rows[sheet].end() ? nullptr : &*found;
}

// The lines before this one count before the stored records.
bool SheetParser::Resolve(const CsvField& field, CsvCell& cell) {
    const Stringx wanted = cell.Text = Csv_Folded(cell.Text);
    const auto take = [&](int n) {
        cell.Text = Stringx(n);
        return n != 0;
    };
    if (wanted.IsEmpty() || wanted == "0") return !field.IsMandatory;
    if (wanted[0] == '#' && wanted.ToLong(1) != 0) return take(wanted.ToLong(1));
    if (wanted[0] == '$' && EarlierRow(*field.Refers, [&](const SheetRow& row) { return row.Label == wanted; })) {
        cell.Holds = CsvCell::Label;
        return true;
    }
    if (wanted.IsInteger()) {
        const int n = wanted.ToLong();
        if (EarlierRow(*field.Refers, [&](const SheetRow& row) { return row.Number == n; }) ||
            Stored.NameOf(field, static_cast<uint16_t>(n)))
            return true;
    } else if (const auto shown = Csv_FindField(Profile[*field.Refers], field.ShownBy)) {
        const auto isNamed = [&](const SheetRow& row) { return Csv_Folded(row.Cells[*shown].Text) == wanted; };
        if (const SheetRow* row = EarlierRow(*field.Refers, isNamed)) {
            if (row->Number != 0 && !row->Appends) return take(row->Number);
            cell.Holds = CsvCell::Name;
            return true;
        }
    }
    return take(Stored.Find(field, wanted));
}

void SheetParser::Read(const std::string& text) {
    std::istringstream lines(Shop_OwnLetters(text));
    for (std::string line; std::getline(lines, line);) {
        std::erase(line, '\r');
        for (char& letter : line)
            if (static_cast<uint8_t>(letter) < ' ') letter = ' '; // a printer would obey it
        HasNoEnd = lines.eof();
        if (!Take(line)) break;
    }
}

} // namespace

Path Csv_ErasedSheets() { return DataFolder(DataFolders::Export) + "\\Q7RErased.csv"; }

void SheetErrors::Add(const char* form, Args args) {
    emplace(form, args);
    if (First.IsEmpty()) First = Stringx(Dict_Text({Diz_Msg, form}).CStr(), args);
}

SheetLines Csv_ParseImportFile(ProfileOf whom, const CsvProfile& profile, const Path& file,
                               const std::set<Stringx>& knownLabels) {
    const auto text = File_ReadText(file);
    if (!text) return {CsvResult::NoFile};
    SheetParser parser(whom, profile, knownLabels);
    parser.Read(*text);
    return std::move(parser.Found);
}
