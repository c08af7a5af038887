#include "core/ports/Route.h"

#include "core/AddressText.h"
#include "platform/Line.h"
#include "platform/Paths.h"

#include <fstream>
#include <sstream>

static std::string TextOf(const NetAddress& address) {
    const uint8_t* ip = address.Ip;
    return Stringx("|i.|i.|i.|i:|i", {ip[0], ip[1], ip[2], ip[3], address.Port}).CStr();
}

std::string Port_Listed(const std::string& wanted) {
    std::ifstream table(Root_Folder() + "/host/ports.txt");
    for (std::string line, name, target; std::getline(table, line);) {
        std::istringstream fields(line);
        if (fields >> name && name == wanted && std::getline(fields >> std::ws, target)) return target;
    }
    return {};
}

NetAddress Net_Route(const NetAddress& address) {
    Stringx host, port;
    if (!Stringx(Port_Listed(TextOf(address))).SplitAt(':', host, port)) return address;
    const auto ip = Ip_ParseDotted(host.View());
    if (!ip) return address;
    return {{(*ip)[0], (*ip)[1], (*ip)[2], (*ip)[3]}, static_cast<uint16_t>(port.ToLong())};
}

Handle Net_OpenLine(const NetAddress& address, int ms) { return Line_Open(TextOf(Net_Route(address)), ms); }
