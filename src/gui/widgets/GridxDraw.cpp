#include "core/file/DataFolders.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/widgets/Gridx.h"

namespace {

constexpr int ColumnGap = 5, FrameWidth = 30, FrameHeight = 50;
constexpr int BeforeText = 6; // of the ground of a row, which shows that it is selected
constexpr int SignFont = 6, CentsFont = 9;
constexpr int UnitsLeftOfCents = 25;
constexpr size_t CentsLength = 3; // with the decimal sign

bool IsColour(Colour colour) { return colour < Gridx::NotSet; }

int GroundHeight(const Gridx& grid) { // the last row must not reach over a frame
    return grid.RowHeight + std::min<int>(grid.RowGap, 4);
}

// The first column of rows that can be selected
void FillBeforeText(const Gridx& grid, const GridxColumn& column, Colour back, Point at) {
    if (column.H != 'L' || !IsColour(grid.SelectedBack) || !IsColour(back)) return;
    App.FillRect(ClassCApp::ScreenLayer, {at.X - BeforeText, at.Y, at.X - 1, at.Y + GroundHeight(grid) - 1}, back);
}

} // namespace

void Gridx::Create(Point corner, GridxCodes codes, const Path& ground) {
    int width = FrameWidth;
    for (const GridxColumn& column : Columns) width += column.Width;
    const int height = VisibleRows * Pitch(), x = XOffset + ZoneShift, right = x + width;
    if (!IsCreated()) CWidget::Create({}, 'G');
    ClearZones();
    for (uint8_t slot = 0; slot < VisibleRows; slot++) {
        const int y = YOffset + slot * Pitch();
        AddZone({x, y, right, y + RowHeight}, {codes.Row, slot}, false);
    }
    AddZone({right - 10, YOffset, right + 100, YOffset + 50}, {codes.PageUp}, false);
    AddZone({right - 10, YOffset + height - 50, right + 100, YOffset + height}, {codes.PageDown}, false);
    if (codes.Area) AddZone({x, AreaY, right, AreaY + height + FrameHeight}, {codes.Area}, true, Swipe::Down);
    if (!ground.IsEmpty()) SetImage(ground);
    // Without a picture there is no frame to see, and the keys below the last row must answer.
    const int below = ground.IsEmpty() && !codes.Area ? 0 : FrameHeight;
    MoveTo({corner.X, corner.Y, corner.X + width, corner.Y + YOffset + height + below});
    ShowMoreBelow();
}

Pages Gridx::Paging() const { return {static_cast<uint32_t>(Rows.size()), VisibleRows, Top, FreePaging}; }

void Gridx::ShowMoreBelow() {
    if (Rows.size() > VisibleRows) EnableZone(VisibleRows + 1, true);
}

bool Gridx::PageUp(bool full) {
    Pages pages = Paging();
    if (!pages.Up()) return false;
    Draw(full, static_cast<uint16_t>(pages.First));
    EnableZone(VisibleRows, pages.HasUp());
    EnableZone(VisibleRows + 1, true);
    return pages.HasUp();
}

bool Gridx::PageDown(bool full) {
    Pages pages = Paging();
    if (!pages.Down()) return false;
    Draw(full, static_cast<uint16_t>(pages.First));
    EnableZone(VisibleRows, true);
    EnableZone(VisibleRows + 1, pages.HasDown());
    return pages.HasDown();
}

uint32_t Gridx::TopFor(uint16_t wanted) const {
    const auto count = static_cast<uint32_t>(Rows.size());
    switch (wanted) {
    case SameTop: return Top;
    case LastFullPage: return count > VisibleRows ? count - VisibleRows : 0;
    case LastPage: return (count - 1) / VisibleRows * VisibleRows;
    case PageOfSelected: return Selected().front() / VisibleRows * VisibleRows;
    default: return wanted;
    }
}

template<class F> void Gridx::ForVisibleColumns(Point at, F draw) const {
    for (size_t i = 0; i < Columns.size(); i++) {
        if (!Columns[i].Visible) continue;
        draw(i, at);
        at.X += Columns[i].Width + ColumnGap;
    }
}

bool Gridx::Draw(bool full, uint16_t top) {
    const Point corner{Area().X0, Area().Y0};
    App.Hold(true);
    if (full) DrawAt(corner.X, corner.Y);
    const bool nothingSelected = top == PageOfSelected && !Rows.empty() && Selected().empty();
    if (!nothingSelected) {
        if (!Rows.empty()) Top = TopFor(top);
        DrawRows({corner.X + XOffset, corner.Y + YOffset});
    }
    App.Hold(false);
    return !nothingSelected;
}

void Gridx::DrawRows(Point at) {
    if (!Rows.empty()) DrawTitles(at);
    for (size_t slot = 0; slot < VisibleRows; slot++, at.Y += Pitch()) {
        const size_t row = Top + slot;
        const bool filled = row < Rows.size();
        EnableZone(slot, filled && Rows[row].Touchable);
        if (filled) {
            DrawRow(Rows[row], at);
        } else {
            ForVisibleColumns(at, [&](size_t column, Point cell) {
                DrawGround(Columns[column], Back, cell);
                if (cell.X == at.X) FillBeforeText(*this, Columns[column], Back, cell);
            });
        }
    }
}

void Gridx::DrawTitles(Point at) const {
    ForVisibleColumns({at.X + 2, TitleY}, [&](size_t column, Point place) {
        const GridxColumn& c = Columns[column];
        Screen_DrawText(place.X, place.Y, c.Title.View(), {TitleFont, Ink, NoColour, 'C'}, c.Width, From::Corner);
    });
}

void Gridx::DrawRow(const GridxRow& row, Point at) {
    const Colour own = row.Ink == NotSet ? Ink : row.Ink;
    const Colour ink = row.SelectedAs ? SelectedInk : own;
    const Colour back = row.SelectedAs ? SelectedBack : row.Back == NotSet ? Back : row.Back;
    int end = at.X;
    ForVisibleColumns(at, [&](size_t column, Point place) {
        const GridxColumn& c = Columns[column];
        DrawGround(c, back, place);
        if (place.X == at.X) FillBeforeText(*this, c, back, place);
        if (column < row.Cells.size()) DrawCell(c, row.Cells[column], c.Type == CellType::Check ? own : ink, place);
        end += c.Width;
    });
    const int middle = at.Y + RowHeight / 2;
    if (row.Struck) App.DrawRect(ClassCApp::ScreenLayer, {at.X, middle, end, middle + 1}, ink);
}

void Gridx::DrawGround(const GridxColumn& column, Colour back, Point at) {
    if (!PictureGrounds) {
        const Rect area{at.X, at.Y, at.X + column.Width + ColumnGap, at.Y + GroundHeight(*this) - 1};
        if (IsColour(back)) App.FillRect(ClassCApp::ScreenLayer, area, back);
        return;
    }
    if (back != GroundNumber) {
        GroundPicture.Load(Stringx("|t\\Grid_|3#.bmp", {DataFolder(DataFolders::Icons), back & 0xFFFF}));
        GroundNumber = back;
    }
    App.DrawImage(ClassCApp::ScreenLayer, GroundPicture, at.X, at.Y);
}

void Gridx::DrawCell(const GridxColumn& column, const GridxCell& cell, Colour ink, Point at) const {
    constexpr char checked = '\xFE', unchecked = '\xA8';
    const auto write = [&](std::string_view text, int font, Point place) {
        Screen_DrawText(place.X, place.Y, text, {font, ink, NoColour, column.H}, column.Width, From::Corner);
    };
    const Font font(column.Font);
    const Point line{at.X, at.Y + (RowHeight - font.Height()) / 2};
    const std::string_view text = cell.Text.View();
    switch (column.Type) {
    case CellType::Amount: {
        const size_t units = text.size() > CentsLength ? text.size() - CentsLength : 0;
        const int lower = font.BaselineAt() - Font(CentsFont).BaselineAt();
        write(text.substr(0, units), column.Font, {line.X - UnitsLeftOfCents, line.Y});
        write(text.substr(units), CentsFont, {line.X, line.Y + lower});
        break;
    }
    case CellType::Check:
        write({cell.Value ? &checked : &unchecked, 1}, SignFont,
              {at.X, at.Y + (RowHeight - Font(SignFont).Height()) / 2});
        break;
    case CellType::Picture:
        if (Pictures) Pictures->Draw(cell.Value, ClassCApp::ScreenLayer, at.X, at.Y);
        break;
    default: write(text, column.Font, line);
    }
}
