/*
 * Turns the registry's entries, or fixed defaults where they are missing, into the addresses,
 * ports and node number a till uses.
 */
#include "link/protocol/Addresses.h"

#include "data/system/Role.h"
#include "platform/Network.h"
#include "platform/Registry.h"

namespace {

constexpr const char* Key = "Comm\\PosLink";

uint16_t Port(const char* name, uint16_t usual) {
    const auto text = Registry_Read(Key, name);
    return text ? static_cast<uint16_t>(atoi(text->c_str())) : usual;
}

} // namespace

NetAddress PosLink_ServerAddress() {
    return Till_IsServer() ? NetAddress{{127, 0, 0, 1}, Port("Port", 9999)} : PosLink_ShopServer();
}

NetAddress PosLink_ShopServer() {
    const uint16_t port = Port("Port", 9999);
    const auto host = Registry_Read(Key, "Server");
    const auto named = host ? NetAddress_Find(*host, port) : std::nullopt;
    return named.value_or(NetAddress{{192, 168, 1, 100}, port});
}

uint16_t PosLink_ServicePort() { return Port("ServicePort", 9998); }

NodeId PosLink_OwnNode() {
    std::string text = Registry_Read(Key, "Node").value_or("");
    if (text.empty()) text = Network_Adapter().value_or(NetworkAdapter{}).Mac;
    NodeId node{0, 0, 0, 0, 0, Setup().PosNumber}; // without an adapter tills must still differ
    // Each byte takes three characters, two hex digits and a separator: node[1] comes from
    // positions 3 and 4. A shorter text leaves the later bytes as set above.
    for (size_t i = 0; i < node.size() && 3 * i < text.size(); i++)
        node[i] = static_cast<uint8_t>(strtoul(text.substr(3 * i, 2).c_str(), nullptr, 16));
    return node;
}

bool PosLink_SharesComputer() { return Registry_Read(Key, "Node").has_value(); }
