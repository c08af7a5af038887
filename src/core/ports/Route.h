// Network devices have fixed addresses. The port table, host/ports.txt, may lead each somewhere else:
//
//     192.168.1.99:19111     10.0.0.7:19111      a base station in another network
//     255.255.255.255:9800   10.0.0.255:9800     where base stations are searched
#pragma once

#include "core/sync/Sync.h"
#include "platform/Socket.h"

constexpr NetAddress EveryHost(uint16_t port) { return {{255, 255, 255, 255}, port}; }
constexpr NetAddress OwnHost(uint16_t port) { return {{127, 0, 0, 1}, port}; }

std::string Port_Listed(const std::string& name); // what the table has for it, empty: nothing
NetAddress Net_Route(const NetAddress&);
Handle Net_OpenLine(const NetAddress&, int ms); // see platform/Line.h
