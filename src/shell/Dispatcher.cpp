#include "shell/Dispatcher.h"

#include "gui/screen/Modal.h"
#include "gui/screen/StatusText.h"
#include "sale/reservations/ReservationScreens.h"
#include "sale/screen/SalesScreen.h"
#include "sale/table/lists/OpenBillsScreen.h"
#include "sale/table/split/TableSplitScreen.h"
#include "service/backup/DatabaseRestore.h"
#include "service/exchange/ExchangeScreen.h"
#include "service/menu/ServiceMenu.h"
#include "service/menu/Viewers.h"
#include "setup/NavPage.h"
#include "setup/menus/Menus.h"
#include "setup/system/DateTimeScreen.h"
#include "setup/system/MemoryDivisionScreen.h"
#include "shell/FirstStart.h"
#include "shell/StartScreen.h"
#include "zones/Screens.h"

namespace {

using ScreenFunction = void (*)(Sale&);

template<auto Run> void Plain(Sale& sale) { Run(sale.Event); } // a screen that needs no bill

// By number. A screen runs until it names another one, or goes back to the one before it.
constexpr struct {
    uint16_t Number;
    ScreenFunction Run;
} AllScreens[] = {
    {Screens::MainMenu, Plain<NavPage_Screen>},
    {Screens::SetupMenu, Plain<NavPage_Screen>},
    {Screens::Modifiers, Plain<Modifiers_Screen>},
    {Screens::Documents, Plain<Documents_Screen>},
    {Screens::Payments, Plain<Payments_Screen>},
    {Screens::Discounts, Plain<Discounts_Screen>},
    {Screens::Vat, Plain<Vat_Screen>},
    {Screens::MemoryDivision, Plain<MemoryDivision_Screen>},
    {Screens::Companies, Plain<Companies_Screen>},
    {Screens::Sales, SalesScreen_Run},
    {Screens::DateTime, Plain<DateTime_Screen>},
    {Screens::Start, StartScreen_Run},
    {Screens::FirstStart, [](Sale& sale) { FirstStart_Screen(sale.Event); }},
    {Screens::ServiceMenu, Plain<ServiceMenu_Run>},
    {Screens::Navigation, Plain<NavPage_Screen>},
    {Screens::LogIn, StartScreen_Run},
    {Screens::Manual, Plain<HelpScreen_Run>},
    {Screens::DatabaseRestore, Plain<DatabaseRestore_Run>},
    {Screens::StaticPageA, Plain<StaticPage_Run>},
    {Screens::StaticPageB, Plain<StaticPage_Run>},
    {Screens::DataExchange, Plain<Screen_CsvExchange>},
    {Screens::SystemInformation, Plain<SysInfoPage_Run>},
    {Screens::PictureViewer, Plain<ImageViewer_Run>},
    {Screens::OpenTracks, OpenTracks_Screen},
    {Screens::TableSplit, TableSplit_Screen},
    {Screens::Reservations, [](Sale& sale) { Reservations_Screen(sale.Event); }},
    {Screens::ReservationList, [](Sale& sale) { ReservationList_Screen(sale.Event); }},
    {Screens::ReservationRanges, [](Sale& sale) { PrenoRange_Screen(sale.Event); }},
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
