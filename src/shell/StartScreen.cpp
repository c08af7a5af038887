/*
 * Asks who is at the till and sends that person on to the screen they want. Typed codes, captured
 * text and keys on the reader all end in LogIn, which looks for a waiter, a support command or
 * free access; Admit then checks the rights and leaves the screen. A tile touched before anybody
 * is known puts its goal into Wanted, where it waits for Admit or lapses. Between events, Turn
 * looks after idle jobs, the clock, due closings and report alarms.
 */
#include "shell/StartScreen.h"

#include "core/DateTime.h"
#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "customers/staff/Attendance.h"
#include "data/keys/Commands.h"
#include "data/records/Texts.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "fiscal/archive/ArchiveUpload.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/KeyReader.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Alarms.h"
#include "gui/screen/KeyEntry.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/StatusBar.h"
#include "gui/screen/StatusText.h"
#include "handheld/KeyItemRefresh.h"
#include "history/DocumentActions.h"
#include "history/Reopening.h"
#include "link/ServerWait.h"
#include "net/client/IdleJobs.h"
#include "platform/Thread.h"
#include "print/devices/CustomerDisplay.h"
#include "reports/PostedRequests.h"
#include "sale/bill/SeatBills.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "service/menu/ServiceMenu.h"
#include "service/packages/ManualPackage.h"
#include "service/support/Commands.h"
#include "shell/RemoteView.h"
#include "shell/ShellMessages.h"
#include "shell/StatusItems.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"
#include "zones/Theme.h"

namespace {

constexpr uint8_t ClockInOrOut = 216, PostedRequest = static_cast<uint8_t>(Command::PostedRequest);
constexpr uint8_t ClearKey = 24;
constexpr uint16_t LongestCode = 48;          // a support code, and an address behind it
constexpr uint32_t SupportSessionMs = 60'000; // that a technician's session lasts on this screen
constexpr uint32_t WishMs = 20'000;           // after which whoever touched a tile has walked away

constexpr const char* WeekDays[] = {"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"};
constexpr const char* Months[] = {"January", "February", "March",     "April",   "May",      "June",
                                  "July",    "August",   "September", "October", "November", "December"};

// Keys are read only where waiters sign on with them.
const char* Invitation() {
    return Setup().LogonMode == Logon::OperatorKey ? "Type your code or place your key" : "Type your code";
}

// The place of a text: a corner and a size.
Rect BoxOf(const TouchZone& zone) { return {zone.X0, zone.Y0, zone.X0 + zone.X1 - 1, zone.Y0 + zone.Y1 - 1}; }

// The layout also gives its face and size.
void DrawAt(uint8_t zone, const Stringx& text, Colour ink) {
    const TouchZone place = ScreenLayout_Zone(zone);
    const FontSpec font(static_cast<Face>(place.Code), place.Arg);
    DrawInBox(ClassCApp::ScreenLayer, BoxOf(place), text.View(), {font, ink, Theme::Tray, 'C', 'C'}, Breaks::Never);
}

void DrawDots(size_t count) {
    constexpr FontSpec dots(Face::Wingdings, 31);
    // In Wingdings the letter l is a filled circle. Only the count comes in here, so three
    // characters are drawn as "lll" and the code itself stays off the screen.
    constexpr char dot = 'l';
    DrawInBox(ClassCApp::ScreenLayer, BoxOf(ScreenLayout_Zone(StartZones::Code)), std::string(count, dot),
              {dots, Theme::White, Theme::Night, 'L', 'C'}, Breaks::Never);
}

// What the receipts begin with is what the guests call the shop.
void DrawShop() {
    uint8_t zone = StartZones::ShopName;
    for (uint16_t line = 1; line <= 16 && zone <= StartZones::ShopLine; line++) {
        TableCursor<HeaderFooterRecord> header;
        if (!header.Read(line) || header.Record.Disabled) continue;
        const Stringx text("|t", {header.Record.Text});
        if (text.View().find_first_not_of(' ') == text.View().npos) continue;
        DrawAt(zone, text, zone == StartZones::ShopName ? Theme::White : Theme::Soft);
        zone++;
    }
}

void CloseHelp() {
    const TouchZone key = ScreenLayout_Zone(StartZones::Help);
    App.DrawImage(ClassCApp::ScreenLayer, CImage(DataFolder(DataFolders::Icons) + "\\NoManual.bmp"), key.X0, key.Y0);
    // The picture alone would leave the key open to touches.
    ScreenLayout_EnableZone(StartZones::Help, false);
}

// Empty means that the screen needs no right, not that it is closed. MayEnter and the refusal in
// Admit both ask here, so the right that is checked is also the one that is named.
std::optional<Right> RightFor(uint16_t screen) {
    switch (screen) {
    case Screens::Reservations: return Right::Reservation;
    case Screens::CashReport: // the report menu has a key for it
    case Screens::ReportMenu: return Right::Reports;
    case Screens::MainMenu: return Right::Manager;
    default: return {};
    }
}

bool MayEnter(uint16_t n, const WaiterRecord& waiter, uint16_t screen) {
    if (screen != Screens::Sales && Waiter_IsShutOut(n, waiter)) return false; // the sale says so itself
    const auto needed = RightFor(screen);
    return !needed || May(waiter, *needed);
}

// What the last run had begun there
void FinishAtServer() {
    // Static because each run builds a new screen: what was left of the seat bills is ended at the
    // first successful log-on of the program, not at each return to this screen.
    static bool isFirst = true;
    Document_FinishPayBack();
    Reopening_Finish();
    if (std::exchange(isFirst, false)) SeatBills_EndLeft();
}

// Two values mean nobody. A test for 0 alone would take NoKey for a waiter's number.
bool IsWaiter(uint16_t found) { return found != 0 && found != CWaiterCursor::NoKey; }

class StartScreen : public Screen {
public:
    explicit StartScreen(Sale& sale) : TheSale(sale) {}

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    bool TakesKeys() const override { return true; }

    void DrawClock();
    void DrawUpload();
    void SetCode(const Stringx&);
    void Say(const char* text, Colour ink = Theme::Soft);
    void Refuse(const char* text);
    void TakeKey(EventRecord&, uint8_t key);
    void GoTo(EventRecord&, uint16_t screen);
    void LogIn(EventRecord&, Stringx code, bool ofKey = false); // no code: with the key on the reader
    void Admit(EventRecord&, const CWaiterCursor&, bool withKey);

    Sale& TheSale;
    ServiceWatch Disks;
    // Counted from the making of the screen; typing doesn't set it back.
    const uint32_t Since = Ticks_Now();
    Stringx Code;
    bool IsRefused = false;
    uint16_t Wanted = Screens::Sales; // where the person goes once the till knows who it is
    // The 0 does no harm before the first wish: the lapse in Turn then sets Wanted to Sales, which
    // it already is.
    uint32_t WantedSince = 0;
};

void StartScreen::Enter(EventRecord& event) {
    SaleView().Hide();
    Disks.Enter(event);
    // Disks.Enter may have ended the run, and then nothing more is drawn or finished here.
    if (!event.Running) return;
    if (ClientLink_LogOn()) FinishAtServer();
    // A linked till gets this from FinishAtServer once its log-on works; one that stands alone
    // does it here at each entry.
    if (!Till_Linked()) Reopening_Finish(); // a full disk may have room now
    KeyLayers_RunPending();
    KeyLayers_TellMissing();
    if (event.NextScreen == Screens::Sales) SupportSession_Set(""); // who comes from there is no technician
    // Both numbers go back to 0, or the last operator would still count as signed on.
    event.OperatorNumber = SystemData.OperatorNumber = 0;
    StatusBar.SetText(OperatorItem, "");
    StatusBar.SetText(TableItem, ""); // nobody's sale
    const bool isWatched = RemoteView_IsRunning() && Setup().RemoteAssistance == Assistance::Shown;
    StatusBar.SetText(ModeItem, isWatched ? Dict_Text({StatusTextTable, "REMOTE CONTROL"}) : Stringx(""));
    // A key that lies there since the last log-in doesn't log in again.
    SystemData.KeyLoginFlag = true;
    OperatorKey_Reset();
    // The result is dropped on purpose. This poll uses up the change that the reset makes of a key
    // on the reader, so the first poll in Turn finds nothing new.
    OperatorKey_Poll();
    DrawClock();
    DrawShop();
    DrawUpload();
    if (!Manual_IsInReach()) CloseHelp();
    Say(Invitation());
    // Turn asks for this only at a new minute; here a closing that fell due during a sale doesn't
    // have to wait for one.
    Report_CloseWhenDue();
    Report_ChangeFiscalYear(true);
}

void StartScreen::Turn(EventRecord& event) {
    Disks.Turn(event);
    if (Ticks_Now() - Since >= SupportSessionMs) SupportSession_Set("");
    // A wish lapses only while the field is empty. Reservations touched at 0 s turns back into
    // Sales at 20 s, but with one digit typed it stays until the code is used or cleared.
    if (Ticks_Now() - WantedSince >= WishMs && Code.IsEmpty()) Wanted = Screens::Sales;
    const IdleResult idle = PosLink_IdleTurn();
    // Both cases leave at once, since the event now holds the way out and the alarms and keys
    // below would work on it too.
    if (idle == IdleResult::Upgraded) return Program_End(event, ProgramEnd::Restart);
    if (idle == IdleResult::DataChanged) return Screen_GoTo(event, Screens::Start);
    KeyItems_RefreshIfChanged();
    if (IsNewMinute) {
        DrawClock();
        DrawUpload();
        Report_CloseWhenDue();
        Report_ChangeFiscalYear(false);
    }
    // Macros wait for the sale, which they are made for.
    if (event.Code == EventCode::None) Alarms_CheckDue(event, static_cast<uint16_t>(AlarmKind::Report));
    Stringx key;
    // Taking a key away is a change as well, so it must also be on the reader.
    if (OperatorKey_Poll(&key) == KeyChange::Changed && OperatorKey_OnReader()) LogIn(event, key, true);
}

void StartScreen::DrawClock() {
    CustomerDisplay_ShowIdle();
    const DateTime7 now = Time_GetSystem();
    DrawAt(StartZones::Time, Stringx("|2#:|2#", {now.Hour, now.Minute}), Theme::White);
    // Date_WeekDay has to give 0 for Monday to fit the table. Months count from 1, so March, the
    // 3, is read at index 2.
    const Stringx day = Dict_Text({Diz_Week, WeekDays[Date_WeekDay(now.Day, now.Month, now.Year)]});
    const Stringx month = Dict_Text({Diz_Calendario, Months[now.Month - 1]});
    DrawAt(StartZones::Date, Stringx("|t |i |t", {day, now.Day, month}), Theme::Soft);
}

// Whether the fiscal archives reach their server.
void StartScreen::DrawUpload() {
    if (Till_IsClient() || !NF525_IsSasUploadEnabled()) return;
    const TouchZone place = ScreenLayout_Zone(StartZones::Upload);
    const CImage icon(DataFolder(DataFolders::Icons) +
                          (SasUpload_HasFailed() ? "\\UploadFailed.bmp" : "\\UploadDone.bmp"),
                      PictureKey::Corner);
    // The icon is drawn transparently and would let the former one show through, so the box is
    // filled first.
    App.FillRect(ClassCApp::ScreenLayer, BoxOf(place), Theme::Tray);
    App.DrawImageTransparent(ClassCApp::ScreenLayer, icon, place.X0, place.Y0);
}

void StartScreen::SetCode(const Stringx& code) {
    // An empty code leaves a refusal standing, so that it can still be read after a clear key. The
    // first new character brings the invitation back.
    if (!code.IsEmpty() && std::exchange(IsRefused, false)) Say(Invitation());
    Code = code;
    DrawDots(Code.Length());
}

void StartScreen::Say(const char* text, Colour ink) {
    DrawAt(StartZones::Message, Stringx("|t", {Dict_Text({Diz_Msg, text})}), ink);
}

void StartScreen::Refuse(const char* text) {
    Say(text, Theme::Warn);
    IsRefused = true;
    Buzzer_BeepLong();
}

void StartScreen::On(EventRecord& event) {
    if (event.RefusalCode) App_ClearMessage(event);
    switch (event.Code) {
    case ZoneCode::Keypad: return TakeKey(event, event.Arg);
    case EventCode::Typed: return TakeKey(event, Event_TypedKey(event));
    // Goes to the log-in as a whole, without passing through Code.
    case EventCode::Captured: return LogIn(event, event.CaptureText);
    case ZoneCode::Leave: return GoTo(event, event.KeyId);
    case PostedRequest: return Report_HandlePostedRequest(TheSale.Event);
    // Screens::Start as a goal stands for clocking in or out: Admit recognises it and offers
    // attendance in place of another screen.
    case ClockInOrOut: return GoTo(event, Screens::Start); // whoever it is stays here
    case ZoneCode::Back:
        if (Confirm(ShellSays::SwitchOff)) Program_End(event, ProgramEnd::SwitchOff);
        return;
    }
}

void StartScreen::TakeKey(EventRecord& event, uint8_t key) {
    if (key == Key::Enter) return LogIn(event, Code);
    if (key == ClearKey || key == Key::Escape) {
        Wanted = Screens::Sales;
        SupportSession_Set(""); // a technician logs off
    }
    // Backspace empties the whole code too, not just its last character, but it keeps the wish and
    // the support session.
    if (key == ClearKey || key == Key::Escape || key == Key::Backspace) return SetCode("");
    // Letters and dots are taken because support commands are typed into the same field as
    // waiters' codes. Beyond 48 characters, further ones are ignored.
    if ((isalnum(key) || key == '.') && Code.Length() < LongestCode)
        SetCode(Code + std::string(1, static_cast<char>(key)));
}

void StartScreen::GoTo(EventRecord& event, uint16_t screen) {
    // These two open without a log-in.
    if (screen == Screens::Manual || screen == Screens::SupportAccess) return Screen_GoTo(event, screen);
    // Noted before the log-in, because Admit reads it there. With "12" already typed, a touch on
    // Reservations logs waiter 12 in and goes straight there; with nothing typed and no key or
    // free access, the person is invited and the wish waits.
    Wanted = screen;
    WantedSince = Ticks_Now();
    LogIn(event, Code);
}

// The code is passed by value because callers hand over Code itself, which the first step empties.
// A reference would find nothing left to look up.
void StartScreen::LogIn(EventRecord& event, Stringx code, bool ofKey) {
    SetCode("");
    if (code.IsEmpty()) {
        OperatorKey_Reset(); // a key that lies there is as good as a new one
        // After the reset a key on the reader counts as changed, so Enter on an empty field logs
        // in with it. Setting ofKey also keeps its text away from the support commands.
        ofKey = OperatorKey_Poll(&code) == KeyChange::Changed;
    }
    CWaiterCursor waiter;
    // Waiters come first, so a code that belongs to one is not tried as a support command.
    if (!ofKey && !IsWaiter(waiter.FindByCode(code)) && SupportCommand_Take(event, code)) return;
    const bool isFree = Setup().LogonMode == Logon::FreeAccess && code.IsEmpty(); // a code is somebody's
    // For a key this is the first look-up, as the condition above skips it. Free access needs an
    // empty code: a wrong 99 is refused and not let in as FreeWaiter.
    if (IsWaiter(waiter.FindByCode(code)) || (isFree && waiter.Read(FreeWaiter))) return Admit(event, waiter, ofKey);
    // With nothing entered, the invitation itself is repeated in the warning colour.
    Refuse(code.IsEmpty() ? Invitation() : "Waiter not Found !!");
}

void StartScreen::Admit(EventRecord& event, const CWaiterCursor& waiter, bool withKey) {
    // Taken and reset in one step before any return, so a refused person's wish doesn't pass to
    // the next one.
    const uint16_t screen = std::exchange(Wanted, Screens::Sales);
    if (screen == Screens::Start) return Attendance_Offer(waiter);
    if (!MayEnter(waiter.Number, waiter.Record, screen))
        return Tell(SaleSays::NotAllowed, {Waiter_Lacking(waiter, RightFor(screen))});
    // Set only after the checks, so a refused person leaves the flag and the operator as they
    // were.
    SystemData.KeyLoginFlag = withKey;
    event.OperatorNumber = waiter.Number;
    // Nobody sells before the fiscal files are in order again.
    if (SystemData_Get().Nf525State != FiscalFault::None) return Screen_GoTo(event, Screens::FiscalAccess);
    StatusBar.SetText(OperatorItem, waiter.Name);
    if (screen != Screens::Sales) return Screen_GoTo(event, screen);
    // The sale is given the waiter's number with the command, as it has to tell a waiter who is
    // shut out by itself.
    Screen_Post(event, Screens::Sales, static_cast<uint8_t>(Command::Operator), 0, waiter.Number, 0);
}

} // namespace

// Each call begins with an empty code, Sales as the goal and a new support time.
void StartScreen_Run(Sale& sale) { StartScreen(sale).Run(sale.Event); }
