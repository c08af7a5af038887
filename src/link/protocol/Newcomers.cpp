/*
 * Admits tills whose number and node match the registry, and holds one other at a time until it is
 * answered. Guard covers Waiting and SentAway, which the asking and the answering side share.
 */
#include "link/protocol/Newcomers.h"

#include "core/sync/Sync.h"
#include "platform/Registry.h"

#include <algorithm>
#include <vector>

namespace {

constexpr const char* KnownTills = "Comm\\PosLink\\Known";

Lock Guard;
std::optional<Newcomer> Waiting;
std::vector<NetAddress> SentAway;

std::string NameOf(uint8_t terminal) { return std::to_string(terminal); }

std::string TextOf(const NodeId& node) {
    // Six pairs of digits, five dashes and the closing zero make 18.
    char text[18];
    snprintf(text, sizeof text, "%02X-%02X-%02X-%02X-%02X-%02X", node[0], node[1], node[2], node[3], node[4], node[5]);
    return text;
}

} // namespace

bool Newcomers_Admit(const Newcomer& till) {
    const auto known = Registry_Read(KnownTills, NameOf(till.Terminal));
    if (known == TextOf(till.Node)) return true;
    const Held held(Guard);
    const auto isIt = [&](const NetAddress& address) { return std::ranges::equal(address.Ip, till.Address.Ip); };
    // While one waits, further newcomers are refused without being remembered; they must ask again
    // later.
    if (!Waiting && std::ranges::none_of(SentAway, isIt)) Waiting = till;
    return false;
}

std::optional<Newcomer> Newcomers_Waiting() {
    const Held held(Guard);
    return Waiting;
}

void Newcomers_Answer(const Newcomer& till, bool isWelcome) {
    // Written before Waiting is cleared, so a till that asks after that already finds itself
    // known.
    if (isWelcome) Registry_Write(KnownTills, NameOf(till.Terminal), TextOf(till.Node));
    const Held held(Guard);
    if (!isWelcome) SentAway.push_back(till.Address);
    Waiting.reset();
}
