/*
 * Moves bytes between a socket and two buffers per connection, with TLS in between if wanted. What
 * arrives goes through Pull and Take into In; what is written ends up in Out and leaves with Push.
 * No thread does this in the background: bytes move only while a method of the stream runs, so a
 * stream that nobody calls neither sends the rest nor notices that the peer has gone. A null Open
 * means not connected.
 */
#include "core/net/TcpStream.h"

#include "core/net/Tls.h"
#include "core/ports/Deadline.h"

using Steady = std::chrono::steady_clock;
using std::chrono::milliseconds;

namespace {

constexpr size_t MostWaiting = 16 << 20; // then the peer has to wait until something is taken
constexpr milliseconds MostSilence{30'000};

} // namespace

struct TcpStream::Link {
    int Socket;
    bool Gone = false; // the peer
    Buffer In;
    size_t Given = 0; // so much of In was handed out by the last call
    Buffer Out;       // not yet taken by the peer
    Steady::time_point LastTaken;
    std::unique_ptr<Tls> Sealing;

    explicit Link(int socket) : Socket(socket) {}
    ~Link() { Socket_Close(Socket); }

    // Reads and sends as much as can be done at once.
    void Turn() {
        Pull();
        Push();
    }

    void Pull() {
        // Arrived returned a view into In, so its bytes are dropped only now, at the next turn,
        // and before new ones are added.
        In.erase(In.begin(), In.begin() + static_cast<ptrdiff_t>(std::exchange(Given, 0)));
        uint8_t part[65536];
        ptrdiff_t count = 1;
        while (!Gone && count > 0 && In.size() < MostWaiting) {
            count = Socket_Receive(Socket, part);
            if (count > 0) Take({part, static_cast<size_t>(count)});
            if (count == PeerGone) Gone = true;
        }
    }

    void Take(Bytes part) {
        if (!Sealing) {
            In.insert(In.end(), part.begin(), part.end());
        } else {
            Sealing->Arrived(part);
            // What was decrypted before a failure or the peer's goodbye is already in In and can
            // still be read.
            if (!Sealing->Open(In)) Gone = true;
        }
    }

    void Queue(Bytes bytes) {
        // The silence is counted from when bytes begin to wait, so an idle connection doesn't run
        // into it and adding more doesn't prolong it.
        if (Out.empty()) LastTaken = Steady::now();
        Out.insert(Out.end(), bytes.begin(), bytes.end());
    }

    void Push() {
        // TLS has records of its own to send, during the handshake for example, so this runs even
        // if nobody has written.
        if (Sealing) Queue(Sealing->Sealed());
        if (Out.empty() || Gone) return;
        const ptrdiff_t count = Socket_Send(Socket, Out);
        if (count > 0) {
            Out.erase(Out.begin(), Out.begin() + count);
            LastTaken = Steady::now();
        }
        // If the peer last took bytes at second 10 and more are waiting, the first Push after
        // second 40 that gets nothing taken gives it up.
        if (count == PeerGone || Steady::now() - LastTaken > MostSilence) Gone = true;
    }

    bool Secure(const std::string& host, const Deadline& end) {
        Sealing = std::make_unique<Tls>(host);
        while (!Sealing->Shake()) {
            // Comes before the check for failure, so that a TLS alert is still sent to the peer.
            Push();
            if (Sealing->Failed() || Gone || !end.Left()) return false;
            Socket_Wait(Socket, SocketReady::ToRead, end.Left());
            Pull();
        }
        // The last message of the handshake can be ours, and it still lies unsent in Sealing.
        Push();
        return true;
    }

    // Turns until done answers true. False: the time is over, or the peer has gone.
    template<class F> bool Until(int ms, SocketReady ready, F done) {
        const Deadline end(ms);
        for (Turn(); !done(); Turn()) {
            // A full In takes no more, so waiting on would not help. As done is asked first, a
            // call with 0 ms still succeeds with what is already there.
            if (Gone || In.size() >= MostWaiting || !end.Left()) return false;
            Socket_Wait(Socket, ready, end.Left());
        }
        return true;
    }
};

TcpStream::TcpStream() = default;
TcpStream::TcpStream(int socket) {
    if (socket >= 0) Open = std::make_unique<Link>(socket);
}
TcpStream::TcpStream(TcpStream&&) noexcept = default;
TcpStream& TcpStream::operator=(TcpStream&&) noexcept = default;
TcpStream::~TcpStream() = default;

TcpStream TcpStream::Connect(const NetAddress& remote, int ms, bool tls) {
    const auto& ip = remote.Ip;
    const std::string name = tls ? std::to_string(ip[0]) + '.' + std::to_string(ip[1]) + '.' + std::to_string(ip[2]) +
                                       '.' + std::to_string(ip[3])
                                 : "";
    return Connect(remote, name, ms);
}

TcpStream TcpStream::Connect(const std::string& host, uint16_t port, int ms, bool tls) {
    const auto remote = NetAddress_Find(host, port);
    return remote ? Connect(*remote, tls ? host : "", ms) : TcpStream();
}

TcpStream TcpStream::Connect(const NetAddress& remote, const std::string& tlsName, int ms) {
    // One deadline for both steps: of 5000 ms, a connect that takes 2000 leaves 3000 for the
    // handshake.
    const Deadline end(ms);
    TcpStream stream(Socket_Connect(remote));
    if (!stream.Open) return stream;
    Link& link = *stream.Open;
    // A socket also becomes writable when the connect fails; Socket_Error tells the two apart.
    const bool connected = Socket_Wait(link.Socket, SocketReady::ToWrite, ms) && Socket_Error(link.Socket) == 0;
    if (!connected || (!tlsName.empty() && !link.Secure(tlsName, end))) stream.Close();
    return stream;
}

bool TcpStream::IsOpen() { return !HasEnded() || Count() > 0; }

bool TcpStream::HasEnded() {
    if (Open) Open->Turn();
    return !Open || Open->Gone;
}

void TcpStream::Close() { Open.reset(); }
int TcpStream::Handle() const { return Open ? Open->Socket : -1; }

Bytes TcpStream::Arrived() {
    if (!Open) return {};
    Open->Turn();
    Open->Given = Open->In.size();
    return Open->In;
}

size_t TcpStream::Count() {
    if (!Open) return 0;
    Open->Turn();
    return Open->In.size();
}

bool TcpStream::Read(Room room, int ms) {
    if (!Open || !Open->Until(ms, SocketReady::ToRead, [&] { return Open->In.size() >= room.size(); })) return false;
    std::copy_n(Open->In.begin(), room.size(), room.begin());
    Open->Given = room.size();
    return true;
}

bool TcpStream::Line(std::string& line, int ms) {
    size_t length = 0;
    const auto hasLine = [&] {
        const Buffer& in = Open->In;
        length = static_cast<size_t>(std::find(in.begin(), in.end(), '\n') - in.begin());
        return length < in.size();
    };
    if (!Open || !Open->Until(ms, SocketReady::ToRead, hasLine)) return false;
    // With "AB\r\nC" in the buffer, length is 3: the line becomes AB, Given becomes 4 and C stays
    // for the next call.
    line.assign(Open->In.begin(), Open->In.begin() + static_cast<ptrdiff_t>(length));
    if (line.ends_with('\r')) line.pop_back();
    Open->Given = length + 1;
    return true;
}

void TcpStream::Write(Bytes bytes) {
    if (!Open) return;
    // Seal leaves its output inside Sealing, where Push fetches it. A failure shows only in other
    // calls, such as HasEnded.
    if (!Open->Sealing)
        Open->Queue(bytes);
    else if (!Open->Sealing->Seal(bytes))
        Open->Gone = true;
    Open->Push();
}

bool TcpStream::Flush(int ms) {
    return Open && Open->Until(ms, SocketReady::ToWrite, [&] { return Open->Out.empty(); });
}

NetAddress TcpStream::Local() const { return Open ? Socket_Local(Open->Socket) : NetAddress{}; }
NetAddress TcpStream::Peer() const { return Open ? Socket_Peer(Open->Socket) : NetAddress{}; }

TcpListener::TcpListener(const NetAddress& local) : Socket(Socket_Listen(local)) {}
TcpListener::~TcpListener() { Socket_Close(Socket); }
uint16_t TcpListener::Port() const { return Socket_Local(Socket).Port; }
TcpStream TcpListener::Accept() const { return TcpStream(Socket_Accept(Socket)); }
