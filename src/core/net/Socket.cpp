#include "core/net/Socket.h"

using Steady = std::chrono::steady_clock;
using std::chrono::milliseconds;

namespace {

constexpr int MostSilenceMs = 30'000; // in the middle of a message
constexpr int RoundMs = 10;           // another thread may take from the socket what this one waits for

int LeftUntil(Steady::time_point end) {
    return static_cast<int>(std::max<int64_t>(0, std::chrono::ceil<milliseconds>(end - Steady::now()).count()));
}

} // namespace

bool _CSocket::Fail(int code) {
    LastError = code;
    return false;
}

void _CSocket::LogStatus(const char* what, Args args) const {
    if (!Tracing.Wants(TraceClass::Socket, TraceLevel::Info)) return;
    const int socket = HandleNow();
    const uint16_t port = Socket_Local(socket).Port;
    const NetAddress peer = Socket_Peer(socket);
    const Stringx remote("|l.|l.|l.|l:|l", {peer.Ip[0], peer.Ip[1], peer.Ip[2], peer.Ip[3], +peer.Port});
    Stringx line("INFO: sockId = |l , hSock = |-l,  Type= |l, ", {Id, socket, Type});
    if (Is == State::Listening)
        line += Stringx("SOCK_LISTENING on Port |l ,", {port}).View();
    else if (Accepted)
        line += Stringx("SOCK_ACCEPT    on Port |l , Binded On Port = |l, RemoteIP  |s ", {port, port, remote}).View();
    else
        line += Stringx("SOCK_CLIENT    Remote IP=  |s,  Binded On Port = |l", {remote, port}).View();
    line += " | ";
    line += Stringx(what, args).View();
    Trace_Output(nullptr, line.CStr());
}

void _CSocket::LogError(const char* method, const char* what, Args args) const {
    if (Tracing.Wants(TraceClass::Socket, TraceLevel::Error))
        Trace_Output(nullptr, Stringx("ERR || |t : |s", {method, Stringx(what, args)}).CStr());
}

// Takes steps until one gives a result. The lock is free while it waits: others may send meanwhile, or close.
template<class F> bool _CSocket::Until(int ms, SocketReady ready, int timeoutCode, F step) {
    const auto end = Steady::now() + milliseconds(ms);
    for (;;) {
        int socket = -1;
        {
            const Held held(Guard);
            if (const std::optional<bool> result = step()) return *result;
            const int left = LeftUntil(end);
            if (!left) return Fail(timeoutCode);
            socket = HandleNow();
        }
        Socket_Wait(socket, ready, std::min(LeftUntil(end), RoundMs));
    }
}

int _CSocket::HandleNow() const {
    if (Udp >= 0) return Udp;
    return Listener ? Listener->Handle() : Stream.Handle();
}

int _CSocket::Handle() {
    const Held held(Guard);
    return HandleNow();
}

bool _CSocket::NotCreated() {
    Trace(TraceClass::Socket, TraceLevel::Error, "_CSocket::Create", "Error = %d , Socket Creation Failed", {errno});
    return Fail(SocketBindFailed);
}

bool _CSocket::Create(SocketType type, const NetAddress& local) {
    const Held held(Guard);
    if (Is != State::Closed) return Fail(SocketWrongState);
    Type = type;
    if (type == SocketType::Udp) {
        Udp = Socket_OpenUdp(local);
        if (Udp < 0) return NotCreated();
    } else if (local.Port) { // a port is taken at once, so that its owner learns whether it is free
        Listener.emplace(local);
        if (!Listener->IsOpen()) {
            Listener.reset();
            return NotCreated();
        }
    }
    Is = State::Created;
    return true;
}

bool _CSocket::Listen() {
    const Held held(Guard);
    if (Is != State::Created || Type != SocketType::Tcp) return Fail(SocketWrongState);
    if (!Listener) Listener.emplace(NetAddress{});
    Is = State::Listening;
    return true;
}

bool _CSocket::Accept(_CSocket& target, int ms) {
    if (target.Handle() >= 0) return Fail(SocketTargetInUse);
    return Until(ms, SocketReady::ToRead, SocketNoCaller, [&]() -> std::optional<bool> {
        if (Is != State::Listening) return Fail(SocketWrongState);
        TcpStream caller = Listener->Accept();
        if (caller.Handle() < 0) return std::nullopt;
        target.Take(std::move(caller), true);
        return true;
    });
}

void _CSocket::Take(TcpStream&& stream, bool accepted) {
    const Held held(Guard);
    Stream = std::move(stream);
    Type = SocketType::Tcp;
    Is = State::Connected;
    Accepted = accepted;
    LogStatus(accepted ? "INCOMING CONNECTION ACCEPTED" : "OUTGOING CONNECTION = Connected");
}

bool _CSocket::Connect(const NetAddress& remote, int ms) {
    {
        const Held held(Guard);
        if (Is != State::Created) return Fail(SocketWrongState);
        if (Type == SocketType::Udp) {
            Is = State::Connected;
            return true;
        }
    }
    const auto end = Steady::now() + milliseconds(ms);
    TcpStream stream = TcpStream::Connect(remote, ms);
    if (stream.Handle() >= 0) {
        Listener.reset();
        Take(std::move(stream), false);
        return true;
    }
    {
        const Held held(Guard);
        LogStatus("OUTGOING CONNECTION = Failure (Ip= |l.|l.|l.|l:|l)",
                  {remote.Ip[0], remote.Ip[1], remote.Ip[2], remote.Ip[3], +remote.Port});
        LogError("_CSocket::Connect", "Connect Wait Error: |l", {SocketConnectTimedOut});
    }
    // Callers try again at once: a refusal takes as long as no answer, or they would spin
    std::this_thread::sleep_until(end);
    return Fail(SocketConnectTimedOut);
}

bool _CSocket::Close() {
    const Held held(Guard);
    LogStatus("_CSocket::Close()");
    return CloseNow();
}

bool _CSocket::CloseNow() {
    const bool wasOpen = Is != State::Closed;
    LogStatus(wasOpen ? "_CSocket::Close_Raw() - Sock IsCreated" : "_CSocket::Close_Raw() - Sock Not Created");
    Socket_Close(std::exchange(Udp, -1));
    Listener.reset();
    Stream.Close();
    Is = State::Closed;
    Accepted = false;
    SendSeconds = 15;
    LastError = wasOpen ? 0 : SocketNotCreated;
    return wasOpen;
}

bool _CSocket::HasEnded() {
    const Held held(Guard);
    return Is != State::Connected || (Type == SocketType::Tcp && Stream.HasEnded());
}

bool _CSocket::IsValidConnection() {
    const Held held(Guard);
    if (Is != State::Connected) return false;
    if (Type == SocketType::Udp || Stream.IsOpen()) return true;
    LogStatus("_CSocket::IsValidConnection() - WaitForEvents failure");
    CloseNow();
    return false;
}

bool _CSocket::Send(Bytes bytes) {
    {
        const Held held(Guard);
        if (Is != State::Connected || Type != SocketType::Tcp) {
            LogError("_CSocket::Send", Is == State::Connected ? "Error Socket Type" : "Error Socket Status");
            return Fail(SocketWrongState);
        }
        Stream.Write(bytes);
    }
    const bool sent = Until(SendSeconds * 1000, SocketReady::ToWrite, SocketSendFailed, [&]() -> std::optional<bool> {
        if (Stream.Flush(0)) return true;
        if (Stream.HasEnded()) return Fail(SocketSendFailed); // also when it has left something unread
        return std::nullopt;
    });
    if (!sent) { // half a message is worse than none
        Trace(TraceClass::Socket, TraceLevel::Error, "_CSocket::Send", "%d bytes not taken, closing", {bytes.size()});
        Close();
        LastError = SocketSendFailed;
    }
    return sent;
}

bool _CSocket::Receive(Room room) {
    if (room.empty()) return false;
    return Until(MostSilenceMs, SocketReady::ToRead, SocketReceiveFailed, [&]() -> std::optional<bool> {
        if (Is != State::Connected || Type != SocketType::Tcp) return Fail(SocketWrongState);
        if (Stream.Read(room, 0)) return true;
        if (Stream.HasEnded()) return Fail(SocketReceiveFailed);
        return std::nullopt;
    });
}

bool _CSocket::SendTo(Bytes bytes, const NetAddress& to) {
    const Held held(Guard);
    if (Is != State::Connected || Type != SocketType::Udp) return Fail(SocketWrongState);
    return Socket_SendTo(Udp, bytes, to) || Fail(SocketReceiveFailed);
}

bool _CSocket::ReceiveFrom(Room room, NetAddress& from) {
    return Until(MostSilenceMs, SocketReady::ToRead, SocketReceiveFailed, [&]() -> std::optional<bool> {
        if (Is != State::Connected || Type != SocketType::Udp) return Fail(SocketWrongState);
        const ptrdiff_t count = Socket_ReceiveFrom(Udp, room, from);
        if (count == static_cast<ptrdiff_t>(room.size())) return true;
        return std::nullopt; // nothing yet, or a stray one that is too short
    });
}

bool _CSocket::WaitForData(int ms, size_t count) {
    return Until(ms, SocketReady::ToRead, SocketNoData, [&]() -> std::optional<bool> {
        if (Is != State::Connected) return Fail(SocketWrongState);
        if (CountNow() >= count || (Type == SocketType::Tcp && Stream.HasEnded())) return true;
        return std::nullopt;
    });
}

size_t _CSocket::BytesAvailable() {
    const Held held(Guard);
    if (Is == State::Connected) return CountNow();
    Fail(SocketWrongState);
    return 0;
}

size_t _CSocket::CountNow() { return Type == SocketType::Udp ? Socket_NextDatagram(Udp) : Stream.Count(); }

bool _CSocket::SetOption(SocketOption option, int value) {
    const Held held(Guard);
    if (Is == State::Closed) return Fail(SocketWrongState);
    const auto set = [&](SocketSetting s) { return Socket_Set(HandleNow(), s, value) || Fail(SocketOptionFailed); };
    switch (option) {
    case SocketOption::DontLinger: return true; // closing never waits
    case SocketOption::NoDelay: return set(SocketSetting::NoDelay);
    case SocketOption::Broadcast: return set(SocketSetting::Broadcast);
    case SocketOption::KeepAlive: return set(SocketSetting::KeepAlive);
    case SocketOption::SendBuffer: return set(SocketSetting::SendBuffer);
    case SocketOption::ReceiveBuffer: return set(SocketSetting::ReceiveBuffer);
    case SocketOption::SendSeconds: SendSeconds = std::max(value, 1); return true;
    }
    return Fail(SocketNoSuchOption);
}

NetAddress _CSocket::GetBoundAddress() { return Socket_Local(Handle()); }
