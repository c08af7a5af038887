#include "gui/lists/ZoneGrid.h"

#include "zones/Theme.h"

void ZoneGrid::Column(CellType type, uint16_t width, uint8_t font, char align) {
    AddColumn("", type);
    Columns.back().Width = width;
    Columns.back().Font = font;
    Columns.back().H = align;
}

void ZoneGrid::Place(Point corner, uint8_t rows, uint8_t upZone, uint8_t downZone) {
    VisibleRows = rows;
    SetTextColour(Theme::RowInk);
    SetBackColour(Theme::RowGround);
    SelectedInk = Theme::White;
    SelectedBack = Theme::Accent;
    Create(corner);
    MoveTo({corner.X, corner.Y, Area().X1, corner.Y + rows * (RowHeight + RowGap)}); // no frame over the keys below
    Up.Place(upZone);
    Down.Place(downZone);
}

void ZoneGrid::Show(uint16_t top) {
    Draw(true, top);
    Pager.Filled();
}

std::optional<size_t> ZoneGrid::Touch() {
    const uint16_t row = SelectRow();
    Draw();
    return row == NoRow ? std::nullopt : std::optional<size_t>(row);
}
