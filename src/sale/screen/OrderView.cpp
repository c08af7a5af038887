/*
 * Shows the bill as a list with its totals, on the sales screen or as one side of a split. The
 * fields are placed first, then Show fills the list from the bill, draws it and sets the totals
 * from the bill as charged. The last total, change and credit are remembered here, because a
 * closed bill is already empty when its change must still be read. The next bill with rows, or a
 * table, wipes them. Lines and rows differ, since some rows are not shown; each line keeps the
 * index of its row.
 */
#include "sale/screen/OrderView.h"

#include "bill/DrinkCards.h"
#include "bill/RowOrder.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/StatusBar.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/CustomerLine.h"
#include "zones/SalesZones.h"
#include "zones/Theme.h"

// One view for the whole program, built at the first call.
OrderView& SaleView() {
    static OrderView view(ViewUse::Sales);
    return view;
}

namespace {

// These values index both the Columns table and the cells of a line, so the two orders must stay
// the same.
enum Column { SeatColumn, CountColumn, MarkerColumn, TextColumn, AmountColumn };

struct ColumnLook {
    CellType Type;
    uint16_t Width;
    uint8_t Font;
    char H;
};
constexpr ColumnLook Columns[] = {{CellType::Number, 10, 18, 'R'},
                                  {CellType::Number, 30, 5, 'R'},
                                  {CellType::Text, 26, 6, 'L'},
                                  {CellType::Text, 157, 0, 'L'},
                                  {CellType::Amount, 60, 5, 'R'}};
constexpr uint16_t SplitMarkerWidth = 10;
constexpr uint8_t SplitMarkerFont = 5;
constexpr uint16_t PlainRowHeight = 22;

void PlaceField(CTextField& field, uint8_t zone) {
    const TouchZone box = ScreenLayout_Zone(zone); // its lower corner is the size
    field.X = box.X0;
    field.Y = box.Y0;
    field.Width = box.X1;
    field.Height = box.Y1;
    field.Typeface = static_cast<Face>(box.Code);
    field.Size = box.Arg;
    field.BackColour = Theme::Page;
    field.Visible = true;
}

// What such a bill leaves behind is no sale, and its total must not stay on the screen.
bool BelongsToNobody(const TrackRecord& bill) { return (bill.Training && bill.RowCount == 0) || bill.Voided; }

// The status line has 12 characters for it.
Stringx CounterText() {
    constexpr size_t room = 12;
    // The number is kept whole and the word gives way: with 123 it needs 4 places with its blank,
    // so Counter Mode is cut to its first 8 characters. The min keeps the unsigned difference from
    // wrapping when the number alone is longer than the room.
    const Stringx number(" |i", {SystemData.CounterSales});
    return Stringx(Word("Counter Mode").View().substr(0, room - std::min<size_t>(number.Length(), room))) +
           number.View();
}

} // namespace

// The look of the columns is fixed here, while places, row height and colours come later from the
// page. The total fields stay hidden until they are placed.
OrderView::OrderView(ViewUse use) : List(std::size(Columns)), Use(use), Grounds{Theme::Night, Theme::RowSecond} {
    for (const ColumnLook& look : Columns) {
        List.AddColumn("", look.Type);
        GridxColumn& column = List.Columns.back();
        column.Width = look.Width;
        column.Font = look.Font;
        column.H = look.H;
    }
    if (Use == ViewUse::Split) {
        List.Columns[MarkerColumn].Width = SplitMarkerWidth;
        List.Columns[MarkerColumn].Font = SplitMarkerFont;
    }
    List.RowHeight = PlainRowHeight;
    Total.H = Share.H = Covers.H = 'R';
    Total.Display = TextForm::Amount;
    Total.Weight = 700;
    Total.TextColour = Theme::White;
    Change.TextColour = Theme::Gold;
    Covers.TextColour = Share.TextColour = Theme::Soft;
    Total.Visible = Change.Visible = Covers.Visible = Share.Visible = false;
}

void OrderView::Place(const KeypadLayoutRecord& page) {
    PlaceField(Total, SalesZones::Total);
    PlaceField(Change, SalesZones::Change);
    PlaceField(Covers, SalesZones::Covers);
    PlaceField(Share, SalesZones::Share);
    PlaceList(page, {page.OriginX, page.OriginY}, {});
}

// For a view beside another. It shows the list and the total; change, covers and share keep the
// hidden state they were built with.
void OrderView::PlaceBeside(const KeypadLayoutRecord& page, Rect list, Rect total, GridxCodes codes) {
    constexpr uint8_t totalSize = 40;
    Total.X = static_cast<uint16_t>(total.X0);
    Total.Y = static_cast<uint16_t>(total.Y0);
    Total.Width = static_cast<uint16_t>(total.Width());
    Total.Height = static_cast<uint16_t>(total.Height());
    Total.Size = totalSize;
    Total.BackColour = Theme::Page;
    Total.Visible = true;
    PlaceList(page, {list.X0, list.Y0}, codes);
}

// Draws nothing: the amounts are kept for the next Show. An earlier credit is forgotten with them.
void OrderView::ShowChange(int32_t total, int32_t change) {
    LastTotal = total;
    LastChange = change;
    LastCredit = 0;
}

// ShowChange must come first, as it sets the credit to zero.
void OrderView::ShowCredit(int32_t total, int32_t credit) {
    ShowChange(total, 0);
    LastCredit = credit;
}

void OrderView::PlaceList(const KeypadLayoutRecord& page, Point corner, GridxCodes codes) {
    // Kept in the view because Fill colours the lines from them.
    Grounds = {page.OrderViewColours[0], page.OrderViewColours[1]};
    List.VisibleRows = static_cast<uint8_t>(page.VisibleRows);
    // A page without a row height gets the plain one, 22.
    List.RowHeight = page.RowHeight ? page.RowHeight : PlainRowHeight;
    List.SetBackColour(Grounds.Plain);
    List.Create(corner, codes);
    List.SetVisible(true);
}

void OrderView::Hide() {
    List.SetVisible(false);
    Total.Visible = Change.Visible = Covers.Visible = Share.Visible = false;
}

// On the sales screen the totals come from the bill as it will be charged, so they can be lower
// than the sum of the rows shown.
void OrderView::Show(TrackRecord& bill, bool toCustomer) {
    Show(bill, Use == ViewUse::Sales ? Bill_AsCharged(bill) : bill, toCustomer); // else each side has its share
}

void OrderView::Show(TrackRecord& bill, const TrackRecord& charged, bool toCustomer) {
    // A hidden list leaves here before the remembered total and change could be wiped.
    if (!List.IsVisible()) return;
    // Sorts the rows of the bill itself, not a copy, so row indexes taken before may point
    // elsewhere afterwards.
    if (bill.SeatFilter) Track_SortRowsBySeat(bill);
    // Only a closed bill leaves its total and its change behind, see ShowChange.
    const bool isNext = bill.RowCount || IsTableBill(bill);
    // Three reasons to drop the old total, but only a new bill also drops change and credit.
    if (isNext || BelongsToNobody(bill) || Use == ViewUse::Split) LastTotal = 0;
    if (isNext) LastChange = LastCredit = 0;
    Fill(bill);
    OrderView_ShowWhose(bill);
    App.Hold(true);
    List.Draw(true, bill.ViewTop);
    ShowTotals(charged);
    // At the counter they become lines with the subtotal or the money: he would look for what makes the total less.
    const int32_t offers = bill.RunningTotal - charged.RunningTotal;
    // Must follow ShowTotals, because it takes over the field of the change. With rows of 2000 and
    // 1700 charged it shows a promotion of -300.
    if (offers > 0 && !Promotions_AreShownAtOnce(bill)) Change.SetText(Stringx("|t |7E", {Word("Promotion"), -offers}));
    App.Hold(false);
    if (bill.RowCount && toCustomer) CustomerDisplay_ShowLastLine(bill, charged);
}

void OrderView::Fill(const TrackRecord& bill) {
    ViewColours colours(bill, Use, Grounds);
    List.Clear();
    for (const TrackRow& row : Rows(bill)) {
        const ViewColours::Pair colour = colours.Of(row); // also of hidden rows: a course may begin there
        const auto shown = ViewRow_Of(bill, row, Use);
        // Hidden rows get no line, but their colour has been asked for above.
        if (!shown) continue;
        GridxRow& line = List.AddDefaultRow();
        line.Cells[SeatColumn].Text = shown->Seat ? Stringx(*shown->Seat) : "";
        line.Cells[CountColumn].Text = shown->Count ? Stringx(*shown->Count) : "";
        line.Cells[MarkerColumn].Text = Stringx(shown->Marker);
        line.Cells[TextColumn].Text = shown->Text;
        line.Cells[AmountColumn].Text = shown->Amount ? Stringx("|E", {*shown->Amount}) : "";
        line.Ink = colour.Ink;
        line.Back = colour.Back;
        line.Struck = row.OfferReason != 0;
        // The place in the bill, not in the list: if row 1 is hidden, the second line carries 2.
        // RowAt depends on it.
        line.Number = static_cast<uint16_t>(&row - bill.Row);
    }
}

int OrderView::RowAt(int line) const {
    const size_t index = List.TopRow() + static_cast<size_t>(line);
    return index < List.Rows.size() ? List.Rows[index].Number : -1;
}

// A bill given away whole shows 0. One in progress shows what is owed; an empty one the total of
// the last bill, less what rounding took off.
int32_t OrderView::TotalOf(const TrackRecord& bill, int32_t owed) const {
    if (bill.ServiceMode == BillOffer::Whole) return 0;
    if (bill.RunningTotal || bill.RowCount) return owed;
    return LastTotal - Amount_RoundingRemainder(LastTotal, Setup().TruncationUnit);
}

// There is room for one line: what is to be handed out, else the tips.
Stringx OrderView::ChangeText(const TrackRecord& bill) const {
    // With rows the balance belongs to this bill, without them it is what ShowChange left.
    const int32_t tips = bill.VoucherExcess, balance = bill.RowCount ? Bill_MoneyBack(bill) : LastChange;
    // An empty bill counts as just closed while a total or a change is still remembered.
    const bool isClosedBill = bill.RunningTotal == 0 && bill.RowCount == 0 && (LastTotal != 0 || LastChange != 0);
    if (tips && balance == 0) return {"|t |9E", {Word("Tips"), tips}};
    // Nothing paid yet, so no change to speak of, unless the last bill is still shown.
    if (bill.PaidTotal == 0 && !isClosedBill) return "";
    if (isClosedBill && LastCredit) return {"|t |7E", {Word("Sospesi"), LastCredit}};
    if (balance > 0 && Bill_CostsMoreLater(bill)) return {"|t |7E", {Word("Deposits"), balance}}; // no change yet
    // The word carries the sign: -200 becomes Give with 200, and 500 becomes Change with 500.
    return {"|t |7E", {Word(balance < 0 ? "Give    " : "Change  "), std::abs(balance)}};
}

void OrderView::ShowTotals(const TrackRecord& bill) {
    const int32_t owed = Bill_Owed(bill);
    Total.SetText(Stringx("|8E", {TotalOf(bill, owed)}));
    Change.SetText(ChangeText(Track_AsIfSettled(bill))); // he may have paid a deposit before his drink card
    // Never below zero: after an overpayment the guests' shares are 0 and not negative.
    const int32_t due = std::max(owed - bill.PaidTotal, 0);
    Covers.SetText(Stringx("|i", {bill.SplitCovers}));
    // With 1000 due and 4 covers each share is 250.
    Share.SetText(Stringx("|7E", {Amount_DivRound(due, bill.SplitCovers)}));
}

void OrderView_Refresh(Sale& sale) { SaleView().Show(sale.Bill); }

// Says on the status bar whose bill is shown. The first case that fits wins: a pending table goes
// before the bill's own number, and the counter before seats and tables.
void OrderView_ShowWhose(const TrackRecord& bill) {
    constexpr uint16_t noNumber = 0xFFFF;
    if (IsTableNumber(SystemData.PendingTable)) // a guest's part of it
        return StatusBar.SetOperator(TrackSetup_Of(bill.Kind).Name, SystemData.PendingTable, false);
    if (!IsTableBill(bill)) return StatusBar.SetOperator(CounterText(), noNumber, true);
    if (bill.SeatFilter) return StatusBar.SetOperator(Word("Bistrot"), bill.Number, false);
    const CTrackSetupCursor kind = TrackSetup_Of(bill.Kind);
    if (bill.SplitCounter) { // the guest who gets what is rung up next
        // The seat needs the room of the number, so the table goes into the text, under its short
        // name and without its part.
        const Stringx seat("|t|i |t |i", {kind.ShortName(), TableOfPart(bill.Number), Word("Seat"), bill.SplitCounter});
        return StatusBar.SetOperator(seat, noNumber, true);
    }
    StatusBar.SetOperator(kind.Name, bill.Number, false);
}
