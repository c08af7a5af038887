/*
 * Decides by a peer's IPv4 address alone whether it is heard. Addresses become 32-bit numbers,
 * which are compared by their leading bits with the networks of a list. Tills fall back on
 * built-in networks when the registry has no list, but tools don't.
 */
#include "link/protocol/Admission.h"

#include "core/Stringx.h"
#include "core/net/Adapter.h"
#include "platform/Registry.h"

#include <algorithm>

namespace {

constexpr const char* PrivateNetworks = "127.0.0.0/8; 10.0.0.0/8; 172.16.0.0/12; 192.168.0.0/16; 169.254.0.0/16";

uint32_t BitsOf(const NetAddress& address) {
    uint32_t bits = 0;
    for (const uint8_t part : address.Ip) bits = bits << 8 | part;
    return bits;
}

std::optional<uint32_t> BitsOf(const Stringx& dotted) {
    const std::vector<Stringx> parts = dotted.Split('.', true);
    uint32_t bits = 0;
    for (const Stringx& part : parts) {
        if (!part.IsInteger() || part.ToLong() < 0 || part.ToLong() > UINT8_MAX) return std::nullopt;
        bits = bits << 8 | static_cast<uint32_t>(part.ToLong());
    }
    return parts.size() == 4 ? std::optional(bits) : std::nullopt;
}

// An entry that can't be read admits nobody.
bool NetworkHolds(Stringx network, const NetAddress& peer) {
    network.Trim();
    const std::vector<Stringx> parts = network.Split('/', true);
    const auto first = parts.empty() ? std::nullopt : BitsOf(parts[0]);
    const int length = parts.size() > 1 ? parts[1].ToLong() : 32;
    return first && length >= 1 && length <= 32 && (*first ^ BitsOf(peer)) >> (32 - length) == 0;
}

bool ListHolds(const Stringx& networks, const NetAddress& peer) {
    return std::ranges::any_of(networks.Split(';', true), [&](const Stringx& one) { return NetworkHolds(one, peer); });
}

bool IsNeighbour(const NetAddress& peer) {
    const AdapterConfig adapter = Net_GetAdapterConfig().value_or(AdapterConfig{});
    const uint32_t own = BitsOf(Stringx(adapter.Ip)).value_or(0), mask = BitsOf(Stringx(adapter.Mask)).value_or(0);
    // A mask of zero would match every peer, so an adapter without a readable address or mask has
    // no neighbours.
    return own && mask && ((own ^ BitsOf(peer)) & mask) == 0;
}

std::optional<std::string> Named(const char* setting) { return Registry_Read("Comm\\PosLink", setting); }

} // namespace

bool NetAddress_IsThisMachine(const NetAddress& peer) { return peer.Ip[0] == 127; }

bool PosLink_AdmitsTill(const NetAddress& peer) {
    if (NetAddress_IsThisMachine(peer)) return true;
    const auto tills = Named("Tills");
    // An entry replaces the defaults entirely, neighbours included.
    return tills ? ListHolds(Stringx(*tills), peer) : ListHolds(PrivateNetworks, peer) || IsNeighbour(peer);
}

bool PosLink_AdmitsTools() { return !Named("ServicePeers").value_or("").empty(); }
// Unlike a till, a tool on this same machine must be listed, too.
bool PosLink_AdmitsTool(const NetAddress& peer) { return ListHolds(Stringx(Named("ServicePeers").value_or("")), peer); }
