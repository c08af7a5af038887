// A fiscal printer or signature device on a desk: it writes what it is told into a file in host/devices/, one line an
// order, and counts receipts and invoices there when they end. "closure due" or "off-line" in the file's ".state" puts it
// into that state; a daily closure ends the first. "loses END" there loses the answer to the next such order.
#pragma once

#include "print/fiscal/FiscalDriver.h"

class SimulatedFiscal : public FiscalDriver {
public:
    explicit SimulatedFiscal(const std::string& file);

    PrinterState Status(int ms) override;
    PrinterState BeginReceipt() override { return Note("RECEIPT"); }
    PrinterState BeginInvoice(std::string_view customer) override { return Note("INVOICE " + std::string(customer)); }
    PrinterState Sell(const FiscalSale& row) override { return Note("SELL " + Text(row)); }
    PrinterState Correct(const FiscalSale& row) override { return Note("CORRECT " + Text(row)); }
    PrinterState Subtotal() override { return Note("SUBTOTAL"); }
    PrinterState Pay(std::string_view name, int32_t amount, bool cash) override;
    PrinterState EndReceipt(uint32_t& number) override;

    PrinterState BeginText() override { return Note("TEXT"); }
    PrinterState TextLine(FiscalStyle, std::string_view text) override { return Note("| " + std::string(text)); }
    PrinterState EndText() override { return Note("END"); }

    PrinterState ReadReceiptNumber(uint32_t&) override;
    PrinterState ReadInvoiceNumber(uint32_t&) override;
    PrinterState SetInvoiceNumber(uint32_t number) override { return Note("INVOICES " + std::to_string(number)); }

    PrinterState SetClock(const DateTime7&) override { return Note("CLOCK"); }
    PrinterState SetHeader(std::span<const std::string>) override;
    PrinterState DailyClosure() override;
    PrinterState OpenDrawer() override { return Note("DRAWER"); }
    PrinterState Display(std::string_view a, std::string_view b) override;
    PrinterState Sign(std::string_view document, std::string& signature) override;

private:
    static std::string Text(const FiscalSale&);
    PrinterState Note(const std::string& line);

    const std::string File;
};
