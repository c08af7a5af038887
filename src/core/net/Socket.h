// One TCP or UDP socket under the name that printers, handhelds and devices use. Any thread may call it.
#pragma once

#include "core/Trace.h"
#include "core/net/TcpStream.h"
#include "core/sync/Sync.h"

#include <atomic>
#include <optional>

enum class SocketType : uint8_t { Tcp, Udp };

enum class SocketOption : uint8_t {
    DontLinger, // always so
    NoDelay,
    Broadcast,
    KeepAlive,
    SendBuffer,
    ReceiveBuffer,
    SendSeconds, // how long Send waits for the peer
};

enum SocketCode : int {
    SocketNotCreated = -1,
    SocketNoSuchOption = -3,
    SocketBindFailed = 502,
    SocketSendFailed = 504,
    SocketConnectFailed = 505,
    SocketConnectTimedOut = 506,
    SocketWrongState = 508,
    SocketTargetInUse = 509,
    SocketOptionFailed = 512,
    SocketNoData = 515,
    SocketReceiveFailed = 518,
    SocketNoCaller = 519,
};

class _CSocket {
public:
    _CSocket() = default;
    ~_CSocket() {
        if (Is != State::Closed) Close();
    }

    bool Create(SocketType, const NetAddress& local = {});
    bool Listen();
    bool Accept(_CSocket& target, int ms);
    bool Connect(const NetAddress& remote, int ms); // UDP: only makes the socket usable
    bool Close();
    bool HasEnded();          // the peer has gone, though something may be left to read
    bool IsValidConnection(); // closes the socket once the peer has gone and everything was read

    bool Send(Bytes);   // all of it
    bool Receive(Room); // exactly so many bytes
    bool SendTo(Bytes, const NetAddress& to);
    bool ReceiveFrom(Room, NetAddress& from);
    bool WaitForData(int ms, size_t count = 1); // or until the peer has gone
    size_t BytesAvailable();
    bool SetOption(SocketOption, int value);

    NetAddress GetBoundAddress();
    int Handle(); // readable when data or a caller waits, or the peer has gone
    int LastError = 0;

private:
    enum class State : uint8_t { Closed, Created, Listening, Connected };

    bool Fail(int code);
    bool NotCreated();
    template<class F> bool Until(int ms, SocketReady, int timeoutCode, F step);
    void Take(TcpStream&&, bool accepted);

    // These run under the lock.
    int HandleNow() const;
    void LogStatus(const char* what, Args = {}) const;
    void LogError(const char* method, const char* what, Args = {}) const;
    size_t CountNow();
    bool CloseNow();

    static inline std::atomic<int> Count = 0;
    const int Id = ++Count; // in the trace
    Lock Guard;
    State Is = State::Closed;
    bool Accepted = false; // somebody called, and not this socket
    SocketType Type = SocketType::Tcp;
    std::optional<TcpListener> Listener;
    TcpStream Stream;
    int Udp = -1;
    int SendSeconds = 15;
};
