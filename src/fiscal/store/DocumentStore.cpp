/*
 * Keeps the live fiscal file and the memory that mirrors its end: the last signature, the next
 * number of each counter and the next row number. Load fills this memory from the file; Write
 * compares it with the file's last row, numbers and signs a document with it, appends the text and
 * only then moves it forward through Take. A file that no longer fits is copied aside by Rebuild
 * and begun anew, and the walks visit such copies before the live file. Methods that ask for a
 * Held count on the caller having locked Guard.
 */
#include "fiscal/store/DocumentStore.h"

#include "core/DateTime.h"
#include "core/file/FileSystem.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/PeriodTaxes.h"
#include "link/ServerLink.h"
#include "link/protocol/BillCommands.h"

namespace {

using enum FiscalColumn;

Path ProgressiveFile() { return Nf525_Path(NfFolder::Live, "DocumentProg.csv"); }

// Line() ends with a two-character line break, which the file needs but DocumentLines doesn't
// hold.
std::string LineOf(const FiscalRow& row) {
    std::string line = row.Line();
    line.resize(line.size() - 2);
    return line;
}

void Report(AuditCode code, uint16_t user = 0, const Stringx& note = "") {
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::IntegrityFault, user, code, note);
}

} // namespace

Path FiscalDocuments_File() { return Nf525_Path(NfFolder::Live, "Fiscal.csv"); }

// False only if the visitor stopped. A file that can't be opened or read further ends the walk
// like a complete one, so that the next file still gets its turn.
static bool WalkFile(const Path& path, const DocumentVisit& visit) {
    DocumentReader reader(path);
    DocumentLines document;
    while (reader.IsOpen() && reader.Next(document) == DocumentReader::Document) {
        if (!visit(document)) return false;
    }
    return true;
}

static std::vector<FolderEntry> FilesSetAside() {
    return Folder_Entries(Nf525_Path(NfFolder::NextArchive, "Fiscal_*.csv"), Look::Files);
}

// Its documents must count once: a copy that an interrupted attempt has left is used again, no other is written over.
static Stringx NameForSettingAside() {
    for (const FolderEntry& file : FilesSetAside())
        if (File_Compare(file.Full(), FiscalDocuments_File())) return file.Name;
    // The stamp is too long for an int, so it is split into two halves: 123456789012 gives 123456
    // and 789012. If that name is taken, the next higher stamp is tried.
    for (int64_t stamp = std::stoll(Date_NowStamp());; ++stamp) {
        const Stringx name("Fiscal_|6#|6#.csv",
                           {static_cast<int>(stamp / 1'000'000), static_cast<int>(stamp % 1'000'000)});
        if (!File_Exists(Nf525_Path(NfFolder::NextArchive, name.View()))) return name;
    }
}

// True also if nothing was set aside, so the live file is then still walked.
static bool WalkOlder(const DocumentVisit& visit) {
    return std::ranges::all_of(FilesSetAside(), [&](const FolderEntry& file) { return WalkFile(file.Full(), visit); });
}

void FiscalDocuments_WalkOlder(const DocumentVisit& visit) { WalkOlder(visit); }

void FiscalDocuments_Walk(const DocumentVisit& visit) {
    if (WalkOlder(visit)) WalkFile(FiscalDocuments_File(), visit);
}

// The memory is reset only once the new file is there; if that fails, both stay as they were. The
// first document row gets 1, as the header is row 0. Progressives are left alone, because they
// outlast a rebuilt file.
bool DocumentStore::CreateFile(const Held&) {
    if (!File_Replace(FiscalDocuments_File(), TextBytes(FiscalFile_Header()))) return false;
    Next.fill(1);
    NextRowUid = 1;
    Last = NoSignature;
    return true;
}

bool DocumentStore::CreateProgressives(const Held&) {
    Progressives = {};
    return Progressives.Write(ProgressiveFile());
}

// Checks only the signature of the last document, against the one before it; AreSigned goes
// through the whole chain. The caller sees each complete document through visit before the result
// is known, also when the file then proves bad.
FileCheck DocumentStore::Load(const Held&, const DocumentVisit& visit) {
    if (!NF525_ReadRestaurantData(Owner)) return FileCheck::Broken;
    DocumentReader reader(FiscalDocuments_File());
    if (!reader.IsOpen()) return FileCheck::NotOpened;
    Next.fill(1);
    Last = NoSignature;
    Stringx before = NoSignature;
    DocumentProgressives found;
    DocumentLines document, last;
    DocumentReader::Result result;
    while ((result = reader.Next(document)) == DocumentReader::Document) {
        // Must come before Take, which overwrites Last. After documents A, B and C, before holds
        // B's signature, Last holds C's, and the swap has kept C itself in last.
        before = Last;
        Take(document);
        found.Take(document);
        // The answer is ignored, because the counters must see the file to its end.
        visit(document);
        std::swap(document, last);
    }
    if (result == DocumentReader::Broken) return FileCheck::Broken;
    // An incomplete last document is reported like a bad signature, so that the file can be set
    // aside.
    if (result == DocumentReader::TornEnd) return FileCheck::BadSignature;
    if (!last.Head.empty() && !last.IsSigned(before)) return FileCheck::BadSignature;
    // A file without any row would give 0, which belongs to the header.
    NextRowUid = std::max(reader.NextRowUid(), 1u);

    const bool isListed = Progressives.Read(ProgressiveFile());
    if (!isListed) Report(AuditCode::ProgressivesMissing);
    // Documents in files set aside have used up their numbers too, so they are counted before the
    // list is compared.
    WalkOlder([&](const DocumentLines& older) {
        found.Take(older);
        return true;
    });
    // Has to run before Merge, which takes the higher numbers over and would leave no difference
    // to report.
    for (const auto& raised : Progressives.FindRaised(found)) {
        Report(AuditCode::ProgressivesCorrected, NoOperator,
               {"PosUid=|i;Document=|i;Old Progressive=|l;New Progressive=|l",
                {raised.Document.Terminal, raised.Document.Document, raised.Old, raised.New}});
    }
    if (Progressives.Merge(found) || !isListed) Progressives.Write(ProgressiveFile());
    return FileCheck::Sound;
}

// Kinds that share a counter continue one series: after a document with number 41, the next of
// that counter gets 42. Documents must be taken in file order, since the latest one simply
// replaces what was there.
void DocumentStore::Take(const DocumentLines& document) {
    const FiscalFields head = document.Fields();
    Last = head[Signature];
    const FiscalCounter counter = DocumentKind_Of(document.Kind()).Counter;
    Next[static_cast<size_t>(counter)] = static_cast<uint32_t>(Csv_Number(head[NumberColumn(counter)])) + 1;
}

// Only looks and reserves nothing: the number holds as long as the caller keeps the lock.
uint32_t DocumentStore::NextNumber(const Held&, FiscalKind kind) const {
    return Next[static_cast<size_t>(DocumentKind_Of(kind).Counter)];
}

// The live file is replaced only after its copy is verified and the audit trail has the entry. If
// a later step fails, the next attempt finds the equal copy and uses its name again.
bool DocumentStore::Rebuild(const Held& held) {
    const Stringx name = NameForSettingAside();
    if (!File_CopyAndVerify(Nf525_Path(NfFolder::NextArchive, name.View()), FiscalDocuments_File())) return false;
    const AuditEntry entry{AuditType::EditorFunction, AuditCode::FiscalFileRebuilt, "0", name};
    return NfAuditTrail.Append(entry) && CreateFile(held);
}

// With NextRowUid at 58, the last row must be a foot with number 57 and the signature in Last. At
// 1 there is no document yet, and only the header may be there.
bool DocumentStore::EndsWithLast() const {
    const auto line = Csv_LastLine(FiscalDocuments_File());
    FiscalFields row;
    if (!line || !row.Parse(*line)) return false;
    if (NextRowUid == 1) return row[RowLetter] == "(1) Row Type";
    return row[RowLetter] == "F" && Csv_Number(row[RowUid]) + 1 == NextRowUid && row[Signature] == Last.View();
}

bool DocumentStore::Write(const Held& held, FiscalDocument& document) {
    if (IsSealing) return false;
    // Comes before Number and Sign, as Rebuild resets the counters and the signature that both
    // build on.
    if (!EndsWithLast() && !Rebuild(held)) {
        SystemData_SetStateAndSave(FiscalFault::Documents);
        return false;
    }
    std::string text;
    Number(document);
    const auto lines = Sign(document, text);
    if (!lines) return false;

    const bool counts = lines->CountsInPeriod();
    TaxCounterRecord taxes;
    if (counts && !PeriodTaxes_Check(held, taxes)) return false;
    // The update is opened before the append and closed after it even if the append failed; the
    // document's taxes are added only if it is on file.
    if (counts) TaxCounter_BeginUpdate(taxes);
    const bool isOnFile = File_Append(FiscalDocuments_File(), TextBytes(text));
    if (isOnFile) TaxCounter_AddDocument(taxes, *lines);
    if (counts) TaxCounter_EndUpdate(taxes);
    if (!isOnFile) return false;

    // The two are head and foot. A document with three rows that begins at 10 has its head at 10,
    // rows at 11 to 13 and its foot at 14, so the next begins at 15.
    NextRowUid += static_cast<uint32_t>(document.Rows.size()) + 2;
    Take(*lines);
    // The document is on file by now, so nothing that Follow does can turn the result into false.
    Follow(*lines);
    return true;
}

void DocumentStore::Number(FiscalDocument& document) const {
    const auto letter = static_cast<FiscalKind>(document.Head[OperationType][0]);
    const FiscalCounter counter = DocumentKind_Of(letter).Counter;
    // Documents of the counter OfBill keep the number that the caller has put in the head.
    if (counter != FiscalCounter::OfBill)
        document.Head[NumberColumn(counter)].AssignUnsigned(Next[static_cast<size_t>(counter)]);

    const bool isBare = letter == FiscalKind::MoneyOperation || letter == FiscalKind::AccountPayment;
    if (!isBare) document.Head[IsFirstSignature] = Stringx(Chain_Flag(Last));
    uint32_t uid = NextRowUid;
    document.Head[RowUid].AssignUnsigned(uid);
    for (FiscalRow& row : document.Rows) {
        row[RowUid].AssignUnsigned(++uid);
        // Copied after the head has got its number, so that all rows carry the final one.
        for (const FiscalColumn common : {DocumentType, DocumentId, Progressive, PosUid})
            row[common] = document.Head[common];
    }
}

// The signature covers the document as the file will hold it, so that whoever reads the file can verify it.
std::optional<DocumentLines> DocumentStore::Sign(FiscalDocument& document, std::string& text) const {
    DocumentLines lines;
    lines.Head = LineOf(document.Head);
    for (const FiscalRow& row : document.Rows) {
        if (row[RowLetter] == "T") lines.Taxes.push_back(LineOf(row));
    }
    // SignedText needs the fields that ReadHead finds. A head that can't be read and a signing
    // that fails both end in an empty signature, and nothing is written.
    const Stringx signature = lines.ReadHead() ? Chain_Sign(lines.SignedText(), Last) : Stringx();
    if (signature.IsEmpty()) return {};
    document.Head[Signature] = signature;
    lines.Head = LineOf(document.Head);
    // The signature has changed the text of the head, so its fields are found again before Take
    // reads them.
    lines.ReadHead();

    FiscalRow foot;
    foot[RowLetter] = "F";
    foot[RowUid].AssignUnsigned(NextRowUid + static_cast<uint32_t>(document.Rows.size()) + 1);
    foot[Signature] = signature;
    for (const FiscalColumn common : {DocumentType, DocumentId, Progressive, PosUid})
        foot[common] = document.Head[common];
    if (document.CountsRows) foot[RowCount].AssignUnsigned(static_cast<uint32_t>(document.Rows.size()));
    lines.Foot = LineOf(foot);

    // The file gets all rows in full, whereas the returned lines hold only head, taxes and foot,
    // which is what the counters need.
    text = document.Head.Line();
    for (const FiscalRow& row : document.Rows) text += row.Line();
    text += foot.Line();
    return lines;
}

void DocumentStore::Follow(const DocumentLines& document) {
    const FiscalKind kind = document.Kind();
    if (document.EndsRest()) NF525_WriteOutOfWork({});
    // Kinds whose taxes don't count leave the list of last numbers as it is.
    if (DocumentKind_Of(kind).TaxSign == 0) return;
    if (document.CountsInPeriod()) NfGenericData_StampDocument();
    Progressives.Take(document);
    Progressives.Write(ProgressiveFile());
}

// Starts from NoSignature, as each file begins its own chain, and uses nothing from memory, so it
// also works on a copy. A file without documents is sound; a torn end counts as broken here,
// unlike in Load.
static FileCheck Verify(const Path& path) {
    DocumentReader reader(path);
    if (!reader.IsOpen()) return FileCheck::NotOpened;
    DocumentLines document;
    Stringx previous = NoSignature;
    DocumentReader::Result result;
    while ((result = reader.Next(document)) == DocumentReader::Document) {
        if (!document.IsSigned(previous)) return FileCheck::BadSignature;
        previous = document.Fields()[Signature];
    }
    return result == DocumentReader::End ? FileCheck::Sound : FileCheck::Broken;
}

FileCheck FiscalDocuments_VerifyFile(const Path& path) {
    const Held held(FiscalDocuments.Guard);
    return Verify(path);
}

// The caller already has Guard, so this calls Verify directly and not FiscalDocuments_VerifyFile,
// which takes it.
bool DocumentStore::AreSigned(const Held&) const { return Verify(FiscalDocuments_File()) == FileCheck::Sound; }

bool FiscalDocuments_HaveNumber(uint16_t document, uint32_t number) {
    // A client relies on its server's counters; without an answer the number counts as not signed.
    if (Till_IsClient()) {
        const auto signedThere = Server().Ask<Net::GetDocCounters>();
        return signedThere && std::ranges::any_of(signedThere->Data, [=](const Net::LastDocument& last) {
                   return last.Terminal == Setup().PosNumber && last.Type == document && last.Number >= number;
               });
    }
    const Held held(FiscalDocuments.Guard);
    const uint32_t last = FiscalDocuments.LastNumbers(held).Get({Setup().PosNumber, document});
    // 0 means that none was signed, and without this test it would match number 0. With 120 as the
    // last, 118 is found and 121 is not.
    return last != 0 && last >= number;
}
