/*
 * Runs the program as a chain of screens: a loop looks up the number in NextScreen, runs the
 * function found for it, and goes on with the number that this function has left in the same
 * event. The table gives its screens one signature, so functions that want only the event, or an
 * operator too, are wrapped by Plain or a lambda. Event, bill and entry come from the session and
 * are handed on from screen to screen. A number without a row leads back to the screen that asked
 * for it, and NoScreen ends the loop.
 */
#include "shell/Dispatcher.h"

#include "customers/accounts/AccountScreen.h"
#include "customers/cards/CardMenuScreen.h"
#include "customers/cash/CashScreens.h"
#include "customers/staff/StaffScreens.h"
#include "data/bill/BillNumbers.h"
#include "fiscal/screens/FiscalScreens.h"
#include "gui/screen/Modal.h"
#include "gui/screen/StatusText.h"
#include "history/Browser.h"
#include "history/Justificatif.h"
#include "reports/screens/ReportScreens.h"
#include "reports/screens/ReportSetup.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentScreen.h"
#include "sale/pick/HotelCharge.h"
#include "sale/reservations/ReservationScreens.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SalePopups.h"
#include "sale/screen/SalesScreen.h"
#include "sale/share/ShareScreens.h"
#include "sale/table/SplitOff.h"
#include "sale/table/lists/OpenBillsScreen.h"
#include "sale/table/split/TableSplitScreen.h"
#include "service/backup/DatabaseRestore.h"
#include "service/exchange/ExchangeScreen.h"
#include "service/menu/ServiceMenu.h"
#include "service/menu/Viewers.h"
#include "setup/NavPage.h"
#include "setup/books/BookMenus.h"
#include "setup/items/ItemScreens.h"
#include "setup/keys/KeyMenus.h"
#include "setup/layouts/KeyLayersMenu.h"
#include "setup/lists/ListEditor.h"
#include "setup/macros/MacroSteps.h"
#include "setup/menus/Menus.h"
#include "setup/paper/PrintLists.h"
#include "setup/people/PeopleMenus.h"
#include "setup/promotions/Programming.h"
#include "setup/rooms/RoomScreen.h"
#include "setup/system/DateTimeScreen.h"
#include "setup/system/MemoryDivisionScreen.h"
#include "setup/system/SystemMenus.h"
#include "setup/texts/TextMenus.h"
#include "setup/tracks/TrackMenus.h"
#include "shell/FirstStart.h"
#include "shell/StartScreen.h"
#include "zones/Screens.h"

namespace {

using ScreenFunction = void (*)(Sale&);

// At a screen that the sale opens, or the start screen
uint16_t WhoWorks(const Sale& sale) {
    // An operator number of 0 on the bill counts as none; only then is the operator of the event
    // taken.
    return sale.Bill.CurrentOperator ? +sale.Bill.CurrentOperator : sale.Event.OperatorNumber;
}

// Whoever has paid his account leaves: what is sold or brought back next is another guest's.
void Account(Sale& sale) {
    // Read before the screen runs, because the screen works on the same event: the comparison
    // afterwards needs the customer it was opened for, whatever KeyId holds by then.
    const uint16_t customer = sale.Event.KeyId;
    // The screen stands first in the condition, so it runs in every case. The bill's customer is
    // compared only after a true result: another customer's account may be paid here without
    // touching the bill.
    const bool leaves = CustomerAccount_Screen(sale.Event, WhoWorks(sale), customer) && sale.Bill.Customer == customer;
    // The customer stays on a bill that isn't a counter sale, and on one that already has sale
    // rows, since those rows are his.
    if (leaves && IsCounterSale(sale.Bill) && Track_HasNoSaleRows(sale.Bill)) Customer_RemoveFromBill(sale);
}

// A screen that needs no bill. The list of the bill would take its touches.
template<auto Run> void Plain(Sale& sale) {
    SaleView().Hide();
    // Run gets the event, but neither the bill nor the entry. As a template argument it needs no
    // capture, so each Plain<...> is an ordinary function that fits ScreenFunction.
    Run(sale.Event);
}

// By number. A screen runs until it names another one, or goes back to the one before it.
constexpr struct {
    // Compared with NextScreen. Several numbers may share one function, as MainMenu, SetupMenu and
    // Navigation do, but each number needs a row of its own.
    uint16_t Number;
    // No row may hold null here, as the dispatcher takes null for a number that isn't in the
    // table. A lambda fits only as long as it captures nothing.
    ScreenFunction Run;
} AllScreens[] = {
    {Screens::MainMenu, Plain<NavPage_Screen>},
    {Screens::SetupMenu, Plain<NavPage_Screen>},
    {Screens::LastSale, LastSale_Screen},
    {Screens::JournalBrowser, JournalBrowser_Screen},
    {Screens::ItemMenu, Plain<PluMenu_Screen>},
    {Screens::Groups, Plain<Groups_Screen>},
    {Screens::Waiters, Plain<Waiters_Screen>},
    {Screens::Modifiers, Plain<Modifiers_Screen>},
    {Screens::Condiments, Plain<Condiments_Screen>},
    {Screens::Instructions, Plain<Instructions_Screen>},
    {Screens::Documents, Plain<Documents_Screen>},
    {Screens::Payments, Plain<Payments_Screen>},
    {Screens::Discounts, Plain<Discounts_Screen>},
    {Screens::Vat, Plain<Vat_Screen>},
    {Screens::Customers, Plain<CustomerSetup_Screen>},
    {Screens::Currencies, Plain<Currency_Screen>},
    {Screens::Cards, Plain<Cards_Screen>},
    {Screens::Notes, Plain<Notes_Screen>},
    {Screens::SystemSettings, Plain<SystemSettings_Screen>},
    {Screens::MemoryDivision, Plain<MemoryDivision_Screen>},
    {Screens::Printers, Plain<Printers_Screen>},
    {Screens::PosRole, Plain<PosRole_Screen>},
    {Screens::TrackSetups, Plain<TrackSetup_Screen>},
    {Screens::Macros, Plain<Macros_Screen>},
    {Screens::KeyLayers, Plain<KeyLayers_Screen>},
    {Screens::Companies, Plain<Companies_Screen>},
    {Screens::CashReport, [](Sale& sale) { CashReport_Screen(sale.Event, WhoWorks(sale)); }},
    {Screens::Sales, SalesScreen_Run},
    {Screens::DateTime, Plain<DateTime_Screen>},
    {Screens::EcrReset, Plain<EcrReset_Screen>},
    {Screens::Start, StartScreen_Run},
    {Screens::RemoteAssist, Plain<RemoteAssist_Screen>},
    {Screens::FirstStart, [](Sale& sale) { FirstStart_Screen(sale.Event); }},
    {Screens::Bluetooth, Plain<BtAccessPoint_Screen>},
    {Screens::DayReport, Plain<XZReport_Screen>},
    {Screens::ServiceMenu, Plain<ServiceMenu_Run>},
    {Screens::CashDeclaration, Plain<CashDeclaration_Screen>},
    {Screens::ItemKeys, Plain<ItemKeys_Screen>},
    {Screens::Navigation, Plain<NavPage_Screen>},
    {Screens::LogIn, StartScreen_Run},
    {Screens::BluetoothPairing, Plain<BtAccessPoint_Screen>},
    {Screens::JournalSettings, Plain<JournalSettings_Screen>},
    {Screens::TrainingData, Plain<TrainingData_Screen>},
    {Screens::Manual, Plain<HelpScreen_Run>},
    {Screens::Payment, Payment_Screen},
    {Screens::StockLevels, Plain<StockLevels_Screen>},
    {Screens::Departments, Plain<Departments_Screen>},
    {Screens::HeaderFooter, Plain<HeaderFooter_Screen>},
    {Screens::OpenTracks, OpenTracks_Screen},
    {Screens::CustomerAccount, Account},
    {Screens::ListManager, Plain<ListEditor_Screen59>},
    {Screens::TableSplit, TableSplit_Screen},
    {Screens::NetAddresses, Plain<NetAddress_Screen>},
    {Screens::UpgradeServer, Plain<UpgradeServer_Screen>},
    {Screens::ReportPeriod, Plain<ReportPeriod_Screen>},
    {Screens::ReportMenu, Plain<ReportMenu_Screen>},
    {Screens::ReportSections, Plain<ReportSections_Screen>},
    {Screens::TextRows, Plain<TextRows_Screen>},
    {Screens::DayMenus, Plain<DayMenu_Screen>},
    {Screens::Menus, Plain<Menus_Screen>},
    {Screens::SeatSplit, SeatSplit_Screen},
    {Screens::PeriodCounters, Plain<PeriodCounters_Screen>},
    {Screens::ComboComposition, Plain<MenuComposition_OpenItem>},
    {Screens::RoomNames, Plain<RoomNames_Screen>},
    {Screens::TableLinks, TableLink_Overlay},
    {Screens::WaiterPayments, Plain<WaiterPayments_Screen>},
    {Screens::Language, Plain<Language_Screen>},
    {Screens::PrintLists, Plain<PrintListsMenu_Screen>},
    {Screens::CardMenu, [](Sale& sale) { CardMenu_Screen(sale.Event, WhoWorks(sale)); }},
    {Screens::DatabaseRestore, Plain<DatabaseRestore_Run>},
    {Screens::Devices, Plain<DevicePage_Screen>},
    {Screens::Email, Plain<Email_Screen>},
    {Screens::StaticPageA, Plain<StaticPage_Run>},
    {Screens::StaticPageB, Plain<StaticPage_Run>},
    {Screens::CashInOut, [](Sale& sale) { CashInOut_Screen(sale.Event, WhoWorks(sale)); }},
    {Screens::SectionLocks, Plain<ReportSectionLocks_Screen>},
    {Screens::ItemInformation, ItemPhoto_Panel},
    {Screens::TableMapEditor, Plain<TableMapEditor_Screen>},
    {Screens::RefundReasons, Plain<RefundReasons_Screen>},
    {Screens::DrawerLabels, Plain<DrawerLabels_Screen>},
    {Screens::WaiterReports, Plain<WaiterPaymReport_Screen>},
    {Screens::OfferedRow, OfferedRow_Screen},
    {Screens::Promotions, Plain<PromotionProgramming_Run>},
    {Screens::Reservations, [](Sale& sale) { Reservations_Screen(sale.Event); }},
    {Screens::ReservationList, [](Sale& sale) { ReservationList_Screen(sale.Event); }},
    {Screens::ReservationRanges, [](Sale& sale) { PrenoRange_Screen(sale.Event); }},
    {Screens::PriceRanges, Plain<PriceRanges_Screen>},
    {Screens::TimeRanges, Plain<TimeRanges_Screen>},
    {Screens::FiscalPrinters, Plain<Printers_Screen>},
    {Screens::SpecialPrinters, Plain<SpecialPrinters_Screen>},
    {Screens::Justificatif, Justificatif_Screen},
    {Screens::BillHistory, BillHistory_Screen},
    {Screens::ReportAggregates, Plain<ReportAggregates_Screen>},
    {Screens::Clone, Plain<Clone_Screen>},
    {Screens::SplitMenu, SplitMenu_Screen},
    {Screens::ItemProgramming, Plain<PluEdit_Enter>},
    {Screens::CardBalance, CardBalance_Popup},
    {Screens::FiscalInformation, Plain<Nf525Info_Screen>},
    {Screens::CompanyData, Plain<CompanyData_Screen>},
    {Screens::RestaurantIdentity, Plain<RestaurantIdentity_Screen>},
    {Screens::ArchiveViewer, Plain<ArchiveViewer_Screen>},
    {Screens::ArchiveUpload, Plain<SasSettings_Screen>},
    {Screens::FiscalFiles, Plain<FiscalFiles_Screen>},
    {Screens::ArchiveStorage, Plain<ArchiveStoragePage_Run>},
    {Screens::DataExchange, Plain<Screen_CsvExchange>},
    {Screens::ReportArchive, Plain<ReportArchive_Screen>},
    {Screens::ReportViewer, Plain<ReportViewer_Screen>},
    {Screens::SystemInformation, Plain<SysInfoPage_Run>},
    {Screens::PictureViewer, Plain<ImageViewer_Run>},
    {Screens::HotelCharge, HotelCharge_Screen},
    {Screens::FiscalAccess, Plain<Nf525Access_Screen>},
    {Screens::SupportAccess, Plain<SupportAccess_Screen>},
    {Screens::DocumentRanges, Plain<DocRange_Screen>},
    {Screens::WaiterProfiles, Plain<WaiterProfiles_Screen>},
    {Screens::MenuComposition, Plain<MenuComposition_OpenItem>},
    {Screens::Chronology, Plain<ChronologyViewer_Screen>},
    {Screens::CardProfiles, Plain<CardProfiles_Screen>},
    {Screens::Categories, Plain<Categories_Screen>},
};

// Searches from the first row on, so the rows need no order; if a number stood there twice, the
// first row would win. The result is null for a number without a row.
ScreenFunction Find(uint16_t number) {
    const auto found = std::ranges::find(AllScreens, number, [](const auto& screen) { return screen.Number; });
    return found == std::end(AllScreens) ? nullptr : found->Run;
}

// A screen that this till doesn't have: back to where the person was, with a word on the status line.
void Refuse(EventRecord& event, uint16_t cameFrom) {
    // Cleared so that no code still pending goes along to the screen that runs instead.
    event.PendingCode = 0;
    // Both fields move back one step. If screen 20 was entered from 10 and names an unknown 99,
    // CurScreen is 20 and cameFrom is 10: NextScreen becomes 20 and CurScreen 10, so 20 runs again
    // as if just entered from 10.
    event.NextScreen = std::exchange(event.CurScreen, cameFrom);
    App_ShowMessage(event, StatusText::NoFunction);
}

} // namespace

ProgramEnd App_ScreenDispatcher(Session& session, uint16_t first) {
    // sale.Event has to be the session's own record and no copy: the screens name the next screen
    // through it, and the loop below reads the answer from the session's event.
    Sale sale{session.Event, session.Bill, session.Entry};
    EventRecord& event = session.Event;
    // The event now points into the session, so the session has to live as long as the panel is
    // used.
    event.KeyLayerPanel = &session.KeyPage;
    // The first screen thus counts as entered from the start screen. If first itself has no row,
    // Refuse finds Start in both places and the start screen runs.
    event.CurScreen = Screens::Start;
    event.NextScreen = first;
    uint16_t before = Screens::Start; // the one that the current screen was entered from
    while (event.NextScreen != NoScreen) {
        const ScreenFunction run = Find(event.NextScreen);
        if (!run) {
            // No screen has run, so before stays as it is. The next turn takes the same value back
            // from CurScreen, and a second unknown number is handled just like the first.
            Refuse(event, before);
            continue;
        }
        // Taken before the screen runs, while CurScreen still names the one it is entered from.
        // The loop doesn't write CurScreen for each turn; it relies on finding the current screen
        // there when the next one is looked up.
        before = event.CurScreen;
        run(sale);
        Pace();
    }
    // When the loop has ended, ScreenParam holds a ProgramEnd and no parameter for a screen.
    // Whoever sets NextScreen to NoScreen must set it as well, as the cast checks nothing.
    return static_cast<ProgramEnd>(event.ScreenParam);
}
