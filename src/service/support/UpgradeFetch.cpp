#include "service/support/UpgradeFetch.h"

#include "bill/TrackIndex.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "net/client/PeriodEnd.h"
#include "platform/BoardTraits.h"
#include "service/ServiceMessages.h"
#include "service/packages/Upgrade.h"
#include "service/support/SupportServer.h"

namespace {

constexpr Msg AskEraseBills{39, "Detected open tracks, to Sw-Update they must be deleted_Delete now?"};
constexpr std::array<int32_t, 3> OwnRelease{33, 1, 109};

bool EraseOpenBills(uint16_t waiter) {
    if (!TrackIndex_AnyOpen()) return true;
    if (!ConfirmTwice(AskEraseBills)) return false;
    if (OpenBills_EraseKinds(AllKinds, waiter)) return true;
    Tell(ServiceSays::NotNow);
    return false;
}

} // namespace

bool Upgrade_IsNewer(const Stringx& name) {
    const std::vector<Stringx> parts = name.Split('_', true);
    return parts.size() == 6 && std::array{parts[3].ToLong(), parts[4].ToLong(), parts[5].ToLong()} > OwnRelease;
}

bool SwUpgrade_FetchFromFtp(uint16_t waiter) {
    SupportServer server;
    if (!Board().OldPackage || !server.Connect(false)) return false;
    const auto names = server.List(SupportServer::OwnFolder, Stringx("|t4_*.zip", {Board().OldPackage}));
    if (!names || names->empty()) return false;
    const Stringx name = names->back();
    if (!Upgrade_IsNewer(name)) {
        server.Delete(name);
        return false;
    }

    // The other tills of the shop fetch it from here. No bill goes before the package is here and good.
    const Path folder = DataFolder(DataFolders::Networking) + "\\FwFolder", package = folder + "\\" + name.View();
    Folder_Delete(folder);
    const bool isTaken = Folder_CreatePath(folder) && server.Fetch(SupportServer::OwnFolder, name, folder) &&
                         Upgrade_IsSigned(package) && EraseOpenBills(waiter) &&
                         File_CopyAndVerify(DataFolder(DataFolders::Import) + "\\" + name.View(), package);
    isTaken ? server.Delete(name) : File_Delete(package);
    return isTaken;
}

bool SwUpgrade_FetchAndInstall(uint16_t waiter) {
    if (!SwUpgrade_FetchFromFtp(waiter)) return false;
    const bool isInstalled = Upgrade_InstallPackage(DataFolder(DataFolders::Import));
    isInstalled ? Tell(ServiceSays::Upgraded) : Tell(ServiceSays::Failure);
    return isInstalled;
}
