/*
 * Chooses one network adapter from /sys/class/net and gives its name, MAC and IPv4 address; the
 * host name comes from /proc. Network_Adapter reads the MAC of each entry to sort out the unusable
 * ones, then prefers those with hardware behind them. What can't be read becomes empty text.
 */
#include "platform/Network.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

namespace {

const std::filesystem::path Adapters = "/sys/class/net";

std::string MacOf(const std::string& adapter) {
    std::string mac;
    std::ifstream(Adapters / adapter / "address") >> mac;
    std::ranges::transform(mac, mac.begin(), [](char c) { return c == ':' ? '-' : static_cast<char>(toupper(c)); });
    return mac;
}

std::string IpOf(const std::string& adapter) {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return {};
    char text[INET_ADDRSTRLEN] = "";
    for (const ifaddrs* one = all; one; one = one->ifa_next) {
        // An adapter is listed once for each address, and an entry may have none.
        if (adapter != one->ifa_name || !one->ifa_addr || one->ifa_addr->sa_family != AF_INET) continue;
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(one->ifa_addr)->sin_addr, text, sizeof text);
        break;
    }
    freeifaddrs(all);
    return text;
}

} // namespace

std::optional<NetworkAdapter> Network_Adapter() {
    std::vector<std::string> names, built; // built into the machine: bridges and tunnels come and go
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(Adapters, ignored)) {
        const std::string name = entry.path().filename();
        const std::string mac = MacOf(name);
        // A MAC has 17 characters: six pairs and five dashes.
        if (name == "lo" || mac.size() != 17 || mac == "00-00-00-00-00-00") continue;
        names.push_back(name);
        // Bridges, tunnels and other virtual adapters have no "device" entry.
        if (std::filesystem::exists(entry.path() / "device", ignored)) built.push_back(name);
    }
    const auto& candidates = built.empty() ? names : built;
    if (candidates.empty()) return {};
    // The smallest name, so that the order of the directory doesn't matter: "enp2s0" goes before
    // "wlan0".
    const std::string name = *std::ranges::min_element(candidates);
    return NetworkAdapter{name, MacOf(name), IpOf(name)};
}

std::string Network_HostName() {
    std::string name;
    std::ifstream("/proc/sys/kernel/hostname") >> name;
    return name;
}
