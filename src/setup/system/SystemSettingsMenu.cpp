#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "data/bill/BillNumbers.h"
#include "data/records/Waiters.h"
#include "data/store/ImportFile.h"
#include "data/system/Alarms.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "data/table/MasterEdit.h"
#include "fiscal/files/GenericData.h"
#include "gui/input/Touch.h"
#include "gui/settings/SettingsScreen.h"
#include "link/Requests.h"
#include "platform/BoardTraits.h"
#include "reports/stats/StatUpkeep.h"
#include "setup/Hooks.h"
#include "setup/menus/SharedOptions.h"
#include "setup/system/SystemMenus.h"

namespace {

class SystemSettingsMenu : public BlockMenu {
public:
    SystemSettingsMenu() : BlockMenu({}, {.Width = 440, .KeysX = 580}) {}

private:
    using R = SetupRecord;

    void Prepare(EventRecord&) override;
    void AddSaleFields();
    void AddTillFields();
    void AddRefundFields();
    void AddFurtherFields();
    void Leave(EventRecord&) override;
    void EndPeriods();
    void TellOtherTills() const;

    static bool MayChangeLogon();
    void LogonChosen();
    static OptionList Ports(bool ofDrawers);
    static Stringx ReportNumbers();
    static Stringx FiscalDay_Text() {
        return {"|2#/|2#", {Setup().FiscalYearStart % 100, Setup().FiscalYearStart / 100}};
    }

    SetupEdit Settings;
    const SetupRecord Before = Setup();
    uint8_t PriceList = SystemData_Get().ActivePriceList;
};

// The sale of a client's till, not of a waiter, would never be found again. Clients follow their server.
bool SystemSettingsMenu::MayChangeLogon() { return Till_IsAlone() || !TrackIndex_HasOpenHigh(true); }

// Where nobody is asked for a code, none may have one any more.
void SystemSettingsMenu::LogonChosen() {
    bool canLogIn = Settings->LogonMode == Logon::FreeAccess;
    for (const auto& waiter : Table<WaiterRecord>()) canLogIn |= waiter.Record.Manager && waiter.Record.KeyCode[0];
    if (canLogIn) return;
    Settings->LogonMode = Setup().LogonMode;
    Tell(SettingsSay::NeedsManager);
}

OptionList SystemSettingsMenu::Ports(bool ofDrawers) {
    std::vector<Stringx> names{Label("Disabled").In(Diz_COM)};
    for (int port = 1; port <= 10; port++) names.push_back({"COM |i", {port}});
    if (ofDrawers) names.insert(names.end(), {"Zolt Port", "Kestu F"});
    return OptionList::Names(names).Titled(ofDrawers ? "DK Connection" : "COM");
}

Stringx SystemSettingsMenu::ReportNumbers() {
    const auto counters = SystemData_Get();
    const auto of = [&](ReportPeriod period) { return uint32_t{counters.ReportCounters[static_cast<int>(period)]}; };
    return {"|l-|l-|l-|l",
            {of(ReportPeriod::Day), of(ReportPeriod::Month), of(ReportPeriod::Year), of(ReportPeriod::Shifts)}};
}

void SystemSettingsMenu::Prepare(EventRecord&) {
    if (!Before.ViewRefund) Settings->PeriodSelector = 0;
    Fields.Record = Settings.AsRoom();
    Fields.ValueX = 370;
    AddSaleFields();
    AddTillFields();
    AddRefundFields();
    AddFurtherFields();
    if (Till_IsClient()) Fields.LockUnless(Setting_IsTillsOwn); // or guests would pay other totals than elsewhere
}

void SystemSettingsMenu::AddSaleFields() {
    const auto logons = OptionList::Rows(Diz_WaiterMode, {"iButton", "Manual", "Automatic", "Free Access"});
    const auto displays = OptionList::Rows(Diz_DisplayMode, {"None", "Transaction", "Total only"}).Titled("Display");
    const auto bonuses = OptionList::Rows(Diz_CouponMode, {"NONE", "DISCOUNT MODE", "PAYMENT MODE"});
    const auto prices = OptionList::Rows(
        Diz_Tracks, {"Price List 1", "Price List 2", "Price List 3", "Price List 4", "Price List 5", "Price List 6"});
    Fields.AddFields(
        Diz_SystemSetting,
        {
            Field::Text("POS Name", FIELD(R, PosName)),
            Field::Choice("Logon Operator", FIELD(R, LogonMode), logons).EditableIf(MayChangeLogon).OnChange([this] {
                LogonChosen();
            }),
            Field::Choice("Custom Display Mode", FIELD(R, CustomerDisplayMode), displays),
            Field::Flag("Auto Level Course", FIELD(R, AutoLevelCourse)),
            Field::Flag("Level Course Detail", FIELD(R, LevelCourseDetail)),
            Field::Flag("Dovovo", FIELD(R, DovovoTicket)),
            Field::Flag("Single Item", FIELD(R, SingleItemMode)),
            Field::Choice("Bonus Ticket", FIELD(R, BonusTicket), bonuses),
            Field::Flag("Tax Excluded", FIELD(R, TaxExcluded)).EditableIf(NF525_MayChangeVat),
            Field::Flag("Split Order", FIELD(R, SplitOrder)),
            Field::Choice("No Taxed-Items Doc", FIELD(R, UntaxedItemsDocument), SharedOptions::Documents()),
            Field::Number("Expiring Tick.Lunch", FIELD(R, VoucherExpiry)),
            Field::Choice("Single Item Docum.", FIELD(R, SingleItemDocument), SharedOptions::Documents()),
            Field::Choice("Price List", WholeByte, prices).In(RoomOf(PriceList)),
            Field::Shown("Z Report Number", ReportNumbers).Locked(),
            Field::Shown("1° Fiscal Day (dd/mm)", FiscalDay_Text).Locked(),
        });
}

void SystemSettingsMenu::AddTillFields() {
    Fields.AddFields(Diz_SystemSetting,
                     {
                         Field::Choice("Custom Display Port", FIELD(R, CustomerDisplayPort), Ports(false)),
                         Field::Choice("DK 1 port", FIELD(R, Drawer1Port), Ports(true)),
                         Field::Choice("DK 2 port", FIELD(R, Drawer2Port), Ports(true)),
                         Field::Time("Starting hour", FIELD(R, StartingHour)),
                         Field::Choice("Rounding", FIELD(R, Rounding), OptionList::Rows(Diz_Rounding, {"Euro Mode"})),
                         Field::Flag("Extended Touch Mode", FIELD(R, ExtendedTouchMode)).OnChange([this] {
                             Touch_SetReportRelease(Settings->ExtendedTouchMode);
                         }),
                     });
    int bit = 0;
    for (const char* item : {"Time/Date StatusBar", "POS # StatusBar", "Operator StatusBar", "Oper.Mode StatusBar",
                             "Customer StatusBar", "State StatusBar", "PriceList StatusBar"})
        Fields.AddField(Diz_SystemSetting,
                        Field::Flag(item, Field_Bits(FIELD(R, StatusBarItems), bit++)).OnChange([this] {
                            StatusItemsChosen(Settings->StatusBarItems);
                        }));
    const auto units =
        OptionList::Rows(Dizionario, {"NONE", "0,05", "0,10", "0,20", "0,50", "1,00", "2,00", "5,00", "10,00"});
    Fields.AddFields(Diz_SystemSetting,
                     {
                         Field::Choice("Value x Truncation", FIELD(R, TruncationUnit), units.Titled("Digit")),
                         Field::Flag("Abs Price Change", FIELD(R, AbsolutePriceChange)),
                         Field::Flag("Auto BackUp Report", FIELD(R, AutoBackupReport)).EditableIf([] {
                             return Setup().Country != Region::France;
                         }),
                         Field::Flag("KP Compacting", FIELD(R, KpCompacting)),
                         Field::Flag("ECR Counter Mode", FIELD(R, EcrCounterMode)),
                         Field::Flag("Counter Mode Window", FIELD(R, CounterModeWindow)),
                     });
}

void SystemSettingsMenu::AddRefundFields() {
    const auto waits = OptionList::Rows(Dizionario, {"Off", "10 minutes", "30 minutes", "1 hour"}).Titled("StandBy");
    Fields.AddFields(Diz_SystemSetting,
                     {
                         Field::Choice("Doc. x Refund", FIELD(R, RefundDocument), SharedOptions::Documents()),
                         Field::Flag("Print Doc. x Refund", FIELD(R, PrintRefundDocument)).Locked(),
                         Field::Flag("Signature on Refund", FIELD(R, SignatureOnRefund)),
                         Field::Flag("Reason on Refund", FIELD(R, ReasonOnRefund)),
                         Field::Choice("Doc. Riepilogo", FIELD(R, SummaryDocument), SharedOptions::Documents()),
                         Field::Choice("Waiting for Standby", FIELD(R, StandbyTime), waits),
                         Field::Flag("View Refund", FIELD(R, ViewRefund)).EditableIf([] { return !Board().Reduced; }),
                     });
}

void SystemSettingsMenu::AddFurtherFields() {
    Fields.AddFields(
        Diz_SystemSetting,
        {
            Field::Flag("No Default Payment", FIELD(R, NoDefaultPayment)),
            Field::Flag("Printing on Counter", FIELD(R, PrintingOnCounter)),
            Field::Flag("ECR Input Mode", FIELD(R, EcrInputMode)),
            Field::Flag("Wide printing mode", FIELD(R, WidePrinting)),
            Field::Flag("Preset Level Course", FIELD(R, PresetLevelCourse)).EditableIf([] {
                return SysMode_FeatureEnabled(Feature::CourseLevels);
            }),
            Field::Flag("Direct function", FIELD(R, DirectFunction)),
            Field::Flag("Touch Beep Off", FIELD(R, TouchBeepOff)),
            Field::Choice("Report to Owner", FIELD(R, ReportToOwner),
                          OptionList::Rows(Diz_ReportToOwner, {"NONE", "ORDER", "PAYMENT", "ALL"})),
            Field::Flag("LastBill Ticket", FIELD(R, LastBillTicket)),
            Field::Choice("Weight From Barcode", FIELD(R, BarcodeWeightModifier), SharedOptions::WeightModifiers()),
            Field::Flag("Report Big PLU", FIELD(R, ReportBigPlu)),
            Field::Flag("KP Stock Warning", FIELD(R, KpStockWarning)),
            Field::Flag("Auto French-Menù", FIELD(R, AutoFrenchMenu)),
            Field::Flag("No Tax on commissions", FIELD(R, NoTaxOnCommissions)),
            Field::Choice("Bistrot", FIELD(R, BistrotDocument), SharedOptions::Documents()),
            Field::Flag("No Save Ticket Rest.", FIELD(R, NoSaveMealVoucher)),
            Field::Flag("Memory Recovery", FIELD(R, MemoryRecovery)),
            Field::Flag("Show Plu Price", FIELD(R, ShowPluPrice)),
            Field::Choice("Auto Logout", FIELD(R, AutoLogout),
                          OptionList::Rows(Dizionario, {"Off", "1 minutes", "5 minutes", "10 minutes"})),
            Field::Flag("Auto Cents", FIELD(R, AutoCents)),
        });
}

// Without "View Refund" only days are counted.
void SystemSettingsMenu::EndPeriods() {
    constexpr Msg needsReset{39, "Need X2-X3-X4 Report Zero-Resetting_Confirm ?"};
    if (!Confirm(needsReset) || !Confirm(SettingsSay::AreYouSure)) return;
    Settings->PeriodSelector = 0;
    for (const bool training : {true, false})
        for (const StatSite site : {StatSite::Shop, StatSite::Till})
            Report_ClearUpperPeriods(CSetupList::Of(training, site));
}

// Or a guest would pay another total there. One where somebody works fetches them later, if it may wait.
void SystemSettingsMenu::TellOtherTills() const {
    if (!Till_IsServer() || std::ranges::equal(BytesOf(Before), BytesOf(Setup()))) return;
    SystemData_NextCycle();
    if (Before.TaxExcluded != Setup().TaxExcluded) PosLink_SendTillsAway();
}

void SystemSettingsMenu::Leave(EventRecord& event) {
    if (Settings->TaxExcluded != Before.TaxExcluded && !NF525_MayChangeVat()) { // another till has sold meanwhile
        Settings->TaxExcluded = Before.TaxExcluded;
        Tell(SettingsSay::NotNow, {Word("before the day is closed")});
    }
    if (PriceList != SystemData_Get().ActivePriceList && PriceList_SetDefault(PriceList))
        PriceList_SetActive(PriceList);
    if (Before.ViewRefund && !Settings->ViewRefund) EndPeriods();
    if (!Before.ViewRefund && Settings->ViewRefund) Settings->PeriodSelector = static_cast<uint8_t>(ReportPeriod::Year);
    if (Before.ShowPluPrice != Settings->ShowPluPrice && !Before.DynamicKeyPages) SystemData_SetStatusBits(AllPages);
    if (!Settings.Save()) {
        Settings.Discard();
        Tell(SettingsSay::Failure);
    }
    TellOtherTills();
    ApplySettings();
    if (Before.AutoBackupReport != Setup().AutoBackupReport) Alarms_Replace(AlarmKind::Report);
    if (Setup().AutoFrenchMenu) MenuListsChanged();
    if (Before.MemoryRecovery != Setup().MemoryRecovery) ResizePictureMemory();
    if (Before.EcrCounterMode != Setup().EcrCounterMode) Program_End(event, ProgramEnd::SwitchOff);
}

} // namespace

void SystemSettings_Screen(EventRecord& event) { SystemSettingsMenu().Run(event); }
