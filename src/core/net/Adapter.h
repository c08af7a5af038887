// The till's network adapter: how it is set now, and how it should be.
#pragma once

#include "platform/NetworkProbes.h"

struct AdapterConfig {
    bool UsesDhcp = false;
    std::string Mac;
    std::string Ip, Mask, Gateway, Dns[2]; // dotted; what is read has "0.0.0.0" for none
};

std::optional<AdapterConfig> Net_GetAdapterConfig(); // nothing: there is no adapter
std::optional<LinkState> Net_GetLinkState();

// The registry holds the wish, for whoever brings the adapter up: the program never changes the machine's network.
std::optional<AdapterConfig> Net_ReadTcpIpRegistry();
bool Net_SetAdapterConfig(const AdapterConfig&); // an empty address stays as it is
