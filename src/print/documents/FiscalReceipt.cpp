#include "print/documents/FiscalReceipt.h"
#include "data/bill/Rows.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/fiscal/FiscalDriver.h"

namespace {

constexpr int WholePiece = 1000; // quantities count in thousandths

PrinterState Begin(FiscalDriver& printer, const PrintModel& model) {
    if (model.Kind != PaperKind::Invoice) return printer.BeginReceipt();
    std::string customer;
    for (const Stringx& line : CustomerBlock(model.Customer)) customer.append(line.View()).push_back('\n');
    return printer.BeginInvoice(customer);
}

bool IsCharged(const PrintedRow& row) { return row.ShowsAmount && row.Amount != 0 && !row.Source->OfferReason; }

// vatCode: of the item before it, for what has none of its own
PrinterState Tell(FiscalDriver& printer, const PrintedRow& row, uint8_t& vatCode) {
    const TrackRow& source = *row.Source;
    if (Is(source, RowType::Subtotal)) return printer.Subtotal();
    if (!IsCharged(row)) return PrinterState::Ready;
    const bool isSold = LineRows(source) || Is(source, RowType::Covers) || Is(source, RowType::FixedText);
    if (isSold || source.VatCode != NoVat) vatCode = source.VatCode;
    const int pieces = isSold ? source.Quantity : 1; // else it is a percentage, or the number of a record
    const FiscalSale line{row.Text.View(), pieces * WholePiece, row.Amount, vatCode};
    return isSold ? printer.Sell(line) : printer.Correct(line);
}

// Who is offered all reads what it was: a receipt has lines.
PrinterState TellGift(FiscalDriver& printer, const PrintedRow& row) {
    const TrackRow& source = *row.Source;
    if (!LineRows(source)) return PrinterState::Ready;
    return printer.Sell({row.Text.View(), source.Quantity * WholePiece, 0, source.VatCode});
}

// The printer wants amounts with their VAT in them. A share has it.
PrinterState TellAddedVat(FiscalDriver& printer, const PrintModel& model) {
    PrinterState state = PrinterState::Ready;
    if (!Setup().TaxExcluded || model.Bill.PaysByParts) return state;
    for (uint8_t code = 0; code < model.Vat.size() && state == PrinterState::Ready; code++) {
        const PrintedVat& vat = model.Vat[code];
        const Stringx text("|t |E%", {Word("VAT"), +vat.Rate});
        if (vat.Tax) state = printer.Sell({text.View(), WholePiece, vat.Tax, code});
    }
    return state;
}

PrinterState ReadNext(FiscalDriver& printer, const PrintModel& model, uint32_t& number) {
    return model.Kind == PaperKind::Invoice ? printer.ReadInvoiceNumber(number) : printer.ReadReceiptNumber(number);
}

// Its answer can be lost. A receipt that the printer has counted is not printed again.
PrinterState End(FiscalDriver& printer, const PrintModel& model) {
    uint32_t number, before = 0, after = 0;
    const bool counts = ReadNext(printer, model, before) == PrinterState::Ready;
    const PrinterState state = printer.EndReceipt(number);
    if (state == PrinterState::Ready || !counts) return state;
    return ReadNext(printer, model, after) == PrinterState::Ready && after != before ? PrinterState::Ready : state;
}

// What is taken back is less than the note or cheque that the guest had given: he has had his change, first of cash.
PrinterState TellPayments(FiscalDriver& printer, const PrintModel& model) {
    std::vector<PrintedPayment> payments = model.Payments;
    int32_t given = 0;
    for (const PrintedPayment& payment : payments) given += payment.Amount;
    int32_t kept = given < 0 ? std::min(given - model.Total, 0) : 0;
    if (kept) std::ranges::stable_partition(payments, &PrintedPayment::IsCash);
    PrinterState state = PrinterState::Ready;
    for (const PrintedPayment& payment : payments) {
        const int32_t part = kept < 0 ? std::max(payment.Amount, kept) : 0;
        kept -= part;
        if (state != PrinterState::Ready || (part && part == payment.Amount)) continue;
        state = printer.Pay(payment.Name.View(), payment.Amount - part, payment.IsCash);
    }
    return state;
}

PrinterState Tell(FiscalDriver& printer, const PrintModel& model) {
    PrinterState state = PrinterState::Ready;
    uint8_t vatCode = NoVat;
    const bool isGift = std::ranges::none_of(model.Rows, IsCharged);
    for (const PrintedRow& row : model.Rows)
        if (state == PrinterState::Ready) state = isGift ? TellGift(printer, row) : Tell(printer, row, vatCode);
    if (state == PrinterState::Ready) state = TellAddedVat(printer, model);
    if (state == PrinterState::Ready) state = TellPayments(printer, model);
    return state == PrinterState::Ready ? End(printer, model) : state;
}

} // namespace

PrintOutcome FiscalReceipt_Print(const PrinterRecord& printer, const PrintModel& model) {
    const Stringx name = Text(printer.Name);
    DeviceLine line(PortOf(printer));
    if (!line.Open(Printer_Line(printer.Type))) return {PrintResult::NotPrinted, PrinterState::NotConnected, name};
    const auto driver = FiscalDriver::On(line, printer.Type);
    PrinterState state = driver->Status(Printer_Patience(printer));
    if (state == PrinterState::Ready) state = Begin(*driver, model);
    if (state != PrinterState::Ready) return {PrintResult::NotPrinted, state, name};
    if (Tell(*driver, model) == PrinterState::Ready) return {PrintResult::Printed};
    return {PrintResult::NotPrinted, PrinterState::Unfinished, name};
}
