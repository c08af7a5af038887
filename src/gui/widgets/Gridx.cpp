/*
 * Holds the contents of a table: its columns, its rows, the current row and the selection. Columns
 * are set first, because a new row gets its cells from them; methods that add a row make it the
 * current one, and SetCell then fills cells there. A selected row carries its turn as a number, so
 * the selection moves with the rows when they are sorted or inserted. Top is the first row on the
 * screen and has to follow when rows are deleted.
 */
#include "gui/widgets/Gridx.h"

namespace {

constexpr uint32_t Nothing = 0xFFFFFFFF; // a number that isn't shown

// Columns of the other types are passed over when arguments are handed out; SetCell fills dates
// and times.
bool TakesArgument(CellType type) {
    return type == CellType::Text || type == CellType::Number || type == CellType::Amount ||
           type == CellType::Picture || type == CellType::Check;
}

Stringx ValueText(CellType type, uint32_t value) {
    if (value == Nothing) return "";
    // Numbers are shown as signed, so 0xFFFFFFFE reads -2; -1 itself is taken by Nothing and stays
    // blank.
    return type == CellType::Amount ? Stringx("|E", {value}) : Stringx(std::to_string(static_cast<int32_t>(value)));
}

GridxCell CellOf(CellType type, const Arg& arg) {
    // For a text argument N is the length, which must not pass for a value, so it counts as 0.
    const auto value = arg.Is == Arg::Text ? 0 : static_cast<uint32_t>(arg.N);
    switch (type) {
    case CellType::Text: return {arg.Is == Arg::Text ? std::string_view(arg.T, arg.N) : std::string_view(), 0};
    // Pictures count from 1 in the arguments and from 0 in the cell.
    case CellType::Picture: return {"", value - 1};
    case CellType::Check: return {"", value & 0xFF};
    default: return {ValueText(type, value), value};
    }
}

bool ComparesTexts(CellType type) { return type == CellType::Text || type == CellType::Time; }

// Types that are in neither list count as equal, so sorting by them keeps the rows as they are.
bool ComparesValues(CellType type) {
    return type == CellType::Date || type == CellType::Amount || type == CellType::Number || type == CellType::Record;
}

} // namespace

bool Gridx::AddColumn(const Stringx& title, CellType type, GridxField field) {
    if (Columns.size() >= ColumnRoom) return false;
    Columns.push_back({.Title = title, .Type = type, .Field = field, .H = type == CellType::Amount ? 'R' : 'L'});
    return true;
}

void Gridx::SetBackColour(Colour back) {
    // From here on Back is a colour and may not be read as the number of a picture. Rows that
    // exist keep their own ground until they are filled again.
    PictureGrounds = false;
    Back = back;
}

GridxRow Gridx::NewRow() const {
    // Columns added later would be absent from this row, and SortByColumn reads its cells without
    // a check.
    GridxRow row{.Cells = std::vector<GridxCell>(Columns.size()), .Ink = Ink, .Back = Back};
    row.Number = static_cast<uint16_t>(Rows.size());
    return row;
}

void Gridx::FillRow(GridxRow& row, Args args) const {
    row.Ink = Ink;
    row.Back = Back;
    size_t next = 0;
    for (size_t i = 0; i < Columns.size() && i < row.Cells.size() && next < args.size(); i++) {
        // With text, date and amount columns, two arguments go to cells 0 and 2 and the date stays
        // as it was. If arguments run out, the remaining cells keep their contents.
        if (TakesArgument(Columns[i].Type)) row.Cells[i] = CellOf(Columns[i].Type, args[next++]);
    }
}

GridxRow& Gridx::SetRow(size_t index, Args args) {
    // An index beyond the end means a new last row: with 3 rows, 10 gives row 3. The reference
    // returned holds only until rows are added or removed.
    Current = std::min(index, Rows.size());
    if (Current == Rows.size()) Rows.push_back(NewRow());
    GridxRow& row = Rows[Current];
    row.Number = static_cast<uint16_t>(Current);
    FillRow(row, args);
    ShowMoreBelow();
    return row;
}

GridxRow& Gridx::InsertRowSorted(size_t column, Args args) {
    GridxRow row = NewRow();
    row.Number = 0;
    FillRow(row, args);
    const auto value = [column](const GridxRow& r) {
        return column < r.Cells.size() ? static_cast<int32_t>(r.Cells[column].Value) : 0;
    };
    // The rows must already be in ascending order of this column. A row with an equal value goes
    // behind those present, and the values are compared as signed, so negative ones come first.
    const auto place = std::ranges::upper_bound(Rows, value(row), {}, value);
    // The index is taken before the insertion, which makes the iterator invalid.
    Current = static_cast<size_t>(place - Rows.begin());
    Rows.insert(place, std::move(row));
    ShowMoreBelow();
    return Rows[Current];
}

GridxRow& Gridx::AddDefaultRow() {
    GridxRow row = NewRow();
    for (size_t i = 0; i < Columns.size(); i++) {
        switch (Columns[i].Type) {
        // Only the texts are set; the values stay 0.
        case CellType::Amount: row.Cells[i].Text = "0,00"; break;
        case CellType::Date: row.Cells[i].Text = " "; break;
        case CellType::Number: row.Cells[i].Text = "0"; break;
        case CellType::Time: row.Cells[i].Text = "0:00"; break;
        default: break;
        }
    }
    Current = Rows.size();
    Rows.push_back(std::move(row));
    ShowMoreBelow();
    return Rows.back();
}

void Gridx::SetCell(size_t column, uint32_t value, const Stringx& text) {
    if (Current >= Rows.size() || column >= Rows[Current].Cells.size()) return;
    GridxCell& cell = Rows[Current].Cells[column];
    switch (const CellType type = Columns[column].Type) {
    // A text column ignores the value, and the other types ignore the text.
    case CellType::Text: cell.Text = text; break;
    case CellType::Date: cell = {Stringx("|1D", {value}), value}; break;
    case CellType::Time: cell = {Stringx("|O", {value}), value}; break;
    // An amount that isn't shown is blank but counts as 0.
    case CellType::Amount: cell = {ValueText(type, value), value == Nothing ? 0 : value}; break;
    case CellType::Number:
    // The number is kept as given, whereas CellOf takes 1 off for a picture.
    case CellType::Picture: cell = {ValueText(CellType::Number, value), value}; break;
    case CellType::Check: cell.Value = value & 0xFF; break;
    default: break;
    }
}

void Gridx::SortByColumn(size_t column, bool ascending) {
    if (column >= Columns.size()) return;
    const CellType type = Columns[column].Type;
    const auto before = [=](const GridxRow& a, const GridxRow& b) {
        const GridxCell &x = a.Cells[column], &y = b.Cells[column];
        return ComparesTexts(type) ? x.Text < y.Text : ComparesValues(type) && x.Value < y.Value;
    };
    // Descending order swaps the two rows instead of negating the result, so equal rows still
    // compare as equal and keep their order.
    std::ranges::stable_sort(
        Rows, [&](const GridxRow& a, const GridxRow& b) { return ascending ? before(a, b) : before(b, a); });
    Current = 0;
}

void Gridx::RemoveCurrentRow() {
    if (Current >= Rows.size()) return;
    uint16_t number = Rows[Current].Number;
    Rows.erase(Rows.begin() + static_cast<ptrdiff_t>(Current));
    // The rows below move up by one number: of 4, 5 and 6 without 5, the last becomes 5.
    for (size_t i = Current; i < Rows.size(); i++) Rows[i].Number = number++;
    // When the last row goes, the one above becomes current; an empty grid stays at 0.
    if (Current == Rows.size() && Current > 0) Current--;
}

uint16_t Gridx::DeleteSelected() {
    // Counted before the deletion, so that the same row can stay at the top: with Top at 10 and
    // rows 1, 4 and 12 selected, Top becomes 8. If too few rows are left, the last one becomes the
    // top.
    const auto above = std::count_if(Rows.begin(), Rows.begin() + std::min<ptrdiff_t>(Top, std::ssize(Rows)),
                                     [](const GridxRow& row) { return row.SelectedAs != 0; });
    std::erase_if(Rows, [](const GridxRow& row) { return row.SelectedAs != 0; });
    for (size_t i = 0; i < Rows.size(); i++) Rows[i].Number = static_cast<uint16_t>(i + 1);
    Top = Rows.empty() ? 0
                       : std::min<uint32_t>(Top - static_cast<uint32_t>(above), static_cast<uint32_t>(Rows.size() - 1));
    Current = 0;
    return TopRow();
}

void Gridx::Clear() {
    Rows.clear();
    Top = 0;
    Current = 0;
}

// Selection

uint16_t Gridx::SelectRow(uint16_t index) {
    // The zone counts from the first visible row. A touch below the last row gives an index that
    // the next check turns away.
    if (index == TouchedRow) index = static_cast<uint16_t>(Top + Window_LastZone());
    if (index >= Rows.size()) return NoRow;
    const bool wasSelected = Rows[index].SelectedAs != 0;
    if (wasSelected && KeepsSelection && !MultipleSelection) return index;
    const std::vector<uint16_t> selected = Selected();
    if (!MultipleSelection) ClearSelection();
    Rows[index].SelectedAs = 0;
    if (wasSelected) return NoRow;
    // The new row gets the highest number plus one. Gaps do no harm: if 2 of 1, 2, 3 is
    // unselected, the next is 4, and only the order counts.
    const uint32_t last = MultipleSelection && !selected.empty() ? Rows[selected.back()].SelectedAs : 0;
    Rows[index].SelectedAs = last + 1;
    return index;
}

bool Gridx::SetCurrentSelected(bool on) {
    // SelectRow toggles, so it may be called only if the state differs from the one wanted.
    if (Current >= Rows.size() || on == (Rows[Current].SelectedAs != 0)) return false;
    SelectRow(static_cast<uint16_t>(Current));
    return true;
}

bool Gridx::SelectAll() {
    uint32_t order = 0;
    // The order becomes that of the rows, whatever was selected before.
    for (GridxRow& row : Rows) row.SelectedAs = ++order;
    return !Rows.empty();
}

void Gridx::ClearSelection() {
    for (GridxRow& row : Rows) row.SelectedAs = 0;
}

uint16_t Gridx::ToggleLastSelected() {
    const std::vector<uint16_t> selected = Selected();
    if (selected.empty()) return NoRow;
    // The row is selected, so SelectRow takes it out; in a multiple selection, repeated calls undo
    // the choices from the last to the first.
    SelectRow(selected.back());
    return selected.back();
}

bool Gridx::GoToFirstSelected() {
    const std::vector<uint16_t> selected = Selected();
    if (selected.empty()) return false;
    // This is the row that was selected first, not the topmost one.
    Current = selected.front();
    return true;
}

std::vector<uint16_t> Gridx::Selected() const {
    std::vector<uint16_t> selected;
    for (size_t i = 0; i < Rows.size(); i++) {
        if (Rows[i].SelectedAs) selected.push_back(static_cast<uint16_t>(i));
    }
    // If row 2 was selected third and row 5 first, 5 comes before 2. These are places in Rows, so
    // they hold only until rows are moved or removed.
    std::ranges::sort(selected, {}, [this](uint16_t i) { return Rows[i].SelectedAs; });
    return selected;
}
