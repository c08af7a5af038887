#include "shell/Dispatcher.h"

#include "gui/screen/Modal.h"
#include "gui/screen/StatusText.h"
#include "sale/screen/SalesScreen.h"
#include "service/backup/DatabaseRestore.h"
#include "service/menu/ServiceMenu.h"
#include "service/menu/Viewers.h"
#include "setup/system/DateTimeScreen.h"
#include "setup/system/MemoryDivisionScreen.h"
#include "shell/FirstStart.h"
#include "shell/StartScreen.h"
#include "zones/Screens.h"

namespace {

using ScreenFunction = void (*)(Sale&);

// By number. A screen runs until it names another one, or goes back to the one before it.
constexpr struct {
    uint16_t Number;
    ScreenFunction Run;
} AllScreens[] = {
    {Screens::MemoryDivision, [](Sale& sale) { MemoryDivision_Screen(sale.Event); }},
    {Screens::DateTime, [](Sale& sale) { DateTime_Screen(sale.Event); }},
    {Screens::Start, StartScreen_Run},
    {Screens::FirstStart, [](Sale& sale) { FirstStart_Screen(sale.Event); }},
    {Screens::Sales, SalesScreen_Run},
    {Screens::ServiceMenu, [](Sale& sale) { ServiceMenu_Run(sale.Event); }},
    {Screens::LogIn, StartScreen_Run},
    {Screens::Manual, [](Sale& sale) { HelpScreen_Run(sale.Event); }},
    {Screens::DatabaseRestore, [](Sale& sale) { DatabaseRestore_Run(sale.Event); }},
    {Screens::PictureViewer, [](Sale& sale) { ImageViewer_Run(sale.Event); }},
};

ScreenFunction Find(uint16_t number) {
    const auto found = std::ranges::find(AllScreens, number, [](const auto& screen) { return screen.Number; });
    return found == std::end(AllScreens) ? nullptr : found->Run;
}

// A screen that this till doesn't have: back to where the person was, with a word on the status line.
void Refuse(EventRecord& event, uint16_t cameFrom) {
    event.PendingCode = 0;
    event.NextScreen = std::exchange(event.CurScreen, cameFrom);
    App_ShowMessage(event, StatusText::NoFunction);
}

} // namespace

ProgramEnd App_ScreenDispatcher(Session& session, uint16_t first) {
    Sale sale{session.Event, session.Bill, session.Entry};
    EventRecord& event = session.Event;
    event.KeyLayerPanel = &session.KeyPage;
    event.CurScreen = Screens::Start;
    event.NextScreen = first;
    uint16_t before = Screens::Start; // the one that the current screen was entered from
    while (event.NextScreen != NoScreen) {
        const ScreenFunction run = Find(event.NextScreen);
        if (!run) {
            Refuse(event, before);
            continue;
        }
        before = event.CurScreen;
        run(sale);
        Pace();
    }
    return static_cast<ProgramEnd>(event.ScreenParam);
}
