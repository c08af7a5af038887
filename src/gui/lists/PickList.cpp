#include "gui/lists/PickList.h"

#include "data/records/Texts.h"
#include "data/table/MasterEdit.h"
#include "gui/input/OperatorKey.h"
#include "gui/input/Touch.h"
#include "gui/screen/Ask.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/widgets/ZoneText.h"
#include "zones/Codes.h"
#include "zones/ListSelectionZones.h"
#include "zones/Screens.h"

namespace {

using Zones = ListSelectionZones;

class ListSelection : public PickWindow {
public:
    ListSelection(std::span<const Stringx> rows, const PickRules&);

private:
    void On(EventRecord&) override;
    void OnButton(uint16_t) override;
    void DrawTitle() const;
    void PlaceGrid();

    const PickRules& Rules;
    ZoneButton New;
};

ListSelection::ListSelection(std::span<const Stringx> rows, const PickRules& rules) : Rules(rules) {
    Screen_LoadLayout(Event, Screens::ListSelection);
    DrawTitle();
    PlaceGrid();
    for (const Stringx& row : rows) Grid.SetRow(Grid.Rows.size(), {row});
    Up.Place(Zones::Up);
    Down.Place(Zones::Down);
    Ok.Place(Zones::Ok);
    New.Place(Zones::New);
    Cancel.Place(Zones::Cancel);
    New.Show(rows.size() < Rules.Room);
    Cancel.Show(Rules.MayCancel);
    Refresh();
}

void ListSelection::DrawTitle() const {
    const TouchZone box = ScreenLayout_Zone(Zones::Title), ink = ScreenLayout_Zone(Zones::TitleInk);
    const TextStyle style{{static_cast<Face>(box.Code), box.Arg}, Zone_Colour(ink.X0, ink.Y0, Packing::LowHigh)};
    Screen_DrawText(box.X0, box.Y0, Rules.Title.View(), style, box.X1, From::Corner);
}

void ListSelection::PlaceGrid() {
    const TouchZone place = ScreenLayout_Zone(Zones::Rows), inks = ScreenLayout_Zone(Zones::RowInks);
    Grid.AddColumn("", CellType::Text);
    Grid.Columns[0].Width = place.X1;
    Grid.Columns[0].Font = static_cast<uint8_t>(place.Y1);
    Grid.VisibleRows = place.Code;
    Grid.RowGap = place.Arg;
    if (place.Value) Grid.RowHeight = place.Value;
    Grid.SelectedInk = Zone_Colour(inks.Arg, inks.Value, Packing::HighLow);
    Grid.SelectedBack = Zone_Colour(inks.X1, inks.Y1, Packing::LowHigh);
    Grid.SetTextColour(Grid.SelectedInk);
    Grid.SetBackColour(Zone_Colour(inks.X0, inks.Y0, Packing::LowHigh));
    Grid.FreePaging = true;
    Grid.Create({place.X0, place.Y0});
}

void ListSelection::On(EventRecord& event) {
    const bool escapes =
        event.Code == EventCode::None && Event_ReadAnswer(event) && Event_TypedKey(event) == ::Key::Escape;
    if (escapes && Rules.MayCancel) return Close(std::nullopt);
    PickWindow::On(event);
}

void ListSelection::OnButton(uint16_t value) {
    const auto text = value == Zones::New ? Rules.Add() : std::nullopt;
    if (!text) return;
    const auto row = static_cast<uint16_t>(Grid.Rows.size());
    Grid.SetRow(row, {*text});
    Grid.SelectRow(row);
    if (Grid.Rows.size() >= Rules.Room) New.Show(false);
    Refresh(Gridx::LastPage);
}

// Under the lowest free number: others may have left gaps, or added some since the list was made.
std::optional<Stringx> AddReason(std::vector<uint16_t>& numbers) {
    const auto text = AskText("", "", sizeof RefundReasonRecord::Text - 1);
    if (!text || text->IsEmpty()) return {};
    uint16_t n = 1;
    while (TableCursor<RefundReasonRecord>().Read(n)) n++;
    RefundReasonRecord reason{};
    text->CopyTo(reason.Text, '\0');
    if (!MasterEdit<RefundReasonRecord>::Store(n, reason)) return {};
    numbers.push_back(n);
    return text;
}

} // namespace

void PickWindow::Refresh(uint16_t top) {
    Grid.Draw(false, top);
    Pager.Filled();
    Ok.ShowIf(Grid.SelectedCount() != 0);
}

void PickWindow::On(EventRecord& event) {
    if (OperatorKey_WasTaken()) return Close(std::nullopt);
    if (event.Code == ZoneCode::Choose) {
        const uint16_t row = Grid.SelectRow();
        Refresh();
        if (row != Gridx::NoRow) Selected(Grid.Selected().front());
    }
    if (event.Code != EventCode::Button) return;
    App_IdleWait();
    if (Pager.On(event)) return;
    if (event.KeyId == Ok.Value) return Close(Grid.Selected().front());
    if (event.KeyId == Cancel.Value) return Close(std::nullopt);
    OnButton(event.KeyId);
}

std::optional<int> PickList(std::span<const Stringx> rows, const PickRules& rules) {
    return ListSelection(rows, rules).Run();
}

uint16_t ListScreen_Run(const Stringx& title, bool mayCancel) {
    std::vector<Stringx> texts;
    std::vector<uint16_t> numbers;
    TableCursor<RefundReasonRecord> reason;
    const uint16_t room = Table_Capacity<RefundReasonRecord>();
    for (uint16_t n = 1; n <= room; n++) {
        if (!reason.Read(n)) continue;
        texts.push_back(Text(reason.Record.Text));
        numbers.push_back(n);
    }
    const auto row = PickList(texts, {title, mayCancel, room, [&] { return AddReason(numbers); }});
    return row ? numbers[*row] : 0;
}
