#include "service/packages/ManualPackage.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "core/net/FtpClient.h"
#include "data/records/FtpAccounts.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/SetupRecord.h"
#include "data/table/Table.h"

namespace {

constexpr const char* ManualLanguageCodes[] = {"IT", "EN", "GR", "ES", "PT", "NL", "DE",
                                               "FR", "RS", "CA", "IE", "TR", "SE"};
constexpr const char* Release = "33";
constexpr int Expected = 109; // the manual that describes this program
constexpr std::string_view NameBegin = "Q7R_MANUAL_";

const char* LanguageCode() {
    const UiLanguage language = Setup().Language < UiLanguage::Count ? Setup().Language : UiLanguage::English;
    return ManualLanguageCodes[static_cast<int>(language)];
}

Path LanguageFolder() { return Manual_Folder() + "\\" + LanguageCode(); }
Path PagesFolder() { return LanguageFolder() + "\\" + Release; }
int NumberIn(const Stringx& name) { return name.ToLong(NameBegin.size()); }

int Installed() {
    const auto index = Folder_Entries(PagesFolder() + "\\Q7R_MANUAL_*.inf", Files);
    return index.empty() ? 0 : NumberIn(index[0].Name);
}

Path AccountFile() { return DataFolder(DataFolders::Documents) + "\\FTPW7N\\FTPMANUAL.cfg"; }

bool Connect(FtpClient& server) {
    FtpRecord account;
    if (!Record_Load(AccountFile(), account)) return false;
    if (server.Connect(FtpAccount_Of(account, 1000)) != FtpError::None) return false;
    return std::ranges::all_of(std::array{"MANUAL", LanguageCode(), Release},
                               [&](const char* folder) { return server.Enter(folder) == FtpError::None; });
}

Stringx BestOffer(FtpClient& server) {
    std::vector<FtpEntry> offers;
    server.List(ManualPackages, offers);
    Stringx best = "";
    int number = Installed();
    for (const FtpEntry& offer : offers) {
        const int offered = NumberIn(offer.Name);
        if (!Name_IsPlain(offer.Name.View()) || offered <= number || offered > Expected) continue;
        best = offer.Name;
        number = offered;
    }
    return best;
}

bool InstallFetched(const Path& package) {
    auto pages = Staged::Unpack(package, {.Folders = {}, .Files = {}, .Base = LanguageFolder()});
    const Path inner("_|t_", {Release}), index("|t\\|t|3#.inf", {inner, NameBegin, NumberIn(package.FileName())});
    if (!pages || !File_Replace(pages->Unpacked(index), {})) return false;
    pages->Take(inner, PagesFolder());
    return pages->Install();
}

} // namespace

Path Manual_Folder() { return Path(StorageCard) + "\\Manual"; }

Path Manual_PagePrefix(const Path& folder) {
    return {"|s\\|s\\|s\\|s|s_PAGE", {folder, LanguageCode(), Release, LanguageCode(), Release}};
}

bool Manual_IsInReach() {
    return !Folder_Entries(Manual_PagePrefix(Manual_Folder()) + "_*.jpg", Files).empty() ||
           (Folder_Exists(StorageCard) && File_Exists(AccountFile()));
}

bool ManualPackage_InstallFromUsb(const Path& pattern) {
    return std::ranges::all_of(Folder_Entries(pattern, Files), [](const FolderEntry& package) {
        if (!Folder_Exists(StorageCard)) return false;
        auto pages = Staged::Unpack(package.Full(), {.Folders = {}, .Files = {}, .Base = StorageCard});
        if (pages) pages->Merge("Manual", Manual_Folder()); // never the backups beside it
        return pages && !pages->IsEmpty() && pages->Install();
    });
}

bool ManualPackage_NeedsUpdate() { return Installed() != Expected; }

bool ManualPackage_DownloadFtp() {
    FtpClient server;
    if (!Folder_Exists(StorageCard) || !Connect(server)) return false;
    const Stringx name = BestOffer(server);
    if (name.IsEmpty() || !Folder_CreatePath(LanguageFolder())) return false;
    const Path package = LanguageFolder() + "\\" + name.View();
    const bool installed = server.Fetch(std::string(name.View()), package) == FtpError::None && InstallFetched(package);
    File_Delete(package);
    return installed;
}
