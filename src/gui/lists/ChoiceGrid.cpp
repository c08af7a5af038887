#include "gui/lists/ChoiceGrid.h"

#include "gui/input/Touch.h"
#include "gui/screen/ScreenLayout.h"
#include "zones/Theme.h"

void ChoiceGrid::Lay(uint8_t zone, std::initializer_list<ColumnLook> columns) {
    constexpr uint8_t font = 7, gap = 3;
    const TouchZone place = ScreenLayout_Zone(zone);
    for (const ColumnLook& column : columns) Column(column.Type, column.Width, font, column.Align);
    SetTextColour(Theme::White);
    SetBackColour(Theme::Panel);
    SelectedInk = Theme::White;
    SelectedBack = Theme::Accent;
    RowHeight = place.Value;
    RowGap = gap + 1;
    FreePaging = true;
    RowCode = place.Code;
    Place({place.X0, place.Y0}, place.Arg, zone + 1, zone + 2);
    Create({place.X0, place.Y0}, {.Row = RowCode});
    // Lists may stand close together: nothing of this one lies beside its rows.
    MoveTo({place.X0, place.Y0, Area().X1 - 20, place.Y0 + place.Arg * (RowHeight + RowGap)});
}

bool ChoiceGrid::On(const EventRecord& event) {
    if (event.Code != RowCode) return Turns(event);
    App_IdleWait();
    Touch();
    return true;
}

std::optional<size_t> ChoiceGrid::SelectedRow() const {
    const std::vector<uint16_t> rows = Selected();
    return rows.empty() ? std::nullopt : std::optional<size_t>(rows.front());
}

void ChoiceGrid::ShowSelected(std::optional<size_t> row) {
    ClearSelection();
    if (row) SelectRow(static_cast<uint16_t>(*row));
    Show(row ? PageOfSelected : SameTop);
}
