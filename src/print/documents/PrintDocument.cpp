/*
 * Takes a bill and a document code to paper. Kitchen codes go straight to KitchenOrders_Print; for
 * the others the document's record names the printer, and a PrintModel holds what is to be shown.
 * Write lays that model out for printers, for the text to be signed and for Document_Text, while a
 * sale on a printer that counts sales goes to FiscalReceipt_Print. A needed signature is fetched
 * before anything is printed, and a backup printer gets the same model and signature.
 */
#include "print/documents/PrintDocument.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/Hooks.h"
#include "print/documents/DocumentTemplate.h"
#include "print/documents/DocumentText.h"
#include "print/documents/FiscalReceipt.h"
#include "print/documents/KitchenOrders.h"
#include "print/fiscal/FiscalDriver.h"
#include "print/ports/PrinterTable.h"

namespace {

constexpr int32_t SmallTotal = 2500; // bakeries print the rest only for those who ask

bool IsForKitchen(DocumentCode code) {
    return code == DocumentCode::Order || code == DocumentCode::OrderReprint || code == DocumentCode::CancelledOrder ||
           code == DocumentCode::TakenBack || code == DocumentCode::OrderCopy;
}

// In bakery mode a total of 2499 prints only the head and 2500 the whole document. A bill with a
// reason is printed in full whatever its total.
bool IsHeadEnough(const TrackRecord& bill, const DocumentRecord& document) {
    if (!document.HeaderOnly || bill.ReasonIndex || bill.RunningTotal >= SmallTotal) return false;
    const auto shop = Identity();
    return shop && shop->BakeryMode;
}

int ColumnsOf(PrinterType type) {
    if (type == PrinterType::FiscalA) return 32;
    if (type == PrinterType::FiscalB) return 40;
    // Files and handhelds are not measured by the paper setting, so they keep 42 columns even when
    // it says wide.
    const bool isSetUp = type != PrinterType::File && type != PrinterType::Handheld;
    return isSetUp ? Paper_Width() : PaperText::NarrowPaper;
}

void Write(PaperText& paper, const PrintModel& model, std::string_view signature = {}) {
    switch (model.Code) {
    case DocumentCode::HeadOnly: return Document_PrintHead(paper, model);
    case DocumentCode::CounterTicket: return CounterTicket_Print(paper, model);
    case DocumentCode::ChangeSlip: return ChangeSlip_Print(paper, model);
    default: break;
    }
    const bool hasPages = paper.Printer() == PrinterType::FanFolder || paper.Printer() == PrinterType::Slip;
    const uint8_t number = hasPages && model.IsPractice() ? 0 : model.Document.Record.Model; // no line is free there
    // Without a template number, or when the template does not load, the document falls through to
    // the built-in layout below.
    const auto form = number ? DocumentTemplate::Load(number) : std::nullopt;
    if (form) return TextDoc_Render(paper, *form, model);
    if (hasPages) paper.SetPage(model.Document.Record.RowCount);
    Document_Print(paper, model, signature);
}

bool IsReceipt(const PrintModel& model) {
    return model.Code != DocumentCode::HeadOnly && model.Code != DocumentCode::CounterTicket &&
           model.Code != DocumentCode::ChangeSlip;
}

// Practice is only text: no fiscal device may count it.
bool IsSale(const PrintModel& model) {
    return IsReceipt(model) && model.Kind != PaperKind::PreBill && !model.IsPractice();
}

// A printer that counts sales needs no signature, and neither do pre-bills, practice or the small
// slips, since none of these is a sale.
bool NeedsSignature(const PrinterRecord& printer, const PrintModel& model) {
    const Region country = Setup().Country;
    const bool isGreek = country == Region::GreekRetail || country == Region::GreekRestaurant;
    return isGreek && !printer.CountsSales() && IsSale(model);
}

bool CountsSale(const PrinterRecord& printer, const PrintModel& model) {
    return printer.CountsSales() && IsSale(model);
}

// Ready, and the signature of what is about to be printed.
PrinterState Sign(const PrintModel& model, std::string& signature) {
    // What is signed is the plain text in 42 columns, whatever the real printer's width, and
    // without a signature in it, as there is none yet.
    PaperText plain(PrinterType::File, PaperText::NarrowPaper);
    Write(plain, model);
    DeviceLine line({PortKind::Local, PrinterTable_FindKind5()});
    if (!line.Open(Printer_Line(PrinterType::Signer))) return PrinterState::NotConnected;
    return FiscalDriver::On(line, PrinterType::Signer)->Sign(plain.Bytes(), signature);
}

PrintOutcome PrintOn(const PrinterRecord& printer, const PrintModel& model, std::string_view signature) {
    if (CountsSale(printer, model)) return FiscalReceipt_Print(printer, model);
    PaperText paper(printer.Type, ColumnsOf(printer.Type));
    Write(paper, model, signature);
    // Only receipts come in several copies: with ExtraCopies at 2 three are printed, but of a head
    // or slip just one.
    return Printer_Print(printer, paper.Bytes(), IsReceipt(model) ? 1 + model.Document.Record.ExtraCopies : 1);
}

} // namespace

PrintOutcome Print_Document(TrackRecord& bill, DocumentCode code) {
    if (IsForKitchen(code)) return KitchenOrders_Print(bill, code);
    CDocumentCursor document;
    const bool isSetUp = document.Read(Document_RecordOf(bill, code));
    // The code must change before the model is built, which takes its layout from it. HeadOnly is
    // above LastType, so the model then finds its record through the bill's document type. Refunds
    // and cancellations are above it too and are never shortened.
    if (code <= DocumentCode::LastType && isSetUp && IsHeadEnough(bill, document.Record)) code = DocumentCode::HeadOnly;

    CPrinterCursor printer;
    if (!printer.Read(isSetUp ? document.Record.Printer : Setup().TicketPrinter) || !printer.Record.IsConnected())
        return {PrintResult::NotPrinted, PrinterState::NotConnected, document.Name};
    if (printer.Record.Type == PrinterType::File || printer.Record.Type == PrinterType::Pdf)
        return {PrintResult::Printed};

    const PrintModel model(bill, code);
    std::string signature;
    if (NeedsSignature(printer.Record, model)) {
        const PrinterState signing = Sign(model, signature);
        // Without its signature the document is not printed at all, not even on the backup.
        if (signing != PrinterState::Ready) return {PrintResult::NotPrinted, signing, Word("Signature")};
    }
    const PrintOutcome outcome = PrintOn(printer.Record, model, signature);
    // The backup is only for a document that was not printed. An unfinished one goes back to the
    // caller, so that it does not start a second time elsewhere.
    if (outcome.Result != PrintResult::NotPrinted || outcome.Why == PrinterState::Unfinished) return outcome;
    CPrinterCursor backup;
    const bool hasBackup = backup.Read(printer.Record.BackupPrinter) && backup.Record.IsConnected();
    return hasBackup ? PrintOn(backup.Record, model, signature) : outcome;
}

DocumentCode Document_TakingBack(const TrackRecord& bill) {
    return bill.ReasonIndex ? DocumentCode::Refund : DocumentCode::Cancellation;
}

std::string Document_Text(const TrackRecord& bill, PrinterType type, DocumentCode code) {
    PrintModel model(bill, code);
    if (type == PrinterType::File) model.TakeFromJournal(); // files hold documents of the past
    PaperText paper(type, ColumnsOf(type));
    Write(paper, model);
    return paper.Bytes();
}
