/*
 * Gives an idle till one job per turn and reports what came of it. A finished upgrade goes before
 * everything else, then a waiting clone package, then data that is behind, and only when there is
 * none of these is the listener asked for a job. The listener exists only between opening and
 * closing, and only where tools are admitted.
 */
#include "net/client/IdleJobs.h"

#include "data/store/Hooks.h"
#include "data/system/SystemData.h"
#include "gui/screen/Messages.h"
#include "gui/screen/StatusBar.h"
#include "link/ServerLink.h"
#include "link/protocol/Addresses.h"
#include "link/protocol/Admission.h"
#include "net/client/LogOn.h"
#include "net/client/MasterData.h"
#include "net/files/ClonePackage.h"
#include "net/files/Packages.h"
#include "net/files/ServiceJobs.h"
#include "platform/Thread.h"

namespace {

std::optional<_CPosListener> Listener;

IdleResult PosListener_PollJobs() {
    if (!Listener || !Listener->ServeJob()) return IdleResult::Nothing;
    // Asked before the import: after an upgrade the turn ends here and no key pages are applied.
    if (InstallPackage()) return IdleResult::Upgraded;
    ApplyImport(KeyPagesOf::Import);
    return IdleResult::DataChanged;
}

void TakeClone(uint32_t package) {
    constexpr Msg receiving{19, "Receiving Package..."};
    StatusBar.RemoveMessage(Net::CloneReady::OfClone);
    if (Till_IsClient()) DBSync_FallBehind(); // the package has waited: others may have changed the data since
    // The box lives as long as this if statement, so it is gone before the import begins. Nothing
    // is extracted unless the fetch succeeded.
    if (const WaitBox box(receiving); !PosLink_FetchClonePackage(package) || !Clone_ExtractPackage()) return;
    ApplyImport(KeyPagesOf::Import);
}

} // namespace

void PosListener_Open() {
    if (PosLink_AdmitsTools()) Listener.emplace(PosLink_ServicePort());
}
void PosListener_Close() { Listener.reset(); }

IdleResult PosLink_IdleTurn() {
    if (PosLink_WasUpgraded()) return IdleResult::Upgraded;
    // The number is set to 0 before the work starts, so one announcement leads to one attempt,
    // even if that fails.
    if (const uint32_t package = std::exchange(SystemData.ClonePackage, 0)) {
        TakeClone(package);
        return IdleResult::DataChanged;
    }
    return DBSync_CatchUp() ? IdleResult::DataChanged : PosListener_PollJobs();
}
