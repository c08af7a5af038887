// Looks at this machine's network. Nothing here changes it.
#pragma once

#include "platform/Socket.h"

struct AdapterRoutes {
    std::string Mask, Gateway, Dns[2]; // dotted; empty: there is none
    bool IsLeased = false;             // its address has an end
};
AdapterRoutes Network_Routes(const std::string& adapter);

enum class LinkState : uint8_t { Unknown, Down, Unplugged, Connected, Connecting };
std::optional<LinkState> Network_LinkState(const std::string& adapter);

// The milliseconds until it answered. Where the system allows no echo, a call that is refused counts as an answer.
std::optional<int> Net_Ping(const NetAddress&, int timeToLive, int ms);
std::optional<std::string> Net_ReverseLookup(const NetAddress&);
