#include "setup/NavPage.h"

#include "data/keys/KeypadLayout.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

uint16_t FirstRoomTemplate() {
    for (const KeypadSummary& page : Keypad_Summaries())
        if (page.Kind == PageKind::Rooms && page.Menu == 1 && !page.IsGenerated) return page.Number;
    return 0;
}

class NavPage : public Screen {
    bool TakesKeys() const override { return true; } // else the next screen would find them

    void On(EventRecord& event) override {
        if (event.RefusalCode) App_ClearMessage(event);
        if (event.Code != ZoneCode::Leave) return;
        // What an earlier screen left there isn't meant for the next one.
        event.ScreenParam = event.KeyId == Screens::TableMapEditor ? FirstRoomTemplate() : 0;
        Screen_GoToKeyTarget(event);
    }
};

} // namespace

void NavPage_Screen(EventRecord& event) { NavPage().Run(event); }
