#include "gui/screen/Screen.h"

#include "gui/draw/DrawText.h"
#include "gui/screen/Modal.h"
#include "gui/screen/News.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/StatusBar.h"

namespace {

bool TakeLayout(EventRecord& event, uint16_t screen) {
    event.Running = true;
    const bool loaded = ScreenLayout_Load(screen, CurrentLayout);
    for (int i = 0; i < event.DisabledZoneCount; i++) ScreenLayout_EnableZone(event.FirstDisabledZone + i, false);
    event.DisabledZoneCount = 0;
    const LayoutHeader& header = CurrentLayout.Header;
    Screen_SetOrigin(header.X, header.Y, header.Width, header.Height);
    return loaded;
}

bool TakeNextScreen(EventRecord& event) {
    std::swap(event.CurScreen, event.NextScreen);
    return TakeLayout(event, event.CurScreen);
}

void DrawEntered(EventRecord& event, uint16_t background, int x, int y) {
    const EnterMode mode = event.Enter;
    event.Enter = EnterMode::Draw;
    if (mode == EnterMode::KeepPicture) return;
    if (mode == EnterMode::SaveThenDraw) ScreenLayout_Save(true, false);
    Screen_DrawBackground(x == LayoutPlace ? Origin.X : x, y == LayoutPlace ? Origin.Y : y, Origin.Width, Origin.Height,
                          background);
}

void MoveOrigin(int x, int y) {
    if (x != LayoutPlace) Origin.X = x;
    if (y != LayoutPlace) Origin.Y = y;
}

void Navigate(EventRecord& event) {
    event.Code = EventCode::None;
    event.ZoneIndex = EventRecord::Navigated;
}

} // namespace

bool Screen_Enter(EventRecord& event, int x, int y) {
    if (!TakeNextScreen(event)) return false;
    DrawEntered(event, event.CurScreen, x, y);
    return true;
}

bool Screen_EnterWithBackground(uint16_t background, EventRecord& event) {
    if (!TakeNextScreen(event)) return false;
    DrawEntered(event, background == SameScreen ? event.CurScreen : background, LayoutPlace, LayoutPlace);
    return true;
}

bool Screen_EnterAt(EventRecord& event, int x, int y, bool save) {
    if (save) ScreenLayout_Save(false, true);
    if (!TakeNextScreen(event)) return false;
    MoveOrigin(x, y);
    DrawEntered(event, event.CurScreen, LayoutPlace, LayoutPlace);
    return true;
}

bool Screen_LoadLayout(EventRecord& event, uint16_t screen, int x, int y) {
    if (!TakeLayout(event, screen)) return false;
    MoveOrigin(x, y);
    Screen_DrawBackground(Origin.X, Origin.Y, Origin.Width, Origin.Height, screen);
    if (Screen_FillsDisplay()) StatusBar.Refresh(true);
    return true;
}

void Screen_GoTo(EventRecord& event, uint16_t screen) {
    event.NextScreen = screen;
    Screen_Leave(event);
}

void Screen_GoToKeyTarget(EventRecord& event) { Screen_GoTo(event, event.KeyId); }

void Screen_Leave(EventRecord& event) {
    event.Running = false;
    Navigate(event);
}

void Program_End(EventRecord& event, ProgramEnd how) {
    event.ScreenParam = static_cast<uint16_t>(how);
    Screen_GoTo(event, NoScreen);
}

void Screen_Post(EventRecord& event, uint16_t next, uint8_t pending, uint8_t arg, uint16_t keyId, uint32_t value) {
    event.PendingCode = pending;
    event.Arg = arg;
    event.KeyId = keyId;
    event.Value = value;
    if (next != SameScreen) {
        event.NextScreen = next;
        event.Running = false;
    }
    Navigate(event);
}

void Screen::Run(EventRecord& event) {
    Screen_Enter(event);
    const bool hadBand = StatusBar.Give(HasStatusBar()); // also while a dialog stands over the screen
    if (Screen_FillsDisplay() && HasStatusBar()) StatusBar.Refresh(true);
    Enter(event);
    Touch_ChangeScreen();
    while (event.Running) {
        const bool happened = Event_TakePending(event) || Event_Poll(event) || (TakesKeys() && Event_ReadKey(event));
        const TickResult news = Background_News();
        FollowNews(news);
        if (news != TickResult::Nothing) Ticked(event, news);
        IsNewMinute = HasStatusBar() && StatusBar.Refresh();
        const bool isCommand = happened && event.Code != EventCode::None; // what a turn hears itself it has done
        Turn(event);
        if (isCommand && event.Code != EventCode::None) On(event);
        if (event.Running) Pace();
    }
    Leave(event);
    StatusBar.Give(hadBand);
}
