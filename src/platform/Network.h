// The network adapter that the till is known by.
#pragma once

#include <optional>
#include <string>

struct NetworkAdapter {
    std::string Name, Mac, Ip; // "E8-6A-64-0B-12-FF", "192.168.1.100"; no address: empty
};
std::optional<NetworkAdapter> Network_Adapter(); // nothing: this machine has none
std::string Network_HostName();                  // empty: it has none
