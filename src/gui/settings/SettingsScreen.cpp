/*
 * Passes the events of a settings screen to the current panel, the button handler or the screen's
 * own code, then calls Update while the screen still runs. Enter adds the zones before Prepare,
 * because a panel shown there already draws with them. BlockMenu shows its fields once Prepare is
 * done.
 */
#include "gui/settings/SettingsScreen.h"

#include "gui/screen/StatusText.h"
#include "zones/Codes.h"

void SettingsScreen::Enter(EventRecord& event) {
    Area.CreateZones();
    Prepare(event);
}

void SettingsScreen::On(EventRecord& event) {
    if (event.RefusalCode) App_ClearMessage(event);
    switch (event.Code) {
    case ZoneCode::Leave: return Screen_GoToKeyTarget(event);
    case ZoneCode::Panel:
        if (Area.Current) Area.Current->HandleEvent(event);
        break;
    case ZoneCode::Button: OnButton(event, event.KeyId); break;
    default: OnOther(event);
    }
    if (event.Running) Update();
}

void SettingsScreen::RunInside(EventRecord& event, uint16_t screen, const std::function<void()>& run) {
    const uint16_t own = event.CurScreen, caller = std::exchange(event.NextScreen, screen);
    run();
    // The inner screen has ended with no screen to follow, so nothing is restored.
    if (event.NextScreen == NoScreen) return;
    event.CurScreen = own;
    event.NextScreen = caller;
    Screen_LoadLayout(event, own);
    // The layout was loaded afresh and lacks the panel's zones; the current panel needs them
    // before it draws.
    Area.CreateZones();
    if (Area.Current) Area.Current->Draw();
}

BlockMenu::BlockMenu(Room edited, const PanelPlace& place) : SettingsScreen(place), Fields(Area, edited) {
    Fields.Idle = Keys::None;
    Fields.WithRow = Keys::Change;
}

void BlockMenu::Enter(EventRecord& event) {
    SettingsScreen::Enter(event);
    Fields.Show();
    Update();
}

// Who touches Exit beside an option that he has marked believes that it is chosen.
void BlockMenu::On(EventRecord& event) {
    if (event.Code == ZoneCode::Leave && Fields.HasMarkedOption() && Confirm(Says::AskSave)) Fields.TakeMarkedOption();
    if (event.Running) SettingsScreen::On(event);
}
