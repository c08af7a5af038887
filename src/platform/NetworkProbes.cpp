/*
 * Asks the system about an adapter's routes and link, and the network about other hosts.
 * Network_Routes gathers its answer from the interface list, /proc/net/route, a netlink query and
 * /etc/resolv.conf; what is not found stays empty or false. Net_Ping sends an ICMP echo where the
 * kernel allows such a socket and otherwise tries a TCP connection.
 */
#include "platform/NetworkProbes.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <linux/rtnetlink.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/ip_icmp.h>
#include <unistd.h>

#include <chrono>
#include <cstring>
#include <fstream>
#include <sstream>

namespace {

std::string Dotted(in_addr address) {
    char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &address, text, sizeof text);
}

// The port stays 0: neither an echo nor a name lookup uses it.
sockaddr_in HostAlone(const NetAddress& address) {
    sockaddr_in host{};
    host.sin_family = AF_INET;
    memcpy(&host.sin_addr, address.Ip, sizeof address.Ip);
    return host;
}

std::string MaskOfAdapter(const std::string& adapter) {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return {};
    std::string mask;
    for (const ifaddrs* one = all; one && mask.empty(); one = one->ifa_next) {
        if (adapter == one->ifa_name && one->ifa_netmask && one->ifa_netmask->sa_family == AF_INET)
            mask = Dotted(reinterpret_cast<const sockaddr_in*>(one->ifa_netmask)->sin_addr);
    }
    freeifaddrs(all);
    return mask;
}

std::string GatewayOfAdapter(const std::string& adapter) {
    std::ifstream routes("/proc/net/route");
    for (std::string line; getline(routes, line);) {
        std::string name;
        uint32_t destination, gateway;
        if (std::istringstream(line) >> name >> std::hex >> destination >> gateway && name == adapter && !destination)
            return Dotted({gateway});
    }
    return {};
}

bool AddressHasAnEnd(const std::string& adapter) {
    const int kernel = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE);
    if (kernel < 0) return false;
    // Asks the kernel to list all IPv4 addresses.
    const struct {
        nlmsghdr Head{NLMSG_LENGTH(sizeof(ifaddrmsg)), RTM_GETADDR, NLM_F_REQUEST | NLM_F_DUMP, 1, 0};
        ifaddrmsg Family{AF_INET, 0, 0, 0, 0};
    } question;
    alignas(nlmsghdr) char answer[16384];
    // 0 or -1 left, after a failure, ends the loop below before its first step.
    ssize_t left = send(kernel, &question, sizeof question, 0) > 0 ? recv(kernel, answer, sizeof answer, 0) : 0;
    close(kernel);
    for (auto* one = reinterpret_cast<nlmsghdr*>(answer); NLMSG_OK(one, left); one = NLMSG_NEXT(one, left)) {
        const auto* address = static_cast<const ifaddrmsg*>(NLMSG_DATA(one));
        // An address without the permanent flag has a limited lifetime, as one leased by DHCP
        // does. The first address of the adapter decides.
        if (one->nlmsg_type == RTM_NEWADDR && address->ifa_index == if_nametoindex(adapter.c_str()))
            return !(address->ifa_flags & IFA_F_PERMANENT);
    }
    return false;
}

bool AnswersEcho(int echo, const NetAddress& address, int timeToLive, int ms) {
    const struct {
        // Identifier and checksum stay 0: for this kind of socket the kernel fills them in, and
        // passes on only replies to its own identifier.
        icmphdr Head{ICMP_ECHO, 0, 0, {}};
        char Text[4] = {'p', 'i', 'n', 'g'};
    } request;
    const sockaddr_in host = HostAlone(address);
    setsockopt(echo, IPPROTO_IP, IP_TTL, &timeToLive, sizeof timeToLive);
    icmphdr reply;
    return sendto(echo, &request, sizeof request, 0, reinterpret_cast<const sockaddr*>(&host), sizeof host) > 0 &&
           Socket_Wait(echo, SocketReady::ToRead, ms) && recv(echo, &reply, sizeof reply, MSG_DONTWAIT) > 0 &&
           reply.type == ICMP_ECHOREPLY;
}

bool AnswersCall(NetAddress address, int ms) {
    // Changes only the copy; the caller's address keeps its port.
    address.Port = 7;
    const int call = Socket_Connect(address);
    if (call < 0) return errno == ECONNREFUSED;
    const int result = Socket_Wait(call, SocketReady::ToWrite, ms) ? Socket_Error(call) : ETIMEDOUT;
    Socket_Close(call);
    // A refusal counts as an answer too: something at that address had to send it.
    return result == 0 || result == ECONNREFUSED;
}

} // namespace

AdapterRoutes Network_Routes(const std::string& adapter) {
    AdapterRoutes routes{MaskOfAdapter(adapter), GatewayOfAdapter(adapter), {}, AddressHasAnEnd(adapter)};
    std::ifstream resolver("/etc/resolv.conf");
    size_t count = 0;
    // count is tested first, so reading stops once Dns is full. Servers with a colon are IPv6 and
    // are left out.
    for (std::string line; count < std::size(routes.Dns) && getline(resolver, line);) {
        std::string word, server;
        if (std::istringstream(line) >> word >> server && word == "nameserver" && server.find(':') == server.npos)
            routes.Dns[count++] = server;
    }
    return routes;
}

std::optional<LinkState> Network_LinkState(const std::string& adapter) {
    std::string state;
    // Nothing means that there is no such state to read; a state not listed below gives Unknown.
    if (!(std::ifstream("/sys/class/net/" + adapter + "/operstate") >> state)) return {};
    if (state == "up") return LinkState::Connected;
    if (state == "dormant") return LinkState::Connecting;
    if (state == "lowerlayerdown") return LinkState::Unplugged;
    return state == "down" || state == "notpresent" ? LinkState::Down : LinkState::Unknown;
}

std::optional<int> Net_Ping(const NetAddress& address, int timeToLive, int ms) {
    const auto start = std::chrono::steady_clock::now();
    const int echo = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, IPPROTO_ICMP);
    const bool answers = echo >= 0 ? AnswersEcho(echo, address, timeToLive, ms) : AnswersCall(address, ms);
    if (echo >= 0) close(echo);
    if (!answers) return {};
    // Cut to whole milliseconds: an answer after 0.8 ms gives 0, which differs from no answer.
    return static_cast<int>((std::chrono::steady_clock::now() - start) / std::chrono::milliseconds(1));
}

std::optional<std::string> Net_ReverseLookup(const NetAddress& address) {
    const sockaddr_in host = HostAlone(address);
    char name[NI_MAXHOST];
    // Without NI_NAMEREQD a host that has no name would come back as its address in digits.
    if (getnameinfo(reinterpret_cast<const sockaddr*>(&host), sizeof host, name, sizeof name, nullptr, 0, NI_NAMEREQD))
        return {};
    return name;
}
