// Connections to other tills, servers and devices. Nothing here waits unless it is told for how long.
#pragma once

#include "core/Types.h"
#include "platform/Socket.h"

#include <memory>
#include <string>

// A stream belongs to one thread at a time.
class TcpStream {
public:
    TcpStream(); // not connected
    explicit TcpStream(int socket);
    TcpStream(TcpStream&&) noexcept;
    TcpStream& operator=(TcpStream&&) noexcept;
    ~TcpStream();

    // Not open when it failed. With TLS the peer's certificate must name the host.
    static TcpStream Connect(const NetAddress&, int ms, bool tls = false);
    static TcpStream Connect(const std::string& host, uint16_t port, int ms, bool tls = false);

    bool IsOpen();   // true while there is something to read, even when the peer has gone
    bool HasEnded(); // nothing more will come, though something may be left to read
    void Close();
    int Handle() const; // readable when something has arrived or the peer has gone; -1: not open

    Bytes Arrived();                 // what has come and was not handed out yet; good until the next call
    size_t Count();                  // how much that would be
    bool Read(Room, int ms);         // fills it, or takes nothing
    bool Line(std::string&, int ms); // without its CR and LF; false: no whole line in time
    void Write(Bytes);               // keeps what the peer doesn't take yet: each later call sends on
    bool Flush(int ms);              // false: not everything was taken in time
    void Write(std::string_view text) { Write(TextBytes(text)); }

    NetAddress Local() const;
    NetAddress Peer() const;

private:
    static TcpStream Connect(const NetAddress&, const std::string& tlsName, int ms); // no name: no TLS
    struct Link;
    std::unique_ptr<Link> Open;
};

class TcpListener {
public:
    explicit TcpListener(const NetAddress& local); // port 0: one that is free
    ~TcpListener();
    TcpListener(const TcpListener&) = delete;
    TcpListener& operator=(const TcpListener&) = delete;

    bool IsOpen() const { return Socket >= 0; } // false: the port is taken
    uint16_t Port() const;
    int Handle() const { return Socket; } // readable when somebody calls
    TcpStream Accept() const;             // not open: nobody has called

private:
    int Socket;
};
