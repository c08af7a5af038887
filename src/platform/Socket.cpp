/*
 * Wraps the system's IPv4 sockets so that callers deal with numbers and NetAddress only. The
 * sockets don't block: a caller waits with Socket_Wait, then accepts, reads or writes.
 * Socket_Connect only begins a connection; when the socket can be written to, Socket_Error tells
 * how it went. Ports are in host order in NetAddress and are converted where an address goes to or
 * comes from the system.
 */
#include "platform/Socket.h"

#include <cerrno>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr int MostSilenceMs = 30'000;

sockaddr_in ForSystem(const NetAddress& address) {
    sockaddr_in a{};
    a.sin_family = AF_INET;
    a.sin_port = htons(address.Port);
    std::memcpy(&a.sin_addr, address.Ip, sizeof address.Ip);
    return a;
}

NetAddress FromSystem(const sockaddr_in& a) {
    NetAddress address;
    std::memcpy(address.Ip, &a.sin_addr, sizeof address.Ip);
    address.Port = ntohs(a.sin_port);
    return address;
}

template<class F> int WithAddress(const NetAddress& address, F call) {
    const sockaddr_in a = ForSystem(address);
    return call(reinterpret_cast<const sockaddr*>(&a), static_cast<socklen_t>(sizeof a));
}

// If the call fails, the structure stays zero, and so do the address and port given back.
template<class F> NetAddress AddressFrom(F call) {
    sockaddr_in a{};
    socklen_t size = sizeof a;
    call(reinterpret_cast<sockaddr*>(&a), &size);
    return FromSystem(a);
}

bool Set(int socket, int level, int option, int value) {
    return setsockopt(socket, level, option, &value, sizeof value) == 0;
}

int New(int type) { return socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0); }

bool Bind(int socket, const NetAddress& local) {
    return WithAddress(local, [&](auto... a) { return bind(socket, a...); }) == 0;
}

// A socket of -1 needs no check before: the system's calls on it fail, so good is false, and
// Socket_Close passes over it.
int OrClosed(int socket, bool good) {
    if (good) return socket;
    Socket_Close(socket);
    return -1;
}

// A till that lost its power never says goodbye.
void NoticeLostPeers(int socket) {
    // An idle connection is probed after 10 s, then every 5 s, and 4 probes without an answer end
    // it: 10 + 4 * 5 = 30 s, the same as MostSilenceMs. That one covers sent bytes that nobody
    // acknowledges, so change them together.
    Set(socket, SOL_SOCKET, SO_KEEPALIVE, 1);
    Set(socket, IPPROTO_TCP, TCP_KEEPIDLE, 10);
    Set(socket, IPPROTO_TCP, TCP_KEEPINTVL, 5);
    Set(socket, IPPROTO_TCP, TCP_KEEPCNT, 4);
    Set(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, MostSilenceMs);
    Set(socket, IPPROTO_TCP, TCP_NODELAY, 1);
}

} // namespace

std::optional<NetAddress> NetAddress_Find(const std::string& host, uint16_t port) {
    addrinfo wanted{}, *found = nullptr;
    // IPv4 only, which makes the cast to sockaddr_in right. Of several addresses the first is
    // taken.
    wanted.ai_family = AF_INET;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return std::nullopt;
    NetAddress address = FromSystem(*reinterpret_cast<const sockaddr_in*>(found->ai_addr));
    freeaddrinfo(found);
    address.Port = port;
    return address;
}

int Socket_Listen(const NetAddress& local) {
    const int socket = New(SOCK_STREAM);
    Set(socket, SOL_SOCKET, SO_REUSEADDR, 1); // the port of a till that was just restarted
    return OrClosed(socket, Bind(socket, local) && listen(socket, SOMAXCONN) == 0);
}

int Socket_Accept(int listener) {
    // Linux doesn't pass the listener's non-blocking flag on, so it is asked for again.
    const int socket = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (socket >= 0) NoticeLostPeers(socket);
    return socket;
}

int Socket_Connect(const NetAddress& remote) {
    const int socket = New(SOCK_STREAM);
    NoticeLostPeers(socket);
    // EINPROGRESS is the normal answer of a non-blocking connect: the attempt goes on by itself.
    const bool begun =
        WithAddress(remote, [&](auto... a) { return connect(socket, a...); }) == 0 || errno == EINPROGRESS;
    return OrClosed(socket, begun);
}

int Socket_Error(int socket) {
    int error = 0;
    socklen_t size = sizeof error;
    return getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 ? error : errno;
}

int Socket_OpenUdp(const NetAddress& local) {
    const int socket = New(SOCK_DGRAM);
    return OrClosed(socket, Bind(socket, local));
}

void Socket_Close(int socket) {
    if (socket >= 0) close(socket);
}

ptrdiff_t Socket_Receive(int socket, std::span<uint8_t> room) {
    // recv gives 0 when the peer has closed, but also when there is no room, so room must not be
    // empty. Nothing to read yet becomes 0, a closed or broken connection PeerGone.
    const ptrdiff_t count = recv(socket, room.data(), room.size(), 0);
    if (count > 0) return count;
    return count < 0 && (errno == EAGAIN || errno == EINTR) ? 0 : PeerGone;
}

ptrdiff_t Socket_Send(int socket, std::span<const uint8_t> bytes) {
    // Without MSG_NOSIGNAL, writing to a closed connection raises SIGPIPE, which by default ends
    // the program. Fewer bytes than given may go; the caller must send the rest later.
    const ptrdiff_t count = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (count >= 0) return count;
    return errno == EAGAIN || errno == EINTR ? 0 : PeerGone;
}

// Here 0 is an empty datagram, not a missing one. What doesn't fit into the room is lost.
ptrdiff_t Socket_ReceiveFrom(int socket, std::span<uint8_t> room, NetAddress& from) {
    ptrdiff_t count = -1;
    from = AddressFrom([&](auto... a) { count = recvfrom(socket, room.data(), room.size(), 0, a...); });
    return count;
}

bool Socket_SendTo(int socket, std::span<const uint8_t> bytes, const NetAddress& to) {
    return WithAddress(to, [&](auto... a) {
        return sendto(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL, a...) == static_cast<ptrdiff_t>(bytes.size());
    });
}

size_t Socket_NextDatagram(int socket) {
    int length = 0;
    return ioctl(socket, FIONREAD, &length) == 0 ? static_cast<size_t>(length) : 0;
}

bool Socket_Wait(int socket, SocketReady ready, int ms) {
    pollfd wait{socket, static_cast<short>(ready == SocketReady::ToRead ? POLLIN : POLLOUT), 0};
    // poll reports errors and hang-ups unasked. A signal that interrupts it gives false before the
    // time is over; a negative ms waits without end.
    return poll(&wait, 1, ms) > 0;
}

bool Socket_Set(int socket, SocketSetting setting, int value) {
    switch (setting) {
    case SocketSetting::NoDelay: return Set(socket, IPPROTO_TCP, TCP_NODELAY, value);
    case SocketSetting::Broadcast: return Set(socket, SOL_SOCKET, SO_BROADCAST, value);
    case SocketSetting::KeepAlive: return Set(socket, SOL_SOCKET, SO_KEEPALIVE, value);
    case SocketSetting::SendBuffer: return Set(socket, SOL_SOCKET, SO_SNDBUF, value);
    case SocketSetting::ReceiveBuffer: return Set(socket, SOL_SOCKET, SO_RCVBUF, value);
    }
    return false;
}

NetAddress Socket_Local(int socket) {
    return AddressFrom([&](auto... a) { return getsockname(socket, a...); });
}

NetAddress Socket_Peer(int socket) {
    return AddressFrom([&](auto... a) { return getpeername(socket, a...); });
}
