#include "core/ports/PortTable.h"
#include "core/ports/Route.h"

namespace {

constexpr const char* BankNames[] = {"COM", "LAN", "BT"};

} // namespace

std::string Port_Target(PortBank bank, int port) {
    if (port < 1) return {};
    const std::string listed = Port_Listed(BankNames[static_cast<int>(bank)] + std::to_string(port));
    return listed.empty() && bank == PortBank::Com ? "/dev/ttyS" + std::to_string(port - 1) : listed;
}

bool Port_IsFile(const std::string& target) {
    return !target.empty() && !target.starts_with("/dev/") && target.find(':') == std::string::npos;
}
