// What a till does for its server: it numbers and prints the documents that belong to its printers.
#include "net/client/BillNews.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "core/file/StepNote.h"
#include "data/bill/BillNumbers.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "gui/screen/StatusBar.h"
#include "history/ListedDocuments.h"
#include "link/ServerLink.h"
#include "link/protocol/RoutedBill.h"
#include "net/client/Pushes.h"
#include "platform/DiskFile.h"
#include "print/documents/PrintDocument.h"
#include "sale/close/Closing.h"
#include "sale/close/Drawer.h"
#include "sale/close/Issue.h"
#include "sale/close/OtherCloses.h"

namespace {

// Guards Unheard and ToBook, which the pushes, the print jobs and the log-on work share.
// ForgetUnheard does not take it, so its callers must hold it.
Lock Copying;
// TakeNumber adds a sale. It goes when its paper fails in PosLink_CloseForServer, when
// Client_BookOwnCopy books it, or when Client_BookUnheard finds that the day has changed. It lives
// in memory alone.
std::vector<DocumentId> Unheard; // sales that this till has numbered for its server, until it books them

bool IsOf(const DocumentId& sale, uint16_t type, uint32_t number) { return sale.Type == type && sale.Number == number; }

void ForgetUnheard(uint16_t type, uint32_t number) {
    std::erase_if(Unheard, [=](const DocumentId& sale) { return IsOf(sale, type, number); });
}

} // namespace

namespace Net {
namespace {

constexpr uint8_t NoPrinter = 255;

// Uses up the next number of this document type. Nothing comes back if the number is 0 or can't be
// used, and then the list stays as it was. Documents with NoFinalize aren't listed, for
// PosLink_PrintRouted doesn't book them here either.
std::optional<uint32_t> TakeNumber(const CDocumentCursor& document) {
    DocumentNumber number(document.Number);
    if (number.Value() == 0 || !number.Use()) return std::nullopt;
    const Held held(Copying);
    ForgetUnheard(document.Number, number.Value()); // a refused one is given again
    if (!document.Record.NoFinalize) Unheard.push_back({Setup().PosNumber, document.Number, number.Value()});
    return number.Value();
}

// Probes the printer before it takes a number, so that a printer that isn't ready uses none up.
// Nothing is printed yet.
void PosClient_OnPrintAtTerminal(Request<PrintAtTerminal>& push) {
    const PrintAtTerminal::Question asked = push.Question;
    CDocumentCursor document;
    const bool isKnown = document.Read(asked.Document);
    const PrintOutcome printer = isKnown ? Document_Probe(document.Record) : PrintOutcome{PrintResult::NotPrinted};
    std::optional<uint32_t> number;
    // In training the answer is number 0, which still counts as a success: the optional holds a
    // value, and no real number is used.
    if (WasPrinted(printer.Result)) number = asked.IsTraining == 1 ? 0 : TakeNumber(document);
    if (BillWatch* watch = BillWatch::Of({asked.Kind, asked.Number})) {
        watch->Number = number;
        if (!number) watch->Paper = PrintOutcome{PrintResult::NotPrinted, printer.Why, printer.Printer};
    }
    // The same field carries the number or, on failure, the printer that refused, 255 if the
    // document is unknown. The flag !number tells the server which of the two it is. The mask
    // leaves 23 bits for it.
    const uint32_t value = number.value_or(isKnown ? document.Record.Printer : NoPrinter);
    Server().Send<DocumentNumbered>({asked.Operator, asked.Number, value & 0x7FFFFF, !number, asked.Kind});
}

// Numbers a bill that came as raw data and sends it back to the terminal and subcode that asked.
// If the data can't be read, the document is unknown or the printer isn't ready, the route returns
// with IsNumbered false and its data unstamped.
void PosClient_OnRouteRelay(Request<RouteRelay>& push) {
    Route route = push.Question;
    auto routed = RoutedBill_Of(route.HasOrder, push.Data);
    CDocumentCursor document;
    const bool canPrint = routed && document.Read(route.Document) && WasPrinted(Document_Probe(document.Record).Result);
    const auto number = canPrint ? TakeNumber(document) : std::nullopt;
    route.IsNumbered = number.has_value();
    if (number) {
        routed->Document.EntryTerminal = Setup().PosNumber;
        routed->Document.CloseStamp = *number;
        RoutedBill_Stamp(route.HasOrder, push.Data, routed->Document);
    }
    Server().Send<RouteClosed>(route, push.Data, {push.Head.Terminal, push.Head.Subcode});
}

// The last number of each document that went to the printer here. If the power goes before the next one does, the next
// log-on names it.
struct [[gnu::packed]] SentToPrinter {
    // Indexed by the low byte of the document type; 0 means that none is known.
    uint32_t Last[256];
    uint16_t Crc;
};
Path SentToPrinterFile() { return DataFolder(DataFolders::Tracks) + "\\Printed.bin"; }

// The document type is added, so each type has its own message: type 5 shows 0x10050005, and the
// next number of type 5 sent to the printer removes it.
constexpr uint32_t UnprintedAlarm = 0x10050000;

// Called after Document_Print whatever its outcome. A bill without a number leaves the file alone.
// The whole table is read first, so that the other types keep their numbers.
void NoteSentToPrinter(const TrackRecord& bill) {
    const uint8_t type = bill.DocumentType & 0xFF;
    if (bill.CloseStamp == 0) return;
    SentToPrinter sent{};
    Record_Load(SentToPrinterFile(), sent);
    sent.Last[type] = bill.CloseStamp;
    sent.Crc = Record_Crc(sent);
    const OpenedFile file(SentToPrinterFile().View(), Create | ShareAll);
    // Flushed at once, since the file has to outlast a loss of power.
    if (file.Write(BytesOf(sent), 0)) file.Flush();
    StatusBar.RemoveMessage(UnprintedAlarm + type);
}

// The operator who waits for the bill at this till opens the drawer himself.
bool PrintSigned(const TrackRecord& bill, bool isOfHandheld) {
    const PrintOutcome paper = Document_Print(bill);
    NoteSentToPrinter(bill);
    BillWatch* watch = BillWatch::Of({bill.Kind, bill.Number});
    if (watch) {
        watch->Paper = paper;
        watch->Bill = bill;
    }
    CDocumentCursor document;
    if (!watch && WasPrinted(paper.Result) && document.Read(bill.DocumentType))
        OpenDrawerFor(bill, document.Record, isOfHandheld ? DrawerMoment::Either : DrawerMoment::OnFinalize);
    return WasPrinted(paper.Result);
}

constexpr PushHandler NumberJobs[] = {OnPush<PosClient_OnPrintAtTerminal>(), OnPush<PosClient_OnRouteRelay>()};

} // namespace
} // namespace Net

PushHandlers DocumentPushes() { return Net::NumberJobs; }

namespace {

// A guest may have his paper all the same: a second original would be wrong, a copy can be had from the list of bills.
void TellUnprinted(const CDocumentCursor& document, uint32_t number) {
    StatusBar.AddMessage(Net::UnprintedAlarm + document.Number,
                         Stringx("|t |t |l", {Dict_Text({Diz_Msg, "Perhaps not printed :"}), document.Name, number}));
}

} // namespace

void PosLink_NoteSentToPrinter(const TrackRecord& bill) { Net::NoteSentToPrinter(bill); }

// Compares the last signed numbers with those noted here. With 41 noted, a signed 42 is named to
// the operator; 41 is in order, and 43 is passed over, as it isn't the very next one. A type with
// nothing noted can't be judged.
void PosLink_TellUnprinted(std::span<const Net::LastDocument> signedOnes) {
    Net::SentToPrinter sent{};
    if (!Record_Load(Net::SentToPrinterFile(), sent)) return;
    for (const Net::LastDocument& last : signedOnes) {
        CDocumentCursor document;
        const uint32_t printed = last.Type < std::size(sent.Last) ? sent.Last[last.Type] : 0;
        if (last.Terminal != Setup().PosNumber || printed == 0 || last.Number != printed + 1) continue;
        if (!document.Read(last.Type) || document.Record.DisablePrinting) continue;
        TellUnprinted(document, last.Number);
    }
}

// The server hears BillClosed once the paper is out. Otherwise the number leaves Unheard before
// JobFailed goes, so that Client_BookUnheard won't look for it.
void PosLink_CloseForServer(const TrackRecord& bill) {
    if (Net::PrintSigned(bill, bill.Terminal == Setup().PosNumber)) {
        const auto document = static_cast<uint8_t>(bill.DocumentType);
        Server().Send<Net::BillClosed>({bill.Number, bill.Kind, 1, bill.CurrentOperator, document, 0}, bill);
    } else {
        const Held held(Copying);
        ForgetUnheard(static_cast<uint16_t>(bill.DocumentType), bill.CloseStamp);
        Server().Send<Net::JobFailed>({bill.Number, bill.Kind, bill.DocumentType, bill.Terminal});
    }
}

PrintOutcome PosLink_PrintLate(const TrackRecord& bill) {
    const PrintOutcome paper = Document_Print(bill);
    Net::NoteSentToPrinter(bill);
    return paper;
}

void PosLink_PrintForServer(const TrackRecord& bill) {
    const bool isPrinted = Net::PrintSigned(bill, false);
    Server().Send<Net::PrebillDone>({bill.Number, bill.Kind, bill.CurrentOperator, isPrinted, 1}, bill);
}

void PosLink_PrintRouted(bool hasOrder, Bytes data, uint16_t document) {
    auto routed = RoutedBill_Of(hasOrder, data);
    if (!routed) return;
    routed->Document.DocumentType = document;
    CDocumentCursor type;
    const bool isPrinted = Net::PrintSigned(routed->Document, true);
    if (!type.Read(document)) return;
    // Must come after PrintSigned: NoteSentToPrinter removes the message of this type and would
    // wipe out one added earlier.
    if (!isPrinted) TellUnprinted(type, routed->Document.CloseStamp);
    if (!type.Record.NoFinalize) Client_BookOwnCopy(routed->Document); // the server has it in its books
}

// The settled bill goes back to the terminal that asked; an answer without a bill tells it that
// the check failed.
void PosLink_SettleDone(const PosLinkHeader& asked, const TrackRecord& bill) {
    TrackRecord copy = bill, booked = bill;
    const bool isDone = Bill_CloseSettled(copy, {.Booked = &booked}) == SettledCheck::Fine;
    Server().Send<Net::SettleDone>({}, isDone ? std::optional(booked) : std::nullopt, {asked.Terminal});
}

namespace {

struct [[gnu::packed]] OwnCopy {
    TrackRecord Bill;
    uint16_t Crc;
};
// The key is also the number in the file name, so the order outlasts a restart.
std::map<int, OwnCopy> ToBook; // in their order: on a full disk several may wait

// Place 0 is OwnCopy.bin, place 3 is OwnCopy3.bin. Client_LoadOwnCopies reads the place back from
// the name, so both must change together.
Path OwnCopyFile(int place) {
    return DataFolder(DataFolders::Tracks) + (place ? Stringx("\\OwnCopy|i.bin", {place}) : "\\OwnCopy.bin").View();
}

// One after the other: the statistics only know the last one again.
bool BookOwnCopies(const Held&) {
    while (!ToBook.empty()) {
        const auto next = ToBook.begin();
        TrackRecord bill = next->second.Bill;
        // A failure keeps this bill and those behind it, with their files, for the next call.
        if (!BookBill(bill, true)) return false;
        // Dropped after the booking: if the power goes in between, this one bill is booked again,
        // and it is the last one, which the statistics recognise.
        StepNote_Drop(OwnCopyFile(next->first));
        ToBook.erase(next);
    }
    return true;
}

} // namespace

void Client_BookOwnCopy(const TrackRecord& bill) {
    if (!Till_IsClient()) return;
    {
        const Held held(Copying);
        ForgetUnheard(static_cast<uint16_t>(bill.DocumentType), bill.CloseStamp);
        // Behind the highest place, never in a gap: with 1 and 2 waiting the new one gets 3, or it
        // would overtake them.
        const int place = ToBook.empty() ? 0 : ToBook.rbegin()->first + 1;
        OwnCopy& copy = ToBook[place];
        copy.Bill = bill;
        // On disk before it is booked, so that a stop in between loses nothing.
        Record_Save(OwnCopyFile(place), copy);
        BookOwnCopies(held);
    }
    // Outside the block, so the lock is free again by now.
    Client_CancelUnheard(bill);
}

// Reads back what was still waiting. The map sorts by place, whatever order the folder lists the
// files in.
void Client_LoadOwnCopies() {
    const Held held(Copying);
    ToBook.clear();
    for (const FolderEntry& file : Folder_Entries(DataFolder(DataFolders::Tracks) + "\\OwnCopy*.bin", Look::Files)) {
        const auto copy = std::make_unique<OwnCopy>();
        if (StepNote_Load(file.Full(), *copy)) ToBook[file.Name.ToLong(sizeof "OwnCopy" - 1)] = *copy;
    }
    BookOwnCopies(held);
}

// True when nothing waits any more. The temporary Held lasts until the call has returned.
bool Client_FinishOwnCopies() { return BookOwnCopies(Held(Copying)); }

// What it signed before the link was lost the server tells nobody again. A sale that somebody waits for here is his.
void Client_BookUnheard(bool isSameDay) {
    // Hands out a copy, so that the lock isn't held while the server is asked, and
    // Client_BookOwnCopy can take it itself.
    const auto unheard = [=] {
        const Held held(Copying);
        if (!isSameDay) Unheard.clear();
        return Unheard;
    };
    const auto isUnheard = [&](const DocumentId& sale) {
        return std::ranges::any_of(unheard(), [&](auto& one) { return IsOf(one, sale.Type, sale.Number); });
    };
    for (const DocumentId& sale : unheard()) {
        if (BillWatch::HasNumber(sale.Number)) continue;
        const auto booked = Document_AtServer(sale);
        // Looked up again, because the sale may have been booked while the server was answering; a
        // second copy would count it twice. One that the server doesn't return stays listed.
        if (booked && isUnheard(sale)) Client_BookOwnCopy(*booked);
    }
}
