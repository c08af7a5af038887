#include "setup/system/FiscalPrinterKeys.h"

#include "data/records/Texts.h"
#include "gui/settings/SettingsMessages.h"
#include "print/fiscal/FiscalJobs.h"
#include "print/ports/Printing.h"

namespace {

void AskAndDo(const char* question, const PrinterRecord& printer, const FiscalJob& job) {
    if (!Confirm({SettingsSay::AreYouSure.Number, question}) || !Confirm(SettingsSay::AreYouSure)) return;
    const PrinterState state = [&] {
        const WaitBox wait(SettingsSay::Executing);
        return Fiscal_Do(printer, job);
    }();
    Device_ShowResult(state, printer);
}

} // namespace

void FiscalPrinter_SendHeader(const PrinterRecord& printer) {
    constexpr uint16_t headerLines = 6;
    std::vector<std::string> lines;
    for (uint16_t n = 1; n <= headerLines; n++)
        if (HeaderFooterRecord line; Table_Read(n, line) && !line.Disabled) lines.emplace_back(Text(line.Text).View());
    AskAndDo("Procedere con la trasmissione_della nuova intestazione ?", printer,
             [&](FiscalDriver& driver) { return lines.empty() ? PrinterState::Ready : driver.SetHeader(lines); });
}

void FiscalPrinter_SetClock(const PrinterRecord& printer) {
    AskAndDo("Procedere con il cambiamento_di data/orario ?", printer,
             [](FiscalDriver& driver) { return driver.SetClock(Time_GetSystem()); });
}

void Device_ShowResult(PrinterState state, const PrinterRecord& printer) {
    switch (state) {
    case PrinterState::Ready: return Tell(SettingsSay::Done);
    case PrinterState::ClosureDue: return Tell({47, "Necessario effettuare_la chiusura giornaliera"});
    case PrinterState::NotConnected: return Tell(SettingsSay::PrintError, {Text(printer.Name)});
    default: return Tell(SettingsSay::Failure, {PrintOutcome{PrintResult::NotPrinted, state}.Fault()});
    }
}
