#include "setup/system/MemoryDivisionScreen.h"

#include "core/board/Buzzer.h"
#include "data/keys/KeypadLayout.h"
#include "data/store/StoreImage.h"
#include "data/system/Dictionary.h"
#include "data/table/Table.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/PopupMenu.h"
#include "gui/widgets/ZoneText.h"
#include "reports/stats/StatUpkeep.h"
#include "zones/Codes.h"
#include "zones/MemoryDivisionZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

constexpr Point MenuPlace{500, 100};

struct TableRow {
    const char* Label;
    TablePairNumber Pair;
    std::array<uint16_t, 3> Sizes = {};
};

constexpr TableRow Tables[] = {
    {"PLU", ItemPair, {3000, 5000, 10000}},
    {"GROUPS", GroupPair, {99, 200, 300}},
    {"OPERATORS", WaiterPair},
    {"PAYMENTS", PaymentPair, {999, 2000, 3000}},
    {"MODIFIERS", ModifierPair, {99, 500, 1000}},
    {"CONDIMENTS", CondimentPair, {999, 1500, 3000}},
    {"COOKING INSTRUC.", CookPair, {999, 1500, 3000}},
    {"CUSTOMERS", CustomerPair, {3000, 7000, 10000}},
    {"DOCUMENTS", DocumentPair},
    {"PRINTERS", PrinterPair},
    {"Ticket lunch company", CompanyPair},
    {"CARD", CardPair, {9999, 12000, 15000}},
    {"MACRO", MacroPair},
    {"DISCOUNTS/SURCHARGE", DiscountPair},
    {"NOTE", NotePair},
    {"CURRENCY", CurrencyPair},
    {"Promotion", PromotionPair},
    {"VIRTUAL PAGE", KeypadPair},
};

Stringx LabelOf(const TableRow& table) { return Dict_Text({Diz_DymanicData, table.Label}); }

size_t RecordsIn(TablePairNumber pair) {
    if (pair == KeypadPair) return Keypad_Summaries().size();
    size_t count = 0;
    Table_ReadAll({.Pair = pair}, Table_RecordLength(pair), MainStore, [&](uint16_t, Bytes) { count++; });
    return count;
}

class MemoryDivision : public Screen {
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }

    void CreateGrid();
    void Choose(uint16_t row);
    void Save(EventRecord&) const;

    const Capacities Stored = Capacities_Of(Setup().Tables);
    Capacities Edited = Stored;
    bool MayChange = false;
    Gridx Grid{2};
};

void MemoryDivision::Enter(EventRecord& event) {
    MayChange = event.NextScreen == Screens::ServiceMenu;
    CreateGrid();
}

void MemoryDivision::CreateGrid() {
    const TouchZone place = ScreenLayout_Zone(MemoryDivisionZones::Rows);
    const TouchZone grounds = ScreenLayout_Zone(MemoryDivisionZones::RowGrounds);
    const TouchZone inks = ScreenLayout_Zone(MemoryDivisionZones::RowInks);
    Grid.AddColumn("", CellType::Text);
    Grid.AddColumn("", CellType::Text);
    Grid.Columns[0].Width = place.X1;
    Grid.Columns[1].Width = place.Value;
    Grid.Columns[1].H = 'R';
    Grid.RowHeight = place.Y1;
    Grid.VisibleRows = std::size(Tables);
    Grid.SetTextColour(Zone_Colour(inks.X0, inks.Y0, Packing::LowHigh));
    const Colour stripes[] = {Zone_Colour(grounds.X0, grounds.Y0, Packing::LowHigh),
                              Zone_Colour(grounds.X1, grounds.Y1, Packing::LowHigh)};
    Grid.SetBackColour(stripes[0]);
    Grid.SelectedInk = Theme::White;
    Grid.SelectedBack = Theme::Accent;
    for (const TableRow& table : Tables) {
        const uint16_t capacity = Stored[table.Pair];
        const Stringx value = MayChange ? Stringx("|i", {capacity})
                                        : Stringx("|i/|i", {static_cast<int>(RecordsIn(table.Pair)), capacity});
        const size_t at = Grid.Rows.size();
        GridxRow& row = Grid.SetRow(at, {LabelOf(table), value});
        row.Back = stripes[at % 2];
        row.Touchable = MayChange;
    }
    Grid.Create({place.X0, place.Y0});
    Grid.Draw();
}

void MemoryDivision::Choose(uint16_t row) {
    const TableRow& table = Tables[row];
    if (table.Pair == WaiterPair) return;
    if (table.Sizes.back() <= Stored[table.Pair]) return Buzzer_BeepLong();
    Grid.Draw();
    CPopupMenu menu;
    for (const uint16_t size : table.Sizes)
        if (size >= Stored[table.Pair]) menu.AddItem(1, Stringx("|i", {size}), size);
    menu.Load(1);
    const auto size = menu.Run(MenuPlace.X, MenuPlace.Y, LabelOf(table), false);
    if (!size) return;
    Edited[table.Pair] = static_cast<uint16_t>(*size);
    Grid.Rows[row].Cells[1].Text.Format("|i", {*size});
}

void MemoryDivision::Save(EventRecord& event) const {
    if (Edited == Stored || !Confirm(Says::AskSave)) return Screen_GoTo(event, Screens::Start);
    {
        const WaitBox box(Says::Executing);
        if (FlashInt_WriteResized(Edited)) {
            Report_GrowStatFiles();
            return Program_End(event, ProgramEnd::SwitchOff);
        }
    }
    Tell(Says::Failure);
}

void MemoryDivision::On(EventRecord& event) {
    if (event.Code == ZoneCode::Back) return MayChange ? Save(event) : Screen_GoTo(event, Screens::SetupMenu);
    if (event.Code == ZoneCode::Leave && !MayChange) return Screen_GoToKeyTarget(event);
    if (event.Code != ZoneCode::Choose || !MayChange) return;
    if (const uint16_t row = Grid.SelectRow(); row != Gridx::NoRow) Choose(row);
    Grid.ClearSelection();
    Grid.Draw();
}

} // namespace

void MemoryDivision_Screen(EventRecord& event) { MemoryDivision().Run(event); }
