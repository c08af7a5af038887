/*
 * Hands stored packages to the back office by FTP and follows them by marker files whose extension
 * is their state. A .tosend marker waits to be sent; SendQueue renames it to .fbk once digest and
 * zip have gone over. TakeAnswers looks for the reply: an .ERR turns the marker back into .tosend,
 * an .OK or .BAD removes it. GfeXml_RunQueuePass does both steps under the export lock, and
 * GfeXml_QueueAll sets the markers anew.
 */
#include "journal/xml/XmlDelivery.h"

#include "core/file/FileSystem.h"
#include "core/net/FtpClient.h"
#include "data/records/FtpAccounts.h"
#include "data/records/FtpDestinations.h"
#include "journal/xml/XmlExport.h"
#include "link/BackOffice.h"

namespace {

constexpr const char* RemoteFolder = "ejz";

std::vector<FolderEntry> QueueMarkers(const char* pattern) {
    return Folder_Entries(GfeXml_QueueFolder() + "\\" + pattern, Files | Deep);
}

// "ej00012_03_241217_235930_000145.zip.ERR". Names from outside are only compared with the till's own.
void TakeAnswers(FtpClient& client) {
    std::vector<FtpEntry> answers;
    const std::vector<FolderEntry> sent = QueueMarkers("*.fbk");
    if (sent.empty() || client.List("ej*.zip.*", answers) != FtpError::None) return;
    for (const FolderEntry& marker : sent) {
        const Stringx title("|u", {marker.Full().FileTitle()});
        const auto isAnswered = [&](const char* answer) {
            return std::ranges::any_of(
                answers, [&](const FtpEntry& entry) { return entry.Name.IsSame((title + answer).View()); });
        };
        // The new marker is written before the old answers are deleted. Were they left, a later
        // pass would take them for the answer to the second sending and queue the package again.
        if (isAnswered(".zip.ERR") && GfeXml_Queue(title)) {
            for (const char* answer : {".zip.ERR", ".sha1.ERR"}) client.Delete(std::string(title.View()) + answer);
        } else if (isAnswered(".zip.OK") || isAnswered(".zip.BAD")) {
            File_Delete(marker.Full());
        }
    }
}

// False: a package is still waiting.
bool SendQueue(FtpClient& client) {
    bool isAllSent = true;
    for (const FolderEntry& marker : QueueMarkers("*.tosend")) {
        const Stringx title("|u", {marker.Full().FileTitle()});
        const Path package("|t\\|s\\|s", {GfeXml_StoreFolder(), GfeXml_MonthOf(title), title});
        const auto send = [&](const char* extension) {
            return client.Send(package + extension, std::string(title.View()) + extension) == FtpError::None;
        };
        if (!File_Exists(package + ".sha1") && !GfeXml_WriteZipSha1(package)) continue;
        Path sent = marker.Full();
        sent.ChangeExtension(".fbk");
        // The marker moves last, so a break before that sends both files again. The right side
        // runs for each marker, also after one has failed.
        isAllSent &= send(".sha1") && send(".zip") && File_MoveNew(marker.Full(), sent);
    }
    for (const FolderEntry& month : Folder_Entries(GfeXml_QueueFolder() + "\\*.*", Folders))
        Folder_Remove(month.Full()); // only an empty one goes
    return isAllSent;
}

} // namespace

bool GfeXml_RunQueuePass() {
    const auto account = FtpDestination_IfEnabled(FtpUse::BackOffice);
    if (!account || !Cloud_LockEjExport()) return false;
    FtpClient client;
    const auto enter = [&] { return client.Enter(RemoteFolder) == FtpError::None; };
    const bool isThere = client.Connect(FtpAccount_Of(*account)) == FtpError::None &&
                         (enter() || (client.MakeFolder(RemoteFolder) == FtpError::None && enter()));
    // Answers come first: a package answered with .ERR can go out again in this same pass.
    if (isThere) TakeAnswers(client);
    const bool isAllSent = isThere && SendQueue(client);
    client.Disconnect();
    // Past the lock there is no early return, so it is given back in each case. Success here means
    // that the folder was reached, not that all was sent.
    Cloud_UnlockEjExport(isThere);
    return isAllSent;
}

bool GfeXml_QueueAll() {
    if (!GfeXml_IsEnabled()) return false;
    bool isQueued = true;
    for (const FolderEntry& package : Folder_Entries(GfeXml_StoreFolder() + "\\*.zip", Files | Deep))
        isQueued &= GfeXml_Queue(package.Full().FileTitle());
    return isQueued;
}
