/*
 * Shows the choices for an item in a popup and brings the confirmed result into the sale. Touched
 * turns an event into a call on the MenuSelection, and Show then redraws rows, buttons and texts
 * from its state, so the popup holds no choices of its own. Around it, MenuSelect_Screen runs the
 * popup, drops a new item when the waiter cancels, and has Finish reset marks and entry.
 * MenuSelect_Add reaches the same Finish without a popup, and MenuSelect_ChangeMarked picks the
 * mode for a marked item.
 */
#include "sale/selection/MenuSelectionScreen.h"

#include "bill/TrackTotals.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/records/Modifiers.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/input/Touch.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Ask.h"
#include "gui/screen/LayoutPopup.h"
#include "gui/widgets/ZoneText.h"
#include "sale/menus/MenuComposition.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/WaiterRights.h"
#include "sale/selection/ChoiceButtons.h"
#include "sale/selection/MenuSelection.h"
#include "sale/table/SplitOff.h"
#include "zones/Codes.h"
#include "zones/MenuSelectionZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

using Zones = MenuSelectionZones;
constexpr Colour StepGround = Theme::Soft, TextGround = Theme::Gold;
constexpr uint16_t RowHeight = 40;

// Its colours stand in the zone behind its own.
CTextField TextAt(uint8_t zone, uint8_t fontZone, char align) {
    const TouchZone place = ScreenLayout_Zone(zone), font = ScreenLayout_Zone(fontZone);
    CTextField text = ZoneText(zone, zone + 1, Packing::LowHigh);
    text.Width = place.X1 - place.X0;
    text.Height = place.Y1 - place.Y0;
    text.Typeface = static_cast<Face>(font.Code);
    text.Size = font.Arg;
    text.H = align;
    return text;
}

Stringx Money(int32_t amount) { return Stringx("|C |E", {'\x80', amount}); } // €

ModifierBar::Place BarPlace(bool ofCondiments) {
    const TouchZone bars = ScreenLayout_Zone(Zones::Many);
    if (ofCondiments) return {uint8_t(bars.X0), uint8_t(bars.Y0), Zones::EarlierPricing, Zones::LaterPricing, 100};
    return {uint8_t(bars.X1), uint8_t(bars.Y1), Zones::EarlierAlone, Zones::LaterAlone, 150};
}

class SelectionScreen : public LayoutPopup<bool> {
public:
    SelectionScreen(Sale& sale, MenuSelection& selection)
        : LayoutPopup(Screens::MenuSelection, WholeScreen), TheSale(sale), Selection(selection) {}

private:
    void Enter() override {
        const TrackRow& item = Selection.Item.Row;
        TextAt(Zones::Item, Zones::ItemLook, 'R')
            .SetText(Stringx("|i x |t", {item.Quantity, Selection.Item.Item.Name}));
        TextAt(Zones::Price, Zones::Price, 'R').SetText(Money(item.Amount));
        CreateGrid();
        Cancel.Show();
        Show();
    }

    void CreateGrid() {
        const TouchZone place = ScreenLayout_Zone(Zones::Rows), look = ScreenLayout_Zone(Zones::RowLook);
        Grid.AddColumn("", CellType::Text);
        Grid.AddColumn("", CellType::Amount);
        // The second corner of this zone is no corner but the widths of the two columns; its code
        // is the font and its argument the number of rows on view.
        Grid.Columns[0].Width = place.X1;
        Grid.Columns[1].Width = place.Y1;
        Grid.Columns[1].H = 'R';
        Grid.Columns[0].Font = Grid.Columns[1].Font = place.Code;
        Grid.VisibleRows = place.Arg;
        Grid.RowHeight = RowHeight;
        Grid.SetBackColour(Zone_Colour(look.X0, look.Y0, Packing::LowHigh));
        Grid.SetTextColour(Zone_Colour(look.X1, look.Y1, Packing::LowHigh));
        Grid.SelectedBack = Zone_Colour(look.Arg, look.Value, Packing::HighLow);
        Grid.SelectedInk = 0xFFFFFF;
        Grid.Create({place.X0, place.Y0});
    }

    void Touched(const EventRecord& event) override {
        if (Pager.On(event) || Choices.Turn(event) || Pricing.Turn(event) || Alone.Turn(event)) return;
        if (event.Code == ChoicePage::Touched)
            Choose(event.KeyId);
        else if (event.Code == ZoneCode::Choose)
            Selection.Select(Grid.TopRow() + event.Arg);
        else if (const uint16_t modifier = Pricing.Touched(event) | Alone.Touched(event))
            ChooseModifier(modifier);
        else if (event.Code == EventCode::Button)
            Press(event.KeyId);
        Show();
    }

    void Press(uint16_t button) {
        switch (button) {
        case Zones::Cancel: return Close(false);
        case Zones::Ok: Commit(); return;
        case Zones::Cooking: return Selection.OfferInstructions();
        case Zones::Delete: return Selection.DeleteSelected();
        case Zones::Repeat: return AskRepeat();
        case Zones::FreeText: return AskFreeText();
        }
    }

    void Choose(uint16_t number) {
        if (!Selection.Choose(number)) return Tell(SaleSays::ValueRefused);
        if (!Selection.IsComplete()) return;
        // Ok is hidden while the lists are asked, so the last choice commits by itself. If that
        // fails, the last piece is taken back and asked again; otherwise PiecesLeft would stay at
        // 0.
        Commit() ? Touch_CloseEarly(Ok.Area()) : Selection.TakeBackLastPiece();
    }

    void ChooseModifier(uint16_t number) {
        CModifierCursor modifier;
        modifier.Read(number);
        const ModifierRecord& rule = modifier.Record;
        const bool isTyped = rule.Type == ModifierType::Item && rule.IsAmount && rule.FreePrice;
        // A price that is not typed is passed as 0, which is still a value; only a question left
        // without an answer stops here and leaves the selection unchanged.
        const auto price = isTyped ? AskAmount(Text(rule.Name).CStr(), MostAmount) : 0;
        if (price && !Selection.ChooseModifier(number, *price)) Tell(SaleSays::ValueRefused);
    }

    void AskRepeat() {
        const int left = Selection.PiecesLeft();
        Selection.Repeat = AskNumber(Stringx("1..|i", {left}).CStr(), 1, left).value_or(Selection.Repeat);
    }

    void AskFreeText() {
        if (!Selection.HasRoomForText()) return Tell(SaleSays::NotNow);
        const auto text = Order_AskText();
        if (text && !text->IsEmpty()) Selection.AddText(*text);
    }

    bool Commit() {
        // Both rights are asked before anything is written. TakesBack compares with the rows on
        // the bill, so after Selection.Commit it could no longer see what had been there.
        const bool isGift = Row_IsGift(TheSale.Bill, Selection.Item.Row);
        if (isGift && Selection.CostsMore() && !MayOrTell(TheSale, Right::Offer)) return false;
        if (Selection.TakesBack(TheSale.Bill) && !MayOrTell(TheSale, Right::VoidRefund)) return false;
        const bool fits = Selection.Commit(TheSale);
        fits ? Close(true) : Tell(SaleSays::BillFull);
        return fits;
    }

    void Show() {
        App.Hold(true);
        ShowRows();
        Choices.Show(Selection.Offered);
        Pricing.Show(Selection.OffersModifiers, Selection.Modifier);
        const bool isOfPair = Selection.Item.Row.Attached && !Selection.Item.Row.LinkGroup; // which has the price
        Alone.Show(Selection.OffersModifiers && !isOfPair, Selection.Modifier);
        Ok.ShowIf(Selection.CanConfirm());
        Cooking.ShowIf(Selection.OffersInstructions);
        Delete.ShowIf(Selection.CanDelete());
        Repeat.ShowIf(Selection.CanRepeat());
        FreeText.ShowIf(!Selection.IsComposing());
        Total.SetText(Money(Selection.Total()));
        Times.SetText(Selection.CanRepeat() ? Stringx(Selection.Repeat) : "");
        const bool namesPiece = Selection.IsComposing() || Selection.Selected != MenuSelection::NoRow;
        Piece.SetText(namesPiece ? Stringx("|i/|i", {Selection.PieceInHand() + 1, Selection.Item.Row.Quantity}) : "");
        App.Hold(false);
    }

    void ShowRows() {
        // Has to be read before Clear, as does the top row. The first filling does not count as
        // growth.
        const bool hasGrown = !Grid.Rows.empty() && Selection.Rows.size() > Grid.Rows.size();
        const uint16_t top = Grid.TopRow();
        Grid.Clear();
        for (const Choice& choice : Selection.Rows) {
            GridxRow& row = Grid.AddDefaultRow();
            row.Cells[0].Text = choice.Text;
            row.Cells[1].Text = choice.HasPrice() ? Stringx("|E", {Selection.AmountOf(choice)}) : "";
            row.Struck = choice.Deleted;
            if (choice.Step != Choice::NoStep) row.Back = StepGround;
            if (choice.Kind == ChoiceKind::Text) row.Back = TextGround;
        }
        if (Selection.Selected != MenuSelection::NoRow) Grid.SelectRow(static_cast<uint16_t>(Selection.Selected));
        // A grid that has grown goes to its last page, where it also goes when the old top is
        // gone, as with top 6 and only 6 rows left. Otherwise the view stays where it was.
        Grid.Draw(true, hasGrown || top >= Grid.Rows.size() ? uint16_t{Gridx::LastFullPage} : top);
        Pager.Filled();
    }

    Sale& TheSale;
    MenuSelection& Selection;
    Gridx Grid{2};
    ZoneButton Cancel{Zones::Cancel}, Ok{Zones::Ok}, Cooking{Zones::Cooking}, Delete{Zones::Delete};
    ZoneButton Repeat{Zones::Repeat}, FreeText{Zones::FreeText}, Up{Zones::EarlierRows}, Down{Zones::LaterRows};
    // Built from the grid and both buttons, so it has to be declared behind them.
    GridPager Pager{Grid, Up, Down};
    ChoicePage Choices;
    ModifierBar Pricing{BarPlace(true), ModifierType::Condiments}, Alone{BarPlace(false), ModifierType::Item};
    CTextField Piece = TextAt(Zones::Piece, Zones::PieceLook, 'C'), Total = TextAt(Zones::Total, Zones::TotalLook, 'R');
    CTextField Times = TextAt(Zones::Times, Zones::Times, 'C');
};

void Finish(Sale& sale, const ChosenItem& item) {
    if (sale.Bill.HasStockItems) Bill_HoldStock(sale.Bill);
    Track_ClearMarks(sale.Bill);
    Reg_ResetEntry(sale.Event, sale.Entry);
    const auto lines = std::ranges::count_if(Rows(sale.Bill).first(item.At + 1), LineRows);
    // Counts the line rows up to and including the item: with At 4 and 3 such rows among rows 0 to
    // 4 it is 3. The marks are cleared by now, so IsMarked of the item has to tell.
    sale.Entry.ExtendedLine = item.IsMarked ? static_cast<int>(lines) : 0;
    if (!item.IsMarked) OrderView_ScrollToEnd(sale);
    OrderView_Refresh(sale);
}

// Whoever has a child's portion may pay less for the dishes alone.
void LeaveDearMenu(Sale& sale, const TrackRecord& before) {
    const int32_t due = sale.Bill.RunningTotal;
    Menu_DissolveDear(sale.Bill, before, SystemData.PriceLevel);
    // An unchanged total is taken as the sign that no menu was dissolved; the order view and the
    // line then stay as Finish left them.
    if (sale.Bill.RunningTotal == due) return;
    Menu_ComposeTrack(sale.Bill, SystemData.PriceLevel); // another guest's dish may take its place
    sale.Entry.ExtendedLine = 0;                         // it stands elsewhere now
    OrderView_Refresh(sale);
}

} // namespace

void MenuSelect_Add(Sale& sale, const Choice& choice) {
    const auto item = ChosenItem::Of(sale.Bill);
    if (!item) return;
    std::vector<Choice> choices = item->OnBill(sale.Bill);
    // An item has one price level at a time, so a new one pushes out the modifier that set the
    // old.
    if (Modifier_PriceLevel(choice.Modifier)) // it is sold by one
        std::erase_if(choices, [](const Choice& other) { return Modifier_PriceLevel(other.Modifier).has_value(); });
    choices.push_back(choice);
    if (choice.Kind == ChoiceKind::Instruction) choices.back().Step = item->ListOf(choice.Number);
    if (!item->Write(sale, choices, false)) Tell(SaleSays::BillFull);
    Finish(sale, *item);
}

// True lets the item stand, also when a new one has no lists to ask and no popup is shown; false
// means that there was no item or the waiter cancelled.
bool MenuSelect_Screen(Sale& sale, SelectionMode mode) {
    TrackRecord& bill = sale.Bill;
    const auto item = ChosenItem::Of(bill);
    if (!item) return false;
    MenuSelection selection(bill, *item, mode, sale.Entry.Modifier);
    const bool isNew = mode == SelectionMode::MenuParts && !item->IsMarked;
    if (isNew && !selection.IsComposing()) return true; // its lists are empty

    // Copied before the popup runs, because a commit changes the bill and LeaveDearMenu needs it
    // as it was.
    const TrackRecord before = bill;
    const bool confirmed = SelectionScreen(sale, selection).Run();
    // A new item already stands on the bill while its lists are asked, so cancelling has to remove
    // it. One that was there before stays, and without a commit its rows are as they were.
    if (!confirmed && isNew) item->Drop(bill);
    Finish(sale, *item);
    if (confirmed && item->Row.MenuPosition && Setup().AutoFrenchMenu) LeaveDearMenu(sale, before);
    return confirmed;
}

bool MenuSelect_ChangeMarked(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const int row = Track_FirstMarkedRow(bill);
    CPluCursor item;
    // The test for a negative row has to come first, since the others use it as an index.
    if (row < 0 || !Is(bill.Row[row], RowType::Item) || !item.Read(bill.Row[row].Item)) return false;
    constexpr uint8_t noSelection = 5;
    if (item.Record.LinkBytes[0] == noSelection) return false;
    const TrackRow* next = row + 1 < bill.RowCount ? &bill.Row[row + 1] : nullptr;
    // The row behind the item decides the mode. A marked item is not asked its lists in turn, and
    // if OnBill gives rows, the first is selected in any mode; the mode counts only when there are
    // none.
    SelectionMode mode = SelectionMode::MenuParts;
    if (next && (CondimentRows + ModifierRows)(*next)) mode = SelectionMode::ChangeExtras;
    if (next && Is(*next, RowType::Instruction)) mode = SelectionMode::CookingInstructions;
    MenuSelect_Screen(sale, mode);
    return true;
}
