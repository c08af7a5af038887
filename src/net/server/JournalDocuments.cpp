// The shop's journal for its tills. A change of a document also goes to the till that issued it, which keeps a copy.
#include "bill/EqualSplit.h"
#include "bill/TrackPayments.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/ListFile.h"
#include "customers/mail/MailQueue.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "history/Cancellation.h"
#include "history/ChangedPayments.h"
#include "history/DocumentActions.h"
#include "journal/store/Maintenance.h"
#include "link/protocol/FrameFile.h"
#include "net/server/Handlers.h"
#include "net/server/OpenBills.h"
#include "reports/booking/PaymentCorrection.h"
#include "reports/stats/StatBatch.h"

namespace Net {
namespace {

constexpr int IndexedTransactions = std::numeric_limits<int>::max(); // a till takes what isn't there for cancelled

// Neither the asker nor the server's own till, whose journal is this one.
template<class C> Audience IssuerBut(const Call<C>& call, uint8_t terminal) {
    // A document of till 4 that till 2 changes goes to till 4; if till 4 changes it itself, nobody
    // is left to tell.
    return call.Server.Till(terminal) - Only(call.From) - call.Server.Till(Setup().PosNumber);
}

Journal JournalOf(const DocumentReference& of) { return of.IsTraining ? Journal::Training : Journal::Main; }

// The reason carries two things: MovedBill sets the mark for a moved bill and leaves the reason 0,
// while any other number is passed on as it is. Gives nothing if the journal doesn't find or
// change the document.
std::optional<TrackRecord> CancelReferenced(const DocumentReference& of) {
    const bool isMoved = of.Reason == MovedBill;
    return Journal_FindAndApply(
        JournalOf(of), {of.Terminal, of.Type, of.Number},
        {.Action = DocumentAction::Cancel,
         .Reason = isMoved ? uint8_t{0} : of.Reason,
         .Moved = isMoved,
         .Terminal = of.Asker,
         .Cancel = {of.Operator, of.Counter, of.PrinterAnswered != 0, of.IsSellersToCount != 0}});
}

// A till that is away, or loses this frame, hears it at its next log-on; also of what it took back itself, for its
// power may have gone then. What it knows already it doesn't do again.
struct [[gnu::packed]] TakenBack {
    uint32_t Day; // the last one that was closed
    RelayedReference Document;
};
Path TakenBackFile() { return DataFolder(DataFolders::Tracks) + "\\TakenBack.bin"; }

std::vector<TakenBack> TakenBackToday() {
    // Entries from before the last day's closing are dropped on reading. The file itself keeps
    // them until Journal_NoteTakenBack writes it again.
    std::vector<TakenBack> list = File_ReadList<TakenBack>(TakenBackFile());
    std::erase_if(
        list, [today = SystemData_GetCounter32(ReportPeriod::Day)](const TakenBack& one) { return one.Day != today; });
    return list;
}

// The one place where a reference becomes what the issuer gets, both at once and at a later
// log-on, so the two can't differ.
RelayedReference RelayedOf(const DocumentReference& of) {
    // The number alone doesn't make it a part of a split bill; the kind must be 0 as well.
    const bool isPart = of.BillKind == 0 && MayBePart(of.BillNumber);
    return {of.Operator,
            of.Type,
            of.Terminal,
            of.Number,
            of.IsTraining != 0,
            of.Reason == MovedBill,
            of.PrinterAnswered != 0,
            isPart,
            of.IsSellersToCount != 0,
            of.Reason,
            of.Asker};
}

void RelayCancelled(_CPosServer& server, Audience issuer, const DocumentReference& of) {
    server.Push<DuplicateRelay>(issuer, {}, RelayedOf(of));
}

// Copies as many letters as the codes can hold, so the fields of the bill must be at least that
// long.
SignatureCodes CodesOf(const TrackRecord& signedBill) {
    SignatureCodes codes{};
    std::copy_n(signedBill.PreviousSignature, sizeof codes.Previous, codes.Previous);
    std::copy_n(signedBill.ShortSignature, sizeof codes.Own, codes.Own);
    return codes;
}

// The server's own till has done it already.
void PosServer_CancelDocument(Call<DocDuplicate>& call) {
    const DocumentReference& of = call.Data;
    // Sellers are counted here only for documents that bear the server's own till number.
    const bool isCountedHere = of.IsSellersToCount && of.Terminal == Setup().PosNumber;
    // Read before the cancelling below, so that the count works on the bill as it was sold.
    const auto sold =
        isCountedHere ? Journal_FindDocument(JournalOf(of), {of.Terminal, of.Type, of.Number}) : std::nullopt;
    // For the own till this stays empty although the work is done, so its answer carries no
    // signature codes. For others an empty result means failure, and nothing is counted or
    // relayed.
    const auto cancelling = call.From.IsOwnTill() ? std::nullopt : CancelReferenced(of);
    const bool isDone = call.From.IsOwnTill() || cancelling;
    call.Reply(Verdict::Of(isDone), cancelling ? Maybe<SignatureCodes>(CodesOf(*cancelling)) : std::nullopt);
    if (!isDone) return;
    if (sold) call.Server.Printer.Post({sold->Bill, false, Document_CountTakenBack});
    RelayCancelled(call.Server, IssuerBut(call, call.Data.Terminal), call.Data);
    Stock_PushLevels(call.Server, nullptr); // what was sold may be there again
}

// The asker goes on with its rows.
void PosServer_FetchJournalBill(Call<FetchJournalBill>& call) {
    const DocumentReference& of = call.Data;
    // Read before it is cancelled, so the asker gets the rows as they were sold.
    auto document = Journal_FindDocument(JournalOf(of), {of.Terminal, of.Type, of.Number});
    // The bill is handed out only once its document is cancelled; otherwise the same sale would
    // stand in the journal and be open again.
    if (!document || !CancelReferenced(of)) return call.Accept(false);
    Track_DropEmptyPayments(document->Bill);
    for (TrackRow& row : Rows(document->Bill)) row.Till = 0; // the asker has given all of it back
    call.Reply(Verdict::Of(true), document->Bill);
    // Unlike with IssuerBut the asker isn't left out: a till that fetches back its own document
    // hears of the cancelling, too.
    RelayCancelled(call.Server, call.Server.Till(of.Terminal) - call.Server.Till(Setup().PosNumber), of);
}

void PosServer_JournalMark(Call<JournalMark>& call) {
    const auto& of = call.Question;
    Journal_FindAndApply(of.IsTraining ? Journal::Training : Journal::Main, {of.Terminal, of.Type, of.Number},
                         {.Action = DocumentAction::MarkPrinted, .Printed = of.Flag != 0});
    // The answer is the same whether or not the document was found.
    call.Reply();
}

// What others change of a till's documents it also hears again at each log-on of the day: it may have been away.
Path ChangesFile() {
    // The day's counter is part of the name, so closing a day starts a new file without touching
    // the old one.
    return {"|t\\Changes|l.bin", {DataFolder(DataFolders::Tracks), SystemData_GetCounter32(ReportPeriod::Day)}};
}

void NoteChange(const LinkFrame& change) {
    std::vector<LinkFrame> changes = Frames_Read(ChangesFile());
    // An empty list means that this is the day's first change, so there is no file of today that
    // the pattern could take along.
    if (changes.empty()) Files_Delete(DataFolder(DataFolders::Tracks) + "\\Changes*.bin"); // of the days before
    changes.push_back(change);
    Frames_Keep(ChangesFile(), changes);
}

// The till has changed the same itself, so it knew them.
void ForgetChanges(const LinkFrame& own) {
    std::vector<LinkFrame> changes = Frames_Read(ChangesFile());
    // Command and numbers name the kind of change and the document. The payments in the data
    // aren't compared, as they are what differs.
    const auto isOfIt = [&](const LinkFrame& change) {
        return change.Head.Command == own.Head.Command && change.Head.Param1 == own.Head.Param1 &&
               change.Head.Param2 == own.Head.Param2;
    };
    if (std::erase_if(changes, isOfIt)) Frames_Keep(ChangesFile(), changes);
}

void PosServer_ChangePayments(Call<ChangePayments>& call) {
    const TrackRecord& bill = call.Data.First;
    const auto store = static_cast<uint8_t>(call.Question.Store);
    const auto document =
        Journal_FindDocument(Journal_OfStore(store), {bill.EntryTerminal, bill.DocumentType, bill.CloseStamp});
    const auto change = PaymentChange::Parse(call.Data.Rest);
    // Evaluated from left to right: the journal is changed only when the document is there and the
    // change can be read.
    const bool isDone = document && change && Journal_ChangePayments(*document, *change);
    if (!isDone) return call.Accept(false);
    // The payments go on just as they came, and the same frame serves the note for later and the
    // push now.
    const LinkFrame news =
        FrameOf<PaymentsRelay>({store, bill.EntryTerminal, bill.DocumentType, bill.CloseStamp}, call.Data.Rest);
    if (call.From.Terminal == bill.EntryTerminal)
        ForgetChanges(news);
    else
        NoteChange(news);
    call.Accept();
    call.Server.Push(IssuerBut(call, bill.EntryTerminal), news);
    // A change may concern drawers other than the issuer's, so each till named in a row gets its
    // sum again. Rows with till 0 belong to none.
    for (const TrackRow& row : Rows(document->Bill))
        if (row.Till) PosServer_PushDeposits(call.Server, row.Till);
}

void PosServer_SetPaid(Call<SetPaid>& call) {
    const PaidMark& of = call.Question;
    const bool isDone = Journal_SetPaidMark(Journal_OfStore(of.Store), {of.Terminal, of.Type, of.Number}, of.IsPaid);
    // Setting and clearing the mark are both noted. They are sent again in the order in which they
    // were made, so the last one wins.
    if (isDone) NoteChange(FrameOf<PaidRelay>(of));
    call.Reply({isDone});
    if (isDone) call.Server.Push<PaidRelay>(IssuerBut(call, of.Terminal), of);
}

// The parts of a split bill; none when one of them went to the hotel.
void PosServer_LinkedDocuments(Call<LinkedDocuments>& call) {
    LinkedDocuments::AnswerData parts;
    // Goes through the whole journal, as the parts may have been closed at different times and on
    // different tills.
    for (const JournalDocEntry& document : JournalList_Fill(Journal::Main, IndexedTransactions)) {
        const TrackRecord& bill = document.Bill;
        // A SplitId of 0 means that the bill wasn't split, so a question for 0 finds nothing
        // instead of all ordinary bills.
        if (!bill.SplitId || bill.SplitId != call.Question.Invoice) continue;
        // Comes before the check of the event: a part at the hotel need not be a plain bill and
        // would otherwise be passed over.
        if (bill.HotelOrderNumber) return call.Accept(false);
        if (document.Event != JournalEvent::Bill) continue;
        // The number holds the part above its lowest 12 bits: 0x3015 belongs to part 3.
        parts.push_back({static_cast<uint8_t>(bill.Kind), TableOfPart(bill.Number),
                         static_cast<uint8_t>(bill.Number >> 12), bill.SplitId, bill.EntryTerminal, bill.DocumentType,
                         bill.CloseStamp, false, bill.DocumentLetter});
    }
    std::ranges::sort(parts, {}, [](const LinkedDocumentEntry& part) { return std::pair(+part.Table, +part.Part); });
    call.Reply(Verdict::Of(true), parts);
}

DocumentSummary DocumentSummary_Build(const JournalDocEntry& document) {
    const TrackRecord& bill = document.Bill;
    const DocumentId id = DocumentId_Of(bill);
    DocumentSummary summary{};
    summary.Event = static_cast<uint8_t>(document.Event);
    summary.Number = bill.Number;
    summary.Kind = bill.Kind;
    summary.Terminal = id.Terminal;
    summary.Paid = bill.Paid;
    summary.Type = id.Type;
    summary.CloseStamp = id.Number;
    summary.Date = bill.OpenDate;
    // Drops the last two digits: 183045 becomes 1830.
    summary.OpenTime = bill.OpenTime / 100;
    summary.Covers = bill.Covers;
    summary.Waiter = bill.Waiter;
    summary.Total = bill.RunningTotal;
    summary.SplitId = bill.SplitId;
    // One less than in the bill: position 1 is sent as 0.
    summary.JournalPosition = bill.JournalPosition - 1;
    size_t payments = 0;
    // Payments beyond the room in the summary are left out, and places that stay unused remain 0.
    for (const TrackRow& row : Rows(bill))
        if (Is(row, RowType::Payment) && payments < std::size(summary.Payments))
            summary.Payments[payments++] = row.Item;
    return summary;
}

// The newest documents, in the order in which they were made: a sale between two pages is missed, none comes twice.
void PosServer_DocumentIndex(Call<DocumentIndex>& call) {
    const auto isAskedFor = [&](JournalEvent event) {
        using enum JournalEvent;
        // Cancelled and settled bills come only when All is exactly 1.
        const bool isOther = event == CancelledBill || event == SettledBill;
        return event == Bill || event == HotelCharge || event == FollowUp || (isOther && call.Question.All == 1);
    };
    std::vector<DocumentSummary> all;
    for (const JournalDocEntry& document : JournalList_Fill(Journal::Main, IndexedTransactions)) {
        if (isAskedFor(document.Event)) all.push_back(DocumentSummary_Build(document));
    }
    std::ranges::reverse(all);
    // A page past the end is empty instead of out of range: if a page held 20, page 3 of 45
    // documents would start at 60 and is held at 45.
    const auto rest = std::span(all).subspan(std::min(call.Question.Page * DocumentIndex::PerPage, all.size()));
    const auto page = rest.first(std::min(rest.size(), DocumentIndex::PerPage));
    // A last page that happens to be full is still called FullPage; the asker then finds the next
    // one empty.
    call.Reply({page.size() == DocumentIndex::PerPage ? DocumentIndex::FullPage : DocumentIndex::LastPage},
               {page.begin(), page.end()});
}

void PosServer_JournalDocument(Call<FetchJournalDocument>& call) {
    // The records follow one another without anything between them. If nothing was read, the
    // answer is empty but no refusal.
    FetchJournalDocument::AnswerData bytes;
    for (const JournalRecord& record :
         Journal_ReadTransaction(Journal_OfStore(call.Question.Store), call.Question.Record))
        std::ranges::copy(BytesOf(record), std::back_inserter(bytes));
    call.Reply({}, bytes);
}

void PosServer_DocumentRecord(Call<MailDocument>& call) { call.Accept(MailQueue_Add(call.Data.First)); }

// While a till changes the mail account
void PosServer_EmailWorker(Call<EmailWorker>& call) {
    // A value of 1 lets the mail go on, any other stops it.
    call.From.HasStoppedMail = call.Question.Value != 1;
    // Asks all slots, so that a till that is done doesn't wake the mail while another is still at
    // work.
    MailQueue_Rest(std::ranges::any_of(call.Server.Slots, &PeerState::HasStoppedMail));
    call.Accept();
}

// The answer to SetPaid is a plain yes or no, so an unreadable request gets 0, which means no, in
// place of the usual number.
constexpr Handler JournalFamily[] = {
    On<PosServer_CancelDocument>(), On<PosServer_FetchJournalBill>(), On<PosServer_JournalMark>(),
    On<PosServer_ChangePayments>(), On<PosServer_SetPaid>(0),         On<PosServer_LinkedDocuments>(),
    On<PosServer_DocumentIndex>(),  On<PosServer_JournalDocument>(),  On<PosServer_DocumentRecord>(),
    On<PosServer_EmailWorker>(),
};

} // namespace
} // namespace Net

Handlers JournalHandlers() { return Net::JournalFamily; }

// Builds the same reference that a till would send, so that RelayedOf can serve both. What
// identifies the document comes from the sold bill, who cancelled it and how from the cancelling
// one.
void Journal_NoteTakenBack(const TrackRecord& sold, const TrackRecord& cancelling) {
    const DocumentId id = DocumentId_Of(sold);
    Net::DocumentReference of{};
    of.Operator = cancelling.CurrentOperator;
    of.Type = id.Type;
    of.Terminal = id.Terminal;
    of.Number = id.Number;
    of.IsTraining = sold.Training;
    of.PrinterAnswered = cancelling.DocumentPrinted;
    of.IsSellersToCount = cancelling.PrintFailed;
    of.BillKind = sold.Kind;
    of.BillNumber = sold.Number;
    // A reopened bill counts as moved, whatever reason it bears; CancelReferenced reads MovedBill
    // the same way.
    of.Reason = sold.Reopened ? MovedBill : static_cast<uint8_t>(sold.VoidReason);
    of.Asker = cancelling.Terminal;
    // Starts from today's entries only, so writing the list back also clears the file of earlier
    // days.
    std::vector<Net::TakenBack> list = Net::TakenBackToday();
    list.push_back({SystemData_GetCounter32(ReportPeriod::Day), Net::RelayedOf(of)});
    File_Replace(Net::TakenBackFile(), ArrayBytes(list));
}

void PosServer_PushDeposits(_CPosServer& server, uint8_t till) {
    const auto sum = Deposits_Of(till);
    // Without a sum nothing is sent, and the server's own till needs no message.
    if (sum && till != Setup().PosNumber) server.Push<Net::DepositsRelay>(server.Till(till), {sum->Day, sum->Amount});
}

void Deposits_Watch(_CPosServer& server) {
    if (!PaymentCorrection_TakeNews()) return;
    for (const _CPosPeer& slot : server.Slots)
        if (slot.Terminal != PeerState::NoTerminal) PosServer_PushDeposits(server, slot.Terminal);
}

void PosServer_PushCorrections(_CPosServer& server, const _CPosPeer& to) {
    PosServer_PushDeposits(server, to.Terminal);
    // The notes hold frames of two kinds, for payments and for paid marks. Both are read as a
    // PaidMark here, so the terminal must keep the same place in both.
    const auto issuerOf = [](const LinkFrame& change) { return Net::ParamsOf<Net::PaidMark>(change.Head).Terminal; };
    for (const LinkFrame& change : Frames_Read(Net::ChangesFile()))
        if (issuerOf(change) == to.Terminal) server.Push(Only(to), change);
    // The reference names its issuer itself, so no frame has to be taken apart here.
    for (const Net::TakenBack& one : Net::TakenBackToday())
        if (one.Document.Terminal == to.Terminal) server.Push<Net::DuplicateRelay>(Only(to), {}, one.Document);
}
