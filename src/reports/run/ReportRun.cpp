#include "reports/run/ReportRun.h"

#include "core/file/File.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "reports/WaiterLog.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"

#include <utility>

namespace {

enum class Where { Everywhere, NotFiscal, TextOnly, NotOnClient };

struct SectionEntry {
    ReportSlot Slot;
    PrintSection Print;
    Where In = Where::Everywhere;
};

// The waiters' declarations follow their figures.
int32_t OperatorsWithLog(ReportOut& out, ReportContext& run) {
    HeldLines log(out.Form);
    WaiterLog_Write(log);
    if (log.Mark() == 0) return OperatorSection(out, run);
    const bool isLast = std::exchange(run.IsLast, false);
    const int32_t cashed = OperatorSection(out, run);
    if (out.Is(ReportForm::FiscalA)) out.BeginSection();
    log.SendTo(out);
    out.EndSection(isLast);
    return cashed;
}

constexpr SectionEntry Sections[] = {
    {ItemSlot, ItemSection},
    {ItemSlot, GroupSection, Where::NotFiscal},
    {CondimentSlot, CondimentSection},
    {OfferSlot, PluOfferSection, Where::NotFiscal},
    {RefundSlot, RefundSection, Where::NotFiscal},
    {WaiterSlot, WaiterSoldSection},
    {WaiterSlot, WaiterPaymSection},
    {WaiterSlot, WaiterOfferSection},
    {WaiterSlot, WaiterVoidSection},
    {WaiterSlot, WaiterVoidCauseSection, Where::TextOnly},
    {OperatorSlot, OperatorsWithLog},
    {DocumentSlot, DocumentSection},
    {PaymentSlot, PaymentSection},
    {MealVoucherSlot, MealVoucherSection},
    {AdjustmentSlot, CoverSection},
    {AdjustmentSlot, DiscountSection},
    {AdjustmentSlot, SurchargeSection},
    {AdjustmentSlot, CouponSection},
    {AdjustmentSlot, PromotionSection},
    {CustomerSlot, CustomerSection, Where::NotOnClient}, // its server keeps the accounts
    {CustomerSlot, CustomerAccountSection, Where::NotFiscal},
    {VatSlot, VatSection},
    {VatSlot, VatOfferedSection},
    {StatisticSlot, StatisticSection},
    {FinancialSlot, FinancialReport},
};

// The first protocol's printers have fewer sections, and slots of their own for some.
constexpr SectionEntry SectionsOfFiscalA[] = {
    {ItemSlot, ItemSection},
    {OperatorSlot, OperatorsWithLog},
    {DocumentSlot, DocumentSection},
    {PaymentSlot, PaymentSection},
    {MealVoucherSlot, MealVoucherSection},
    {AdjustmentSlot, DiscountSection},
    {CustomerSlot, SurchargeSection},
    {CoverSlot, CoverSection},
    {VatSlot, VatSection},
    {CondimentSlot, CondimentSection},
    {FinancialSlot, FinancialReport},
};

bool Takes(const ReportOut& out, Where where) {
    switch (where) {
    case Where::Everywhere: return true;
    case Where::NotFiscal: return !out.IsFiscal();
    case Where::TextOnly: return out.Is(ReportForm::Text);
    case Where::NotOnClient: return !Till_IsClient();
    }
    return false;
}

std::vector<PrintSection> Chosen(const ReportOut& out, const SectionChoice& choice) {
    const std::span<const SectionEntry> all =
        out.Is(ReportForm::FiscalA) ? std::span<const SectionEntry>(SectionsOfFiscalA) : Sections;
    std::vector<PrintSection> chosen;
    for (const SectionEntry& entry : all)
        if (choice[entry.Slot] && Takes(out, entry.In)) chosen.push_back(entry.Print);
    return chosen;
}

Stringx TitleOf(const ReportContext& run, uint8_t group) {
    for (const ReportAggregateRecord& record : run.List.Groups)
        if (group != 0 && record.AggregateNumber == group) return Stringx("X |t", {record.Name});
    return Till_IsServer() ? Stringx("X |t", {Dict_Text({Dizionario, "System Report"})})
                           : Stringx("X POS #|i", {Setup().PosNumber});
}

void PrintTitle(ReportOut& out, const Stringx& title) {
    out.BeginSection();
    out.Command(PrinterCommand::Align, 1);
    out.Line(title.View(), {DoubleHeight});
    out.Rule();
    out.Command(PrinterCommand::Align);
}

void PrintEnd(ReportOut& out) {
    if (!out.Is(ReportForm::Printer)) return;
    out.Rule();
    out.Rule();
    Report_DateLine(out);
    out.Rule();
    out.Command(PrinterCommand::Feed, 5);
    out.Command(PrinterCommand::Cut);
}

PrintOutcome PrintFiscal(const PrinterRecord& printer, const std::function<void(ReportOut&)>& write) {
    const Stringx name = Text(printer.Name);
    DeviceLine line(PortOf(printer));
    if (!line.Open(Printer_Line(printer.Type))) return {PrintResult::NotPrinted, PrinterState::NotConnected, name};
    const auto driver = FiscalDriver::On(line, printer.Type);
    if (!driver) return {PrintResult::NotPrinted, PrinterState::Unknown, name};
    FiscalOut out(*driver, printer.Type == PrinterType::FiscalA ? ReportForm::FiscalA : ReportForm::FiscalB);
    write(out);
    const bool isPrinted = out.State() == PrinterState::Ready;
    return {isPrinted ? PrintResult::Printed : PrintResult::NotPrinted, out.State(), name};
}

} // namespace

SectionChoice SectionChoice_Of(uint64_t waitersMask) {
    SectionChoice choice;
    for (size_t slot = 0; slot < 32; slot++) choice[slot] = waitersMask >> (2 * slot + 1) & 1;
    return choice;
}

void Report_Write(ReportOut& out, ReportContext& run, const SectionChoice& choice, uint8_t group) {
    const bool isReading = run.Kind == ReportKind::Reading;
    out.BeginReport();
    if (isReading && !out.IsFiscal()) PrintTitle(out, TitleOf(run, group));
    const std::vector<PrintSection> sections = Chosen(out, choice);
    for (const PrintSection& print : sections) {
        run.IsLast = isReading && &print == &sections.back();
        print(out, run);
    }
    if (isReading) PrintEnd(out);
}

PrintOutcome Report_Print(const PrinterRecord& printer, const std::function<void(ReportOut&)>& write,
                          std::string* image) {
    if (printer.Type == PrinterType::FiscalA || printer.Type == PrinterType::FiscalB)
        return PrintFiscal(printer, write);
    if (printer.Type != PrinterType::Thermal && printer.Type != PrinterType::Maker) return {PrintResult::Printed};
    PrinterOut out(printer.Type);
    write(out);
    if (image) *image += out.Bytes();
    return Printer_PrintOrStandIn(printer, out.Bytes());
}

PrintOutcome Report_Print(const PrinterRecord& printer, ReportContext& run, const SectionChoice& choice,
                          uint8_t group) {
    return Report_Print(printer, [&](ReportOut& out) { Report_Write(out, run, choice, group); });
}

bool Report_WriteFile(const Path& path, ReportContext& run, const SectionChoice& choice, uint8_t group) {
    TextOut out;
    Report_Write(out, run, choice, group);
    return File_Replace(path, TextBytes(out.Text()));
}
