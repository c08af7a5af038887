// A port that many objects share, each with a connection of its own: handhelds, base stations, diagnosis.
// Nothing runs in the background: whoever asks for news looks at the sockets.
#pragma once

#include "core/net/Socket.h"

#include <atomic>
#include <chrono>
#include <deque>

struct TcpAccessConfig {
    uint32_t Connections = 1; // of a client always 1
    int ConnectMs = 0;
    NetAddress Address{}; // the server, or where to listen
    bool Server = false;
};

enum class TcpEvent : uint8_t { Connected, Data, Disconnected };

class _CTcpAccess {
public:
    _CTcpAccess() = default;

    bool Start(const TcpAccessConfig&);
    bool Stop();

    bool WaitAnyEvent();                         // doesn't wait: has anything happened since the last call?
    std::optional<uint32_t> PeekEvent(TcpEvent); // the number of the connection
    bool PopEvent(TcpEvent);                     // true: there are more of them

    bool IsConnected(uint32_t connection);
    void CloseConnection(uint32_t connection); // a server's
    size_t BytesAvailable(uint32_t connection);
    bool WaitForBytes(size_t count, int ms, uint32_t connection);
    bool Receive(Room, uint32_t connection);
    bool Send(Bytes, uint32_t connection);
    bool SetSendTimeout(int seconds, uint32_t connection);

private:
    enum class State : uint8_t { Free, Active, Pending }; // Pending: its owner hasn't taken the news yet
    struct Connection {
        _CSocket Socket;
        std::atomic<State> Is = State::Free;
        std::optional<std::chrono::steady_clock::time_point> EndedAt;
    };

    Connection* Find(uint32_t connection);
    void Look(const Held&);
    void LookAt(uint32_t connection);
    std::deque<uint32_t>& Queue(TcpEvent event) { return Queues[static_cast<size_t>(event)]; }
    void Tell(TcpEvent, uint32_t connection);
    void Forget(TcpEvent, uint32_t connection);
    void Release(uint32_t connection);
    bool Failed(const char* step, uint32_t connection) const; // traces it; always false

    Lock Guard;
    bool Started = false, IsServer = false, News = false;
    NetAddress Address{}; // where it listens, or whom it has called
    _CSocket Listener;
    std::deque<Connection> Connections;
    std::deque<uint32_t> Queues[3];
};

// Up to ten shared ports, each with a key. Who opens a port is not who uses it.
bool TcpAccess_Open(int key, uint16_t port, uint32_t connections); // false: nobody is bound to the key, or it is open
bool TcpAccess_Close(int key);

// Binds to a key, and gets the lowest free connection number there.
class _CTcpAccessRef {
public:
    explicit _CTcpAccessRef(int key);
    ~_CTcpAccessRef(); // the last one closes the port
    _CTcpAccessRef(const _CTcpAccessRef&) = delete;
    _CTcpAccessRef& operator=(const _CTcpAccessRef&) = delete;

    bool IsBound() const { return Key != 0; } // false: ten other keys are in use
    uint32_t Connection() const { return Own; }
    uint32_t GetConnectionCount() const;        // of the last opening
    std::shared_ptr<_CTcpAccess> Table() const; // null while the port is closed

private:
    int Key;
    uint32_t Own = 0;
};

// The stream of one connection. While the port is closed it is as if nobody had called.
class _CLinkStream : public _CTcpAccessRef {
public:
    using _CTcpAccessRef::_CTcpAccessRef;

    bool PopEvent(TcpEvent); // only when the oldest one is about this connection
    bool IsConnected() const;
    void Close() const;
    size_t BytesAvailable() const;
    bool WaitForBytes(size_t count, int ms) const;
    bool Receive(Room) const;
    bool Send(Bytes) const;
};
