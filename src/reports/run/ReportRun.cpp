#include "reports/run/ReportRun.h"

#include "core/file/File.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "reports/sections/Sections.h"

#include <vector>

namespace {

using PrintSection = int32_t (*)(ReportOut&, ReportContext&);

struct SectionEntry {
    ReportSlot Slot;
    PrintSection Print;
    bool OnFiscalPrinters = true;
};

constexpr SectionEntry Sections[] = {
    {ItemSlot, ItemSection},
    {ItemSlot, GroupSection, false},
    {CondimentSlot, CondimentSection},
    {RefundSlot, RefundSection, false},
    {PaymentSlot, PaymentSection},
    {MealVoucherSlot, MealVoucherSection},
    {AdjustmentSlot, CoverSection},
    {AdjustmentSlot, DiscountSection},
    {AdjustmentSlot, SurchargeSection},
    {AdjustmentSlot, CouponSection},
    {AdjustmentSlot, PromotionSection},
    {VatSlot, VatSection},
    {VatSlot, VatOfferedSection},
};

// The first protocol's printers have fewer sections, and slots of their own for some.
constexpr SectionEntry SectionsOfFiscalA[] = {
    {ItemSlot, ItemSection},
    {PaymentSlot, PaymentSection},
    {MealVoucherSlot, MealVoucherSection},
    {AdjustmentSlot, DiscountSection},
    {CustomerSlot, SurchargeSection},
    {CoverSlot, CoverSection},
    {VatSlot, VatSection},
    {CondimentSlot, CondimentSection},
};

std::vector<PrintSection> Chosen(const ReportOut& out, const SectionChoice& choice) {
    const std::span<const SectionEntry> all =
        out.Is(ReportForm::FiscalA) ? std::span<const SectionEntry>(SectionsOfFiscalA) : Sections;
    std::vector<PrintSection> chosen;
    for (const SectionEntry& entry : all)
        if (choice[entry.Slot] && (entry.OnFiscalPrinters || !out.IsFiscal())) chosen.push_back(entry.Print);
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
    out.Line(title.View(), {DoubleHeight});
    out.Rule();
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
    DeviceLine line(PortOf(printer));
    if (!line.Open(Printer_Line(printer.Type))) return {PrintResult::NotPrinted, PrinterState::NotConnected};
    const auto driver = FiscalDriver::On(line, printer.Type);
    if (!driver) return {PrintResult::NotPrinted, PrinterState::Unknown};
    FiscalOut out(*driver, printer.Type == PrinterType::FiscalA ? ReportForm::FiscalA : ReportForm::FiscalB);
    write(out);
    const bool isPrinted = out.State() == PrinterState::Ready;
    return {isPrinted ? PrintResult::Printed : PrintResult::NotPrinted, out.State()};
}

} // namespace

void Report_Write(ReportOut& out, ReportContext& run, const SectionChoice& choice, uint8_t group) {
    const bool isReading = run.Kind == ReportKind::Reading;
    if (isReading && !out.IsFiscal()) PrintTitle(out, TitleOf(run, group));
    const std::vector<PrintSection> sections = Chosen(out, choice);
    for (const PrintSection& print : sections) {
        run.IsLast = isReading && &print == &sections.back();
        print(out, run);
    }
    if (isReading) PrintEnd(out);
}

PrintOutcome Report_Print(const PrinterRecord& printer, ReportContext& run, const SectionChoice& choice,
                          uint8_t group) {
    if (printer.Type == PrinterType::FiscalA || printer.Type == PrinterType::FiscalB)
        return PrintFiscal(printer, [&](ReportOut& out) { Report_Write(out, run, choice, group); });
    PrinterOut out(printer.Type);
    Report_Write(out, run, choice, group);
    return Printer_Print(printer, out.Bytes());
}

bool Report_WriteFile(const Path& path, ReportContext& run, const SectionChoice& choice, uint8_t group) {
    TextOut out;
    Report_Write(out, run, choice, group);
    return File_Replace(path, {reinterpret_cast<const uint8_t*>(out.Text().data()), out.Text().size()});
}
