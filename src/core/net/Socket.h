// One TCP or UDP socket under the names that printers, handhelds and devices use. Any thread may call it.
#pragma once

#include "core/net/TcpStream.h"
#include "core/sync/Sync.h"

enum class SocketType : uint8_t { Tcp, Udp };

enum class SocketOption : uint8_t {
    DontLinger,
    NoDelay,
    Broadcast,
    KeepAlive,
    SendBuffer,
    ReceiveBuffer,
    SendSeconds, // how long a peer may take nothing
};

class _CSocket {
public:
    ~_CSocket() { Close(); }

    bool Create(SocketType, const NetAddress& local = {});
    bool Listen();
    bool Accept(_CSocket& target, int ms);
    bool Connect(const NetAddress& remote, int ms); // UDP: only marks the socket usable
    bool Close();

    bool Send(Bytes);   // all of it
    bool Receive(Room); // exactly so many bytes; what is missing may take 30 s
    bool SendTo(Bytes, const NetAddress& to);
    bool ReceiveFrom(Room, NetAddress& from);
    bool WaitForData(int ms);
    uint32_t BytesAvailable();
    bool IsValidConnection();
    bool SetOption(SocketOption, int value);

    NetAddress GetBoundAddress();
    int Handle(); // readable when data or a caller waits, or the peer has gone
    int LastError = 0;

private:
    enum class State : uint8_t { None, Created, Listening, Connected };
    bool Fail(int code);
    Lock Guard;
    State Is = State::None;
    SocketType Type = SocketType::Tcp;
    NetAddress Local{};
    TcpStream Stream;
    int SendSeconds = 15;
};
