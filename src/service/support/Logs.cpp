#include "core/DateTime.h"
#include "core/archive/FolderArchive.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/UsbDisk.h"
#include "service/ServiceMessages.h"
#include "service/support/SupportJobs.h"
#include "service/support/SupportServer.h"

namespace {

Path LogFolder() { return DataRoot() + "\\Dati\\log"; }
Path LeavingFolder() { return LogFolder() + "\\Leaving"; }

// What is logged from now on begins a new file. Those that could not be delivered last time are still there.
std::vector<FolderEntry> TakeLogsAside() {
    Folder_CreatePath(LeavingFolder());
    for (const FolderEntry& log : Folder_Entries(LogFolder() + "\\*.log", Files)) {
        const Path aside = LeavingFolder() + "\\" + log.Name.View(), last = aside + "~";
        if (!File_Exists(aside))
            File_MoveNew(log.Full(), aside);
        else if (File_Move(log.Full(), last))
            File_AppendFiles(aside, {last}) ? File_Delete(last) : File_MoveNew(last, log.Full());
    }
    return Folder_Entries(LeavingFolder() + "\\*.log", Files);
}

bool DeliverLogs(const std::function<bool(const Path& archive)>& deliver) {
    const std::vector<FolderEntry> logs = TakeLogsAside();
    const Path path("|t\\log_|l_|l.qgz", {LogFolder(), Date_TodayYYMMDD(), Time_NowHHMMSS()});
    FolderArchive archive;
    const bool delivered =
        archive.Open(path, true) &&
        std::ranges::all_of(logs, [&](const FolderEntry& log) { return archive.AddPath(log.Full()); }) &&
        archive.Commit() && deliver(path);
    File_Delete(path);
    return delivered && Folder_Delete(LeavingFolder());
}

} // namespace

bool SupportLogs_CopyToUsb() {
    const auto disk = UsbDisk::Find();
    return disk && DeliverLogs([&](const Path& archive) {
               return File_CopyAndVerify(*disk + archive.FileName().View(), archive);
           });
}

bool SupportLogs_SendByFtp() {
    SupportServer server;
    const auto send = [&](const Path& archive) { return server.Send(archive, archive.FileName()); };
    return server.Connect() && WhileExecuting("LOG Sending", [&] { return DeliverLogs(send); });
}

bool SupportLogs_DeleteAll() {
    return std::ranges::all_of(Folder_Entries(LogFolder() + "\\*.log", Files | Deep),
                               [](const FolderEntry& log) { return File_Delete(log.Full()); });
}
