#include "sale/screen/SalesScreen.h"

#include "bill/SalesDesk.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/TrackRecord.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Discounts.h"
#include "data/records/Waiters.h"
#include "data/store/Hooks.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/KeyReader.h"
#include "gui/input/Macros.h"
#include "gui/input/OperatorKey.h"
#include "gui/input/Touch.h"
#include "gui/keys/KeypadPage.h"
#include "gui/screen/Alarms.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "gui/widgets/EditField.h"
#include "platform/Thread.h"
#include "reports/PostedRequests.h"
#include "sale/keypages/CondimentPage.h"
#include "sale/screen/KeyAcceptance.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OperatorKey.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleCommands.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/SalesPage.h"
#include "sale/table/InHand.h"
#include "sale/table/MenuSets.h"
#include "sale/table/PriceLists.h"
#include "sale/table/split/TableSplitScreen.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

// What the keys say of the items on them.
struct ItemNews {
    uint8_t Prices = Setup().ShowPluPrice ? SystemData.PriceLevel : uint8_t{0};
    uint8_t Data = SystemData_GetCycle();
    std::vector<StockEntry> FewLeft = Stock().UnderStock();

    bool operator==(const ItemNews& other) const {
        return Prices == other.Prices && Data == other.Data &&
               std::ranges::equal(ArrayBytes(FewLeft), ArrayBytes(other.FewLeft));
    }
};

void Become(EventRecord& event, Command command, uint16_t keyId = 0) {
    event.Code = static_cast<uint8_t>(command);
    event.KeyId = keyId;
    event.Value = keyId;
}

// Whom it serves, where, and at which prices. A subtotal has no number.
bool NamesItsOwn(const EventRecord& step) {
    constexpr Command names[] = {Command::Customer,    Command::Track,   Command::PriceList,
                                 Command::CourseLevel, Command::MenuSet, Command::Promotion};
    constexpr Command changes[] = {Command::PercentDiscount, Command::FixedDiscount, Command::PercentSurcharge,
                                   Command::FixedSurcharge};
    const auto code = static_cast<Command>(step.Code);
    if (std::ranges::count(names, code)) return step.KeyId != 0;
    if (code == Command::Subtotal) return true;
    CDiscountCursor change;
    return std::ranges::count(changes, code) && change.Read(step.KeyId) && change.Record.Value;
}

class SalesScreen : public Screen {
public:
    explicit SalesScreen(Sale& sale) : TheSale(sale), Entry(sale.Entry), Bill(sale.Bill) {}

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    void Ticked(EventRecord&, TickResult) override;
    void Redraw(PageKind);
    void FollowItems();
    void Leave(EventRecord&) override {
        if (Bill.CurrentOperator == 0) RegNumberField.Clear(); // or whoever comes next signs on with a code left there
        InHand_Keep(Bill);
    }
    bool TakesKeys() const override { return true; }

    void ShowPage();
    void LeaveWithoutPage(EventRecord&);
    void Obey(EventRecord&);
    bool HasCode(const EventRecord&) const;
    bool TakeLetter(EventRecord&);
    bool OtherSource(EventRecord&);
    void ObeyBesideNumber(EventRecord&);
    void HearClock(EventRecord&);
    bool OperatorKeyMoved();
    bool HasLeft();
    bool IsLeftAlone() const { return Bill.CurrentOperator == 0 && !Till_IsClient(); } // the start page closes its day
    void RemindOfReports(EventRecord&);

    Sale& TheSale;
    RegEntry& Entry;
    TrackRecord& Bill;
    uint32_t QuietSince = 0; // ticks; 0: the till is in use
    ItemNews OnKeys;
};

void SalesScreen::Enter(EventRecord& event) {
    event.CaptureLength = 0;
    event.CaptureText[0] = '\0';
    const bool isForSale = event.NextScreen == Screens::Sales || event.NextScreen == Screens::CardBalance;
    if (!isForSale) Event_ForgetScanned(); // it was meant for the screen before
    App_SetIdleViaBuzzer(!Setup().TouchBeepOff);
    if (!event.PendingCode) Reg_ResetEntry(event, Entry); // what was typed was for the screen before
    const auto signOn = static_cast<uint8_t>(Command::Operator);
    if (Bill.CurrentOperator == 0 && !event.PendingCode && Setup().LogonMode == Logon::FreeAccess)
        Screen_Post(event, SameScreen, signOn, 0, 1, 1);
    OnKeys = {};
    if (event.PendingCode != signOn) ShowPage(); // else the one that the waiter begins with
    LeaveWithoutPage(event);
}

void SalesScreen::ShowPage() {
    if (Bill.CurrentOperator == 0)
        SalesPage_Show(TheSale, KeyPage::LogIn);
    else if (!SalesPage_Show(TheSale, KeyPage::Last))
        SalesPage_Show(TheSale, KeyPage::FirstChoice);
}

// A shop that has no key pages yet has no key to leave with either.
void SalesScreen::LeaveWithoutPage(EventRecord& event) {
    constexpr Msg noPage{14, "page failure"};
    if (!event.Running || event.PendingCode || !event.KeyLayerPanel->All().empty()) return;
    Tell(noPage);
    event.KeyId = 0;
    if (Bill.CurrentOperator)
        Reg_OperatorKey(TheSale, Screens::Start);
    else
        Screen_GoTo(event, Screens::Start);
}

void SalesScreen::Turn(EventRecord& event) {
    InHand_Keep(Bill);
    if (IsNewMinute) Report_ChangeFiscalYear(false); // whoever stays signed on sells in the new one
    if (IsNewMinute && (Setup().Server || IsLeftAlone())) RemindOfReports(event);
    // Many shops never see the start page, where the others do it.
    if (IsNewMinute && event.Running && !Reg_IsBusy(Bill) && FollowNewData()) {
        ShowPage(); // and what is being typed stays
        LeaveWithoutPage(event);
    }
    if (event.Running) FollowItems();
    if (IsNewMinute && event.Running) Redraw(PageKind::Rooms); // guests are expected by now, or have waited too long
    if (event.Code == EventCode::None && event.Running && OtherSource(event)) On(event);
}

// Commands that no finger has given.
bool SalesScreen::OtherSource(EventRecord& event) {
    if (Macro_PlayStep(event)) {
        if (Entry.DigitsTyped && Macro_BeginsCount()) { // "2" and a key for six bottles are 12, not 26
            Macro_StepBack();
            Become(event, Command::Quantity);
            return true;
        }
        if (Macro_HasNumber() || !NamesItsOwn(event)) return HasCode(event);
        ObeyBesideNumber(event);
        return false;
    }
    event.PriceListRight = false; // it was for a macro of the clock
    if (OperatorKeyMoved() || HasLeft() || Reg_IsShutOut(Bill)) {
        if (event.RefusalCode) App_ClearMessage(event);
        Reg_ResetEntry(event, Entry);                            // a typed number would name another waiter
        if (SystemData.PendingTable) TableScreen_TakeBack(Bill); // nobody is there to go back with it
        Become(event, Command::Operator);
        return true;
    }
    if (Event_TakeScanned(event)) return true;
    HearClock(event);
    return false;
}

// What was typed before the key that plays counts the items that follow, or is the guest's money.
void SalesScreen::ObeyBesideNumber(EventRecord& event) {
    const RegEntry typed = Entry;
    const Stringx shown = RegNumberField.GetText();
    const bool hasItems = Macro_IsPlaying();
    Reg_ResetEntry(event, Entry);
    On(event);
    if (hasItems && !Macro_IsPlaying()) return; // they were for a table that is not open
    if (shown.IsEmpty() || !event.Running || event.PendingCode) return;
    const uint8_t subtotal = Entry.SubtotalShown; // a discount ends it
    static_cast<TypedNumber&>(Entry) = typed;
    Entry.SubtotalShown = subtotal;
    Entry.Quantity = typed.Quantity;
    Entry.Price = typed.Price;
    RegNumberField.Append(shown.View());
}

// It posts what is to be done. A menu or a macro waits for the waiter whom it is made for, and for the key that follows
// his number: it would take that for its own.
void SalesScreen::HearClock(EventRecord& event) {
    constexpr auto reports = static_cast<uint16_t>(AlarmKind::Report), macros = static_cast<uint16_t>(AlarmKind::Macro);
    const bool isFree = Bill.CurrentOperator && RegNumberField.GetText().IsEmpty();
    if (const uint8_t menu = isFree ? MenuSet_TakeBegun() : uint8_t{0})
        return Screen_Post(event, SameScreen, static_cast<uint8_t>(Command::PostedRequest), 0,
                           static_cast<uint16_t>(AlarmKind::Menu), menu);
    Alarms_CheckDue(event, isFree ? reports | macros : reports);
}

bool SalesScreen::OperatorKeyMoved() {
    const bool changed = OperatorKey_Poll() == KeyChange::Changed;
    return Bill.CurrentOperator ? changed || !OperatorKey_Check() : changed && OperatorKey_OnReader();
}

// Some shops sign off a waiter who does nothing.
bool SalesScreen::HasLeft() {
    constexpr uint32_t minutes[] = {0, 1, 5, 10};
    const uint32_t longest = minutes[Setup().AutoLogout] * 60'000;
    const bool isHere = SystemData.KeyLoginFlag && OperatorKey_OnReader();
    if (longest == 0 || Bill.CurrentOperator == 0 || Bill.RowCount || isHere) {
        QuietSince = 0;
        return false;
    }
    if (QuietSince == 0) QuietSince = Ticks_Now();
    return Ticks_Now() - QuietSince > longest;
}

void SalesScreen::RemindOfReports(EventRecord& event) {
    const auto due = Report_DueClosing();
    if (!due) return;
    if (Reg_IsBusy(Bill)) return Tell(due == ReportPeriod::Day ? KeySays::NeedsDailyZ : KeySays::NeedsMonthlyZ);
    Reg_LeaveTable(event, Bill, Entry);
    if (Bill.CurrentOperator) Sales().SignOff(Bill.CurrentOperator); // he may begin the next day at another till
    Bill.CurrentOperator = 0;
    Screen_GoTo(event, Screens::Start);
}

// Whoever looks at the first lines of a long bill goes on there.
void SalesScreen::Redraw(PageKind kind) {
    const KeypadLayoutRecord* page = TheSale.Event.KeyLayerPanel;
    if (!page || page->Kind != kind) return;
    const uint8_t top = Bill.ViewTop;
    SalesPage_Redraw(TheSale);
    Bill.ViewTop = top;
    OrderView_Refresh(TheSale);
}

// The next guest pays what the keys say, and can have what they offer: an hour may have begun since the last touch, and
// others sell the same dishes.
void SalesScreen::FollowItems() {
    if (IsNewMinute && Bill.CurrentOperator) PriceList_FollowHour(Bill);
    ItemNews news;
    if (news == OnKeys) return;
    OnKeys = std::move(news);
    Redraw(PageKind::Sales);
}

void SalesScreen::Ticked(EventRecord&, TickResult) {
    Redraw(PageKind::Rooms);
    OrderView_Refresh(TheSale);
}

void SalesScreen::On(EventRecord& event) {
    QuietSince = 0;
    // The books are damaged: nothing is sold until the start has looked at them.
    if (SystemData_Get().Nf525State != FiscalFault::None) return Program_End(event, ProgramEnd::Restart);
    switch (event.Code) {
    case EventCode::PanelKey: {
        CommandRecord command{};
        Reg_AcceptCommand(event, command, Entry);
        if (!HasCode(event)) return;
        break;
    }
    case EventCode::Typed:
        if (!TakeLetter(event)) return;
        break;
    case ZoneCode::PageUp:
    case ZoneCode::PageDown:
        event.KeyId = event.Code;
        event.Code = EventCode::Button;
        break;
    }
    Obey(event);
}

// A key that bears a waiter's name only names him: anybody can touch it.
bool SalesScreen::HasCode(const EventRecord& event) const {
    const bool signsOn = event.Code == static_cast<uint8_t>(Command::Operator) && event.KeyId &&
                         event.KeyId != Bill.CurrentOperator && !(Bill.CurrentOperator && IsTableBill(Bill));
    CWaiterCursor waiter;
    if (!signsOn || Setup().LogonMode == Logon::FreeAccess || !RegNumberField.GetTyped().IsEmpty() ||
        !waiter.Read(event.KeyId))
        return true;
    const auto code = Keyboard_Ask({.Title = waiter.Name, .Mode = KeyMode::Hidden});
    if (!code) return false;
    if (waiter.FindByCode(code->Text) == event.KeyId) return true;
    Tell(KeySays::NoWaiter);
    return false;
}

void SalesScreen::Obey(EventRecord& event) {
    if (event.Code == static_cast<uint8_t>(Command::Refused))
        return App_ShowMessage(event, static_cast<StatusText>(event.RefusalCode));
    if (event.Code == EventCode::Button) {
        if (!CondimentPage_Turn(event)) Reg_ScrollKey(TheSale);
        return;
    }
    const bool begins = event.Code == static_cast<uint8_t>(Command::Operator) && Bill.CurrentOperator == 0;
    const bool clearsNothing =
        event.Code == static_cast<uint8_t>(Command::Clear) && Bill.MarkedCount == 0 && !event.DoublePress;
    const CommandResult result = SaleCommand_Run(TheSale);
    const Command missing = clearsNothing && result == CommandResult::Refused ? Command::RowTouched : Command::None;
    SaleStatus::ShowPrepared(event.SendByMail ? Command::Email : Entry.ItemInquiry ? Command::ItemInfo : missing);
    const uint16_t next = event.PendingCode ? event.FollowUpPage : std::exchange(event.FollowUpPage, 0);
    if (result == CommandResult::NeedsLogIn || (begins && result == CommandResult::Refused)) {
        Reg_ResetEntry(event, Entry);
        if (event.Running && !SalesPage_Show(TheSale, KeyPage::LogIn)) Screen_GoTo(event, Screens::Start);
    } else if (result == CommandResult::Done && next && event.Running && !event.PendingCode && !event.RefusalCode) {
        SalesPage_Show(TheSale, next);
    }
    LeaveWithoutPage(event);
}

// False: the letter means nothing here.
bool SalesScreen::TakeLetter(EventRecord& event) {
    constexpr uint8_t backspace = 8, enter = '\r';
    const uint8_t letter = event.Arg;
    if (letter == KeyReader::SpecialKey) return false;
    if (letter == backspace || letter == '%') {
        Become(event, Command::Clear);
    } else if (letter >= '0' && letter <= '9') {
        Become(event, Command::Digit, letter);
    } else if (letter == ',' || letter == '.') {
        Become(event, Command::DecimalPoint);
    } else if (letter == enter && Bill.CurrentOperator == 0) {
        Become(event, Command::Operator);
    } else if (letter == enter &&
               RegNumberField.GetText().View().starts_with('+')) { // a code, typed in place of a reader
        const Stringx code = RegNumberField.GetText().Mid(1);
        Reg_ResetEntry(event, Entry);
        RegNumberField.Append(code.View());
        Become(event, Command::Barcode);
    } else {
        if (letter <= ' ') return false;
        RegNumberField.AddChar(static_cast<char>(letter));
        Entry.PlainEcho = 1; // it is no amount any more
        return false;
    }
    return true;
}

} // namespace

void SalesScreen_Run(Sale& sale) { SalesScreen(sale).Run(sale.Event); }
