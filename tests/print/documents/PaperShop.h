// A bistro with a receipt printer and two printers for orders, all of them files on a desk.
#pragma once

#include "Shop.h"
#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Condiments.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/system/DocumentNumber.h"
#include "paper/PaperStrip.h"

#include <fstream>
#include <sstream>

// The constructor writes the whole stock and the printer setup, so that a test can build bills and
// print at once. Tests change single records afterwards with Put. The static methods find the
// paper by port and need no shop object, but the files lie under the root folder in use.
struct PaperShop : Shop {
    enum Items : uint16_t { Espresso = 1, Chardonnay, Entrecote, Salad, Tart, Water };
    enum Documents : uint8_t { Receipt = 1, Invoice, PreBill };
    // An order printer's number also gives its bit in PrinterMask, 1 << (number - 1). The number
    // 33 lies outside a 32-bit mask, so the receipt printer can't be given to AddItem.
    enum OrderPrinters : uint8_t { Kitchen = 1, Bar = 2, ReceiptPrinter = 33 };

    PaperShop() {
        Settings([](SetupRecord& settings) {
            // AddItem's vat argument is an index into these rates: 0 for the Chardonnay is 2000, 1
            // for the dishes 1000 and 2 for the Water 550.
            const uint16_t rates[] = {2000, 1000, 550, 0, 0, 0, 0, 0};
            std::copy(std::begin(rates), std::end(rates), settings.VatRates);
            // Copies the three letters without the terminating zero of the literal.
            std::copy_n("ABC", 3, settings.VatIndexChars);
            settings.Language = UiLanguage::English;
        });
        AddItem(Espresso, "Espresso", 250, 1, Bar, 1);
        AddItem(Chardonnay, "Glass of Chardonnay", 620, 0, Bar, 1);
        // The names are stored with one byte for each character, hence the escapes. A hex escape
        // runs on as long as hex digits follow, so a name with a letter from a to f after it would
        // need a split literal.
        AddItem(Entrecote, "Entrec\xF4te, fries", 2450, 1, Kitchen, 2);
        AddItem(Salad, "Ni\xE7oise salad", 1290, 1, Kitchen, 2);
        AddItem(Tart, "Lemon tart", 790, 1, Kitchen, 3);
        AddItem(Water, "Mineral water 75 cl", 480, 2, Bar, 1);
        Put<GroupRecord>(1, "Drinks");
        Put<GroupRecord>(2, "Dishes");
        Put<GroupRecord>(3, "Desserts");
        Put<ModifierRecord>(1, "with");
        // Stands alone on a line as "Rare", whereas modifier 1 is put before a condiment, as in
        // "with pepper sauce".
        Put<ModifierRecord>(2, "Rare", [](ModifierRecord& modifier) { modifier.Type = ModifierType::Item; });
        Put<CondimentRecord>(1, "pepper sauce");
        Put<PaymentRecord>(1, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
        Put<PaymentRecord>(5, "Visa");
        Put<DiscountChargeRecord>(1, "Regular guest", [](DiscountChargeRecord& discount) { discount.IsDiscount = 1; });
        Put<TrackSetupRecord>(1, "Table", [](TrackSetupRecord&) {});
        Put<WaiterRecord>(1, "Anna");
        Put<CustomerRecord>(7, "Dupont & Fils", [](CustomerRecord& customer) {
            Stringx("12 rue du Port").CopyTo(customer.Address, '\0');
            Stringx("13002").CopyTo(customer.ZipCode, '\0');
            Stringx("Marseille").CopyTo(customer.City, '\0');
            Stringx("FR40303265045").CopyTo(customer.VatCode1, '\0');
        });
        HeadLine(1, "Bistro du Port", true, true);
        HeadLine(2, "3 quai des Belges, Marseille", true, false);
        HeadLine(7, "Thank you, see you soon!", true, false);

        AddDocument(Receipt, "Receipt", [](DocumentRecord&) {});
        AddDocument(Invoice, "Invoice", [](DocumentRecord& document) {
            document.InvoiceForm = document.AlwaysCustomer = document.ShowVatCode2 = 1;
            document.PrintCustomer = 2;
        });
        AddDocument(PreBill, "Your bill", [](DocumentRecord& document) { document.NoFinalize = 1; });

        // A file stream doesn't create folders, so this has to come before ports.txt is opened.
        std::filesystem::create_directories(Root_Folder() + "/host");
        // Stays open while the printers add their lines, and is closed at the end of the
        // constructor, before a test can print.
        std::ofstream ports(Root_Folder() + "/host/ports.txt");
        AddPrinter(Kitchen, "Kitchen", 1, ports);
        AddPrinter(Bar, "Bar", 2, ports);
        AddPrinter(ReceiptPrinter, "Receipts", 3, ports);
    }

    static std::string FileOf(int port) { return Root_Folder() + "/host/devices/" + std::to_string(port) + ".prn"; }
    // What has come out of a printer, by its port.
    static std::string Bytes(int port) {
        // Binary, so that the printer's control bytes arrive unchanged. If the file can't be
        // opened, the result is an empty string.
        std::ifstream file(FileOf(port), std::ios::binary);
        std::stringstream bytes;
        bytes << file.rdbuf();
        return bytes.str();
    }
    // The width must match the one used for printing. The rule that the order tests look for is
    // that of the 42 columns.
    static PaperStrip Paper(int port) { return PaperStrip(Bytes(port), Setup().WidePrinting ? 48 : 42); }

    // Reads the record first, so that the port and the name survive the change of type.
    void MakeReceiptPrinterFiscal(PrinterType type = PrinterType::FiscalB) {
        CPrinterCursor printer;
        printer.Read(ReceiptPrinter);
        printer.Record.Type = type;
        printer.Write();
    }

    // The caller's fill runs last and can thus override the defaults set here.
    void AddDocument(uint8_t number, std::string_view name, auto fill) {
        Put<DocumentRecord>(number, name, [&](DocumentRecord& document) {
            document.Printer = ReceiptPrinter;
            document.Header = document.Footer = 1;
            document.Payments = document.Change = document.ShowVatRates = 1;
            fill(document);
        });
    }

private:
    void AddItem(uint16_t number, std::string_view name, int32_t price, uint8_t vat, uint8_t printer, uint16_t group) {
        Put<PluRecord>(number, name, [&](PluRecord& item) {
            // Each level has the same price and tax, so the level at which a bill is sold makes no
            // difference.
            for (int level = 0; level < PriceLevels; level++) {
                item.Prices[level] = price;
                item.SetTaxIndex(level, vat);
            }
            item.PrinterMask = 1u << (printer - 1);
            item.GroupIndex = group;
        });
    }
    void HeadLine(uint16_t number, const char* text, bool centred, bool large) {
        HeaderFooterRecord line{};
        line.Centred = centred;
        line.DoubleHeight = line.DoubleWidth = large;
        Stringx(text).CopyTo(line.Text, '\0');
        Table_Write(number, line);
    }
    void AddPrinter(uint8_t number, std::string_view name, uint8_t port, std::ostream& ports) {
        // The plus turns the 8-bit number into an int; without it the stream would write a
        // character. Port 3 gives "COM3 3.prn", the name that FileOf builds too.
        ports << "COM" << +port << ' ' << +port << ".prn\n";
        Put<PrinterRecord>(number, name, [&](PrinterRecord& printer) {
            printer.PortType = static_cast<uint8_t>(PortKind::Local);
            printer.Port = port;
        });
    }
};

// Takes the price from the stock, so the shop must exist before. Five Salads give 5 * 1290 = 6450.
// Sent and RoundQuantity stay zero, which makes the row new to the kitchen.
inline TrackRow Sold(uint16_t number, uint16_t quantity = 1) {
    CPluCursor item;
    item.Read(number);
    TrackRow row{};
    row.Type = RowType::Item;
    row.Item = number;
    row.Quantity = quantity;
    row.Amount = static_cast<uint32_t>(item.Record.Prices[0] * quantity);
    row.VatCode = item.Record.TaxIndex(0);
    return row;
}

// For rows that go with an item or stand between items. The amount is taken as given and not
// multiplied by the quantity.
inline TrackRow With(RowType type, uint16_t item, uint32_t amount = 0, uint16_t quantity = 1) {
    TrackRow row{};
    row.Type = type;
    row.Item = item;
    row.Quantity = quantity;
    row.Amount = amount;
    row.VatCode = NoVat;
    return row;
}

// At table 12, with its totals and the number 1520.
inline TrackRecord PaperBill(std::initializer_list<TrackRow> rows, uint8_t document = PaperShop::Receipt) {
    TrackRecord bill{};
    bill.VatOverride = NoVat;
    bill.Number = 12;
    bill.Terminal = 1;
    bill.CurrentOperator = bill.Waiter = bill.Operator = 1;
    bill.DocumentType = document;
    bill.CloseStamp = 1520;
    // The rows have to be in place before the totals are computed from them. A test that changes
    // rows later doesn't get new totals from here.
    SetRows(bill, {rows.begin(), rows.size()});
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    return bill;
}
