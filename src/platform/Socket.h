// TCP and UDP sockets. None of these calls waits but Socket_Wait. -1 is no socket.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>

// In records and frames as well.
struct [[gnu::packed]] NetAddress {
    uint8_t Ip[4]; // all 0: any
    uint16_t Port;
};
static_assert(sizeof(NetAddress) == 6 && alignof(NetAddress) == 1);

std::optional<NetAddress> NetAddress_Find(const std::string& host, uint16_t port); // waits for the name server

int Socket_Listen(const NetAddress& local);
int Socket_Accept(int listener);              // -1: nobody has called
int Socket_Connect(const NetAddress& remote); // has begun; can be written to once it has succeeded or failed
int Socket_Error(int socket);                 // 0 or the errno of a connection that failed
int Socket_OpenUdp(const NetAddress& local);
void Socket_Close(int socket);

// How many bytes went, 0 when none could; -1: the peer has gone.
constexpr int PeerGone = -1;
ptrdiff_t Socket_Receive(int socket, std::span<uint8_t>);
ptrdiff_t Socket_Send(int socket, std::span<const uint8_t>);

ptrdiff_t Socket_ReceiveFrom(int socket, std::span<uint8_t>, NetAddress& from); // one datagram; -1: there is none
bool Socket_SendTo(int socket, std::span<const uint8_t>, const NetAddress& to);
size_t Socket_NextDatagram(int socket); // its length, 0: there is none

enum class SocketReady : uint8_t { ToRead, ToWrite };
bool Socket_Wait(int socket, SocketReady, int ms); // also true when the peer has gone

enum class SocketSetting : uint8_t { NoDelay, Broadcast, KeepAlive, SendBuffer, ReceiveBuffer };
bool Socket_Set(int socket, SocketSetting, int value);

NetAddress Socket_Local(int socket);
NetAddress Socket_Peer(int socket);
