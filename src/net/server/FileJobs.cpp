// Files that tills fetch from the server, and packages that they leave there for others.
#include "net/server/Handlers.h"

#include "bill/TrackIndex.h"
#include "core/archive/FolderArchive.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"
#include "data/accounts/AccountFile.h"
#include "data/accounts/AccountStore.h"
#include "data/cards/CardFiles.h"
#include "data/items/PluCursor.h"
#include "data/records/Printers.h"
#include "data/store/ImportFile.h"
#include "data/system/SystemData.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/paper/DuplicateText.h"
#include "net/exchange/ImportLines.h"
#include "net/files/Chunks.h"
#include "net/server/OpenBills.h"
#include "platform/Thread.h"
#include "print/documents/PaperText.h"
#include "reports/stats/SetupList.h"

namespace Net {
namespace {

using JobCall = Call<FileTransfer>;

Path InNetworking(const char* form, Args args) {
    return DataFolder(DataFolders::Networking) + "\\" + Stringx(form, args).View();
}
Path CloneFile(const char* form, Args args) {
    return DataFolder(DataFolders::Export) + "\\Q7RPosToPosClone" + Stringx(form, args).View();
}
Path NumberedClone(uint32_t package) { return CloneFile("_|s.qgz", {Stringx(std::to_string(package))}); }
Stringx UpgradeName() { return Files_First(InNetworking("FwFolder\\*.*", {})); }
Path UpgradeFile() { return InNetworking("FwFolder\\|t", {UpgradeName()}); }

// More sends the caller on to read the first chunk of the file just made; any failure ends as
// NotAvailable.
FileStatus MadeIf(bool isMade) { return isMade ? FileStatus::More : FileStatus::NotAvailable; }

// An empty list makes no archive. The steps depend on each other: the first file that can't be
// added ends the work before Commit, and the till is told NotAvailable.
FileStatus FileTransfer_ArchiveList(const Path& path, const std::vector<Path>& files) {
    FolderArchive archive(FolderArchive::Quick);
    const auto add = [&](const Path& file) { return archive.AddPath(file); };
    return MadeIf(!files.empty() && archive.Open(path, true) && std::ranges::all_of(files, add) && archive.Commit());
}

FileStatus PackReports(JobCall&, const Path& path) {
    std::vector<Path> files;
    // Without reports in the folder the list stays empty, so the till gets NotAvailable instead of
    // an empty archive.
    for (const FolderEntry& file : Folder_Entries(CSetupList::Of(false).Folder + "\\*.bin", Look::Files))
        files.push_back(file.Full());
    return FileTransfer_ArchiveList(path, files);
}

FileStatus PosServer_SendSingleAccount(JobCall& call, const Path& path) {
    const auto customer = static_cast<uint16_t>(call.Question.Value);
    const auto account = CustomerAccount_Find(customer);
    if (!account) return FileStatus::NotAvailable;
    AccountFileHead_Refresh(customer);
    // Holds just the record of the customer asked for, so the other accounts don't travel with it.
    const Path single = AccountFolder() + "\\SingleAccounts.bin";
    if (!File_Replace(single, BytesOf(*account))) return FileStatus::Refused;
    // Held until the archive is committed, so that whoever takes the same lock can't change the
    // customer's file halfway through the packing.
    const Held held(CustomerAccounts_Lock());
    return FileTransfer_ArchiveList(path, {single, AccountFile_Path(customer)});
}

FileStatus PackCardLog(JobCall& call, const Path& path) {
    return FileTransfer_ArchiveList(path, {Path("|s\\|5#_CardLog.bin", {CardFolder(), call.Question.Value})});
}

// Runs for chunk 0 only, so the later chunks of one transfer don't register further duplicates.
// The key can be read without a check because JobOf gives no job when it is absent.
FileStatus PosServer_PrepareDuplicate(JobCall& call, const Path& path) {
    const DuplicateKey key = *call.Data;
    const auto duplicate =
        NF525_RegisterDuplicate({key.Type, key.Number, static_cast<uint8_t>(key.Terminal)}, key.Operator);
    // Nothing is printed that could not be registered first.
    if (!duplicate) return FileStatus::NotAvailable;
    PaperText paper(PrinterType::Thermal, Paper_Width());
    Duplicate_Print(paper, *duplicate);
    return MadeIf(File_Replace(path, Buffer(paper.Bytes().begin(), paper.Bytes().end())));
}

Path DumpFor(uint8_t till) { return InNetworking("DbSyncro\\DbSyncroData.|3#", {till}); }

// The tills take turns while the dumps that wait to be fetched are large. A new machine that has nothing to sell yet
// would only take from its clients what may be the shop's last copy, unlike one whose owner has erased all.
FileStatus WriteDump(JobCall& call, const Path& path) {
    constexpr int64_t mostWaiting = 3'072'000;
    constexpr uint32_t eachTillsOwn = 0x80200;
    // No article to sell counts as erased only if the file of erased sheets is there as well.
    const bool isEmpty = !CPluCursor().First(), isErased = isEmpty && File_Exists(Csv_ErasedSheets());
    if (isEmpty && !isErased && SystemData_GetCounter32(ReportPeriod::Day) == 0) return FileStatus::NotAvailable;
    // The till's own last dump goes before the sum is made, or it would count against its own
    // successor.
    File_Delete(path);
    int64_t waiting = 0;
    for (const _CPosPeer& slot : call.Server.Slots) // whoever has gone in the middle begins anew
        waiting += std::max<int64_t>(File_GetSize(DumpFor(slot.Terminal)), 0);
    // Two waiting dumps of 1,600,000 bytes make 3,200,000, so a third till is told Later; exactly
    // 3,072,000 would still pass.
    if (waiting > mostWaiting) return FileStatus::Later;
    Folder_Create(path.FolderPart());
    return MadeIf(Database_WriteDump(path, eachTillsOwn, isErased));
}

// Runs on the hotel's worker, as it may wait for the hotel. An order left in doubt is taken back
// first, but the list is fetched whether or not that succeeds.
FileStatus FetchRoomList(const Path& path) {
    if (!HotelPlugin_Ensure()) return FileStatus::NotAvailable;
    HotelPlugin_TakeBackAsked();
    // The list is fetched under one common name and then copied to the asking till's own file, so
    // closing the job deletes only the copy.
    const Path list = InNetworking("RoomList.txt", {});
    return HotelPlugin_GetRoomList(list) ? MadeIf(File_Copy(list, path, true)) : FileStatus::Refused;
}

// With no Prepare the file is read as it lies. Unless IsKept is set, the till's close deletes it,
// so that flag belongs on files that others still need.
struct FileJob {
    Path File;
    FileStatus (*Prepare)(JobCall&, const Path&) = nullptr; // for its first chunk
    bool IsKept = false;                                    // when the job is closed
};

// Called anew for every chunk and for the close, so the same question must lead to the same path
// each time. The till's number in most names keeps apart two tills that fetch the same kind.
std::optional<FileJob> JobOf(const JobCall& call) {
    const uint8_t till = call.From.Terminal;
    switch (call.Question.Job) {
    case FileKind::Dump: return FileJob{DumpFor(till), WriteDump};
    // Has no Prepare because PosServer_SendRoomList makes the file on the worker when chunk 0 is
    // asked for.
    case FileKind::RoomList: return FileJob{InNetworking("RoomList|2#.txt", {till})};
    case FileKind::Reports: return FileJob{InNetworking("ReportStream_|3#.zip", {till}), PackReports};
    case FileKind::Account: return FileJob{InNetworking("CustomerStream_|3#.zip", {till}), PosServer_SendSingleAccount};
    case FileKind::CardLog: return FileJob{InNetworking("CardStream_|3#.zip", {till}), PackCardLog};
    case FileKind::Clone: return FileJob{NumberedClone(call.Question.Value)};
    case FileKind::FiscalData:
        return FileJob{NfRestaurantData_File(), nullptr, true}; // not copied: the disk may be full
    case FileKind::Upgrade: return FileJob{UpgradeFile(), nullptr, true};
    case FileKind::Duplicate: {
        // The letter becomes part of a file name, so nothing but a letter may pass. The cast is
        // needed because isalpha is undefined for negative values.
        if (!call.Data || !isalpha(static_cast<uint8_t>(call.Data->Letter))) break;
        const DuplicateKey key = *call.Data;
        return FileJob{InNetworking("NFDuplicata_|i|s|i|l|i.tmp",
                                    {+key.Operator, Stringx(key.Letter), +key.Type, +key.Number, +key.Terminal}),
                       PosServer_PrepareDuplicate};
    }
    default: break;
    }
    return std::nullopt;
}

Block<ChunkSize> LettersOf(const Stringx& name) { return {name.View().begin(), name.View().end()}; }

// A till holds the account that it has fetched until it asks for that of customer 0. False: it was answered.
bool LendAccount(JobCall& call) {
    // While till 3 holds account 17, till 5 gets InUse with the number 3. Till 3 itself passes, as
    // its own slot is skipped, and can so fetch the later chunks.
    const auto customer = static_cast<uint16_t>(call.Question.Value);
    for (const _CPosPeer& slot : call.Server.Slots) {
        if (!customer || &slot == &call.From || slot.Account != customer) continue;
        call.Reply({call.Question.Chunk, FileStatus::InUse, slot.Terminal});
        return false;
    }
    // A till holds one account at a time: asking for another gives the former one back.
    call.From.Account = customer;
    if (!customer) call.Reply({call.Question.Chunk, FileStatus::More, 0});
    return customer != 0;
}

// The hotel's computer may take its time, and the tills must not wait for it.
void PosServer_SendRoomList(JobCall& call, const Path& path) {
    // Both functions below run after this one has returned, so they share the chunk by a pointer
    // that each of them owns.
    const auto first = std::make_shared<FileChunk>();
    const auto fetch = [first, path](TrackRecord&) {
        // Only the first chunk is read here. The later ones come straight from the finished file,
        // without the worker.
        const FileStatus made = FetchRoomList(path);
        *first = made == FileStatus::More ? Chunk_Read(path, 0) : FileChunk{made};
        return true;
    };
    // The call no longer exists when this runs, so the asker is copied beforehand. A failure
    // reaches the till through the status in the chunk, as fetch itself returns true in any case.
    const auto send = [first, &server = call.Server, asker = call.Back()](TrackRecord&, bool) {
        server.Answer(asker, AnswerOf<FileTransfer>({{0, first->Status, 0}, first->Data}));
    };
    // The job has to carry a bill, but neither function looks at it.
    TrackRecord none{};
    none.Kind = CompanionKind;
    call.Server.Hotel.Post({none, true, fetch, send});
}

void PosServer_FileTransfer(JobCall& call) {
    const auto [kind, chunk, value] = call.Question;
    const auto job = JobOf(call);
    // A close gets no answer, not even when there is no such job.
    if (chunk == CloseChunk) {
        if (job && !job->IsKept) File_Delete(job->File);
        return;
    }
    if (!job) return call.Reply({chunk, FileStatus::NotAvailable, 0});
    if (chunk == NameChunk)
        return call.Reply({chunk, FileStatus::More, 0}, LettersOf(kind == FileKind::Upgrade ? UpgradeName() : ""));
    // Checked for each chunk and before anything is packed, so a till can't read on in an account
    // that another one holds.
    if (kind == FileKind::Account && !LendAccount(call)) return;
    if (kind == FileKind::RoomList && chunk == 0) return PosServer_SendRoomList(call, job->File);
    // The file is made only for chunk 0; the others read what was made then, so a till has to
    // begin there.
    const FileStatus made = chunk == 0 && job->Prepare ? job->Prepare(call, job->File) : FileStatus::More;
    const FileChunk piece = made == FileStatus::More ? Chunk_Read(job->File, chunk) : FileChunk{made};
    call.Reply({chunk, piece.Status, 0}, piece.Data);
}

// Serves two requests that differ only in their file: the upgrade has one fixed place and a name
// to ask for, a clone is found by its package number.
template<class C> void PosServer_SendPackageFile(Call<C>& call) {
    constexpr bool isUpgrade = C::Code == FetchUpgrade::Code;
    const auto [chunk, package] = call.Question;
    if (chunk == NameChunk) return call.Reply({FileStatus::More, chunk}, LettersOf(isUpgrade ? UpgradeName() : ""));
    if (chunk > NameChunk) return call.Reply({FileStatus::Refused, chunk});
    const FileChunk piece = Chunk_Read(isUpgrade ? UpgradeFile() : NumberedClone(package), chunk);
    call.Reply({piece.Status == FileStatus::NotAvailable ? FileStatus::NoSuchFile : piece.Status, chunk}, piece.Data);
}

// The server's own till leaves its package in place and only closes. Two others may send theirs at the same time.
void PosServer_ClonePackage(Call<SendClone>& call) {
    // The value is a chunk number while the package arrives, and a set of tills at the close.
    const auto [phase, value] = call.Question;
    const Path arriving = call.From.IsOwnTill() ? CloneFile(".tmp", {}) : CloneFile("|3#.tmp", {call.From.Terminal});
    if (phase != SendClone::Close) {
        const bool isWritten = value < NameChunk && Chunk_Write(arriving, value, call.Data);
        // A new chunk makes the result of the package before it void.
        call.From.HasSentClone = false;
        return call.Reply(Verdict::Of(isWritten, isWritten ? value : 0));
    }
    if (!File_Exists(arriving)) return call.Reply(Verdict::Of(call.From.HasSentClone, value)); // asked once more
    // At least 1, so no package gets the number 0.
    const uint32_t package = std::max<uint32_t>(Ticks_Now(), 1);
    Audience chosen{0};
    // Bit 0 stands for till 1: a value of 5 chooses tills 1 and 3. One that isn't connected adds
    // no slot.
    for (uint8_t till = 1; till <= 32; till++)
        if (value >> (till - 1) & 1) chosen.Slots |= call.Server.Till(till).Slots;
    // With nobody to fetch it the package is deleted, and that counts as success. The result is
    // kept for a repeated close, which no longer finds the arriving file.
    call.From.HasSentClone = chosen.Slots ? File_Move(arriving, NumberedClone(package)) : File_Delete(arriving);
    call.Reply(Verdict::Of(call.From.HasSentClone, value));
    // Only after the move, since the tills may fetch the package as soon as they hear its number.
    if (call.From.HasSentClone) call.Server.Push<CloneReady>(chosen, {CloneReady::OfClone, package});
}

void PosServer_FileUpload(Call<PutFile>& call) {
    // Content that can't be read and a file that can't be written get the same refusal.
    const auto put = PutFile_Read(call);
    const bool isWritten = put && PutFile_Write(call.Question, *put) == PutResult::Written;
    call.Server.Answer(call.Back(), {{.Command = isWritten ? Accepted : Refused}, {}});
}

constexpr Handler FileFamily[] = {
    OnOrRefuse<PosServer_FileTransfer>(),        On<PosServer_ClonePackage>(),
    On<PosServer_SendPackageFile<FetchClone>>(), On<PosServer_SendPackageFile<FetchUpgrade>>(),
    OnOrRefuse<PosServer_FileUpload>(),
};

} // namespace
} // namespace Net

Handlers FileHandlers() { return Net::FileFamily; }
