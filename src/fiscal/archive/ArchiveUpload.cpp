/*
 * Sends the archives to an FTP server from a worker of its own. The empty .sas file beside an
 * archive is the queue, so what waits outlives a restart. SasUpload_Add writes that marker and
 * starts the worker with ten new attempts; each attempt goes through the markers that are there.
 * The counter and the last result are atomic, since the worker touches them without taking Guard.
 */
#include "fiscal/archive/ArchiveUpload.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/sync/Worker.h"
#include "data/records/FtpDestinations.h"
#include "fiscal/Nf525.h"
#include "link/ftp/FtpSession.h"

namespace {

constexpr int Attempts = 10, PauseMs = 30'000;

Lock Guard; // of the sender
std::unique_ptr<Worker> Sender;
std::atomic<int> AttemptsLeft = 0;
std::atomic<bool> LastFailed = false;

Path WithExtension(Path file, const char* extension) {
    file.ChangeExtension(extension);
    return file;
}

std::vector<FolderEntry> Markers() { return Folder_Entries(Nf525_Path(NfFolder::ArchiveStore, "*.sas"), Files); }

void Attempt() {
    const auto account = AttemptsLeft > 0 ? FtpDestination_IfEnabled(FtpUse::FiscalArchives) : std::nullopt;
    if (!account || Markers().empty()) return;
    AttemptsLeft--;
    LastFailed = !SasUpload_SendAll(*account);
}

} // namespace

bool NF525_IsSasUploadEnabled() { return FtpDestination_IfEnabled(FtpUse::FiscalArchives).has_value(); }

void SasUpload_Add(const Path& archive) {
    if (NF525_IsSasUploadEnabled() && File_Replace(WithExtension(archive, ".sas"), {})) SasUpload_Start();
}

bool SasUpload_Waits(const Path& archive) { return File_Exists(WithExtension(archive, ".sas")); }

void SasUpload_Start() {
    if (!NF525_IsSasUploadEnabled() || Markers().empty()) return;
    const Held held(Guard);
    AttemptsLeft = Attempts;
    if (!Sender) Sender = std::make_unique<Worker>(Attempt, PauseMs);
    Sender->Wake();
}

void SasUpload_ResetBusy() { AttemptsLeft = 0; }

void SasUpload_Stop() {
    SasUpload_ResetBusy();
    const Held held(Guard);
    Sender.reset();
}

bool SasUpload_HasFailed() { return LastFailed; }

bool SasUpload_SendAll(const FtpRecord& account) {
    FtpSession session;
    if (!session.Connect(account)) return false;
    bool all = true;
    for (const FolderEntry& marker : Markers()) {
        const Path archive = WithExtension(marker.Full(), ".zip");
        // One failure doesn't keep the other archives from being sent. The marker goes only after
        // its archive has been put; if it can't be deleted, the attempt counts as failed and the
        // archive is sent once more.
        all &= session.PutToWorkFolder(archive, archive.FileName()) && File_Delete(marker.Full());
    }
    session.Disconnect();
    return all;
}
