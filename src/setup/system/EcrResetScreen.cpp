// The day's closing on a fiscal printer, with the till's own Z report behind it.
#include "data/records/Waiters.h"
#include "data/store/Hooks.h"
#include "data/system/SetupRecord.h"
#include "gui/input/OperatorKey.h"
#include "gui/settings/ValueRows.h"
#include "print/fiscal/FiscalJobs.h"
#include "reports/ReportMessages.h"
#include "reports/archive/AfterZ.h"
#include "reports/archive/ReportMail.h"
#include "reports/closing/ZClosing.h"
#include "setup/system/FiscalPrinterKeys.h"
#include "setup/system/SystemMenus.h"
#include "zones/Codes.h"
#include "zones/EcrResetZones.h"
#include "zones/Screens.h"

namespace {

class EcrResetScreen : public SettingsScreen {
    static constexpr Msg Resetting{47, "Executing ECR Reset", 47};

    void Prepare(EventRecord&) override;
    void Turn(EventRecord&) override;
    void OnOther(EventRecord&) override;
    void Leave(EventRecord&) override;

    PrinterState State() const;
    void SetClock() const;
    bool CloseDevice() const;
    void Reset(uint16_t waiter);

    std::optional<PrinterRecord> Device = Fiscal_OwnDevice();
    int SecondShown = -1;
    bool MayUpgrade = false;
};

void EcrResetScreen::Prepare(EventRecord& event) {
    const PrinterState state = Device ? State() : PrinterState::NotConnected;
    const bool answers = state == PrinterState::Ready || state == PrinterState::ClosureDue;
    if (!answers && (Device || Fiscal_SignsDocuments()))
        Tell(SettingsSay::PrintError, {Device ? Text(Device->Name) : Stringx("")});
    else if (!Device) // the key that leads here is for shops with such a printer
        Tell(ReportSays::NotFound, {Dict_Text({Diz_Utility, "ECR Menu'"})});
    if (!Device || (!answers && Fiscal_SignsDocuments())) Screen_GoTo(event, Screens::Start);
}

void EcrResetScreen::Turn(EventRecord& event) {
    if (OperatorKey_Poll() == KeyChange::Changed) return Screen_GoTo(event, Screens::Start);
    const DateTime7 now = Time_GetSystem();
    if (std::exchange(SecondShown, now.Second) == now.Second) return;
    Zone_DrawValue(EcrResetZones::Now,
                   {"|2#.|2#.|4#   |2#:|2#:|2#", {now.Day, now.Month, now.Year, now.Hour, now.Minute, now.Second}});
}

void EcrResetScreen::OnOther(EventRecord& event) {
    if (event.Code == ZoneCode::Back || event.Code == EventCode::Captured)
        return Screen_GoTo(event, Screens::ReportMenu);
    if (event.Code != ZoneCode::Choose) return;
    if (event.Arg == 'D') return SetClock();
    if (Fiscal_SignsDocuments()) {
        if (CloseDevice()) Tell(Resetting);
    } else if (Confirm({Resetting.Number, "Do you want execute_ECR Reset now ?"})) {
        Reset(event.OperatorNumber);
    }
}

PrinterState EcrResetScreen::State() const {
    return Fiscal_Do(*Device, [this](FiscalDriver& driver) { return driver.Status(Printer_Patience(*Device)); });
}

void EcrResetScreen::SetClock() const {
    DateTime7 wanted = Time_GetSystem();
    if (!Fiscal_SignsDocuments()) {
        const auto date = Keyboard_Ask({"dd/mm/yy", KeyMode::Date, KeyboardPage::Amount});
        const auto time =
            date && date->Value ? Keyboard_Ask({"hh:mm", KeyMode::Time, KeyboardPage::Amount}) : std::nullopt;
        if (!time) return;
        wanted.Day = static_cast<uint8_t>(date->Value / 10000);
        wanted.Month = static_cast<uint8_t>(date->Value / 100 % 100);
        wanted.Year = static_cast<uint16_t>(2000 + date->Value % 100);
        wanted.Hour = static_cast<uint8_t>(time->Value / 100);
        wanted.Minute = static_cast<uint8_t>(time->Value % 100);
    }
    Device_ShowResult(Fiscal_Do(*Device, [&](FiscalDriver& driver) { return driver.SetClock(wanted); }), *Device);
}

bool EcrResetScreen::CloseDevice() const {
    const PrinterState state = Fiscal_Do(*Device, [](FiscalDriver& driver) { return driver.DailyClosure(); });
    if (state == PrinterState::Refused && Fiscal_SignsDocuments())
        Tell({14, "|t have not_any Data", 64}, {Text(Device->Name)});
    else if (state != PrinterState::Ready)
        Tell(SettingsSay::PrintError, {Text(Device->Name)});
    return state == PrinterState::Ready;
}

// The till's figures are cleared only when the printer has closed its day.
void EcrResetScreen::Reset(uint16_t waiter) {
    const bool isSecondProtocol = Device->Type == PrinterType::FiscalB;
    if (isSecondProtocol && !SystemData_IsSaleRegistered()) {
        if (CloseDevice()) Tell(Resetting);
        return;
    }
    CWaiterCursor who;
    const bool isTraining = who.Read(waiter) && who.Record.Training;
    std::string email;
    {
        ZClosing closing({.Operator = waiter,
                          .Training = isTraining,
                          .Prints = isSecondProtocol && CPrinterCursor().Read(Setup().ReportPrinter)});
        ZResult result = closing.Print();
        // Sales or the report may wait for this very printer, which takes neither before its own day is closed.
        const bool isReportLate = closing.Printed().Why == PrinterState::ClosureDue; // nothing is sold after it
        const bool mayWait = isReportLate || result == ZResult::SalesWaiting;
        if (mayWait && State() == PrinterState::ClosureDue && CloseDevice()) result = closing.Print();
        if (result == ZResult::Done && !isReportLate) {
            closing.EndText();
            if (!CloseDevice()) return closing.Decline();
        }
        if (result == ZResult::Done) result = closing.Close();
        closing.Tell(result);
        if (result != ZResult::Done) return;
        email = closing.TakeMail();
    }
    if (!isTraining) Report_SendClosingEmail(std::move(email), true);
    Report_ExportAfterZ(waiter, ReportPeriod::Day, isTraining);
    Tell(Resetting);
    MayUpgrade = isSecondProtocol && !isTraining;
}

void EcrResetScreen::Leave(EventRecord& event) {
    if (MayUpgrade && FetchUpgrade(event.OperatorNumber)) Program_End(event, ProgramEnd::SwitchOff);
    OperatorKey_Reset();
}

} // namespace

void EcrReset_Screen(EventRecord& event) { EcrResetScreen().Run(event); }
