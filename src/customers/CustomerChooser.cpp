#include "customers/CustomerChooser.h"
#include "core/board/Buzzer.h"
#include "core/file/File.h"
#include "customers/CustomerLists.h"
#include "customers/CustomerMessages.h"
#include "customers/CustomerPages.h"
#include "customers/CustomerScreenLayout.h"
#include "customers/DeskScreen.h"
#include "customers/accounts/AccountDesk.h"
#include "data/records/Cards.h"
#include "data/system/Dictionary.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Rights.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/draw/ImageList.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/Button.h"
#include "gui/widgets/Gridx.h"
#include "platform/BoardTraits.h"
#include "zones/Codes.h"
#include "zones/Theme.h"

namespace {

using Places = CustomerScreenLayout;

bool NamesCustomer(const Stringx& code) {
    CCardCursor card;
    const bool isValid = card.FindByCode(code) && !card.Record.Disabled;
    return isValid && card.Record.Type != CardType::Waiter && CCustomerCursor().Read(card.Record.Holder);
}

// Kept for the sale, which this choice may close, his card would name him on the next guest's bill.
std::optional<Stringx> TakeScannedCustomer() {
    std::optional<Stringx> his;
    std::vector<EventRecord> others;
    for (EventRecord scanned; Event_TakeScanned(scanned);) {
        const Stringx code = scanned.CaptureText;
        if (!his && NamesCustomer(code)) his = code;
        if (!his || his->View() != code.View()) others.push_back(scanned);
    }
    std::ranges::for_each(others, Event_KeepScanned);
    return his;
}

constexpr uint8_t CardTouched = 201;
constexpr uint8_t TextFont = 10, BalanceFont = 3, CardFont = 13;
constexpr Colour UnusedInk = Theme::VatRate;
constexpr int SmallBoard = 7; // its screen has no room for an account

class CustomerChooser : public Popup<CustomerChoice> {
public:
    CustomerChooser(const Places&, const CWaiterCursor& by, bool mayOpenAccount, bool withCards);

private:
    enum ButtonValue : uint16_t {
        Up = 1,
        Down,
        Take,
        Leave,
        Letters = 6,
        New,
        ByTelephone,
        Back,
        Edit,
        Account,
        Choose,
        ByName,
        ByVatNumber
    };

    void On(EventRecord&) override;
    void CreateButtons();
    void CreateGrids();
    void Draw();
    void DrawLetters() const;
    void DrawDetails() const;
    bool IsShown(uint16_t button) const;

    void Fill(std::vector<ListedCustomer>);
    void Select(uint16_t customer, bool withBalance);
    void ShowAmongHisLetter(uint16_t customer, bool withBalance);
    void TouchRow();
    void TouchCard();
    void TakeScanned(const Stringx& code);
    void Press(uint16_t button, int y);
    void Search(uint16_t button);
    void Create();

    const Places At;
    const CWaiterCursor& By;
    const bool MayEdit, MayOpenAccount, WithCards;
    const CImage Ground{SkinFile("CustomerBkg.bmp")};
    CImageList CardSigns;
    Gridx List{2}, Cards{3};
    std::deque<CButton> Buttons;
    LetterColumn Column;

    std::vector<ListedCustomer> Listed;
    CCustomerCursor Selected;
    std::optional<int32_t> Balance;
    uint16_t Card = 0;
    bool WasSearched = false; // the list takes no touches until the operator goes back to it
};

CustomerChooser::CustomerChooser(const Places& layout, const CWaiterCursor& by, bool mayOpenAccount, bool withCards)
    : At(layout), By(by), MayEdit(May(by.Record, Right::CreateCustomer)),
      MayOpenAccount(mayOpenAccount && SysMode_FeatureEnabled(Feature::CustomerBalance)),
      WithCards(withCards && SysMode_FeatureEnabled(Feature::CustomerBalance)) {
    CreateGrids();
    CreateButtons();
    if (const auto letter = Column.First()) Fill(Customers_OfLetter(*letter));
    Draw();
}

void CustomerChooser::CreateGrids() {
    List.Columns = {
        {.Title = "", .Field = {}, .Width = At.NameWidth},
        {.Title = "", .Type = CellType::Number, .Field = {}, .H = 'R', .Font = CardFont, .Width = At.NumberWidth}};
    List.VisibleRows = At.RowCount;
    List.RowHeight = 30;
    List.RowGap = 10;
    List.SetTextColour(Theme::RowInk);
    List.Create({At.Rows.X, At.Rows.Y});

    for (const char* sign : {"Customer_001.bmp", "Customer_002.bmp"}) CardSigns.Add(SkinFile(sign), sign, true);
    Cards.Columns = {{.Title = "", .Type = CellType::Picture, .Field = {}, .Width = 30},
                     {.Title = "", .Field = {}, .Font = CardFont, .Width = 235},
                     {.Title = "", .Type = CellType::Number, .Field = {}, .Visible = false, .Width = 0}};
    Cards.Pictures = &CardSigns;
    Cards.VisibleRows = 3;
    Cards.RowHeight = 26;
    Cards.SetTextColour(Theme::White);
    Cards.Create({600, 445}, {.Row = CardTouched});
    for (Gridx* grid : {&List, &Cards}) {
        grid->SelectedInk = Theme::White;
        grid->SelectedBack = Theme::Accent;
    }
}

void CustomerChooser::CreateButtons() {
    const auto area = [&](ButtonValue value, Places::Area at, uint16_t number = 0) {
        Buttons.emplace_back(ButtonSpec{value, {at.X0, at.Y0, at.X1, at.Y1}, number});
    };
    const auto picture = [&](ButtonValue value, Places::Corner at, uint16_t number) {
        Buttons.emplace_back(value, +at.X, +at.Y, number);
    };
    area(Take, At.Take);
    area(Choose, At.Choose, 670);
    area(Leave, At.Leave);
    area(Letters, At.LetterColumn);
    area(ByName, At.ByName);
    area(ByTelephone, At.ByTelephone);
    area(ByVatNumber, {470, 460, 555, 560});
    picture(Up, At.Up.From(), 13);
    picture(Down, At.Down.From(), 14);
    picture(New, At.New.From(), 12);
    picture(Back, At.Back.From(), 199);
    picture(Edit, At.Edit, 198);
    picture(Account, At.Account, 197);
    for (CButton& button : Buttons) button.SavesBackground = false; // all is drawn anew
}

bool CustomerChooser::IsShown(uint16_t button) const {
    const bool hasOne = Selected.Number != 0;
    switch (button) {
    case Up: return List.Paging().HasUp();
    case Down: return List.Paging().HasDown();
    case Take: return WasSearched;
    case Back:
    case Choose: return hasOne;
    case New: return MayEdit;
    case Edit: return hasOne && MayEdit;
    case Account: return hasOne && MayOpenAccount;
    default: return true;
    }
}

void CustomerChooser::Draw() {
    App.Hold(true);
    App.DrawImage(ClassCApp::ScreenLayer, Ground, 0, 0);
    StatusBar.Refresh(true);
    DrawLetters();
    if (Selected.Number) DrawDetails();
    for (CButton& button : Buttons) button.Show(IsShown(button.Value));
    List.Draw(false);
    Cards.Draw(false);
    List.SetVisible(!WasSearched);
}

void CustomerChooser::DrawLetters() const {
    const auto letters = CustomerLetterIndex_Letters();
    for (int group = 0; group < LetterColumn::Groups; group++) {
        const int x = At.Letters.X,
                  y = At.Letters.Y + group * At.LetterStep + (At.LetterStep - Font(TextFont).Height()) / 2;
        const bool isUsed = LetterColumn::HasCustomers(group);
        const std::string_view name(&letters[static_cast<size_t>(group * LetterColumn::PerGroup)],
                                    LetterColumn::PerGroup);
        Screen_DrawText(x, y, name, {TextFont, isUsed ? Theme::Inkt : UnusedInk}, NoWidth, From::Corner);
        const int end = x + Font(TextFont).Width(name), middle = y + Font(TextFont).Height() / 2;
        if (!isUsed) App.FillRect(ClassCApp::ScreenLayer, {x - 3, middle, end + 2, middle + 1}, UnusedInk);
    }
}

void CustomerChooser::DrawDetails() const {
    const auto write = [](Places::Corner at, const Stringx& text, TextStyle style = {TextFont}) {
        Screen_DrawText(at.X, at.Y, text.View(), style, App.Width() - 16 - at.X, From::Corner);
    };
    const CustomerRecord& record = Selected.Record;
    write(At.Name, Selected.Name);
    write(At.Address, Text(record.Address));
    write(At.City, Text(record.City));
    write(At.Codes, Customer_Codes(record));
    write(At.Telephone1, Text(record.Telephone1));
    write(At.Telephone2, Text(record.Telephone2));
    write({795, 315}, Text(record.Telephone3));
    write(At.Email, Text(record.Email));
    write(At.Discount, {"|E", {+record.Discount}});
    if (Balance) write({630, 371}, {"|E", {*Balance}}, {BalanceFont, *Balance < 0 ? Theme::Bad : Theme::Ok});
}

void CustomerChooser::Fill(std::vector<ListedCustomer> customers) {
    Listed = std::move(customers);
    List.Clear();
    for (const auto& [number, name] : Listed) List.SetRow(List.Rows.size(), {name, number});
    Select(0, false);
}

// 0: nobody
void CustomerChooser::Select(uint16_t number, bool withBalance) {
    if (!Selected.Read(number)) Selected.Clear();
    for (size_t i = 0; i < Listed.size(); i++) List.Rows[i].SelectedAs = Listed[i].Number == number;
    Balance = Selected.Number && withBalance ? CustomerAccount_Balance(number) : std::nullopt;
    WasSearched = false;
    Card = 0;
    Cards.Clear();
    if (!Selected.Number || !WithCards) return;
    for (const auto& card : Table<CardRecord>()) {
        const CardType type = card.Record.Type;
        const bool isHis = card.Record.Holder == number && !card.Record.Disabled;
        if (isHis && (type == CardType::CashLess || type == CardType::Fidelity))
            Cards.SetRow(Cards.Rows.size(), {type == CardType::CashLess ? 1 : 2, card.Name, card.Number});
    }
}

void CustomerChooser::ShowAmongHisLetter(uint16_t number, bool withBalance) {
    CCustomerCursor customer;
    customer.Read(number);
    Fill(Customers_OfLetter(Customer_Letter(customer.Name)));
    Select(number, withBalance);
    List.Draw(false, Gridx::PageOfSelected);
}

void CustomerChooser::On(EventRecord& event) {
    if (!OperatorKey_Check()) return Close({});
    if (event.Code == EventCode::None && Event_ReadAnswer(event) && Event_TypedKey(event) == Key::Escape)
        return Close({});
    if (const auto card = TakeScannedCustomer()) return TakeScanned(*card);
    switch (event.Code) {
    case ZoneCode::Choose: TouchRow(); break;
    case CardTouched: TouchCard(); break;
    case EventCode::Button: Press(event.KeyId, event.TouchY); break;
    default: return;
    }
    Draw();
}

void CustomerChooser::TouchRow() {
    const uint16_t row = List.SelectRow();
    if (row == Gridx::NoRow) return Close({Selected.Number, Card});
    Select(Listed[row].Number, MayOpenAccount);
}

void CustomerChooser::TouchCard() {
    const uint16_t row = Cards.SelectRow();
    Card = row == Gridx::NoRow ? 0 : static_cast<uint16_t>(Cards.Rows[row].Cells.back().Value);
}

void CustomerChooser::TakeScanned(const Stringx& code) {
    CCardCursor card;
    card.FindByCode(code);
    if (WithCards) return Close({card.Record.Holder, card.Number});
    ShowAmongHisLetter(card.Record.Holder, true);
    Draw();
}

void CustomerChooser::Press(uint16_t button, int y) {
    switch (button) {
    case Leave: return Close({});
    case Take:
    case Choose: return Close({Selected.Number, Card});
    case Account: return Board().Type == SmallBoard ? Buzzer_BeepLong() : Close({Selected.Number, Card, true});
    case New: return Create();
    case Back: return Select(0, false);
    case Up:
    case Down:
        button == Up ? List.PageUp(false) : List.PageDown(false);
        Column.Forget();
        return Select(0, false);
    case Letters:
        if (const auto letter = Column.Touch((y - At.Letters.Y) / At.LetterStep)) Fill(Customers_OfLetter(*letter));
        return;
    case Edit:
        if (Customer_EditPage(Selected, By)) ShowAmongHisLetter(Selected.Number, MayOpenAccount);
        return;
    default: Search(button);
    }
}

void CustomerChooser::Search(uint16_t button) {
    constexpr KeyRules code{.Most = 21};
    KeyboardQuestion question{.Title = "", .Page = KeyboardPage::Capitals};
    if (button == ByTelephone) {
        const Stringx title("|t / |t",
                            {Dict_Text({Diz_Cliente, "TEL. #      "}), Dict_Text({Diz_Cliente, "TEL. 2 #    "})});
        question = {.Title = title, .Page = KeyboardPage::Telephone, .Rules = code};
    } else if (button == ByVatNumber) {
        question = {.Title = Word("Vat Code 2:"), .Page = KeyboardPage::Amount, .Rules = code};
    }
    const auto typed = Keyboard_Ask(question);
    if (!typed) return;
    if (button == ByName) return Fill(Customers_Containing(typed->Text));

    if (button == ByTelephone)
        if (auto sharing = Customers_WithTelephone(typed->Text); sharing.size() > 1) return Fill(std::move(sharing));

    CCustomerCursor found;
    const bool isFound = button == ByVatNumber ? found.FindByVatCode1(typed->Text)
                                               : found.FindByTel1(typed->Text) || found.FindByTel2(typed->Text);
    if (!isFound) return Tell(CustomerSays::NoCustomer);
    ShowAmongHisLetter(found.Number, true);
    WasSearched = true;
}

void CustomerChooser::Create() {
    const NewCustomer made = Customer_NewPage(By);
    switch (made.Outcome) {
    case NewCustomer::Left:
    case NewCustomer::Nameless:
    case NewCustomer::Saved: return Close({made.Number});
    case NewCustomer::TableFull: return Tell(CustomerSays::TableFull, {Dict_Text({Diz_Cliente, "CUSTOMER    "})});
    case NewCustomer::CodeTaken:
        ShowAmongHisLetter(made.Number, MayOpenAccount);
        Draw();
        Tell(CustomerSays::CodeTaken, {Selected.Name});
    }
}

} // namespace

CustomerChoice Customer_Screen(const CWaiterCursor& by, bool mayOpenAccount, bool withCards) {
    Places layout{};
    const auto file = File_Read(SkinFile("CustomerBkg.bin"));
    if (file && file->size() >= sizeof layout) std::copy_n(file->begin(), sizeof layout, RoomOf(layout).begin());
    if (layout.LetterStep == 0 || layout.RowCount == 0) return Buzzer_BeepLong(), CustomerChoice{};
    if (!CCustomerCursor().First()) Tell(CustomerSays::NoCustomer);
    return CustomerChooser(layout, by, mayOpenAccount, withCards).Run();
}
