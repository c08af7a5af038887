/*
 * Divides the bill of a table on the screen: rows are marked and moved between the table and a
 * part, and the part is then paid, closed with a document, or moved to another table. Events come
 * in through On, Obey hands each to its method, and Finish redraws or closes the table after it.
 * When another page has to work on the bill, a copy goes out in TheSale.Bill and Work->Lent
 * records what was lent. Work outlives the screen object, so that the next Enter can fetch the
 * bill back. The functions at the end serve the pages that hold the part meanwhile.
 */
#include "sale/table/split/TableSplitScreen.h"

#include "bill/ChronoFiles.h"
#include "bill/RowOrder.h"
#include "bill/SalesDesk.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/keys/KeyPages.h"
#include "data/records/Documents.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/Macros.h"
#include "gui/input/OperatorKey.h"
#include "gui/keys/KeypadPage.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/EditField.h"
#include "link/protocol/LockList.h"
#include "sale/bill/MarkedRows.h"
#include "sale/bill/RowSelection.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/OtherCloses.h"
#include "sale/menus/PartPicker.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PartPayment.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/promotions/Promotions.h"
#include "sale/reservations/OpeningCheck.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/screen/KeyAcceptance.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleCommands.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/OpenTable.h"
#include "sale/table/SendOrder.h"
#include "sale/table/SplitOff.h"
#include "sale/table/StoreTable.h"
#include "sale/table/split/SplitFurniture.h"
#include "sale/table/split/TableSplit.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"

#include <map>

namespace {

constexpr Msg NoCovers{42, "No Covers in this Bill!_Continue ?"};
// The limit also lets a typed number fit the uint8_t that SharePortions takes.
constexpr uint32_t MostPortions = 99;

// What outlives the screen while another one works for it
struct Kept {
    explicit Kept(const TrackRecord& table) : Split(table) {}

    TableSplit Split;
    // Tells Enter what has to be fetched back: the seats chosen on the seat page, or the part from
    // a page that could sell or close it.
    enum { Nothing, Seats, Part } Lent = Nothing;
    TrackRecord Rest{}; // of the table, when the part that was lent is closed
};
// Made by TableSplit_Screen and kept while something is lent. It is null when no table is being
// split, so the functions at the end test it first.
std::unique_ptr<Kept> Work;

// The sales screen begins with the page that was shown last.
void KeyPage_ShowBeforeSplit(Sale& sale) {
    KeypadLayoutRecord& panel = *sale.Event.KeyLayerPanel;
    if (Keypad_DrawLayout(panel, KeyPage::BeforeSplit) != PageDrawn::Yes) Keypad_DrawLayout(panel, KeyPage::Default);
}

// Else another till has served the table while the link was down. The kitchen may have its lines in another order.
bool HasSamePieces(const TrackRecord& sent, const TrackRecord& stored) {
    const auto piecesOf = [](const TrackRecord& bill) {
        std::map<std::pair<RowType, uint16_t>, int> pieces;
        for (const TrackRow& row : Rows(bill))
            if (LineRows(row)) pieces[{row.Type, row.Item}] += row.Quantity;
        return pieces;
    };
    return sent.RunningTotal == stored.RunningTotal && sent.PaidTotal == stored.PaidTotal &&
           piecesOf(sent) == piecesOf(stored);
}

// Another till may have taken the table while the link was down.
void TellNotStored(BillKey table) {
    const TrackLockEntry* lock = TableLocks.Of(table);
    const bool isTaken = lock && lock->IsHeld && lock->Terminal != Setup().PosNumber;
    isTaken ? Table_TellHolder(table) : Tell(KeySays::NoMemory);
}

class TableSplitScreen : public Screen {
public:
    // Work must exist before the screen is made. Split is declared ahead of OnPart because OnPart
    // is initialised from it.
    explicit TableSplitScreen(Sale& sale)
        : TheSale(sale), Split(Work->Split), OnPart{sale.Event, Split.Part, sale.Entry} {}

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    bool TakesKeys() const override { return true; }

    void Obey(EventRecord&);
    void Press(uint16_t button);
    void Mark(TrackRecord&, OrderView&);
    void MarkAll(TrackRecord&);
    void MoveWhole(const TrackRecord&);
    void MarkSeat();
    bool TakeNumber();
    void TakePortions();
    void Move(bool toPart);
    void Clear();
    void ChooseCustomer();
    void Pay();
    bool HasPrices();
    bool IsReady(bool pays = true);
    bool Lend(uint16_t number);
    void LendTo(uint16_t screen, uint8_t documents = 1);
    void ShareOnPaymentPage();
    void TakeBack();
    void KeepOnPage();
    void OrderAdded();
    bool OrderHeld();
    void TakeSeats();
    void Finalise(uint16_t document);
    void MoveToTable();
    void Parted(TrackRecord rest);
    void TakeCustomerOfPart();
    void GoBack();
    void TableScreen_CloseTable();
    void Finish();

    Sale& TheSale;
    TableSplit& Split;
    // Joins the part to the event and the entry of the sale, so that the commands of the sales
    // page work on the part instead of the table.
    Sale OnPart;
    SplitFurniture Furniture;
    SplitLook Look;
    // Rows that were marked together go with all their pieces. Of the others one goes, or as many as were typed.
    RowIds Others = ~RowIds();
    bool IsCovered = false; // another page or dialog has drawn over the screen
};

// TakeBack comes first, since a part that is still out makes the split incomplete. A count left in
// ScreenParam sends the part straight to the payment page again, for that many documents. It is
// cleared when read, lest a later visit takes it for its own.
void TableSplitScreen::Enter(EventRecord& event) {
    if (Work->Lent == Kept::Part) {
        TakeBack();
        const auto documents = static_cast<uint8_t>(std::exchange(event.ScreenParam, 0));
        if (documents && event.Running && Split.Part.RowCount) LendTo(Screens::Payment, documents);
        // TakeBack or LendTo may have gone on to another page, which then has the entry and the
        // screen.
        if (!event.Running) return;
    }
    if (Work->Lent == Kept::Seats) TakeSeats();
    Reg_ResetEntry(event, TheSale.Entry);
    IsCovered = true;
    Finish();
}

// Works only while no event waits. A macro step is handled like a key; without one, a failed
// operator check gives the part up and leaves.
void TableSplitScreen::Turn(EventRecord& event) {
    if (event.Code != EventCode::None || !event.Running) return;
    if (Macro_PlayStep(event)) return On(event);
    if (!OperatorKey_Check()) GoBack();
}

void TableSplitScreen::On(EventRecord& event) {
    // Only raw keys have to be turned into commands. Touches on the lists and buttons already
    // carry a code that Obey knows.
    if (event.Code == EventCode::PanelKey || event.Code == EventCode::Typed) {
        CommandRecord command{};
        Reg_AcceptCommand(event, command, TheSale.Entry);
        event.FollowUpPage = 0;
    }
    Obey(event);
    Finish();
}

// Runs after each event, so a method that empties both bills needn't close the table itself. A
// method whose dialog may have covered the screen sets IsCovered, and the furniture is drawn
// afresh here before the rows are shown.
void TableSplitScreen::Finish() {
    if (!TheSale.Event.Running) return;
    if (Track_HasNoSaleRows(Split.Table) && Track_HasNoSaleRows(Split.Part)) return TableScreen_CloseTable();
    if (std::exchange(IsCovered, false)) Furniture.Draw(TheSale.Event, Split.Table);
    Look.HasNumber = TheSale.Entry.DigitsTyped;
    // The change of the last guest stays in view until the next part has a row.
    if (Split.Part.RowCount) Look.LastChange = 0, Look.IsPaid = false;
    Furniture.Show(Split, Look);
}

void TableSplitScreen::Obey(EventRecord& event) {
    using namespace SplitCode;
    // Codes of this screen are tried first; what isn't among them falls through to the commands
    // that it shares with the sales page.
    switch (event.Code) {
    case TableRow: return Mark(Split.Table, Furniture.Left);
    case PartRow: return Mark(Split.Part, Furniture.Right);
    case TableAll: return MarkAll(Split.Table);
    case PartAll: return MarkAll(Split.Part);
    case TableUp: return Press(SplitKeys::LeftUp);
    case TableDown: return Press(SplitKeys::LeftDown);
    case PartUp: return Press(SplitKeys::RightUp);
    case PartDown: return Press(SplitKeys::RightDown);
    case EventCode::Button: return Press(event.KeyId);
    }
    switch (static_cast<Command>(event.Code)) {
    case Command::Customer: return ChooseCustomer();
    case Command::Document: return Finalise(event.KeyId);
    case Command::Clear: return Clear();
    case Command::Payment:
    case Command::MealVoucher:
    case Command::CapturedText: return Pay();
    case Command::Store: return ShareOnPaymentPage();
    case Command::LinkPage: return LendTo(Screens::Sales);
    case Command::Refused: return App_ShowMessage(event, static_cast<StatusText>(event.RefusalCode));
    // Digits and macros need nothing special here and go to the usual handler, with the part as
    // their bill.
    case Command::Macro:
    case Command::Digit:
    case Command::DecimalPoint: SaleCommand_Run(OnPart); return;
    default: return;
    }
}

void Page(TrackRecord& bill, OrderView& view, bool down) {
    Pages pages = view.List.Paging();
    down ? pages.Down() : pages.Up();
    // The first row is kept in the bill, where Mark needs it to turn a row of the bill into a row
    // of the view.
    bill.ViewTop = static_cast<uint8_t>(pages.First);
}

void TableSplitScreen::Press(uint16_t button) {
    switch (button) {
    case SplitKeys::MoveBack: return Move(false);
    case SplitKeys::MoveToPart: return Move(true);
    case SplitKeys::Leave: return GoBack();
    case SplitKeys::LeftDown:
    case SplitKeys::LeftUp: return Page(Split.Table, Furniture.Left, button == SplitKeys::LeftDown);
    case SplitKeys::RightDown:
    case SplitKeys::RightUp: return Page(Split.Part, Furniture.Right, button == SplitKeys::RightDown);
    case SplitKeys::Portions: return TakePortions();
    case SplitKeys::ToTable: return MoveToTable();
    case SplitKeys::Seat: return MarkSeat();
    case SplitKeys::Drinks:
    case SplitKeys::Food:
        // Marks in the part are dropped, so that only the rows of the table are chosen.
        Track_ClearMarks(Split.Part);
        Split.ToggleCategory(button == SplitKeys::Drinks ? Drinks : Food);
        return MoveWhole(Split.Table);
    }
    // Any other button may stand for a document; zero means that it doesn't.
    if (const uint16_t document = Furniture.DocumentOf(button)) Finalise(document);
}

void TableSplitScreen::Mark(TrackRecord& bill, OrderView& view) {
    const int row = view.RowAt(TheSale.Event.Arg);
    if (row < 0) return;
    // A selection that starts afresh goes piece by piece. While any mark is left, rows that were
    // marked together keep going whole.
    if (bill.MarkedCount == 0) Others.set();
    // Track_MarkRow counts from the top of the view: with ViewTop 4, row 6 of the bill is passed
    // as 2.
    Track_MarkRow(bill, row - bill.ViewTop, true, MarkUnit::Menu);
    if (bill.Row[row].Marked && bill.Row[row].LinkGroup) Track_KeepMarksInLinkGroup(bill, row);
}

void TableSplitScreen::MarkAll(TrackRecord& bill) {
    // With 3 of 5 rows marked this marks all 5; with 5 of 5 it clears them.
    Track_MarkAll(bill, bill.MarkedCount < bill.RowCount);
    MoveWhole(bill);
}

void TableSplitScreen::MoveWhole(const TrackRecord& bill) {
    // A cleared bit means that the row goes with all its pieces. Unmarked rows get their bit set
    // again, so a row touched later goes by pieces. The bits are found by WorkIndex, as positions
    // change when rows move.
    for (const TrackRow& row : Rows(bill)) Others.set(row.WorkIndex, !row.Marked);
}

// With a number the rows of that seat are marked at once. Without one the table is lent to the
// seat page, and TakeSeats fetches the answer on the next Enter.
void TableSplitScreen::MarkSeat() {
    const uint32_t seat = TheSale.Entry.Number;
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
    Track_ClearMarks(Split.Part);
    if (seat) {
        // Capped before the cast, else 256 would become seat 0.
        Track_MarkSeat(Split.Table, static_cast<uint8_t>(std::min<uint32_t>(seat, UINT8_MAX)));
        return MoveWhole(Split.Table);
    }
    TheSale.Bill = Split.Table;
    // Zero is read as no seat chosen, so an old value mustn't stay here.
    TheSale.Event.ScreenParam = 0;
    Work->Lent = Kept::Seats;
    Screen_GoTo(TheSale.Event, Screens::SeatSplit);
}

// The seats that were chosen have their rows marked.
void TableSplitScreen::TakeSeats() {
    Work->Lent = Kept::Nothing;
    const uint16_t seats = std::exchange(TheSale.Event.ScreenParam, 0);
    if (seats == 0) return;
    Track_ClearMarks(Split.Table);
    // Marks are copied by position, which holds only while the lent bill has its rows in the same
    // order as the table.
    for (int i = 0; i < Split.Table.RowCount; ++i) Track_Mark(Split.Table, i, TheSale.Bill.Row[i].Marked);
    if (Track_EverySeatHasCover(Split.Table)) Track_Mark(Split.Table, 0, true);
    // Everything as the base lets each marked row go with all its pieces; only the covers are
    // limited to the seats.
    TransferOrder order = TableSplit::Everything;
    order.Covers = seats;
    if (!Split.MoveToPart(order)) Tell(SaleSays::BillFull);
}

// Uses up the entry even when the number is refused. The number then waits in Look.Portions until
// a move or a sharing takes it. Zero is accepted and means that none was given.
bool TableSplitScreen::TakeNumber() {
    const uint32_t typed = TheSale.Entry.Number;
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
    if (typed > MostPortions) return Refuse(OnPart, SaleSays::ValueRefused);
    Look.Portions = static_cast<uint16_t>(typed);
    const auto isBeside = [&](const TrackRow& row) { return row.Marked && Others[row.WorkIndex]; };
    if (!AnyRow(Split.Table, isBeside)) Others.set(); // the number is for all that is marked
    return true;
}

// A bottle is divided into so many portions; of other rows so many pieces move at once.
void TableSplitScreen::TakePortions() {
    // When nothing could be shared, the number stays and the next Move takes it as a quantity.
    if (TakeNumber() && Split.SharePortions(static_cast<uint8_t>(Look.Portions), Others)) Look.Portions = 0;
}

// Typed digits serve as the number without the portions key. The number is first tried as a
// quantity, then as a way to divide, and at last the order is built from it and from Others.
void TableSplitScreen::Move(bool toPart) {
    if (TheSale.Entry.Number && !TakeNumber()) return; // nobody needs the key to say how many
    const TrackRecord& from = toPart ? Split.Table : Split.Part;
    const auto hasSoMany = [&](const TrackRow& row) { // a percentage isn't a number of pieces
        return row.Marked && Others[row.WorkIndex] && !AttachedRows(row) && row.Quantity >= Look.Portions;
    };
    // With 3 typed and 5 beers marked, 3 beers move. With 4 typed and one bottle marked, no row
    // has 4 pieces, so the bottle is divided into 4 and the number is used up; the quantity below
    // falls to 1. Only rows of the table can be divided, not those on their way back.
    if (Look.Portions && from.MarkedCount && !AnyRow(from, hasSoMany)) { // else one guest got the whole bottle
        const auto portions = static_cast<uint8_t>(std::exchange(Look.Portions, 0));
        if (!toPart || !Split.SharePortions(portions, Others))
            return Tell(SaleSays::NotNow, {Word("it can't be divided so")});
    }
    TransferOrder order = TableSplit::Everything;
    // Whole rows ignore this quantity; it counts for the shared ones. Without a number one piece
    // goes.
    order.Quantity = std::max<uint16_t>(Look.Portions, 1);
    order.Whole = ~Others;
    order.Shared = Others;
    const int menu = FindRow(
        from, [&](const TrackRow& row) { return row.Marked && Others[row.WorkIndex] && Is(row, RowType::ComboMenu); });
    // A menu sold more than once may be taken apart, so the waiter is asked which of its parts go.
    // A single menu or a portion isn't asked about. Zero parts means that he chose none, and
    // nothing moves.
    if (menu >= 0 && from.Row[menu].Quantity != 1 && !Row_IsPortion(from.Row[menu])) {
        order.Parts = BillSplit_Choose(from, menu, PartChoice::ToSplit);
        IsCovered = true;
        if (order.Parts == 0) return;
    }
    if (!(toPart ? Split.MoveToPart(order) : Split.MoveBack(order))) Tell(SaleSays::BillFull);
    const int visible = Furniture.Left.List.VisibleRows;
    // The part shows its end, where rows arrive: 12 rows with 8 visible start at 4.
    Split.Part.ViewTop = static_cast<uint8_t>(std::max(Split.Part.RowCount - visible, 0));
    // The table stays where it was unless it has become too short: from top 5, 10 rows with 8
    // visible go to 2, while 20 rows stay at 5. The plus makes an int of ViewTop, as clamp wants
    // one type.
    Split.Table.ViewTop = static_cast<uint8_t>(std::clamp(Split.Table.RowCount - visible, 0, +Split.Table.ViewTop));
    Look.Portions = 0;
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
}

// The first press only takes away a message, a number or waiting portions. Rows are voided when
// there was nothing of that kind and some are marked in the part.
void TableSplitScreen::Clear() {
    const bool hadEntry = TheSale.Event.RefusalCode || !RegNumberField.GetText().IsEmpty() || Look.Portions;
    if (TheSale.Event.RefusalCode) App_ClearMessage(TheSale.Event);
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
    Look.Portions = 0;
    if (hadEntry || Split.Part.MarkedCount == 0) return;
    // The room in the table's log is checked before voiding, since the part may still have to go
    // back with these voids.
    const RowChange result = Split.MayTakeBack() ? Reg_VoidMarkedRows(OnPart) : RowChange::Refused;
    if (result == RowChange::NotAllowed) TellNotAllowed(OnPart, Right::VoidRefund);
    if (result == RowChange::Refused || result == RowChange::BelowZero) Tell(SaleSays::NotNow);
    // Done after a refusal as well, so that no mark is left for the next press to void.
    Track_ClearMarks(Split.Part);
    Track_Recompute(Split.Part);
    IsCovered = true;
}

void TableSplitScreen::ChooseCustomer() {
    Split.Enter([this] { SaleCommand_Run(OnPart); });
    IsCovered = true;
}

void TableSplitScreen::Pay() {
    // Checked before the payment is taken, so that none is keyed on a part that is empty or has an
    // open price.
    if (!HasPrices()) return;
    Split.Enter([this] { SaleCommand_Run(OnPart); });
    // Here a reader brings cards and vouchers, nothing else.
    const auto posted = static_cast<Command>(TheSale.Event.PendingCode);
    if (posted != Command::Payment && posted != Command::MealVoucher) {
        TheSale.Event.PendingCode = 0;
        Reg_ResetEntry(TheSale.Event, TheSale.Entry); // nor is the price of a label what the guest gives
    }
    IsCovered = true;
}

bool TableSplitScreen::HasPrices() {
    Stringx item;
    switch (Track_CheckPricesBeforeStore(Split.Part, item)) {
    case PriceCheck::OpenCombo: return Refuse(OnPart, SaleSays::NotNow, {item});
    case PriceCheck::NoPrice: return Refuse(OnPart, KeySays::NeedsPrice, {item});
    case PriceCheck::Passed: break;
    }
    return !Track_HasNoSaleRows(Split.Part) || Refuse(OnPart, SaleSays::NotNow, {Word("the bill is empty")});
}

// Covers that stay behind alone would keep the table open, and so would what costs nothing.
bool TableSplitScreen::IsReady(bool pays) {
    if (!HasPrices()) return false;
    const TrackRecord& table = Split.Table;
    const TableSplit::CoversCheck covers = Split.CheckCovers(pays);
    // Either only covers would stay, or a payment would stay with nothing sold.
    const bool isLast = covers == TableSplit::CoversCheck::MoveThem || (table.PaidTotal && Track_HasNoSaleRows(table));
    if (isLast) { // what was paid in advance is for him, too
        Track_MarkAll(Split.Table, true);
        return Split.MoveToPart(TableSplit::Everything);
    }
    // With 2000 paid in advance and rows for 1500 left, the part can't leave, unless the table is
    // going to cost more later.
    if (table.PaidTotal > table.RunningTotal && !Bill_CostsMoreLater(table)) { // it has to go with what it was for
        Bill_TellPayments(PaymentCheck::CheckPayments);
        return false;
    }
    return covers == TableSplit::CoversCheck::Fine || Confirm(NoCovers);
}

// Split itself isn't divided here; copies of both bills go out, and TakeBack decides later what
// becomes of them. Nothing else is changed until SplitOff_Begin has succeeded, so a refusal leaves
// the screen as it was.
bool TableSplitScreen::Lend(uint16_t number) {
    const TableSplit::Parting both = Split.Apart();
    if (!SplitOff_Begin(both.Part, both.Rest)) return Refuse(OnPart, KeySays::NoMemory);
    Work->Rest = both.Rest;
    Work->Lent = Kept::Part;
    // The lent bill may carry number 0, so the number of its table is kept here for
    // TableScreen_TakeBack.
    SystemData.PendingTable = Split.Table.Number;
    TheSale.Bill = both.Part;
    TheSale.Bill.Number = number;
    TheSale.Bill.KeepsPlaces = 1;
    if (Split.Table.KeepBill) Promotions_End(TheSale.Bill); // its guests were told what they owe
    TheSale.Event.ClosedChange = 0;
    TheSale.Event.ScreenParam = 0; // unless the sale comes back to be shared
    return true;
}

void TableSplitScreen::LendTo(uint16_t screen, uint8_t documents) {
    // Waiting courses are ordered only on the way to payment; on the sales page they can go on
    // waiting. IsReady comes first, as it may still add rows to the part.
    if (!IsReady() || (screen == Screens::Payment && !OrderHeld())) return;
    Chrono_SavePending(Split.Table);
    if (!Lend(0)) return;
    TrackRecord& bill = TheSale.Bill;
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
    if (screen == Screens::Payment) {
        Promotions_Reckon(bill); // as the document would
        TheSale.Entry.InUse = documents;
        // Taken after the promotions, so that the guests share what is really due.
        bill.PartsTotal = static_cast<uint32_t>(bill.RunningTotal);
        bill.PartsClosed = 1;
    } else {
        Track_GroupRowsByCourse(bill);
        // Counted after the grouping, so that it fits the rows as the sales page receives them.
        bill.SavedRowCount = bill.RowCount;
        KeyPage_ShowBeforeSplit(TheSale);
        SaleStatus::ShowMode(bill.Training);
    }
    Screen_GoTo(TheSale.Event, screen);
}

// By as many guests as were typed, as on the sales page.
void TableSplitScreen::ShareOnPaymentPage() {
    const uint32_t guests = std::max<uint32_t>(TheSale.Entry.Number, 1);
    // The limit is tested before the cast to uint8_t, which would otherwise cut a large number
    // down to a small one.
    if (guests <= PartPayment::MostParts) return LendTo(Screens::Payment, static_cast<uint8_t>(guests));
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
    Tell(SaleSays::ValueRefused);
}

// SplitOff_End tells whether the part was closed. If so, the rest becomes the table. If not, the
// bill returns to the part with what was added to it. When it finds no room, Lent stays as it is,
// and the next Enter tries again.
void TableSplitScreen::TakeBack() {
    const bool isPaid = SplitOff_End();
    if (!isPaid && !Split.TakeBack(TheSale.Bill)) return KeepOnPage();
    Work->Lent = Kept::Nothing;
    SystemData.PendingTable = 0;
    SaleStatus::ShowMode(Split.Table.Training);
    if (!isPaid) return OrderAdded();
    Look.LastChange = std::max(TheSale.Event.ClosedChange, 0);
    Look.IsPaid = true;
    Parted(Work->Rest);
}

// The guest can pay there for what he has, or the waiter takes some of it off.
void TableSplitScreen::KeepOnPage() {
    Tell(SaleSays::BillFull);
    // TakeBack has just ended the separation, so it is begun again before the bill goes out once
    // more.
    SplitOff_Begin(TheSale.Bill, Work->Rest);
    Screen_GoTo(TheSale.Event, Screens::Sales);
}

// The bar hears of it at once, under the number of the table.
void TableSplitScreen::OrderAdded() {
    if (!Split.HasNews()) return;
    // The order is made from a copy in which the part has gone back, so that the table is stored
    // and sent whole while the guest's part on the screen stays apart. If it can't go back, the
    // news stays, and OrderHeld sees that.
    TableSplit whole = Split;
    if (!whole.GiveUp()) return;
    TrackRecord& table = whole.Table;
    table.Changed = 1;
    Order_GroupCourses(table);
    if (table.HasStockItems) Stock().ApplyTrack(table, true);
    // Kept for comparison, because ordering may leave another state in the table.
    const TrackRecord sent = table;
    const auto silent = Sales().OrderWhatIsNew(table);
    const bool isChanged = !HasSamePieces(sent, table), isHalfMade = silent && !silent->IsEmpty();
    // The split can't be matched with such a table, so the payments are dropped and it starts anew
    // from what the order left. Otherwise both bills stay and NoteOrdered marks their lines as
    // told.
    if (isChanged || isHalfMade) { // only the table knows what each printer has
        Split.DropPayments();
        Split.Parted(table);
    }
    if (isChanged) Tell(SaleSays::NotNow, {Word("another till has changed it")});
    // An answer with no text means that the table wasn't stored; a text names what didn't print.
    if (silent) return silent->IsEmpty() ? Tell(KeySays::NotStored) : Tell(CloseSays::PrintError, {*silent});
    if (!isChanged) Split.NoteOrdered(table);
}

// Nobody calls the courses of a guest who has paid, and the payment screen tells no kitchen.
bool TableSplitScreen::OrderHeld() {
    if (!Split.OrderHeld()) return Refuse(OnPart, SaleSays::BillFull);
    OrderAdded();
    // OrderAdded reports nothing itself. A part without rows shows that the split was started
    // anew, and news that is left shows that the order didn't go out; either stops the payment.
    return Split.Part.RowCount && !Split.HasNews();
}

// Takes a copy, since stock and storing work on it. A rest with nothing sold isn't stored; Finish
// closes the table when it finds both bills empty.
void TableSplitScreen::Parted(TrackRecord rest) {
    SaleStatus::ShowCustomer(rest);
    if (rest.HasStockItems) Stock().ApplyTrack(rest, true);
    if (!Track_HasNoSaleRows(rest) && !Bills().Store(rest)) TellNotStored({rest.Kind, rest.Number});
    Split.Parted(rest); // another till may have ordered while the link was down
}

// When the document is out, the sale leads back here.
void TableSplitScreen::Finalise(uint16_t number) {
    CDocumentCursor document;
    if (document.Read(number) && document.Record.NoFinalize) return Tell(NotEnabled);
    // If the part stood at 3000 and IsReady adds 200 of covers, the key only shows 3200. Pressed
    // again, it finds 3200 before and after, and the document is made.
    const int32_t told = Split.Part.RunningTotal;
    if (!IsReady()) return;
    if (Split.Part.RunningTotal > told) { // the last guest hears first what he pays with the others' covers
        Split.Table.ViewTop = 0;
        return;
    }
    if (!Lend(Split.Table.Number)) return;
    TheSale.Event.KeyId = number;
    Reg_DocumentKey(TheSale);
    // When the document key has led to another page, Lent is still Part and Enter takes the part
    // back instead.
    if (TheSale.Event.Running) TakeBack();
    IsCovered = true;
}

void TableSplitScreen::MoveToTable() {
    const uint32_t typed = TheSale.Entry.Number;
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
    const BillKey source{Split.Table.Kind, Split.Table.Number};
    // The range is tested on the full number, before it is narrowed to 16 bits.
    if (typed < 1 || typed > LastTable || !Table_IsInRange(source.Kind, typed)) return Tell(KeySays::OutOfRange);
    const BillKey target = Track_HeadOf({source.Kind, static_cast<uint16_t>(typed)});
    // Compared after the head is found, so that a number which leads back to this same table is
    // caught too.
    if (target == source) return Tell(SaleSays::ValueRefused);
    // The part isn't paid here, and its covers are checked for that case.
    if (!IsReady(false)) return;
    const OpeningCheck booked = Reservation_CheckOnTableOpen(target);
    if (booked.Choice == OpeningChoice::DontOpen) return;
    const bool haveCome = booked.Taken && !Split.Table.Training;
    if (Table_TakesMore(target, Split.Part) != TableOpened::Yes || !Table_ConfirmMove(source, target)) return;
    TableSplit::Parting both = Split.Apart(false);
    // The guests are put into the part before it moves, but the reservation is erased only after
    // the move has succeeded. A failed move leaves it in place.
    if (haveCome) Reservation_TakeGuests(both.Part, *booked.Taken);
    Order_GroupCourses(both.Part); // a course that was begun here has no head yet
    const MoveAnswer answer = SplitOff_MoveTo(target, both.Part, both.Rest);
    if (answer == MoveAnswer::NotAllowed) return void(TellNotAllowed(OnPart, Right::AllTables));
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined)
        return Tell(SaleSays::Failure, {Table_Label(target)});
    if (haveCome) Reservation_Erase(*booked.Taken);
    const ChronoRecord moved{ChronoCode::Moved, 0, target.Kind, target.Number, source.Kind, source.Number};
    // The move is entered for both tables, so that each tells where the rows went or came from.
    if (Chrono_IsEnabled(source.Kind))
        for (const BillKey table : {source, target}) Chrono_Append(table, {&moved, 1});
    Parted(both.Rest);
}

// Who was chosen for the part that was given up has all of the table now, with what he gets.
void TableSplitScreen::TakeCustomerOfPart() {
    const uint16_t customer = Split.Part.Customer;
    if (customer == TheSale.Bill.Customer || Track_HasNoSaleRows(TheSale.Bill)) return;
    Customer_RemoveFromBill(TheSale);
    TheSale.Event.KeyId = customer;
    if (customer) Reg_AssignCustomer(TheSale);
}

void TableSplitScreen::GoBack() {
    // Payments are released before the part goes back, as GiveUp forgets them.
    Split.DropPayments();
    if (!Split.GiveUp()) return Tell(SaleSays::BillFull);
    TheSale.Bill = Split.Table;
    Reg_ResetEntry(TheSale.Event, TheSale.Entry);
    TakeCustomerOfPart();
    KeyPage_ShowBeforeSplit(TheSale);
    Screen_GoTo(TheSale.Event, Screens::Sales);
}

// Reached when neither bill has anything sold. GoBack puts the table into TheSale.Bill, which
// decides the rest: a table that is still stored is erased as an order, one that is gone is only
// forgotten, and the last change is shown.
void TableSplitScreen::TableScreen_CloseTable() {
    GoBack();
    TrackRecord& bill = TheSale.Bill;
    if (Track_Exists(bill.Kind, bill.Number)) return Reg_EraseOrder(TheSale); // its last rows were voided here
    Table_Forget(bill);
    Reg_LeaveTable(TheSale.Event, bill, TheSale.Entry);
    SaleView().ShowChange(Look.LastChange ? TheSale.Event.ClosedTotal : 0, Look.LastChange);
}

} // namespace

void TableSplit_Screen(Sale& sale) {
    // While Work exists, the bill may be a lent part that doesn't look like a table, so only a
    // first visit is tested.
    if (!Work && !IsTableBill(sale.Bill)) return Screen_GoTo(sale.Event, Screens::Sales);
    if (!Work) Work = std::make_unique<Kept>(sale.Bill);
    TableSplitScreen(sale).Run(sale.Event);
    // The card balance page is only a visit, so the split is kept for it although nothing was
    // lent.
    const bool comesBack = Work->Lent != Kept::Nothing || sale.Event.NextScreen == Screens::CardBalance;
    if (!comesBack) Work.reset();
}

// Keeps the rest in step with the part. If a bottle was shared and one portion is in the part, the
// portion with the same WorkIndex in the rest gets PortionPaid; one already set in the table stays
// set. True also means that there was nothing to note.
bool TableScreen_NotePaid(const TrackRecord& part) {
    if (!Work || !SplitOff_Rest(part)) return true;
    TrackRecord rest = Work->Rest;
    const TrackRecord& table = Work->Split.Table;
    for (TrackRow& row : Rows(rest)) {
        const int before = Row_IsPortion(row) ? Track_FindRowId(table, row.WorkIndex) : -1;
        if (before >= 0) row.PortionPaid = table.Row[before].PortionPaid || Track_FindRowId(part, row.WorkIndex) >= 0;
    }
    // Without a change, the separation needn't be recorded again.
    if (std::ranges::equal(BytesOf(rest), BytesOf(Work->Rest))) return true;
    Work->Rest = rest;
    return SplitOff_Begin(part, rest);
}

// The rest is first noted as if the part had no rows, which takes back what it had set in
// PortionPaid. If the voiding then fails, the note is made again with the real bill.
bool TableScreen_Void(TrackRecord& bill) {
    TrackRecord nothing = bill;
    EndRows(nothing, 0);
    if (TableScreen_NotePaid(nothing) && Bills().Void(bill)) return true;
    TableScreen_NotePaid(bill);
    return false;
}

bool TableScreen_SpendsPointsOf(uint16_t card) {
    return Work && Work->Split.Table.PromotionCard == card && AnyRow(Work->Split.Table, IsFidelityDiscount);
}

// Ends the split from outside the screen and leaves the whole table in the bill. The waiter and
// the table number are read first, because the bill is overwritten.
void TableScreen_TakeBack(TrackRecord& bill) {
    const uint16_t waiter = bill.CurrentOperator, table = SystemData.PendingTable;
    // News is asked for before GiveUp, while the part is still apart; Changed carries it on below.
    const bool hasNews = Work && Work->Split.TakeBack(bill) && Work->Split.HasNews();
    if (Work) Work->Split.DropPayments();
    if (Work && Work->Split.GiveUp())
        bill = Work->Split.Table;
    else
        Track_Load(bill.Kind, table, bill);
    bill.CurrentOperator = waiter;
    bill.Changed |= hasNews;
    SplitOff_End();
    Work.reset();
    SystemData.PendingTable = 0;
}
