/*
 * Keeps one announcement alive for as long as the till shows itself, with a flag that chooses what
 * it describes. OtherTills_Announce clears the flag, so the boot description is given.
 * OtherTills_Join looks for a till in the same place, applies the address and then sets the flag,
 * and the same announcement goes on with the settings.
 */
#include "shell/OtherTills.h"

#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "link/protocol/Addresses.h"
#include "net/client/Away.h"
#include "net/scan/OwnAddress.h"
#include "net/scan/PosScan.h"
#include "platform/BoardTraits.h"
#include "shell/ShellMessages.h"

namespace {

constexpr int ServerSearchMs = 2000, NumberSearchMs = 1000;

std::unique_ptr<PosAnnouncement> Announcement;
std::atomic<bool> HasJoined = false;

void WarnOfTwins() {
    _CPosNetScan scan;
    if (Till_IsServer()) {
        // A server looks for a second server only, and with OwnNumberAddress set not even for
        // that.
        if (!Setup().OwnNumberAddress && scan.FindServer(ServerSearchMs)) Tell(ShellSays::SecondServer);
        return;
    }
    const std::vector<PosScanEntry> tills = scan.Search(NumberSearchMs);
    const auto hasOurNumber = [](const PosScanEntry& till) {
        return till.Description.IsLinked && till.Description.PosId == Setup().PosNumber;
    };
    // Compared only if no till has our number. An empty address is left out, as it would match
    // that of another till without one.
    const IpNumbers own = Ip_OfThisTill();
    if (std::ranges::any_of(tills, hasOurNumber)) {
        if (Confirm(ShellSays::NumberInUse) && Away_Begin()) SetupEdit()->Networked = 0;
    } else if (own != IpNumbers{} && std::ranges::count(tills, own, &PosScanEntry::Ip)) {
        Tell(ShellSays::AddressInUse);
    }
}

} // namespace

void OtherTills_Announce() {
    OtherTills_Leave();
    Announcement = std::make_unique<PosAnnouncement>(TillKind_OfBoard(Board_GetType()), [] {
        return HasJoined ? PosDescription_FromSettings() : PosDescription_AtBoot();
    });
}

void OtherTills_Join() {
    if (Till_Linked() && !PosLink_SharesComputer()) WarnOfTwins(); // tills on one computer have one id
    Net_ApplyOwnAddress();
    HasJoined = true;
}

void OtherTills_Leave() {
    Announcement.reset();
    HasJoined = false;
}
