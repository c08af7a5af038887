#include "core/ports/PortTable.h"
#include "platform/Paths.h"

#include <fstream>
#include <sstream>

namespace {

constexpr const char* BankNames[] = {"COM", "LAN", "BT"};

std::string OwnTarget(PortBank bank, int port) {
    switch (bank) {
    case PortBank::Com: return "/dev/ttyS" + std::to_string(port - 1);
    case PortBank::Lan: return "192.168.1." + std::to_string(20 + port) + ":19110";
    default: return {};
    }
}

} // namespace

std::string Port_Target(PortBank bank, int port) {
    if (port < 1) return {};
    const std::string wanted = BankNames[static_cast<int>(bank)] + std::to_string(port);
    std::ifstream table(Root_Folder() + "/host/ports.txt");
    for (std::string line, name, target; std::getline(table, line);) {
        std::istringstream fields(line);
        if (fields >> name && name == wanted && std::getline(fields >> std::ws, target)) return target;
    }
    return OwnTarget(bank, port);
}

bool Port_IsFile(const std::string& target) {
    return !target.empty() && !target.starts_with("/dev/") && target.find(':') == std::string::npos;
}
