#include "service/support/SupportServer.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "data/records/FtpAccounts.h"
#include "data/table/Table.h"
#include "platform/BoardTraits.h"
#include "platform/Secrets.h"
#include "service/ServiceMessages.h"
#include "service/backup/CardOwner.h"

namespace {

constexpr Msg TransferError{9, "Error # :|l"};
constexpr const char* MakerFolder = "QUENDAL";
constexpr const char* JobFiles[] = {"\\FLASH Disk\\Quendal_backup_Drovel.ftp",
                                    "\\FLASH Disk\\Quendal_restore_Drovel.ftp"};

const char* FamilyFolder() {
    switch (Board_GetType()) {
    case 5: return "ZOLT4";
    case 6: return "ZOVIVUZ";
    case 7:
    case 18: return "ZQ";
    case 9: return "LUMO12";
    case 10:
    case 15: return "LUMO";
    case 11: return "VUDUZAZ";
    default: return "";
    }
}

// A key is the language's code on the keys of a telephone.
const char* PackageLanguage(const Stringx& key) {
    constexpr std::pair<const char*, const char*> languages[] = {
        {"482", "ITA"}, {"364", "ENG"}, {"473", "GRE"}, {"377", "SPA"}, {"767", "POR"}, {"635", "NDL"},
        {"437", "GER"}, {"372", "FRA"}, {"787", "RUS"}, {"228", "CAT"}, {"875", "TRK"}, {"287", "AUS"}};
    for (const auto& [digits, code] : languages)
        if (key == digits) return code;
    return "???";
}

} // namespace

bool SupportServer::Connect(bool tellsOfFailure) {
    auto account = FtpAccount_Support();
    Terminal = Terminal_Identifier();
    if (!account || Terminal.IsEmpty()) return false; // without its own folder it would use that of all tills
    if (Text(account->WorkFolder).IsEmpty()) Stringx(MakerFolder).CopyTo(account->WorkFolder, '\0');
    if (WhileExecuting("Connection to Server..", [&] { return Session.Connect(*account, FamilyFolder()); }))
        return true;
    if (tellsOfFailure) Tell(Says::NoFtpServer);
    return false;
}

std::optional<std::vector<Stringx>> SupportServer::List(Shelf shelf, const Stringx& pattern) {
    std::vector<FtpEntry> entries;
    bool isEmpty = false;
    if (!Session.List(FolderOf(shelf), "*", entries, isEmpty)) return {};
    std::vector<Stringx> names;
    for (const FtpEntry& entry : entries) {
        if (!entry.IsFolder && Name_IsPlain(entry.Name.View()) &&
            InCapitals(entry.Name).MatchWildcard(InCapitals(pattern).CStr()))
            names.push_back(entry.Name);
    }
    std::ranges::sort(names, std::less(), InCapitals);
    return names;
}

bool SupportServer::Fetch(Shelf shelf, const Stringx& name, const Path& folder) {
    const auto get = [&] { return Session.Get(FolderOf(shelf), name, folder + "\\" + name.View()); };
    const auto getAgain = [&] {
        return !Session.IsGivenUp() && !Session.IsAlive() && Thread_Sleep(1000) && Connect(false) && get();
    };
    if (WhileShowing(ServiceSays::Downloading, name, get) || getAgain()) return true;
    Tell(TransferError, {Session.LastError()});
    return false;
}

bool SupportServer::Delete(const Stringx& name) { return Session.Delete(Terminal, name); }

bool SupportServer::Send(const Path& file, const Stringx& name) {
    return WhileShowing(ServiceSays::Transferring, " ", [&] { return Session.Put(Terminal, file, name); });
}

Download SupportFtp_Download(SupportServer::Shelf shelf, const Stringx& pattern) {
    SupportServer server;
    const auto names = server.Connect() ? server.List(shelf, pattern) : std::nullopt;
    if (!names) return {Download::Failed};
    if (names->empty()) return {Download::NoneThere};
    const Path folder = DataFolder(DataFolders::Import);
    if (!server.Fetch(shelf, names->back(), folder)) return {Download::Failed};
    return {Download::Fetched, folder + "\\" + names->back().View()};
}

bool SupportFtp_Upload(const Path& file, const Stringx& name) {
    SupportServer server;
    return server.Connect() && server.Send(file, name);
}

Stringx SupportFtp_UpgradePattern(const Stringx& argument) {
    const Stringx begin("|t4_|2#_", {Board().Package, Board_GetType()});
    if (argument.IsEmpty()) return begin + "*.zip";
    std::vector<Stringx> parts = argument.Split('.', true);
    parts.resize(3);
    const auto digits = [](const Stringx& number, const char* form, const char* any) {
        return number.IsEmpty() ? Stringx(any) : Stringx(form, {number.ToLong()});
    };
    return {"|t|t_|t_|t.qgz",
            {begin, digits(parts[1], "|3#", "???"), digits(parts[2], "|4#", "????"), PackageLanguage(parts[0])}};
}

bool SupportFtp_WriteJobFile(FtpJob job) {
    const auto account = FtpAccount_Support();
    const Stringx terminal = Terminal_Identifier();
    if (!account || terminal.IsEmpty()) return false;
    const Stringx text(
        "FTPFOLDER=|s\\SUPPORT\\UID_|s\\|s\r\nSERVERNAME=|t\r\nUSERNAME=|t\r\nPASSWORD=|t\r\nPORT=|i\r\n",
        {MakerFolder, terminal, job == FtpJob::Backup ? "FROMPOS" : "TOPOS", account->Host, account->User,
         account->Password, account->Port + 0});
    return Secret_WriteFile(JobFiles[static_cast<int>(job)], text.View());
}

void SupportFtp_DeleteJobFiles() {
    for (const char* file : JobFiles)
        if (File_Exists(file)) File_Delete(file);
}
