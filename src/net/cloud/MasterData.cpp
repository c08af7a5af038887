/*
 * Exchanges master data with the back office as zip packages, each with a SHA-1 digest, over FTP.
 * Export and import both run inside UnderSyncLock, which takes the back office's lock first and
 * gives it back with the outcome. An export writes the sheets and uploads them; an import fetches
 * a package, checks it, reads it in and, if this produced labels, uploads them as an answer in the
 * same way. The poller imports nothing itself: it raises a flag that BackOfficePoll_TakeNews reads
 * and clears.
 */
#include "net/cloud/MasterData.h"

#include "core/archive/ZipArchive.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/net/FtpClient.h"
#include "core/sync/Worker.h"
#include "data/records/FtpAccounts.h"
#include "data/records/FtpDestinations.h"
#include "data/system/Role.h"
#include "journal/xml/XmlDelivery.h"
#include "journal/xml/XmlExport.h"
#include "link/BackOffice.h"
#include "net/exchange/Export.h"
#include "net/exchange/Import.h"
#include "reports/archive/XmlExport.h"

#include <atomic>

namespace {

constexpr const char* PackageTitle = "Q7RANAG";
constexpr const char* PackageEndings[] = {".zip", ".sha1"}; // the digest comes last: it tells that the package is whole
constexpr uint16_t NoWaiterOfCloud = 0xFFFF;

std::optional<Worker> Poller;
// Set on the poller's thread and cleared by BackOfficePoll_TakeNews, hence atomic.
std::atomic<bool> DataWait;

bool EnterSyncFolder(FtpClient& server, const char* folder, bool makesIt) {
    const auto account = FtpDestination_IfEnabled(FtpUse::BackOffice);
    const auto enter = [&](const char* name) {
        // Making a folder does not change into it, so it is entered once more afterwards. Where
        // makesIt is false, a missing folder is a failure.
        return server.Enter(name) == FtpError::None ||
               (makesIt && server.MakeFolder(name) == FtpError::None && server.Enter(name) == FtpError::None);
    };
    return account && server.Connect(FtpAccount_Of(*account)) == FtpError::None && enter("sync") && enter(folder);
}

bool PackWithDigest(const Path& sheets, const Path& package) {
    ZipArchive zip;
    if (!zip.Open(package + ".zip", true) || !zip.AddPath(sheets) || !zip.Commit()) return false;
    // Closed before the digest is taken, so that this covers the finished file.
    zip.Close();
    const auto digest = File_Sha1(package + ".zip");
    return digest && File_Replace(package + ".sha1", TextBytes(*digest));
}

// The file is gone afterwards.
bool Cloud_UploadFile(const Path& sheets) {
    const std::string title(sheets.FileTitle().View());
    const Path package = sheets.FolderPart() + "\\" + title;
    FtpClient server;
    // all_of keeps the order and stops at the first failure, so the digest is not sent after a zip
    // that did not get through.
    const bool isSent = PackWithDigest(sheets, package) && EnterSyncFolder(server, "tow7n", true) &&
                        std::ranges::all_of(PackageEndings, [&](const char* ending) {
                            return server.Send(package + ending, title + ending) == FtpError::None;
                        });
    // The wildcard takes the zip, the digest and the sheets, which share one title, also after a
    // failed upload.
    Files_Delete(package + ".*");
    return isSent;
}

bool Cloud_DownloadPackage(FtpClient& server, const Path& package) {
    ZipArchive zip;
    // Each step runs only if those before it succeeded, so nothing is unpacked from a package that
    // does not match its digest.
    return std::ranges::all_of(PackageEndings,
                               [&](const char* ending) {
                                   return server.Fetch(std::string(PackageTitle) + ending, package + ending) ==
                                          FtpError::None;
                               }) &&
           File_VerifySha1(package + ".sha1", package + ".zip") && zip.Open(package + ".zip") &&
           zip.Extract(package.FolderPart());
}

CsvResult ImportPackage() {
    const Path work = DataFolder(DataFolders::Import) + "\\IMPW7N", package = work + "\\" + PackageTitle;
    const Path labels = work + "\\Q7RLABEL\\Q7RPLULABEL.csv";
    // Sheets left by an earlier run must not be taken for those of this package.
    Files_Delete(work + "\\*.*");
    FtpClient server;
    std::optional<CsvImport> import;
    if (Folder_CreatePath(labels.FolderPart()) && EnterSyncFolder(server, "toq7r", false) &&
        Cloud_DownloadPackage(server, package)) {
        import = Csv_ImportFile(ProfileOf::BackOffice, package + ".csv", NoWaiterOfCloud, labels);
        // Any other result, even a bad one, removes the package from the server, or the next
        // import would fetch the same one again.
        if (import->Result != CsvResult::NotNow)
            for (const char* ending : PackageEndings) server.Delete(std::string(PackageTitle) + ending);
    }
    // The upload of the answer opens a connection of its own.
    server.Disconnect();
    Files_Delete(package + ".*");
    if (!import) return CsvResult::NoFile;
    if (!import->IsDone() || import->Labels.Records().empty()) return import->Result;
    const Path answer = Csv_StampedName(work, PackageTitle);
    // With labels to report, the result depends on the answer too: if it cannot be written or
    // sent, the import counts as NotStored.
    return import->WriteLabelFile(answer) && Cloud_UploadFile(answer) ? CsvResult::Sound : CsvResult::NotStored;
}

bool ExportPackage() {
    const Path sheets = Csv_StampedName(DataFolder(DataFolders::Export), PackageTitle);
    return Csv_ExportAll(ProfileOf::BackOffice, sheets) && Cloud_UploadFile(sheets);
}

bool UnderSyncLock(const std::function<bool()>& exchange) {
    // False stands for a switched-off exchange as well as for a refused lock; the exchange has not
    // run in either case, and there is nothing to unlock.
    if (!FtpDestination_IfEnabled(FtpUse::BackOffice) || !Cloud_LockSync()) return false;
    const bool isDone = exchange();
    Cloud_UnlockSync(isDone);
    return isDone;
}

// As a client, a till makes no packages or reports. Those of a day that it closed alone may have waited for the line.
void SendWhatWasMadeAlone() {
    if (!Folder_Entries(GfeXml_QueueFolder() + "\\*.*", Files | Deep).empty()) GfeXml_RunQueuePass();
    if (Report_XmlFilesWait()) Report_SendXmlFiles();
}

} // namespace

bool Cloud_ExportMasterData() { return UnderSyncLock(ExportPackage); }

CsvResult Cloud_ImportMasterData() {
    // Stays NoFile if the lock is not obtained, because the lambda then never runs.
    CsvResult result = CsvResult::NoFile;
    UnderSyncLock([&] { return (result = ImportPackage()) == CsvResult::Sound; });
    return result;
}

void BackOfficePoll_Start() {
    constexpr int everyMs = 15 * 60000;
    const auto ask = [] {
        if (Till_IsClient()) return SendWhatWasMadeAlone();
        // News that nobody has taken yet stay set, and the back office is not asked again until
        // then.
        DataWait = DataWait || (FtpDestination_IfEnabled(FtpUse::BackOffice) && Cloud_CheckForAnag() == true);
    };
    Poller.emplace(ask, everyMs).Wake();
}

void BackOfficePoll_Stop() { Poller.reset(); }
bool BackOfficePoll_TakeNews() { return DataWait.exchange(false); }
