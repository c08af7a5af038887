#include "history/DocumentActions.h"

#include "core/file/DataFolders.h"
#include "core/file/StepNote.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "gui/screen/StatusBar.h"
#include "history/Cancellation.h"
#include "history/ChangedPayments.h"
#include "journal/store/Maintenance.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/BookCommands.h"
#include "print/documents/PaperNote.h"
#include "print/documents/PrintDocument.h"
#include "print/fiscal/FiscalJobs.h"
#include "reports/booking/BookBill.h"
#include "sale/close/Issue.h"

namespace {

struct [[gnu::packed]] PayBackNote {
    uint8_t Terminal;
    uint16_t Type;
    uint32_t Number;
    TrackRecord Sold;
    uint16_t Crc;
};

constexpr uint32_t StillCountedAlarm = 0x100C0000; // by a fiscal printer; the document's number is added

Path PayBackFile() { return DataFolder(DataFolders::Tracks) + "\\PayBack.bin"; }

void DropPayBackNote() { StepNote_Drop(PayBackFile()); }

bool NotePayBack(const DocumentId& id, const TrackRecord& sold) {
    Document_FinishPayBack(); // of the one before
    const auto note = std::make_unique<PayBackNote>(id.Terminal, id.Type, id.Number, sold);
    return Record_Save(PayBackFile(), *note);
}

// Another till may have changed its payments until the server took it back.
void PayBack(const DocumentId& id, const TrackRecord& sold) {
    if (Statistics_PayBack(Document_AtServer(id).value_or(sold))) DropPayBackNote();
}

// The server's own till has changed the shop's books itself; the server only tells the till that issued the document.
// Gives the signatures for the paper, as far as they are known. Nothing: the document stands.
std::optional<Net::SignatureCodes> AskServerToCancel(const ListedDocument& document, const Cancellation& how) {
    const TrackRecord& bill = document.Bill;
    const DocumentId id = document.Id();
    const auto reason = static_cast<uint8_t>(bill.Reopened ? MovedBill : bill.VoidReason);
    const uint32_t logOns = ClientLink_LogOns();
    const auto reply =
        AskOnce<Net::DocDuplicate>({}, {how.Operator, bill.DocumentLetter, id.Type, id.Terminal, id.Number, how.Number,
                                        document.Store == Journal::Training, how.PrinterReady, how.IsSellersToCount,
                                        static_cast<uint8_t>(bill.Kind), bill.Number, reason, Setup().PosNumber});
    if (reply && reply->Answer.IsAccepted()) return reply->Data.value_or(Net::SignatureCodes{});
    // A server whose power went has finished it at its start, but doesn't remember who had asked.
    const bool isListed = document.Store == Journal::Main && !bill.HotelOrderNumber;
    const bool isDone = isListed && ClientLink_LogOns() != logOns && Document_StandsAtServer(id) == false;
    return isDone ? std::optional(Net::SignatureCodes{}) : std::nullopt;
}

// Another till may have changed its payments since the list was made.
JournalDocEntry AsPaidNow(const ListedDocument& document) {
    JournalDocEntry own = document;
    std::optional<TrackRecord> now;
    if (document.IsRemote)
        now = Document_AtServer(document.Id());
    else if (const auto there = Journal_FindDocument(document.Store, document.Id()))
        now = there->Bill;
    if (now) {
        own.Bill = *now;
        own.Bill.VoidReason = document.Bill.VoidReason;
        own.Bill.Reopened = document.Bill.Reopened;
        own.Bill.PaysByParts = document.Bill.PaysByParts;
    }
    own.Bill.Terminal = Setup().PosNumber;
    own.Bill.Training = document.Store == Journal::Training;
    return own;
}

bool CancelAsClient(JournalDocEntry& own, const ListedDocument& document, Cancellation how) {
    if (document.IsRemote && !NotePayBack(document.Id(), own.Bill)) return false;
    {
        DocumentNumber number(own.Bill.HotelOrderNumber ? 0 : own.Bill.DocumentType);
        how.Number = number.Value();
        const auto codes = AskServerToCancel(document, how);
        if (!codes) {
            if (document.IsRemote && Server().IsConnected()) DropPayBackNote();
            return false;
        }
        const bool isCounted = DocCounters_Get(own.Bill.DocumentType) != how.Number; // by a log-on meanwhile
        if (how.Number && !isCounted) number.Use();
        std::ranges::copy(codes->Previous, own.Bill.PreviousSignature);
        std::ranges::copy(codes->Own, own.Bill.ShortSignature);
    }
    if (document.IsRemote) PayBack(document.Id(), own.Bill);
    if (document.IsRemote || !Journal_CancelDocument(own, how)) own.Bill = Cancellation_Of(own.Bill, how);
    return true;
}

// Nothing: it has no paper, or its fiscal printer is at another till.
std::optional<PrinterRecord> PrinterFor(const TrackRecord& bill, CDocumentCursor& type) {
    CPrinterCursor printer;
    const bool isOnPaper = !bill.HotelOrderNumber && type.Read(bill.DocumentType) && !type.Record.DisablePrinting &&
                           printer.Read(type.Record.Printer) && printer.Record.IsConnected();
    const uint8_t owner = printer.Record.CountsSales() ? printer.Record.PosId : 0;
    return isOnPaper && (!owner || owner == Setup().PosNumber) ? std::optional(printer.Record) : std::nullopt;
}

// Asked when its answer may have gone with its power.
bool IsPaidSoAtServer(const DocumentId& id, const TrackRecord& bill) {
    const auto there = Document_AtServer(id);
    const auto isSame = [](const PaymentChangeLine& a, const PaymentChangeLine& b) {
        return a.OldPayment == b.OldPayment && a.OldAmount == b.OldAmount;
    };
    return there && std::ranges::equal(PaymentChange::Of(*there, 0).Lines, PaymentChange::Of(bill, 0).Lines, isSame);
}

} // namespace

void Document_FinishPayBack() {
    const auto note = std::make_unique<PayBackNote>();
    if (!StepNote_Load(PayBackFile(), *note)) return;
    const DocumentId id{note->Terminal, note->Type, note->Number};
    const auto isSold = Document_StandsAtServer(id);
    if (isSold == false) PayBack(id, note->Sold);
    if (isSold == true) DropPayBackNote();
}

bool Document_SetPaid(ListedDocument& document, bool paid) {
    const DocumentId id = document.Id();
    if (Till_AsksServer()) {
        const auto reply =
            Server().Ask<Net::SetPaid>({static_cast<uint8_t>(document.Store), id.Terminal, paid, id.Type, id.Number});
        if (!reply || reply->Answer.Value == 0) return false;
    }
    if (!document.IsRemote && !Journal_MarkDocument(document.Store, document.Bill.JournalPosition, paid)) return false;
    document.Bill.Paid = paid;
    return true;
}

bool Document_ChangePayments(ListedDocument& document, const PaymentChange& change) {
    const auto after = change.AppliedTo(document.Bill);
    if (!after) return false;
    const uint32_t logOns = ClientLink_LogOns();
    if (Till_AsksServer()) {
        const Buffer block = change.Serialise();
        const bool isAccepted = AcceptsOnce<Net::ChangePayments>(
            {static_cast<uint8_t>(document.Store), static_cast<uint32_t>(block.size())}, {document.Bill, {block}});
        if (!isAccepted && (ClientLink_LogOns() == logOns || !IsPaidSoAtServer(document.Id(), *after))) return false;
    }
    const bool isKeptHere = !Till_AsksServer() || (Till_IsClient() && !document.IsRemote);
    const auto own = isKeptHere ? Journal_FindDocument(document.Store, document.Id()) : std::nullopt; // as it is by now
    const bool isChanged = own && Journal_ChangePayments(*own, change);
    if (Till_AsksServer())
        AskedOnce_Booked();
    else if (!isChanged)
        return false;
    if (ClientLink_LogOns() != logOns) Server().Close(); // the next log-on tells what others have changed since
    document.Bill = *after;
    return true;
}

PrintOutcome Document_ProbeTakingBack(const ListedDocument& document) {
    CDocumentCursor type;
    const auto printer = document.Store == Journal::Main ? PrinterFor(document.Bill, type) : std::nullopt;
    const bool mustHear = printer && (Fiscal_SignsDocuments() || printer->CountsSales());
    return mustHear ? Document_Probe(type.Record) : PrintOutcome{};
}

std::optional<PrintOutcome> Document_TakeBack(const ListedDocument& document, uint16_t waiter) {
    CDocumentCursor type;
    const auto prints = PrinterFor(document.Bill, type);
    const PrintOutcome printer = prints ? Document_Probe(type.Record) : PrintOutcome{};
    const bool isOthers = document.Id().Terminal != Setup().PosNumber && document.Store == Journal::Main;
    const Cancellation how{.Operator = waiter,
                           .PrinterReady = prints && WasPrinted(printer.Result),
                           .IsSellersToCount = isOthers && !(prints && prints->CountsSales())};
    JournalDocEntry own = AsPaidNow(document);
    if (!(Till_IsClient() ? CancelAsClient(own, document, how) : Journal_CancelDocument(own, how))) return {};
    if (!Till_IsClient() && Till_AsksServer()) AskServerToCancel(document, how);
    if (!how.PrinterReady) return printer;
    const PaperNote note({"|t |t |l", {Word("Canceled"), type.Name, document.Id().Number}});
    PreparePaper(own.Bill, type.Record);
    const PrintOutcome paper = Print_Document(own.Bill, DocumentCode::Cancellation);
    if (Till_AsksServer()) CancellationIsOnPaper(own.Bill);
    return paper;
}

bool Document_CountTakenBack(TrackRecord& sold) {
    CDocumentCursor type;
    const auto printer = PrinterFor(sold, type);
    if (!printer || !printer->CountsSales()) return true;
    PreparePaper(sold, type.Record);
    if (WasPrinted(Print_Document(sold, DocumentCode::Cancellation).Result)) return true;
    StatusBar.AddMessage(
        StillCountedAlarm + sold.CloseStamp % 0x10000,
        {"|t |t |t |l", {Dict_Text({Diz_Msg, "Perhaps not printed :"}), Word("Canceled"), type.Name, sold.CloseStamp}});
    return false;
}

void Document_Seen(const TrackRecord& bill) { StatusBar.RemoveMessage(StillCountedAlarm + bill.CloseStamp % 0x10000); }
