/*
 * Prints the lists of the settings: items by kitchen printer, the whole or the low stock, and the
 * waiters' rights. PrintListsScreen turns the chosen entry into a print job on the ticket printer
 * and reports a fault if it fails. The item list is composed completely by the constructor of
 * PluSettingsList, which leaves it as Pieces that are then sent one after another.
 */
#include "setup/paper/PrintLists.h"

#include "bill/stock/StockControl.h"
#include "bill/stock/StockReport.h"
#include "core/DateTime.h"
#include "data/items/PluCursor.h"
#include "data/records/Groups.h"
#include "data/records/Printers.h"
#include "data/system/Role.h"
#include "gui/settings/SettingsScreen.h"
#include "net/client/PeriodEnd.h"
#include "print/PrintMessages.h"
#include "print/ports/PrinterCommand.h"
#include "setup/people/WaiterRightFields.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

// Items by kitchen printer, group and department.
class PluSettingsList {
public:
    explicit PluSettingsList(PrinterType);
    std::vector<std::string> Pieces{1}; // that a printer has room for: it is asked after each whether it keeps up

private:
    void Put(const char* form, Args args = {}) { Pieces.back() += Stringx(form, args).View(); }
    void Put(PrinterCommand command, uint8_t argument = 0) {
        Pieces.back() += Printer_BuildCommand(PrinterType::Thermal, command, argument);
    }
    void PutSection(uint32_t printerBit); // 0: the items that no kitchen gets
    void PutItem(uint16_t n, const PluRecord&);

    std::vector<std::pair<uint16_t, PluRecord>> Items;
};

PluSettingsList::PluSettingsList(PrinterType type) {
    constexpr uint16_t listedPrinters = 8;
    // Departments and optional levels are rows of the same table but no items to list.
    for (const auto& item : Table<PluRecord>())
        if (item.Record.Type != PluType::Department && item.Record.Type != PluType::OptionalLevel)
            Items.emplace_back(item.Number, item.Record);
    // PutSection prints a heading whenever group or department changes, so the items must be in
    // this order. The stable sort keeps the table's order within a department.
    std::ranges::stable_sort(
        Items, {}, [](const auto& item) { return std::pair(+item.second.GroupIndex, +item.second.DeptIndex); });

    // Taken once, so the head at the top and at the end of the list bears the same time.
    const DateTime7 now = Time_GetSystem();
    const Stringx head("|2#-|2#-|4#         POS #|2#        |2#:|2#:|2#|n",
                       {now.Day, now.Month, now.Year, Setup().PosNumber, now.Hour, now.Minute, now.Second});
    Put(PrinterCommand::Reset);
    Put(PrinterCommand::Align, 1);
    Put(PrinterCommand::Spacing, 20);
    Pieces.back() += head.View();
    for (uint16_t n = 1; n <= listedPrinters; n++) {
        CPrinterCursor printer;
        // A printer that is not programmed gets no section, and its items are not reported as
        // missing one.
        if (!printer.Read(n)) continue;
        Put(PrinterCommand::Mode, DoubleWidth);
        Put(PrinterCommand::Reverse, 1);
        Put("|21J|n", {Text(printer.Record.Name)});
        Put(PrinterCommand::Reverse, 0);
        Put("|n");
        // Printer n has bit n - 1 in an item's mask: printer 3 is asked for with 1 << 2, which is
        // 4.
        PutSection(1u << (n - 1));
        Put("|n");
    }
    Put(PrinterCommand::Mode, DoubleWidth);
    Put("|21J|n", {"NO KP"});
    PutSection(0);
    Put(PrinterCommand::Mode, NormalPrint);
    Put("|42C|10n", {'_'});
    Pieces.back() += head.View();
    if (type == PrinterType::Maker) Pieces.back() += Printer_BuildCommand(type, PrinterCommand::Feed, 9);
    Put(PrinterCommand::Cut);
}

// An item appears in the section of each printer it goes to: a mask of 5 puts it under printers 1
// and 3. A mask of 0 puts it in the last section.
void PluSettingsList::PutSection(uint32_t printerBit) {
    constexpr size_t printerRoom = 15192;
    uint16_t group = 0, department = 0;
    for (const auto& [n, item] : Items) {
        if (printerBit ? !(item.PrinterMask & printerBit) : item.PrinterMask != 0) continue;
        // Checked before an item and its headings are added, so these stay together; a piece may
        // therefore exceed the limit by that much.
        if (Pieces.back().size() > printerRoom) Pieces.emplace_back();
        // The exchange yields the group of the previous item and remembers this one, so the
        // heading comes just once for a run of items.
        if (std::exchange(group, +item.GroupIndex) != item.GroupIndex) {
            CGroupCursor named;
            named.Read(group);
            Put(PrinterCommand::Mode, NormalPrint);
            Put("|42C|n", {'_'});
            Put(PrinterCommand::Mode, DoubleWidth);
            Put("|5l |t|n", {group, named.Name});
        }
        if (std::exchange(department, +item.DeptIndex) != item.DeptIndex) {
            // A department is itself a row of the item table, so its name and number are read with
            // the item cursor.
            CPluCursor named;
            named.Read(department);
            Put(PrinterCommand::Mode, NormalPrint);
            Put("|5L |36a|n", {+named.Record.DeptNumber, named.Name});
            Put(PrinterCommand::Mode, SmallPrint);
        }
        PutItem(n, item);
    }
}

void PluSettingsList::PutItem(uint16_t n, const PluRecord& item) {
    const uint16_t rate = Setup().VatRates[item.TaxIndex(0)];
    // A rate without a letter prints a space, since a zero character would end up in the middle of
    // the text.
    const char index = Setup().VatIndexChars[item.TaxIndex(0)], letter = index ? index : ' ';
    // An item without a first price shows dashes, set so that the rate still follows in its
    // column.
    if (item.Prices[0] == 0) return Put("|5B|5L |19a    -,-- |6E% (|C)|n", {n, item.Description, rate, letter});
    Put("|5B|5L |19a |7E |6E% (|C)|n", {n, item.Description, int32_t{item.Prices[0]}, rate, letter});
}

class PrintListsScreen : public SettingsScreen {
    // The value comes in as the argument of the touched zone, so the order here has to match the
    // zones.
    enum Entry : uint8_t { ItemSettings, WholeStock, LowStock, WaiterSettings };

    void Prepare(EventRecord& event) override {
        event.ScreenParam = 0;
        if (Till_IsClient()) PosLink_GetStockList();
    }

    void OnOther(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return Screen_Leave(event);
        if (event.Code != ZoneCode::Choose) return;
        CPrinterCursor printer;
        // An unreadable printer and a failed print end in the same message. Print is not called
        // without a printer record.
        if (!printer.Read(Setup().TicketPrinter) || !Print(static_cast<Entry>(event.Arg), printer.Record))
            Printer_TellFault(Setup().TicketPrinter);
    }

    static bool Print(Entry entry, const PrinterRecord& printer) {
        if (entry == WholeStock || entry == LowStock)
            return PrintStock(entry == LowStock ? StockList::UnderStock : StockList::All, printer);
        const bool isItems = entry == ItemSettings;
        const WaitBox wait(SettingsSay::Executing,
                           {Dict_Text({Diz_Utility, isItems ? "Print PLU Setting" : "Print Waiter Setting"})});
        if (!isItems) return Waiters_PrintSettings(Setup().TicketPrinter);
        const auto prints = [&](const std::string& piece) {
            return Print_TellDoubt(Printer_PrintOrStandIn(printer, piece));
        };
        // Stops at the first piece that fails; the rest of the list is not sent. The list is a
        // temporary that lives until the last piece is done.
        return std::ranges::all_of(PluSettingsList(printer.Type).Pieces, prints);
    }

    static bool PrintStock(StockList list, const PrinterRecord& printer) {
        const bool isFiscal = printer.Type == PrinterType::FiscalB;
        // Other printer types print no stock list, but the answer is true, so no fault is shown
        // for them.
        if (!isFiscal && printer.Type != PrinterType::Thermal && printer.Type != PrinterType::Maker) return true;
        const auto print = isFiscal ? StockReport_PrintFiscal : StockReport_Print;
        return Print_TellDoubt(print(Stock().Entries(), printer, list));
    }
};

} // namespace

void PrintListsMenu_Screen(EventRecord& event) { PrintListsScreen().Run(event); }
