#include "core/net/Adapter.h"

#include "platform/Network.h"
#include "platform/Registry.h"

namespace {

constexpr const char* TcpIpKey = "Comm\\DM9CE11\\Parms\\TcpIp";

// Calls it with the name in the registry of each address.
void EachAddress(auto& config, auto visit) {
    visit("IpAddress", config.Ip);
    visit("Subnetmask", config.Mask);
    visit("DefaultGateway", config.Gateway);
    visit("DNS", config.Dns[0]);
    visit("DNS2", config.Dns[1]);
}

} // namespace

std::optional<AdapterConfig> Net_GetAdapterConfig() {
    const auto adapter = Network_Adapter();
    if (!adapter) return {};
    const AdapterRoutes routes = Network_Routes(adapter->Name);
    AdapterConfig config{routes.IsLeased, adapter->Mac,   adapter->Ip,
                         routes.Mask,     routes.Gateway, {routes.Dns[0], routes.Dns[1]}};
    EachAddress(config, [](const char*, std::string& address) {
        if (address.empty()) address = "0.0.0.0";
    });
    return config;
}

std::optional<LinkState> Net_GetLinkState() {
    const auto adapter = Network_Adapter();
    return adapter ? Network_LinkState(adapter->Name) : std::nullopt;
}

std::optional<AdapterConfig> Net_ReadTcpIpRegistry() {
    const auto dhcp = Registry_Read(TcpIpKey, "EnableDHCP");
    if (!dhcp) return {};
    AdapterConfig config;
    config.UsesDhcp = *dhcp == "1";
    EachAddress(config, [](const char* name, std::string& address) {
        address = Registry_Read(TcpIpKey, name).value_or("0.0.0.0");
    });
    return config;
}

bool Net_SetAdapterConfig(const AdapterConfig& config) {
    bool isStored = Registry_Write(TcpIpKey, "EnableDHCP", config.UsesDhcp ? "1" : "0");
    EachAddress(config, [&](const char* name, const std::string& address) {
        if (!address.empty()) isStored &= Registry_Write(TcpIpKey, name, address);
    });
    return isStored;
}
