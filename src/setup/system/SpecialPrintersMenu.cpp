// The printers of reports, tickets and copies. The settings name each one that has a port.
#include "data/system/SetupEdit.h"
#include "setup/menus/SharedOptions.h"
#include "setup/system/PrinterMenu.h"
#include "setup/system/SystemMenus.h"

namespace {

class SpecialPrintersMenu : public PrinterMenu {
public:
    SpecialPrintersMenu() : PrinterMenu({.Erasing = EraseRule::Never, .First = ReportPrinterF, .Last = LastPrinter}) {}

private:
    void Prepare(EventRecord&) override {
        const auto hasLines = [this] { return Number <= TicketPrinterG || Number == LastPrinter; };
        AddPortFields(true);
        Fields.AddField(Dizionario, Field::Number("TimeOut", FIELD(R, TimeOut)));
        AddOwnerFields();
        Fields.AddFields(Diz_Documenti,
                         {
                             Field::Flag("Logo", FIELD(R, Logo)).ShownIf(hasLines),
                             Field::Choice("Header", FIELD(R, Header), SharedOptions::FixedLines()).ShownIf(hasLines),
                             Field::Choice("Footer", FIELD(R, Footer), SharedOptions::FixedLines()).ShownIf(hasLines),
                         });
    }

    std::optional<ListRow> Line(uint16_t n, const R& printer, bool) override {
        return ListRow{n, Text(printer.Name), Word(printer.IsConnected() ? "on" : "off")};
    }

    bool Store() override {
        CPrinterCursor printer;
        printer.Record = Edited;
        if (!printer.Write(Number)) return false;
        const auto named = static_cast<uint8_t>(Edited.Kind() == PortKind::Disabled ? 0 : Number);
        SetupEdit settings;
        switch (Number) {
        case ReportPrinterF: settings->ReportPrinter = named; break;
        case TicketPrinterG: settings->TicketPrinter = named; break;
        case OrderCopyPrinterH: settings->OrderCopyPrinter = named; break;
        case JustificatifPrinterI: settings->JustificatifPrinter = named; break;
        case GenericPrinterJ: settings->GenericPrinter = named; break;
        }
        return settings.Save();
    }
};

} // namespace

void SpecialPrinters_Screen(EventRecord& event) { SpecialPrintersMenu().Run(event); }
