/*
 * Lists the items on sale in a window and returns the number of the one confirmed. The list is
 * read once when the window is made; a typed text then filters it without reading the table again.
 * A touched row is only marked, and Ok, shown while one is chosen, closes with it. Back gives 0.
 */
#include "sale/pick/ItemSearch.h"

#include "data/items/PluCursor.h"
#include "gui/lists/SearchList.h"
#include "gui/screen/Ask.h"
#include "gui/screen/LayoutPopup.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/ZoneText.h"
#include "zones/Codes.h"
#include "zones/ItemSearchZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

using Zones = ItemSearchZones;
// Handed to the grid when it is created, so that touches on its rows come back under this code and
// can be told from buttons.
constexpr uint8_t RowTouched = 230;
constexpr uint16_t RowHeight = 44;

struct ListedItem {
    uint16_t Number;
    Stringx Name;

    bool Matches(const Stringx& typed) const { return NameMatches(Name, typed); }
    void AddTo(Gridx& grid) const { grid.SetRow(grid.Rows.size(), {Number, Name}); }
};

// Relies on the order of PluType: whatever stands up to Multiple is listed. Weighed items are not
// left out.
std::vector<ListedItem> ItemsOnSale() {
    std::vector<ListedItem> items;
    for (const auto& item : Table<PluRecord>()) {
        if (item.Record.Type <= PluType::Multiple && !item.Record.Disabled) items.push_back({item.Number, item.Name});
    }
    return items;
}

class ItemSearch : public LayoutPopup<uint16_t> {
public:
    ItemSearch() : LayoutPopup(Screens::ItemSearch, Window) {}

private:
    void Enter() override {
        // The layout carries more than places: for the column zones X0 is a width and Code a font,
        // X1 and Y1 hold a packed colour, and Arg of the rows zone is the number of visible rows.
        // A change to these zones changes the look of the grid.
        const TouchZone rows = ScreenLayout_Zone(Zones::Rows), numbers = ScreenLayout_Zone(Zones::Numbers);
        AddColumn(CellType::Number, numbers);
        AddColumn(CellType::Text, ScreenLayout_Zone(Zones::Names));
        Grid.VisibleRows = rows.Arg;
        Grid.RowHeight = RowHeight;
        Grid.SetBackColour(Zone_Colour(rows.X1, rows.Y1, Packing::HighLow));
        Grid.SetTextColour(Zone_Colour(numbers.X1, numbers.Y1, Packing::HighLow));
        Grid.SelectedBack = Theme::Accent;
        Grid.SelectedInk = Theme::White;
        Grid.Create({rows.X0, rows.Y0}, {.Row = RowTouched});
        Filter("");
        Search.Show();
    }

    void AddColumn(CellType type, const TouchZone& look) {
        Grid.AddColumn("", type);
        Grid.Columns.back().Width = look.X0;
        Grid.Columns.back().Font = look.Code;
    }

    void Touched(const EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return Close(0);
        if (event.Code == RowTouched) {
            List.SelectTouched();
            Ok.Show(List.Chosen());
        }
        if (event.Code != EventCode::Button || Pager.On(event)) return;
        // Chosen() is used without a check because Ok is offered only while a row is chosen, and
        // Filter hides it again. Keep the two together.
        if (event.KeyId == Zones::Ok) return Close(List.Chosen()->Number);
        if (event.KeyId == Zones::All) return Filter("");
        // What is left is the Search button. Cancelling the question leaves the list as it was.
        if (const auto typed = AskText("", "", sizeof(PluRecord::Description))) Filter(*typed);
    }

    // A new filter takes Ok away, since the row chosen before may no longer be listed. All appears
    // only when a text narrows the list.
    void Filter(const Stringx& typed) {
        List.Filter(typed);
        Ok.Show(false);
        All.Show(!typed.IsEmpty());
    }

    // Order matters here: Pager is built from the grid and buttons, and List from the grid and
    // Pager.
    Gridx Grid{2};
    ZoneButton Up{Zones::Up}, Down{Zones::Down}, Ok{Zones::Ok}, Search{Zones::Search}, All{Zones::All};
    GridPager Pager{Grid, Up, Down};
    SearchList<ListedItem> List{Grid, Pager, ItemsOnSale()};
};

} // namespace

uint16_t PluSearch_Popup() { return ItemSearch().Run(); }
