// Printers that make the receipt themselves from what they are told, and devices that sign what another one prints.
// One interface for all: what a device's protocol has no words for is answered Unknown, and nothing is sent.
#pragma once

#include "core/DateTime.h"
#include "print/ports/PrinterStatus.h"

#include <array>
#include <memory>

struct FiscalSale {
    std::string_view Text;
    int32_t Quantity; // in thousandths
    int32_t Amount;   // of the whole row; corrections have a sign
    uint8_t VatCode;
};

enum class FiscalStyle : uint8_t { Line, Name, Title, LargeTitle, Bare };

class FiscalDriver {
public:
    // For an open line that is ours; null: no fiscal device.
    static std::unique_ptr<FiscalDriver> On(DeviceLine&, PrinterType);
    virtual ~FiscalDriver() = default;

    // Each answers Ready when the device has done it. An order that got no answer is never sent again: it may be on
    // paper already.
    virtual PrinterState Status(int ms) = 0;

    virtual PrinterState BeginReceipt() { return PrinterState::Unknown; }
    virtual PrinterState BeginInvoice(std::string_view /*customer*/) { return PrinterState::Unknown; }
    virtual PrinterState Sell(const FiscalSale&) { return PrinterState::Unknown; }
    virtual PrinterState Correct(const FiscalSale&) { return PrinterState::Unknown; }
    virtual PrinterState Subtotal() { return PrinterState::Unknown; }
    virtual PrinterState Pay(std::string_view /*name*/, int32_t /*amount*/, bool /*cash*/) {
        return PrinterState::Unknown;
    }
    virtual PrinterState EndReceipt(uint32_t& /*number*/) { return PrinterState::Unknown; }

    virtual PrinterState BeginReport() { return PrinterState::Ready; } // before its first text
    virtual PrinterState BeginText() { return PrinterState::Unknown; }
    virtual PrinterState TextLine(FiscalStyle, std::string_view) { return PrinterState::Unknown; }
    virtual PrinterState EndText() { return PrinterState::Unknown; }

    virtual PrinterState ReadReceiptNumber(uint32_t&) { return PrinterState::Unknown; }
    virtual PrinterState ReadInvoiceNumber(uint32_t&) { return PrinterState::Unknown; }
    virtual PrinterState SetInvoiceNumber(uint32_t) { return PrinterState::Unknown; }

    virtual PrinterState SetClock(const DateTime7&) { return PrinterState::Unknown; }
    virtual PrinterState SetHeader(std::span<const std::string>) { return PrinterState::Unknown; }
    virtual PrinterState DailyClosure() { return PrinterState::Unknown; }
    virtual PrinterState OpenDrawer() { return PrinterState::Unknown; }
    virtual PrinterState Display(std::string_view, std::string_view) { return PrinterState::Unknown; }

    virtual PrinterState Sign(std::string_view /*document*/, std::string& /*signature*/) {
        return PrinterState::Unknown;
    }
};
