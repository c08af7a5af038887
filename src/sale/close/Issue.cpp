/*
 * Numbers and signs bills, arranges their rows for the document and prints them. Document_Probe
 * can ask the devices beforehand; Document_Sign then settles number and signature, and
 * Document_Print puts the result on paper. Signing and printing a document work on copies, in
 * which rounding and VAT are settled before rows are dropped or merged, so the bill itself keeps
 * its rows and takes back only the signature data. The number lives in CloseStamp, where 0 means
 * that there is none yet.
 */
#include "sale/close/Issue.h"

#include "bill/BillName.h"
#include "bill/ConsolidateByGroup.h"
#include "bill/ConsolidateByItem.h"
#include "bill/RowOrder.h"
#include "bill/VatRows.h"
#include "bill/VatTotals.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"
#include "fiscal/files/RestaurantData.h"
#include "print/documents/PrintDocument.h"
#include "print/fiscal/FiscalDriver.h"
#include "print/fiscal/FiscalJobs.h"
#include "print/ports/PrinterTable.h"
#include "sale/pay/Payments.h"

namespace {

enum Consolidation { ByItem = 1, ByGroup = 2 };

PrinterRecord PrinterOf(const DocumentRecord& document) {
    CPrinterCursor printer;
    // A printer that is missing gives an empty record, so callers can ask for its type or
    // connection without a test of their own.
    return printer.Read(document.Printer) ? printer.Record : PrinterRecord{};
}

// Such printers count their receipts themselves. 0: it doesn't tell.
uint32_t NumberOfPrinter(const PrinterRecord& printer, const DocumentRecord& document) {
    // Each failure on the way ends in 0: no line, no driver, or a printer that isn't Ready.
    // Document_Sign then refuses, as a bill can't go on without a number.
    uint32_t number = 0;
    DeviceLine line(PortOf(printer));
    if (!line.Open(Printer_Line(printer.Type))) return 0;
    const auto driver = FiscalDriver::On(line, printer.Type);
    if (!driver) return 0;
    const bool isInvoice = document.PrintCustomer && document.InvoiceForm;
    const PrinterState state = isInvoice ? driver->ReadInvoiceNumber(number) : driver->ReadReceiptNumber(number);
    return state == PrinterState::Ready ? number : 0;
}

// By a device of its own, before it is printed. Pre-bills and practice are only text.
bool IsSignedFirst(const DocumentRecord& document, PrinterType type) {
    using enum PrinterType;
    const bool isOnPaper = type != FiscalA && type != FiscalB && type != File && type != Pdf;
    return Fiscal_SignsDocuments() && isOnPaper && !document.NoFinalize && !document.TrainingDocument;
}

PrinterState SignerState() {
    const auto signer = Fiscal_OwnDevice();
    // Without a device this is NotConnected, so Document_Probe refuses before a number is spent.
    return signer ? Printer_CheckReady(*signer) : PrinterState::NotConnected;
}

// A pre-bill tells what the guest will pay; the table itself is rounded when he does.
TrackRecord Rounded(const TrackRecord& bill, const DocumentRecord& document) {
    TrackRecord copy = bill;
    if (document.NoFinalize) Bill_AddTruncationRows(copy);
    return copy;
}

bool Register(TrackRecord& bill, const DocumentRecord& document, FiscalKind kind) {
    TrackRecord copy = Rounded(bill, document);
    copy.KeepBill = document.NoFinalize; // a pre-bill is no turnover, whatever was printed before
    // A cancellation of a bill with a ClosingRecord must show the VAT that was booked, so its
    // totals are not worked out again.
    const bool isReadBack = kind == FiscalKind::Cancellation && bill.ClosingRecord; // with the VAT of its sale
    if (!isReadBack) Track_StoreVatTotals(copy);
    // Only after the VAT totals: PrepareCopy may drop the very items that they come from. That is
    // why the signature takes the VAT from the header.
    PrepareCopy(copy, document);
    if (!NF525_RegisterDocument(copy, kind, VatFrom::Header)) return false;
    std::ranges::copy(copy.ShortSignature, bill.ShortSignature);
    std::ranges::copy(copy.PreviousSignature, bill.PreviousSignature);
    bill.DocumentLetter = copy.DocumentLetter;
    return true;
}

} // namespace

FiscalKind Document_Kind(const TrackRecord& bill) {
    // Practice is asked first, so a refund made in training is Training and not Refund.
    if (bill.Training) return FiscalKind::Training;
    return bill.ReasonIndex ? FiscalKind::Refund : FiscalKind::Sale;
}

bool Document_PreBillsAreOn() {
    NfRestaurantData shop;
    // If the restaurant data can't be read, pre-bills are allowed.
    return !NF525_ReadRestaurantData(shop) || shop.PrintsNotes;
}

void PrepareCopy(TrackRecord& copy, const DocumentRecord& document) {
    if (copy.PaysByParts) { // its share stands in place of the items; the first receipt tells what was taken back
        bool isOwn = false; // what follows the share only rounds it
        // The rows must be visited in order, as isOwn stays set from the first fixed text on. Of
        // item, discount, fixed text, rounding and payment, the first two go and the last three
        // stay: the discount stood before the share, the rounding after it.
        DropRows(copy, [&](const TrackRow& row) {
            isOwn |= Is(row, RowType::FixedText);
            return !Is(row, RowType::Payment) && !(isOwn && (AdjustmentRows + RowTypes{RowType::FixedText})(row));
        });
        if (copy.PartsClosed > 1 || document.NoFinalize) copy.EventCount = copy.VoidCount = 0;
        return;
    }
    const bool fiscal = PrinterOf(document).Type == PrinterType::FiscalB;
    // Merging works on the compacted rows, and sorting comes last, on what the merging has left.
    if (document.ItemsOnly) Track_CompactRows(copy);
    if (document.Consolidate == ByItem)
        Track_ConsolidateByItem(copy, fiscal, document.NoZeroPrice, document.BillPerGuest);
    if (document.Consolidate == ByGroup && fiscal) Track_ConsolidateByGroupFiscal(copy);
    if (document.Consolidate == ByGroup && !fiscal) Track_ConsolidateByGroup(copy);
    if (document.SortByDept) Track_SortRowsByGroup(copy);
}

void PreparePaper(TrackRecord& copy, const DocumentRecord& document) {
    const bool isSale = !document.NoFinalize && !document.TrainingDocument && !copy.Training;
    // Only real sales on a printer that counts them are divided by VAT; pre-bills and practice
    // keep their rows whole.
    const bool isCounted = isSale && PrinterOf(document).CountsSales();
    // A row for an item group no longer tells what was in its menus.
    if (isCounted && document.Consolidate == ByGroup) Track_DivideByVat(copy, DividedRows::Menus);
    PrepareCopy(copy, document);
    if (isCounted) Track_DivideByVat(copy, DividedRows::All);
}

bool Document_Sign(TrackRecord& bill, const std::function<bool()>& keep) {
    bill.ShortSignature[0] = 0; // of the table's last order
    Track_StampNow(bill);
    CDocumentCursor document;
    if (!document.Read(bill.DocumentType)) return keep(); // booked without one
    const PrinterRecord printer = PrinterOf(document.Record);
    const bool prints = !document.Record.DisablePrinting;

    // A bill that comes with a number from another till must not use up one here.
    const bool isOfAnotherTill = bill.CloseStamp != 0 && bill.EntryTerminal != Setup().PosNumber; // it has counted it
    const bool printerCounts = printer.Type == PrinterType::FiscalB && printer.IsConnected() && !bill.Training;
    DocumentNumber number(bill.DocumentType);
    // A bill that already has a number, because it was interrupted, keeps it. Otherwise a
    // connected FiscalB printer is asked for its own, except in training, and all others take the
    // next one of this till.
    if (bill.CloseStamp == 0) {
        bill.CloseStamp = printerCounts ? NumberOfPrinter(printer, document.Record) : number.Value();
        if (bill.CloseStamp == 0) return false;
    }
    // The numbered bill is stored before the number is used, so after a power cut it comes back
    // with the same one.
    if (!keep()) return false;
    // Else it was used before the power went.
    const bool isNext = !isOfAnotherTill && (printerCounts || bill.CloseStamp == number.Value());
    // A document that doesn't print needs no signature and counts as signed.
    const auto sign = [&] { return !prints || Register(bill, document.Record, Document_Kind(bill)); };
    // No file keeps the number of a pre-bill: if it were used first, a power cut would leave a gap.
    if (document.Record.NoFinalize) return sign() && (!isNext || number.Use(bill.CloseStamp, true));
    // For a receipt the number is used first and given back if the signature fails, the reverse of
    // the order for a pre-bill.
    if (isNext && !number.Use(bill.CloseStamp)) return false;
    if (sign()) return true;
    if (isNext) number.GiveBack();
    return false;
}

bool Document_Register(TrackRecord& bill) {
    CDocumentCursor document;
    return document.Read(bill.DocumentType) && Register(bill, document.Record, Document_Kind(bill));
}

PrintOutcome Document_Probe(const DocumentRecord& document, bool training) {
    CPrinterCursor printer;
    if (training && !Document_PrintsTraining(document)) return {PrintResult::NotPrinted, PrinterState::Refused};
    const bool prints = !document.DisablePrinting && printer.Read(document.Printer) && printer.Record.IsConnected();
    const PrinterType type = printer.Record.Type;
    const bool isFiscal = type == PrinterType::FiscalA || type == PrinterType::FiscalB || type == PrinterType::Signer;
    // The signing device is asked before the printer, and its fault is reported under the name of
    // the signature, not of the printer.
    const bool isSigned = prints && !training && IsSignedFirst(document, type);
    const PrinterState signing = isSigned ? SignerState() : PrinterState::Ready;
    if (signing != PrinterState::Ready) return {PrintResult::NotPrinted, signing, Word("Signature")};
    // NoCheck spares only ordinary printers. The fiscal types are asked in any case.
    if (!prints || (printer.Record.NoCheck && !isFiscal)) return {PrintResult::Printed};
    const PrinterState state = Printer_CheckReady(printer.Record);
    const bool isReady = state == PrinterState::Ready || state == PrinterState::PaperLow;
    // An ordinary printer may be off if its backup answers. A fiscal one can't be replaced like
    // that, so its own state decides.
    if (!isReady && !isFiscal && Printer_Answers(printer.Record.BackupPrinter)) return {PrintResult::Printed};
    return {isReady ? PrintResult::Printed : PrintResult::NotPrinted, state, printer.Name};
}

bool Document_PrintsTraining(const DocumentRecord& document) {
    using enum PrinterType;
    const PrinterType type = PrinterOf(document).Type;
    const bool isPlain = type == Thermal || type == File || type == FiscalB || type == Maker || type == Pdf;
    // Without paper, or as a pre-bill, nothing can be counted as a sale, whatever the printer's
    // type.
    return isPlain || document.DisablePrinting || document.NoFinalize;
}

TrackRecord Document_OnPaper(const TrackRecord& bill, const DocumentRecord& document) {
    // The order matters: rounding rows first, then VAT totals that include them, then the rows as
    // they are printed.
    TrackRecord copy = Bill_AtItsTable(Rounded(bill, document));
    Track_StoreVatTotals(copy);
    PreparePaper(copy, document);
    return copy;
}

PrintOutcome Document_Print(const TrackRecord& bill) {
    CDocumentCursor document;
    // Nothing to print counts as printed, so a missing document or an unconnected printer doesn't
    // hold up the closing.
    if (!document.Read(bill.DocumentType) || document.Record.DisablePrinting) return {PrintResult::Printed};
    if (!PrinterOf(document.Record).IsConnected()) return {PrintResult::Printed};
    TrackRecord copy = Document_OnPaper(bill, document.Record);
    const auto type = static_cast<DocumentCode>(bill.DocumentType);
    return Print_Document(copy, bill.ReasonIndex ? DocumentCode::Refund : type);
}

bool Document_Cancel(TrackRecord& bill) {
    const bool wasSigned = bill.ShortSignature[0] != 0; // whatever its document does by now
    CDocumentCursor document;
    document.Read(bill.DocumentType);
    // What was never signed, or was only practice, needs no cancellation and succeeds at once.
    return !wasSigned || bill.Training || Register(bill, document.Record, FiscalKind::Cancellation);
}

PrintOutcome PrintChangeSlip(TrackRecord& bill, const DocumentRecord& document) {
    if (bill.SlipChange == 0 || Setup().BonusTicket == 0 || document.NoFinalize) return {};
    PrintOutcome slip = Print_Document(bill, DocumentCode::ChangeSlip);
    if (!WasPrinted(slip.Result)) slip.Printer = {"|t |E, |t", {Word("Bonus Ticket"), bill.SlipChange, slip.Printer}};
    return slip;
}
