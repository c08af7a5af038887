/*
 * Runs the screen on which a bill is paid part by part. On turns keys into commands, Obey carries
 * them out on the PartPayment, and Show redraws everything from it. Payments are entered through
 * PartSale, a second Sale around the current part, and Payment.TakePayments has to follow so that
 * the part takes note of them. Close has Part_Close settle one part, or one after the other when
 * ClosesAll is set. The sale's own bill is brought up to date in GoBack, or in SetTold after a
 * printout.
 */
#include "sale/pay/PaymentScreen.h"

#include "bill/BillDesk.h"
#include "bill/TrackPayments.h"
#include "core/board/Buzzer.h"
#include "customers/CustomerChooser.h"
#include "customers/CustomerMessages.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/BillNumbers.h"
#include "data/keys/KeyPages.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Cards.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/input/OperatorKey.h"
#include "gui/input/Touch.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "gui/widgets/Button.h"
#include "gui/widgets/EditField.h"
#include "gui/widgets/PopupMenu.h"
#include "platform/BoardTraits.h"
#include "sale/close/Finalise.h"
#include "sale/keypages/KeyLayerFill.h"
#include "sale/pay/PartClose.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/PaymentFields.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyAcceptance.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleCommands.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SalesPage.h"
#include "sale/screen/ScannedCode.h"
#include "sale/screen/WaiterRights.h"
#include "zones/PaymentKeys.h"
#include "zones/Screens.h"

#include <deque>

namespace {

constexpr Msg Sure{39, "Confirm ?"};
// Identifiers of the buttons, as Press receives them in KeyId. LineButton stands for all payment
// lines; the line itself comes in the event's value.
enum : uint16_t { LeaveButton = 1, NoCustomerButton = 54, AllPartsButton = 55, OnePartButton = 56, LineButton = 237 };
enum : uint16_t { Fewer = 217, More = 218, AsTyped = 243 }; // values of the keys that count
constexpr int NoLine = -1;

// One up, one down, or unchanged for another key, and kept between 1 and most: Fewer at 1 stays 1,
// and More at 15 parts stays 15.
int Counted(int count, uint16_t key, int most) { return std::clamp(count + (key == More) - (key == Fewer), 1, most); }

// Owns the payment from the first key to leaving. Two sales share one event and one entry: TheSale
// holds the bill as it came in, PartSale the part now being paid.
class PaymentScreen : public Screen {
public:
    // The number of parts is taken out of the entry's InUse, which is left at 0 so that it counts
    // once. Its low four bits are used, 0 to 15, and 0 takes as many parts as the bill has left.
    explicit PaymentScreen(Sale& sale)
        : TheSale(sale), Entry(sale.Entry), Page(*sale.Event.KeyLayerPanel), Panel(Page),
          Payment(sale.Bill, std::exchange(sale.Entry.InUse, 0) & PartPayment::MostParts), PartSale{sale.Event,
                                                                                                    Payment.Part,
                                                                                                    sale.Entry} {}

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    bool TakesKeys() const override { return true; }

    void CreateButtons();
    void Obey(EventRecord&);
    void Press(const EventRecord&);
    // The two Takes methods tell the guest's problem themselves, so a caller that gets false just
    // stops.
    bool TakesMore() const;
    int64_t TypedAmount() const { return Reg_CashGiven(Entry); }
    bool TakesTyped();
    void Tender();
    void TakeVoucher();
    void TakeScanned();
    void Clear(EventRecord&);
    void ChooseCustomer();
    void CountMeals(uint16_t key);
    void ChooseText(int line);
    void AskShare();
    bool IsMeant(uint16_t document, int32_t due) const;
    void Close(uint16_t document);
    void LeavePaid(int32_t total, int32_t change);
    void SetTold();
    // What is added to the sums when one guest pays for all. It is 0 otherwise, so due, change and
    // display use the same formulas in both cases.
    int32_t Others() const { return ClosesAll ? Payment.OthersDue() : 0; }
    // A bill that belongs to no table can't be left once a part is closed, as its open parts would
    // have nowhere to wait.
    bool MayLeave() const { return IsTableBill(Payment.Bill) || !Payment.HasClosedParts(); }
    void GoBack();
    void Show();

    Sale& TheSale;
    RegEntry& Entry;
    KeypadLayoutRecord& Page;
    CKeyLayerPanel Panel;
    // Has to be declared before PartSale, which is bound to its Part on construction.
    PartPayment Payment;
    Sale PartSale;
    // Filled in Enter, because the fields need the places of a loaded page.
    std::optional<PaymentFields> Fields;
    CButton Back, NoCustomer, AllParts, OnePart;
    // A deque leaves its buttons where they are when another is added at the end; each is shown
    // right after it is made.
    std::deque<CButton> Documents;
    int SelectedLine = NoLine;
    bool ClosesAll = false;
};

void PaymentScreen::Enter(EventRecord& event) {
    const bool isDue = Payment.Bill.RowCount != 0;
    // A bill without rows, or a page that can't be loaded, leads back to the sales page before
    // anything here is drawn. Fields stays empty then.
    if (!isDue || !Panel.Load(KeyPage_Number(KeyPage::Payment), PanelStyle::Payments))
        return Screen_GoTo(event, Screens::Sales);
    SaleView().Hide();
    OrderView_ShowWhose(Payment.Bill);
    Panel.Fill(KeyLayer_Payments());
    Reg_PlaceNumberField(Page, {Page.PayFieldX, Page.PayFieldY});
    RegNumberField.Clear();
    // Comes after Load, since the constructor reads the places of the keys.
    Fields.emplace(Page);
    // While a table is being split its number comes from the system data, as the bill at hand may
    // not carry it.
    const uint16_t table = SystemData.PendingTable ? SystemData.PendingTable : Payment.Bill.Number;
    if (IsTableNumber(table)) Fields->Number.SetText(Stringx("|I", {table}));
    CreateButtons();
    Reg_ResetEntry(event, Entry);
    Show();
}

void PaymentScreen::CreateButtons() {
    const auto at = [&](size_t key) { return Rect{Page.Keys[key].Place.X0, Page.Keys[key].Place.Y0, 0, 0}; };
    Back.Create({LeaveButton, at(PaymentKeys::Leave), 506});
    NoCustomer.Create({NoCustomerButton, at(PaymentKeys::NoCustomer), 523});
    // This button and the next lie on the same key. Show keeps one of them visible, according to
    // ClosesAll.
    AllParts.Create({AllPartsButton, at(PaymentKeys::AllParts), 524});
    OnePart.Create({OnePartButton, at(PaymentKeys::AllParts), 525});
    // Limited both by the keys the page has and by the range of indices kept for documents;
    // further documents get no button.
    const size_t room = std::min<size_t>(Page.DocumentKeyCount, PaymentKeys::DocumentLast - PaymentKeys::Document + 1);
    for (const auto& document : Table<DocumentRecord>()) {
        if (!Document_HasKeyFor(Payment.Bill, document.Record) || Documents.size() == room) continue;
        const ZoneEvent closes{static_cast<uint8_t>(Command::Document), 0, document.Number};
        // The count of buttons made so far is the index of the next key, so documents that are
        // passed over leave no gap.
        const Rect place = at(PaymentKeys::Document + Documents.size());
        Documents.emplace_back(ButtonSpec{0, place, 53, {}, Text(document.Record.Name), closes}).Show();
    }
}

void PaymentScreen::Turn(EventRecord& event) {
    // When the operator's key no longer holds, the screen closes by itself, but not where leaving
    // is barred.
    if (event.Running && !OperatorKey_Check() && MayLeave()) GoBack();
}

void PaymentScreen::On(EventRecord& event) {
    if (event.Code == EventCode::PanelKey || event.Code == EventCode::Typed) {
        CommandRecord command{};
        // Rewrites the event as a command, which is what Obey looks at.
        Reg_AcceptCommand(event, command, Entry);
    }
    Obey(event);
    // A command may have led to another screen, and then nothing more may be drawn here.
    if (event.Running) Show();
}

void PaymentScreen::Obey(EventRecord& event) {
    // Cases that return keep what has been typed and the marked line, as digits and buttons must.
    // Those that break have used up the input, and both are reset below.
    if (event.Code == EventCode::Button) return Press(event);
    switch (static_cast<Command>(event.Code)) {
    case Command::Digit: return Reg_EnterDigit(event, Entry, RegNumberField);
    case Command::DecimalPoint: SaleCommand_Run(PartSale); return;
    case Command::Price: Reg_TakePrice(event, Entry, RegNumberField); return;
    case Command::Refused: return App_ShowMessage(event, static_cast<StatusText>(event.RefusalCode));
    case Command::CapturedText: return TakeScanned();
    case Command::Payment: Tender(); break;
    case Command::MealVoucher: TakeVoucher(); break;
    case Command::Clear: Clear(event); break;
    case Command::Customer: ChooseCustomer(); break;
    case Command::Document: Close(event.KeyId); break;
    case Command::Done: AskShare(); break;
    case Command::Track: Payment.SetParts(Counted(Payment.Bill.PartsOpen, event.KeyId, PartPayment::MostParts)); break;
    case Command::Covers: Payment.Covers = Counted(Payment.Covers, event.KeyId, PartPayment::MostCount); break;
    case Command::MenuSet: CountMeals(event.KeyId); break;
    case Command::InfoLine: ChooseText(event.KeyId); break;
    default: return;
    }
    SelectedLine = NoLine;
    Reg_ResetEntry(event, Entry);
}

void PaymentScreen::Press(const EventRecord& event) {
    if (Panel.TurnPage(event)) return;
    const int line = event.Value >> 16 & 0xFF;
    switch (event.KeyId) {
    case LeaveButton: return GoBack();
    case NoCustomerButton: return Payment.SetCustomer(0);
    case AllPartsButton:
        // Paying for all needs a bill without payments: a deposit belongs to the whole table and
        // can't be repeated for each part.
        ClosesAll = Payment.Bill.PaidTotal == 0;
        if (!ClosesAll) Tell(SaleSays::NotNow, {Word("a deposit was paid")});
        break;
    case OnePartButton: ClosesAll = false; break;
    // A second touch on the marked line takes the mark off.
    case LineButton: SelectedLine = line == SelectedLine ? NoLine : line; break;
    }
}

// Tells why not.
bool PaymentScreen::TakesMore() const {
    if (Payment.TakesPayments()) return true;
    // If something is still due, the part has no room for another payment row; otherwise it is
    // paid already.
    const bool isDue = Payment.Part.PaidTotal < Payment.Part.RunningTotal;
    Tell(isDue ? SaleSays::BillFull : KeySays::PaidAlready);
    return false;
}

void PaymentScreen::Tender() {
    // An unknown payment number is dropped without a message, before anything is entered.
    if (!TakesMore() || !CPaymentCursor().Read(TheSale.Event.KeyId)) return;
    if (Bill_AddPayment(PartSale) == PaymentResult::TooMuch) Tell(SaleSays::WrongValue);
    // Follows a refused payment as well, so that the part agrees with its rows in either case.
    Payment.TakePayments();
}

// As on the sales page: what is typed before a document is the cash that the guest gives.
bool PaymentScreen::TakesTyped() {
    const bool isTyped = Entry.Number || Entry.PriceTaken;
    // Nothing typed is no obstacle: the document then closes with the payments already entered.
    if (!isTyped) return true;
    if (!TakesMore()) return false;
    const int64_t given = TypedAmount();
    // With 1000 for this part and 2000 for the others 3000 is due. If one pays for all, a typed
    // 2500 is not entered at all but refused against the 3000.
    const int32_t due = Payment.Part.RunningTotal - Payment.Part.PaidTotal + Others();
    const bool isForAll = !ClosesAll || given >= due;
    const PaymentResult paid = isForAll ? Bill_PayEnteredAmount(PartSale) : PaymentResult::Nothing;
    Payment.TakePayments();
    if (paid == PaymentResult::Nothing || paid == PaymentResult::TooMuch) Bill_RefuseCash(PartSale, given, due);
    return paid == PaymentResult::Added;
}

void PaymentScreen::TakeVoucher() {
    // Noted before the voucher is entered, as the entry is changed on the way.
    const bool isScanned = Entry.MealVoucher;
    if (TakesMore() && Reg_ChooseMealVoucher(PartSale)) Tender();
    if (isScanned) Ticket_WithdrawUnpaid(Payment.Part); // one that was refused pays another time
    Entry.MealVoucher = 0;
}

// Only what pays: other codes would sell, or open a table, in the middle of a payment.
void PaymentScreen::TakeScanned() {
    const Stringx code = TheSale.Event.CaptureText;
    CCardCursor card;
    const bool isKnown = card.FindByCode(code) && !card.Record.Disabled;
    const bool isCard = isKnown && card.Record.Type == CardType::CashLess;
    // Either a ticket that can be parsed, or a coupon that pays and whose code belongs to no
    // usable card.
    const bool isVoucher = TicketCode_Parse(code.View()) || (!isKnown && Coupon_Pays(code.View()));
    // A card that exists but doesn't pay is told differently from a code nobody knows.
    if (!isCard && !isVoucher) return Tell(isKnown ? SaleSays::NotNow : KeySays::NoCard);
    const auto credit = isCard ? Card_Credit(card.Number) : std::nullopt;
    if (isCard && !credit) return Tell(SaleSays::Failure); // its server has not answered
    if (isCard && *credit < 1) return Bill_TellPayments(PaymentCheck::CardTooLow);
    if (Reg_ScannedCode(PartSale) && isCard) {
        // The part has to know the new card row before the amounts are shared out over its cards.
        // The call at the end then takes over what that has changed.
        Payment.TakePayments();
        Track_PayWithCards(Payment.Part, Card_Credit);
    }
    Payment.TakePayments();
}

void PaymentScreen::Clear(EventRecord& event) {
    // While a message stands, the key clears that alone and no payment is touched.
    if (event.RefusalCode) return App_ClearMessage(event);
    // A deposit was stored before the guests began to pay, so taking it off needs the right to
    // refund.
    if (Payment.IsDeposit(SelectedLine) && !MayOrTell(PartSale, Right::VoidRefund)) return;
    Payment.RemovePayment(SelectedLine);
}

void PaymentScreen::ChooseCustomer() {
    CWaiterCursor waiter;
    waiter.Read(Payment.Bill.CurrentOperator);
    // A typed number goes before the list of customers, which opens when none was typed.
    const uint32_t number = Entry.Number ? Entry.Number : Customer_Screen(waiter, false).Customer;
    if (number == 0) return; // he only looked: another button takes the customer off
    // Customer numbers have 16 bits. 65537 would be cut down to customer 1, so a larger number
    // becomes 0, which is no customer, and is told as a wrong value.
    Payment.SetCustomer(number > 0xFFFF ? 0 : static_cast<uint16_t>(number));
    if (Payment.Customer.Number == 0) Tell(SaleSays::WrongValue);
}

void PaymentScreen::CountMeals(uint16_t key) {
    // A typed count is taken from 1 to 99; outside of that the old one stays.
    if (key == AsTyped && (Entry.Number == 0 || Entry.Number > PartPayment::MostCount)) return;
    Payment.Meals =
        key == AsTyped ? static_cast<int>(Entry.Number) : Counted(Payment.Meals, key, PartPayment::MostCount);
    // Covers follow the meals, but not the other way round: their own keys change Covers alone.
    Payment.Covers = Payment.Meals;
}

void PaymentScreen::ChooseText(int line) {
    const int code = PaymentFields::CodeOnLine(Payment.Current(), line);
    // An empty VAT line has no code and opens no menu.
    if (code < 0) return;
    CPopupMenu menu;
    // Menu values start at 1 and the stored texts at 0, hence the 1 taken off again when the
    // choice is saved.
    for (int text = 0; text < PartPayment::TextCount; ++text) menu.AddItem(1, PartPayment::LineText(text), text + 1);
    menu.Load(1);
    const Rect place = Page.Keys[PaymentKeys::VatText + line].Place;
    const auto chosen = menu.Run(place.X0, place.Y0, Stringx("|E %", {+Setup().VatRates[code]}), true);
    // The same choice of index as in ShowVat: under a single VAT the text is kept for code 0,
    // though the menu's title has the rate of the real code. The setting is in the system data and
    // so outlasts this bill.
    const int shown = Payment.Current().SingleVat == NoVat ? code : 0;
    if (chosen) SystemData_Change([&](SystemDataRecord& data) { data.VatLineTexts[shown] = uint8_t(*chosen - 1); });
}

void PaymentScreen::AskShare() {
    const auto typed = static_cast<int32_t>(RowAmount(TypedAmount()));
    // Without a typed amount it is asked for. Cancelling gives 0, which changes nothing.
    const int32_t amount = typed ? typed : AskAmount(Word("Amount").CStr(), MostAmount).value_or(0);
    if (amount == 0) return;
    const PartPayment::Share share = Payment.CheckShare(amount);
    if (share == PartPayment::Share::Wrong || (share == PartPayment::Share::AboveAll && Board().Reduced)) {
        Buzzer_BeepLong();
        // With one open part there is nobody to bear the rest, so the message says what to do
        // first.
        const bool isLast = share == PartPayment::Share::Wrong && Payment.Bill.PartsOpen == 1;
        return isLast ? Tell(SaleSays::NotNow, {Word("first add a part")}) : Tell(SaleSays::WrongValue);
    }
    // A share above all that is due is taken only after a confirmation, and on a reduced board it
    // was refused above.
    if (share == PartPayment::Share::Fine || Confirm(Sure)) Payment.SetShare(amount);
}

// A regular is named for his discount, too, and his account's key may lie where the sales page has "Receipt".
bool PaymentScreen::IsMeant(uint16_t number, int32_t due) const {
    CDocumentCursor document;
    const CCustomerCursor& customer = Payment.Customer;
    // The question is put for a suspended document with a customer; everything else goes on
    // unasked.
    if (!document.Read(number) || !document.Record.Suspended || customer.Number == 0) return true;
    return Confirm(CustomerSays::SureOfAmount,
                   {Stringx("|t: |t", {document.Name, customer.Name}), due, Dict_Text({Diz_Msg, "Confirm ?"})});
}

// Enters typed cash first, then checks and closes. Each refusal before the loop leaves the part
// open.
void PaymentScreen::Close(uint16_t document) {
    if (!TakesTyped()) return;
    if (ClosesAll && !Payment.PaysOthersAlike()) return Tell(SaleSays::NotNow, {Word("pay each part by itself")});
    // Total and change are read before the loop, because closing moves Payment on to the next part
    // and the figures of this one are gone.
    const int32_t due = Payment.Part.RunningTotal + Others();
    if (!IsMeant(document, due)) return;
    const int32_t change = std::max(PaymentFields::Change(Payment.Part, Others()), 0);
    PartClosed result;
    // With ClosesAll it goes on while parts are settled and some are open. A result other than
    // Settled stops it, with the parts closed so far remaining closed.
    do {
        result = Part_Close(TheSale.Event, Entry, Payment, document, ClosesAll);
    } while (result == PartClosed::Settled && ClosesAll && !Payment.IsPaid());
    if (result == PartClosed::Printed) SetTold();
    if (Payment.IsPaid() && ClosesAll) return LeavePaid(due, change);
    // After a printout for all the guests take their time, so the screen is left although nothing
    // is paid. A single part that was printed stays here.
    if (Payment.IsPaid() || (result == PartClosed::Printed && ClosesAll)) return GoBack();
    Reg_ResetEntry(TheSale.Event, Entry);
    if (result == PartClosed::Settled) Touch_ChangeScreen(); // a second tap would close the next guest's part, too
    if (result == PartClosed::NeedsCustomer) ChooseCustomer();
}

// Whoever paid for all reads it as the total of one bill.
void PaymentScreen::LeavePaid(int32_t total, int32_t change) {
    // Total and change of the whole go with the event, since the last part's own would tell one
    // share.
    TheSale.Event.ClosedTotal = total;
    TheSale.Event.ClosedChange = change;
    // The way back comes first, and the amounts are then shown on the sales view.
    GoBack();
    SaleView().ShowChange(total, change);
}

// The guests have it on paper what they owe. Once one of them has paid, nobody can change the bill.
void PaymentScreen::SetTold() {
    TrackRecord& bill = TheSale.Bill;
    // With a closed part the bill in the sale is out of date, so it must not be stored as told.
    if (Payment.HasClosedParts()) return;
    // No part has been paid yet, so the bill goes back to the state before parts were counted.
    bill.PartsClosed = 0;
    Promotions_TellLost(bill, false);
    Track_SetTold(bill, bill);
    if (IsTableBill(bill)) Bills().Store(bill); // else it goes back to its table
}

void PaymentScreen::GoBack() {
    EventRecord& event = TheSale.Event;
    // Payments entered for a part that was not closed are dropped with it.
    if (!Payment.IsPaid()) Payment.DropPayments();
    Reg_ResetEntry(event, Entry);
    // A pending table means that a split is under way, and that screen takes over again.
    Screen_GoTo(event, SystemData.PendingTable ? Screens::TableSplit : Screens::Sales);
    // If nothing was closed, the sale keeps its bill and only the count of parts is reset.
    if (!Payment.HasClosedParts()) {
        TheSale.Bill.PartsClosed = 0;
    } else if (SystemData.PendingTable) {
        // During a split the sale's copy is emptied, as it still shows the bill from before the
        // closed parts.
        Track_New(TheSale.Bill);
    } else {
        // Payment worked on a bill of its own, so what is left after the closed parts is copied
        // back before the table is left.
        TheSale.Bill = Payment.Bill;
        Reg_LeaveTable(event, TheSale.Bill, Entry);
        if (!Payment.IsPaid()) SaleView().ShowChange(0, 0); // the other parts are still owed
    }
}

void PaymentScreen::Show() {
    // A button is touched only when its state changes, which spares a redraw on each key.
    const auto showIf = [](CButton& button, bool on) { on == button.IsVisible() || button.Show(on); };
    const auto countKeys = [&](int fewer, int count, int most) {
        Page.Keys[fewer].On = count > 1;
        // The key for more has to follow the one for fewer directly in the page's numbering.
        Page.Keys[fewer + 1].On = count < most;
    };
    std::array<Stringx, VatCodes> texts;
    for (int code = 0; code < VatCodes; ++code) texts[code] = Payment.VatLine(code);
    // Drawing is held until the matching call at the end, so the many fields appear together.
    App.Hold(true);
    Fields->ShowPart(Payment.Current(), Payment.Customer, texts, Others());
    Fields->ShowPayments(Payment.Part, SelectedLine, Others());
    Fields->PartOf.SetText(Stringx("|i/|i", {Payment.Number(), +Payment.Bill.PartCount}));
    if (Page.Keys[PaymentKeys::CoverCount].Value == 1) Fields->Covers.SetText(Stringx("|2i", {Payment.Covers}));
    countKeys(PaymentKeys::FewerCovers, Payment.Covers, PartPayment::MostCount);
    countKeys(PaymentKeys::FewerMeals, Payment.Meals, PartPayment::MostCount);
    countKeys(PaymentKeys::FewerParts, Payment.Bill.PartsOpen, PartPayment::MostParts);
    showIf(Back, MayLeave());
    showIf(NoCustomer, Payment.Customer.Number != 0);
    // The two buttons share a place, so one is hidden before the other is shown; the other way
    // round, hiding could wipe the new one.
    showIf(ClosesAll ? AllParts : OnePart, false);
    showIf(ClosesAll ? OnePart : AllParts, true);
    App.Hold(false);
}

} // namespace

// The screen object lives for this one call, and so do the part, its fields and its buttons. What
// shall remain has been written to the sale by then.
void Payment_Screen(Sale& sale) { PaymentScreen(sale).Run(sale.Event); }
