/*
 * Keeps a new till on its first pages until Confirm has stored that the setup is done, or Back
 * ends the program.
 */
#include "shell/FirstStart.h"

#include "core/store/PageStore.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/Screen.h"
#include "shell/ShellMessages.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

class FirstStart : public Screen {
    bool TakesKeys() const override { return true; } // else the next screen would find them

    void On(EventRecord& event) override {
        switch (event.Code) {
        case ZoneCode::PageUp:
        case ZoneCode::PageDown: Screen_LoadLayout(event, event.KeyId); break;
        case ZoneCode::Confirm: Confirm(event); break;
        case ZoneCode::Back: Program_End(event, ProgramEnd::SwitchOff); break;
        }
    }

    static void Confirm(EventRecord& event) {
        SetupEdit settings;
        settings->FirstSetupDone = 1;
        // The start screen comes only after both the settings and the store are written; if either
        // fails, the person stays here and can confirm again.
        if (!settings.Save() || !PageStore_Flush(MainStore)) return Tell(ShellSays::CriticalError);
        Screen_GoTo(event, Screens::Start);
    }
};

} // namespace

void FirstStart_Screen(EventRecord& event) { FirstStart().Run(event); }
