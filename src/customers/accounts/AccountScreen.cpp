/*
 * Shows a customer's account on the till's screen, where the waiter chooses movements and pays,
 * prints or reverses them. The account is borrowed before the screen runs and given back after it.
 * Enter builds the grid and buttons; then On passes each event to a handler and draws the result
 * with Refresh. The Desk holds the rows and does the work, while the grid is a copy of them in the
 * same order, so ListChanged must follow whatever changes the list. While Statement has a value,
 * its text stands in place of the list.
 */
#include "customers/accounts/AccountScreen.h"
#include "core/Colours.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "customers/AmountPad.h"
#include "customers/CustomerMessages.h"
#include "customers/DeskScreen.h"
#include "customers/PaymentPick.h"
#include "customers/accounts/AccountDesk.h"
#include "customers/accounts/AccountLoan.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/screen/Messages.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/PopupMenu.h"
#include "gui/widgets/TextPager.h"
#include "gui/widgets/ZoneText.h"
#include "zones/CustomerAccountZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

using Zones = CustomerAccountZones;

// The values come back as KeyId. Press takes each value that it doesn't name for a payment, so a
// new button needs a case of its own there.
enum ButtonValue : uint16_t {
    PrintKey = 3,
    FilterKey = 31,
    MonthKey = 32,
    ReverseKey = 34,
    FirstPayment = 53, // plus its number
    StatementButton = 216,
    DownKey = 222,
    BackKey = 240,
    UpKey = 1004,
    // Not a payment number: Press turns it into payment 0, which opens the list.
    PaymentsList = 0xFFFF
};
constexpr uint8_t CompactCode = 209, PaymentTouched = 203;
constexpr Colour White = Theme::Sheet;
// Counted in cents: 999999.99.
constexpr int32_t LargestAmount = 99'999'999; // nine characters

// The kinds without a colour of their own go by their sign, with 0 among the good ones.
Colour InkOf(const AccountMovement& movement) {
    switch (movement.Kind) {
    case MovementKind::Charge:
    case MovementKind::Cancellation: return Theme::Inkt;
    case MovementKind::Credit: return Theme::Accent;
    case MovementKind::Statement: return Theme::CourseWaiting;
    default: return movement.Amount < 0 ? Theme::Bad : Theme::Ok;
    }
}

Stringx FilterName(bool onlyToPay) { return Word(onlyToPay ? "to Pay" : "View All"); }
Path StatementFile() { return AccountFolder() + "\\CustomerAccount.tmp"; }

class AccountScreen : public DeskScreen {
public:
    AccountScreen(uint16_t waiter, uint16_t customer) : Customer(customer), Desk(customer, waiter) {}

    // Read by the caller when the screen has ended. Pay sets it when money has come in, but not
    // when deposits settle the bills.
    bool HasPaid = false;

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    // The file is written by ShowStatement and is of no use once the screen is left.
    void Leave(EventRecord&) override { File_Delete(StatementFile()); }

    void CreateGrid();
    void CreateButtons();
    void DrawCustomer() const;
    void DrawBalance() const;
    void DrawFilter(uint8_t place, uint8_t look, const Stringx& text, bool narrows) const;
    void ListChanged();
    void Refresh();

    void Press(uint16_t button);
    void Type(uint8_t key);
    void TouchRow();
    void Propose();
    void Pay(uint16_t payment);
    void ChooseFilter();
    void ChooseMonth();
    void ShowStatement();
    void Page(bool down);

    const uint16_t Customer;
    AccountDesk Desk;
    AmountPad Entry{LargestAmount};

    Gridx Grid{4};
    std::optional<TextPager> Statement; // while it is shown in place of the list
    // Keeps count for the pager, which is told to turn only when this has turned. The two must
    // move together.
    Pages StatementPages;
    CButton Print, Reverse, Filter, Month, ShowText, Back, Up, Down;
    // A deque doesn't move its elements when it grows at the end, so buttons that are already
    // created keep their addresses.
    std::deque<CButton> Payments;
};

void AccountScreen::Enter(EventRecord&) {
    CreateGrid();
    CreateButtons();
    DrawCustomer();
    ListChanged();
}

// The four columns are description, number, date and amount, in the order in which ListChanged
// fills them.
void AccountScreen::CreateGrid() {
    const TouchZone look = ScreenLayout_Zone(Zones::RowLook), place = ScreenLayout_Zone(Zones::Rows);
    constexpr uint8_t font = 7;
    Grid.Columns = {{.Title = "", .Field = {}, .Font = font, .Width = 235},
                    {.Title = "", .Type = CellType::Number, .Field = {}, .H = 'R', .Font = font, .Width = 62},
                    {.Title = "", .Field = {}, .H = 'R', .Font = font, .Width = 92},
                    {.Title = "", .Type = CellType::Amount, .Field = {}, .H = 'R', .Width = 103}};
    // The RowLook zone isn't a place: X0 is the number of rows, Y0 their height, X1 the back
    // colour, and Arg with Value the colour of the text. A height of 0 keeps the grid's own.
    Grid.VisibleRows = static_cast<uint8_t>(look.X0);
    if (look.Y0) Grid.RowHeight = look.Y0;
    Grid.MultipleSelection = true;
    Grid.SetBackColour(Color_FromIndex(look.X1));
    Grid.SetTextColour(Zone_Colour(look.Arg, look.Value, Packing::HighLow));
    Grid.SelectedBack = Theme::Accent;
    Grid.SelectedInk = Theme::White;
    Grid.Create({place.X0, place.Y0});
}

void AccountScreen::CreateButtons() {
    const TouchZone pages = ScreenLayout_Zone(Zones::Pages), keys = ScreenLayout_Zone(Zones::Payments);
    Print.Create(Button_AtZone(Zones::Print, PrintKey));
    Reverse.Create(Button_AtZone(Zones::Reverse, ReverseKey));
    Filter.Create({FilterKey, ScreenLayout_Zone(Zones::Filter).Area()});
    Month.Create({MonthKey, ScreenLayout_Zone(Zones::Month).Area()});
    ShowText.Create({StatementButton, ScreenLayout_Zone(Zones::Statement).Area()});
    // Back takes the same place as ShowText; Refresh shows one of the two.
    Back.Create(Button_AtZone(Zones::Statement, BackKey));
    Up.Create(Button_AtZone(Zones::Pages, UpKey));
    Down.Create({DownKey, {pages.X1, pages.Y1, 0, 0}, static_cast<uint16_t>(pages.Value + 1)});
    // These two are shown once, here. Refresh doesn't touch them, as they can be used at all
    // times.
    for (CButton* always : {&Filter, &Month}) {
        always->SavesBackground = false;
        always->Show();
    }

    // Their values meet those of other buttons from payment 163 on, so they send a code of their own.
    int y = keys.Y0;
    const auto add = [&](uint16_t value, const Stringx& name) {
        ButtonSpec key{value, {keys.X0, y, 0, 0}, keys.Value, {}, name};
        // Payment 163 would have 53 + 163 = 216, the value of the statement button. With its own
        // code the event goes from On straight to Pay and doesn't pass through Press.
        if (value >= StatementButton && value != PaymentsList) key.Event = ZoneEvent{PaymentTouched, 0, value};
        // The buttons are stacked upwards, each placed by the height of the one before.
        y -= Payments.emplace_back(key).Height;
    };
    for (const auto& payment : Table<CPaymentCursor>()) {
        const bool isMoney = payment.Record.AccountPayment && payment.Number != PaymentAccount;
        // One place is kept for the list button: if Arg is 8, seven payments are added and the
        // list is the eighth. Payments that got no button can still be chosen there.
        if (isMoney && Payments.size() + 1 < keys.Arg) add(FirstPayment + payment.Number, payment.Name);
    }
    add(PaymentsList, Word("Payments List"));
}

void AccountScreen::DrawCustomer() const {
    CCustomerCursor customer;
    customer.Read(Customer);
    auto lines = CustomerBlock(customer);
    // The last line of the block gives way to the codes.
    lines.back() = Customer_Codes(customer.Record);
    // The Name zone tells in its Code how many boxes there are, and their zones follow one another
    // from there. The smaller count keeps the loop within the lines.
    const size_t count = std::min<size_t>(ScreenLayout_Zone(Zones::Name).Code, lines.size());
    for (size_t i = 0; i < count; i++) {
        const TouchZone box = ScreenLayout_Zone(Zones::Name + i);
        DrawInBox(ClassCApp::ScreenLayer, box.Area(), lines[i].View(), {box.Arg, 0, NoColour, 'L', 'C'}, Breaks::Words);
    }
}

void AccountScreen::DrawBalance() const {
    constexpr int largeFont = 3;
    const int32_t balance = Desk.Balance();
    const Colour ink = balance < 0 ? Theme::Bad : Theme::Ok;
    const Stringx caption =
        balance == 0 ? Stringx(" ") : Word(balance < 0 ? "Outstanding Balance" : "Credit Remaining");
    WriteIn(Zones::Owes, caption, {ScreenLayout_Zone(Zones::Owes).Arg, ink, White, 'R', 'C'});
    WriteIn(Zones::Balance, {"|E", {std::abs(balance)}}, {largeFont, ink, White, 'R', 'C'});
}

// Gold tells the operator that this filter hides movements.
void AccountScreen::DrawFilter(uint8_t place, uint8_t look, const Stringx& text, bool narrows) const {
    CTextField field = ZoneText(place, look, Packing::LowHigh);
    field.Typeface = static_cast<Face>(ScreenLayout_Zone(look).Code);
    field.Size = ScreenLayout_Zone(look).Arg;
    field.TextColour = narrows ? Theme::Gold : Theme::White;
    field.SetText(text);
}

void AccountScreen::ListChanged() {
    constexpr uint32_t noNumber = 0xFFFFFFFF;
    // The text shown may no longer agree with the account, so the screen goes back to the list.
    Statement.reset();
    Grid.Clear();
    for (const AccountRow& row : Desk.List.Rows) {
        const AccountMovement& movement = row.Movement;
        // The Reference of a deposit or payment is a payment number, which the description already
        // tells by name.
        const bool isNumbered =
            IsOfBill(movement.Kind) || (movement.Kind == MovementKind::Statement && movement.Reference);
        GridxRow& shown = Grid.SetRow(Grid.Rows.size(), {row.Description, isNumbered ? movement.Reference : noNumber,
                                                         Stringx("|1D", {+movement.Date}), row.Shown});
        shown.Ink = InkOf(movement);
        shown.Struck = movement.Cancelled;
    }
    const AccountFilter filter = Desk.Filter();
    DrawFilter(Zones::FilterText, Zones::FilterLook, FilterName(filter.OnlyToPay), filter.OnlyToPay);
    DrawFilter(Zones::MonthText, Zones::MonthLook, filter.Month ? Month_Name(filter.Month) : Word("Month"),
               filter.Month != 0);
    DrawBalance();
    // Must come before Refresh, which writes the proposed amount and shows the payment buttons by
    // it.
    Propose();
    Refresh();
}

void AccountScreen::Refresh() {
    // Goes by position, so the grid must have the same rows as the list. The list is the master:
    // the grid's marks are overwritten here.
    for (size_t i = 0; i < Grid.Rows.size(); i++) Grid.Rows[i].SelectedAs = Desk.List.Rows[i].Selected;
    Grid.SetVisible(!Statement);
    if (!Statement) Grid.Draw(false);
    const Stringx amount = Entry.Value ? Stringx("|E", {Entry.Value}) : Stringx("");
    WriteIn(Zones::Entry, amount, {ScreenLayout_Zone(Zones::Entry).Code, White, Theme::Night, 'L', 'C'});

    const Pages pages = Statement ? StatementPages : Grid.Paging();
    Show(Up, pages.HasUp());
    Show(Down, pages.HasDown());
    Show(Print, Desk.HasPrinter());
    Show(Reverse, !Statement && Desk.List.Reversible());
    // The one is hidden before the other is shown, because they share a place.
    Show(Statement ? ShowText : Back, false);
    Show(Statement ? Back : ShowText, true);
    // An amount below 0 shows them too: any of them then settles the bills with the deposits.
    for (CButton& key : Payments) Show(key, Entry.Value != 0);
}

void AccountScreen::On(EventRecord& event) {
    switch (event.Code) {
    // Returns without Refresh, as the screen is being left.
    case ZoneCode::Back: return Screen_GoTo(event, Screens::Sales);
    case ZoneCode::Keypad: Type(event.Arg); break;
    case ZoneCode::Choose: TouchRow(); break;
    case PaymentTouched: Pay(event.KeyId - FirstPayment); break;
    case EventCode::Button: Press(event.KeyId); break;
    case CompactCode:
        if (Desk.Compact()) ListChanged();
    }
    Refresh();
}

// The handlers change the state; what has to be drawn after them is left to Refresh, which On
// calls next. Going back to the list therefore just drops the text.
void AccountScreen::Press(uint16_t button) {
    switch (button) {
    case FilterKey: return ChooseFilter();
    case MonthKey: return ChooseMonth();
    case StatementButton: return ShowStatement();
    case BackKey: return Statement.reset();
    case UpKey:
    case DownKey: return Page(button == DownKey);
    case PaymentsList: return Pay(0);
    case PrintKey:
    case ReverseKey:
        // Print is told whether the text is on the screen. The list is built again only if the
        // Desk reports success.
        if (button == PrintKey ? Desk.Print(Statement.has_value()) : Desk.Reverse()) ListChanged();
        return;
    default: Pay(button - FirstPayment);
    }
}

void AccountScreen::Type(uint8_t key) {
    // Clear drops the selection as well, or the rows would stay chosen without an amount.
    if (key == AmountPad::Clear) Desk.List.ClearSelection();
    Entry.Press(key);
}

void AccountScreen::TouchRow() {
    // The touched zone counts from the first visible row. Toggle ignores a place beyond the last
    // one.
    Desk.List.Toggle(Grid.TopRow() + Window_LastZone());
    Propose();
}

void AccountScreen::Propose() {
    // Each change of the selection replaces what was typed. It is below 0 when the deposits are
    // more than the bills.
    Entry.Value = Desk.List.Total();
    Entry.IsComplete = true; // a part of a bill is typed in its place, not behind it
}

// Payment 0: one of the list
void AccountScreen::Pay(uint16_t payment) {
    // The selected deposits are more than the bills, so no money is taken, whichever payment was
    // touched.
    if (Desk.List.Total() < 0) {
        if (Desk.SettleWithCredit()) ListChanged();
        return;
    }
    // Closing the list without a choice leaves 0, and with that nothing is paid.
    if (payment == 0) payment = PaymentPick_Run(Entry.Value).value_or(0);
    CPaymentCursor paid;
    const bool isWon = paid.Read(payment) && paid.Record.Gift;
    if (payment == PaymentAccount || isWon) return Tell(Says::NotNow, {paid.Name}); // neither brings money
    // The typed amount is what counts, not the total of the rows. If the Desk refuses, selection
    // and amount stay for another try.
    if (payment == 0 || !Desk.Pay(payment, Entry.Value)) return;
    HasPaid = true;
    ListChanged();
}

void AccountScreen::ChooseFilter() {
    CPopupMenu menu;
    for (const bool onlyToPay : {false, true}) menu.AddItem(1, FilterName(onlyToPay), onlyToPay);
    menu.Load(1);
    const TouchZone place = ScreenLayout_Zone(Zones::Popups);
    const auto chosen = menu.Run(place.X0, -place.Y0, "", false);
    if (!chosen) return;
    // The month stays as it was, just as ChooseMonth keeps the other half of the filter.
    Desk.SetFilter({*chosen != 0, Desk.Filter().Month});
    ListChanged();
}

void AccountScreen::ChooseMonth() {
    constexpr int rows = 10;
    CPopupMenu menu;
    for (int month = 0; month <= 12; month++) menu.AddItem(1, month ? Month_Name(month) : FilterName(false), month);
    menu.Load(1);
    const TouchZone place = ScreenLayout_Zone(Zones::Popups);
    // The last argument chooses the page to open at: in March 3 / 10 is 0, in November 11 / 10 is
    // 1. With ten rows to a page, items 0 to 9 are on the first and October to December on the
    // second.
    const auto chosen = menu.Run(place.X1, -place.Y1, "", false, rows, Date_TodayYYMMDD() / 100 % 100 / rows);
    if (!chosen) return;
    Desk.SetFilter({Desk.Filter().OnlyToPay, static_cast<uint8_t>(*chosen)});
    ListChanged();
}

void AccountScreen::ShowStatement() {
    const std::string text = Desk.StatementText();
    // The pager reads from a file, so the text has to be there first. If it can't be written, the
    // list stays.
    if (!File_Replace(StatementFile(), {reinterpret_cast<const uint8_t*>(text.data()), text.size()})) return;
    const TouchZone place = ScreenLayout_Zone(Zones::Rows), look = ScreenLayout_Zone(Zones::RowLook);
    // For this zone X1 and Y1 aren't a corner: they give the width of the text and the lines on a
    // page.
    const auto lines = static_cast<uint8_t>(place.Y1);
    StatementPages = {static_cast<uint32_t>(std::ranges::count(text, '\n')), lines, 0, true};
    TextPager& pager = Statement.emplace(lines);
    pager.X = place.X0;
    pager.Y = place.Y0;
    pager.Width = place.X1;
    pager.TextColour = Zone_Colour(look.Arg, look.Value, Packing::HighLow);
    pager.BackColour = Color_FromIndex(look.X1);
    pager.Open(StatementFile());
    pager.ShowFirst();
}

// StatementPages is asked first and refuses at either end, so the pager isn't turned past the
// text.
void AccountScreen::Page(bool down) {
    if (!Statement)
        down ? Grid.PageDown(false) : Grid.PageUp(false);
    else if (down ? StatementPages.Down() : StatementPages.Up())
        down ? Statement->ShowNext() : Statement->ShowPrevious();
}

} // namespace

bool CustomerAccount_Screen(EventRecord& event, uint16_t waiter, uint16_t customer) {
    // Declared before the screen and so destroyed after it: the account stays lent until the
    // screen is gone.
    const AccountLoan loan(customer);
    // The loan has already told why it wasn't granted, so the till just goes back to sales.
    if (!loan) return Screen_GoTo(event, Screens::Sales), false;
    AccountScreen screen(waiter, customer);
    screen.Run(event);
    return screen.HasPaid;
}
