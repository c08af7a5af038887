#include "setup/NavPage.h"

#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "zones/Codes.h"

namespace {

class NavPage : public Screen {
    void On(EventRecord& event) override {
        if (event.RefusalCode) App_ClearMessage(event);
        if (event.Code != ZoneCode::Leave) return;
        event.ScreenParam = 0; // what an earlier screen left there isn't meant for the next one
        Screen_GoToKeyTarget(event);
    }
};

} // namespace

void NavPage_Screen(EventRecord& event) { NavPage().Run(event); }
