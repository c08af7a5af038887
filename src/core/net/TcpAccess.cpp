/*
 * Turns a set of sockets into queues of news that callers poll. WaitAnyEvent and PeekEvent look
 * once at the listener and the connections and queue connection numbers by event; PopEvent takes
 * the oldest and moves its connection on. A server's connection goes from Free to Pending when
 * accepted, to Active when Connected is popped, to Pending again when its peer has gone, and to
 * Free when Disconnected is popped. Guard covers this bookkeeping, while reading and sending go to
 * the socket without it.
 */
#include "core/net/TcpAccess.h"
#include "core/Trace.h"

using Steady = std::chrono::steady_clock;

namespace {

// What a peer sent before it went can still be read for so long.
constexpr std::chrono::seconds TimeToRead{3};

} // namespace

bool _CTcpAccess::Start(const TcpAccessConfig& config) {
    const Held held(Guard);
    if (Started) return false;
    IsServer = config.Server;
    Address = config.Address;
    Connections.clear();
    // A client gets exactly one connection, whatever the config says. They are built in place
    // because the atomic in each can't be copied or moved.
    for (uint32_t n = IsServer ? config.Connections : 1; n > 0; n--) Connections.emplace_back();
    for (auto& queue : Queues) queue.clear();
    News = false;

    if (IsServer) {
        Started = Listener.Create(SocketType::Tcp, config.Address) && Listener.Listen();
        if (!Started) Listener.Close();
        return Started;
    }
    Connection& own = Connections[0];
    Started = own.Socket.Create(SocketType::Tcp) && own.Socket.Connect(config.Address, config.ConnectMs);
    if (Started) own.Is = State::Active;
    return Started;
}

bool _CTcpAccess::Stop() {
    const Held held(Guard);
    if (!Started) return false;
    Started = false;
    Listener.Close();
    for (Connection& c : Connections) {
        c.Socket.Close();
        c.Is = State::Free;
    }
    return true;
}

void _CTcpAccess::Tell(TcpEvent event, uint32_t connection) {
    auto& queue = Queue(event);
    // A number stands at most once in each queue, so data that comes in three lots before a pop
    // gives one entry and raises News once.
    if (std::find(queue.begin(), queue.end(), connection) != queue.end()) return;
    queue.push_back(connection);
    News = true;
}

void _CTcpAccess::Forget(TcpEvent event, uint32_t connection) { std::erase(Queue(event), connection); }

void _CTcpAccess::Look(const Held&) {
    if (!Started) return;
    // The first Accept that finds nobody ends the asking for this look.
    bool callers = IsServer;
    for (uint32_t n = 0; n < Connections.size(); n++) {
        Connection& c = Connections[n];
        if (callers && c.Is == State::Free) {
            callers = Listener.Accept(c.Socket, 0);
            if (!callers) continue;
            c.Is = State::Pending;
            // The place may have had an earlier peer, whose end would otherwise count for the new
            // one.
            c.EndedAt.reset();
            Tell(TcpEvent::Connected, n);
        }
        if (c.Is != State::Free) LookAt(n);
    }
}

// Once the peer has gone, unread data holds back Disconnected for three seconds, counted from the
// look that first noticed it. If 20 bytes are left and the owner reads them after one second, the
// next look reports Disconnected; if nobody reads them, the first look after three seconds
// withdraws Data and reports it.
void _CTcpAccess::LookAt(uint32_t n) {
    Connection& c = Connections[n];
    if (c.Socket.HasEnded() && !c.EndedAt) c.EndedAt = Steady::now();
    const bool waits = c.Socket.BytesAvailable() > 0;
    if (waits && (!c.EndedAt || Steady::now() - *c.EndedAt < TimeToRead)) {
        Tell(TcpEvent::Data, n);
    } else if (c.EndedAt) {
        Forget(TcpEvent::Data, n);
        c.Is = State::Pending;
        Tell(TcpEvent::Disconnected, n);
    }
}

bool _CTcpAccess::WaitAnyEvent() {
    const Held held(Guard);
    Look(held);
    return std::exchange(News, false);
}

std::optional<uint32_t> _CTcpAccess::PeekEvent(TcpEvent event) {
    const Held held(Guard);
    Look(held);
    const auto& queue = Queue(event);
    return queue.empty() ? std::nullopt : std::optional(queue.front());
}

bool _CTcpAccess::PopEvent(TcpEvent event) {
    const Held held(Guard);
    auto& queue = Queue(event);
    if (queue.empty()) return false;
    const uint32_t n = queue.front();
    queue.pop_front();
    if (event == TcpEvent::Connected) Connections[n].Is = State::Active;
    if (event == TcpEvent::Disconnected) Release(n);
    // WaitAnyEvent may have cleared News already, so what is left in the queue has to raise it
    // again.
    if (!queue.empty()) News = true;
    return !queue.empty();
}

void _CTcpAccess::Release(uint32_t n) {
    Connections[n].Socket.Close();
    Connections[n].Is = State::Free;
    // The next caller may get this number and must not inherit news about the old one.
    for (const TcpEvent event : {TcpEvent::Connected, TcpEvent::Data, TcpEvent::Disconnected}) Forget(event, n);
}

void _CTcpAccess::CloseConnection(uint32_t n) {
    const Held held(Guard);
    if (IsServer && Find(n)) Release(n);
}

// Pending counts as in use, so what a gone peer left behind can still be read.
_CTcpAccess::Connection* _CTcpAccess::Find(uint32_t n) {
    return n < Connections.size() && Connections[n].Is != State::Free ? &Connections[n] : nullptr;
}

bool _CTcpAccess::IsConnected(uint32_t n) {
    Connection* c = Find(n);
    return c && c->Socket.IsValidConnection();
}

size_t _CTcpAccess::BytesAvailable(uint32_t n) {
    Connection* c = Find(n);
    return c ? c->Socket.BytesAvailable() : 0;
}

bool _CTcpAccess::WaitForBytes(size_t count, int ms, uint32_t n) {
    Connection* c = Find(n);
    // WaitForData also ends when the peer goes, so the amount has to be checked again.
    return c && c->Socket.WaitForData(ms, count) && c->Socket.BytesAvailable() >= count;
}

bool _CTcpAccess::Failed(const char* step, uint32_t n) const {
    const Stringx where = Stringx("_CTcpAccess::") + step;
    const auto& ip = Address.Ip;
    const int port = Address.Port;
    if (IsServer)
        Trace(TraceClass::Socket, TraceLevel::Error, where.CStr(), "Sock Server (Port = %d):  %s Error, par_nConn = %d",
              {port, step, n});
    else
        Trace(TraceClass::Socket, TraceLevel::Error, where.CStr(),
              "Sock Client (Ip = %d.%d.%d.%d : %d ) :  %s Error, par_nConn = %d",
              {ip[0], ip[1], ip[2], ip[3], port, step, n});
    return false;
}

bool _CTcpAccess::Receive(Room room, uint32_t n) {
    Connection* c = Find(n);
    return (c && c->Socket.Receive(room)) || Failed("Receive", n);
}

bool _CTcpAccess::Send(Bytes bytes, uint32_t n) {
    Connection* c = Find(n);
    return (c && c->Socket.Send(bytes)) || Failed("Send", n);
}

bool _CTcpAccess::SetSendTimeout(int seconds, uint32_t n) {
    Connection* c = Find(n);
    return c && c->Socket.SetOption(SocketOption::SendSeconds, seconds);
}
