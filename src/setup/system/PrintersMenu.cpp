#include "core/DateTime.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonSet.h"
#include "platform/BoardTraits.h"
#include "print/PrintMessages.h"
#include "print/ports/PrinterTable.h"
#include "setup/system/FiscalPrinterKeys.h"
#include "setup/system/PrinterMenu.h"
#include "setup/system/SystemMenus.h"
#include "zones/PrintersZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

// Both screens have the same zones.
class PrintersMenu : public PrinterMenu {
public:
    explicit PrintersMenu(bool ofKitchen);

private:
    using Zones = PrintersZones;

    void Prepare(EventRecord&) override;
    void Opened() override;
    bool Store() override;
    bool Erase(uint16_t n) override;
    void Update() override;
    void Turn(EventRecord&) override;
    void OnButton(EventRecord&, uint16_t) override;
    void Leave(EventRecord&) override;

    void CheckType();
    void DrawClock(const Stringx&);
    static void ShowVatRates();
    static void NoteInTrail(Master::Moment, uint16_t n);
    static bool PrintsText(const R& printer) {
        return printer.Type == PrinterType::Thermal || printer.Type == PrinterType::Maker;
    }
    bool IsFiscal(PrinterType type) const { return IsOpen() && Edited.Port != 0 && Edited.Type == type; }

    const bool OfKitchen;
    bool HasNewPort = false;
    ZoneButton Test, Header, Clock, Elsewhere;
    Stringx ClockShown;
};

PrintersMenu::PrintersMenu(bool ofKitchen)
    : PrinterMenu({.Lock = TableType::Printers, .Erasing = ofKitchen ? EraseRule::Never : EraseRule::Asks}),
      OfKitchen(ofKitchen) {
    constexpr uint8_t boardWithTwo = 18;
    Rules.First = ofKitchen ? 1 : FirstDocumentPrinter;
    Rules.Last = !ofKitchen ? LastDocumentPrinter : Board_GetType() == boardWithTwo ? 2 : KitchenPrinters;
}

void PrintersMenu::Prepare(EventRecord&) {
    AddPortFields(!OfKitchen, [this] { CheckType(); });
    if (OfKitchen) Fields.AddField(Dizionario, Field::Number("Counter", FIELD(R, Counter)));
    Fields.AddField(Dizionario, Field::Number("TimeOut", FIELD(R, TimeOut)));
    for (int kind = 0; OfKitchen && kind < TrackKinds; kind++) {
        Fields.AddField(Dizionario,
                        Field::Number(Stringx("|t #|i", {Word("Range Min"), kind + 1}), FIELD_AT(R, RangeMin[kind])));
        Fields.AddField(Dizionario,
                        Field::Number(Stringx("|t #|i", {Word("Range Max"), kind + 1}), FIELD_AT(R, RangeMax[kind])));
    }
    AddOwnerFields();
    Fields.AddField(Dizionario, Field::Flag("Voice Off", FIELD(R, VoiceOff)));
    Header.Place(Zones::Header);
    Clock.Place(Zones::Clock);
    Test.Place(Zones::Test);
    Elsewhere.Place(Zones::Elsewhere);
}

// A fiscal printer is set up by its installer, not from here.
void PrintersMenu::CheckType() {
    if (PrintsText(Edited) || Edited.Type == PrinterType::Slip) return;
    Edited.Type = PrinterType::Thermal;
    Fields.Draw();
    Tell(SettingsSay::WrongValue);
}

void PrintersMenu::Opened() {
    Before.Counter = Edited.Counter = OfKitchen ? uint16_t{SystemData_Get().PrinterCounters[Number - 1]} : uint16_t{0};
}

void PrintersMenu::NoteInTrail(Master::Moment moment, uint16_t n) {
    if (Setup().Server) Master::AuditRecord<R>(moment, n);
}

// The other tills keep their own printers: nothing is sent.
bool PrintersMenu::Store() {
    NoteInTrail(Master::Moment::Before, Number);
    if (Edited.Counter != Before.Counter &&
        !SystemData_Change([&](SystemDataRecord& data) { data.PrinterCounters[Number - 1] = Edited.Counter; }))
        return false;
    CPrinterCursor printer;
    printer.Record = Edited;
    if (!printer.Write(Number)) return false;
    NoteInTrail(Master::Moment::After, Number);
    HasNewPort |=
        Edited.Port != 0 && PrintsText(Edited) && (Edited.Type != Before.Type || PortOf(Edited) != PortOf(Before));
    return true;
}

bool PrintersMenu::Erase(uint16_t n) {
    NoteInTrail(Master::Moment::Erased, n);
    CPrinterCursor printer;
    return !printer.Read(n) || printer.Delete(n);
}

void PrintersMenu::Update() {
    CPrinterCursor selected;
    Test.ShowIf(OfKitchen && !IsOpen() && selected.Read(List.SelectedNumber()) && PrintsText(selected.Record));
    Header.ShowIf(IsFiscal(PrinterType::FiscalA));
    Clock.ShowIf(IsFiscal(PrinterType::FiscalA) || IsFiscal(PrinterType::FiscalB));
    Elsewhere.ShowIf(IsFiscal(PrinterType::FiscalB) && Edited.Kind() == PortKind::Lan &&
                     Edited.Port != Printers_LanFiscalPort());
}

void PrintersMenu::Turn(EventRecord&) {
    if (!Clock.IsVisible()) return DrawClock("");
    const DateTime7 now = Time_GetSystem();
    DrawClock({"|2#/|2#/|2#  |2#|s|2#",
               {now.Day, now.Month, now.Year % 100, now.Hour, now.Second % 2 ? " " : ":", now.Minute}});
}

void PrintersMenu::DrawClock(const Stringx& text) {
    if (std::exchange(ClockShown, text) == text) return;
    DrawInBox(ClassCApp::ScreenLayer, ScreenLayout_Zone(Zones::Time).Area(), text.View(),
              {{Face::LucidaConsole, 20}, Theme::White, Theme::Page, 'R', 'C'}, Breaks::Never);
}

void PrintersMenu::ShowVatRates() {
    const auto rate = [](int n) { return Stringx("(|i) |8E %", {n, uint16_t{Setup().VatRates[n - 1]}}); };
    Confirm({5, "|t     |t_|t     |t"}, {rate(1), rate(2), rate(3), rate(4)});
}

void PrintersMenu::OnButton(EventRecord&, uint16_t button) {
    switch (button) {
    case Zones::Header: return FiscalPrinter_SendHeader(Edited);
    case Zones::Clock: return FiscalPrinter_SetClock(Edited);
    case Zones::VatRates: return ShowVatRates();
    case Zones::Test:
        if (const PrintOutcome test = Printer_PrintTest(List.SelectedNumber()); test.Why != PrinterState::Ready)
            Tell(SettingsSay::Failure, {test.Fault()});
    }
}

void PrintersMenu::Leave(EventRecord&) {
    if (OfKitchen && HasNewPort)
        for (const PrinterFault& fault : Printers_CheckAll([](const CPrinterCursor&) {}))
            Print_Tell({PrintResult::NotPrinted, fault.Why, fault.Name});
    if (!OfKitchen) Printers_FindLanFiscal();
    Printers_DropFiscalTypeA();
}

} // namespace

void Printers_Screen(EventRecord& event) { PrintersMenu(event.NextScreen == Screens::Printers).Run(event); }
