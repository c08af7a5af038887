/*
 * Maps each key to a shared port and hands out connection numbers on it. A _CTcpAccessRef has to
 * be bound first, since it creates the entry; TcpAccess_Open then puts a started table into it,
 * and _CLinkStream passes its calls to that table under its own number. Guard is held while the
 * map is searched or changed, but no longer when a stream reads, sends or waits.
 */
#include "core/net/TcpAccess.h"

#include <map>
#include <set>

namespace {

constexpr size_t MostKeys = 10;

struct SharedPort {
    std::set<uint32_t> Taken; // connection numbers of those who are bound
    uint32_t Connections = 0;
    std::shared_ptr<_CTcpAccess> Table;
};

Lock Guard;
std::map<int, SharedPort> Ports;

SharedPort* Find(int key) {
    const auto found = Ports.find(key);
    return found == Ports.end() ? nullptr : &found->second;
}

} // namespace

bool TcpAccess_Open(int key, uint16_t port, uint32_t connections) {
    const Held held(Guard);
    SharedPort* shared = Find(key);
    if (!shared || shared->Table) return false;
    auto table = std::make_shared<_CTcpAccess>();
    // Stored only once it listens, so after a failure the key is still closed and can be opened
    // again.
    if (!table->Start({.Connections = connections, .Address = {{}, port}, .Server = true})) return false;
    shared->Table = std::move(table);
    shared->Connections = connections;
    return true;
}

bool TcpAccess_Close(int key) {
    const Held held(Guard);
    SharedPort* shared = Find(key);
    if (!shared || !shared->Table) return false;
    std::exchange(shared->Table, nullptr)->Stop(); // whoever uses it at this moment keeps it alive
    return true;
}

_CTcpAccessRef::_CTcpAccessRef(int key) : Key(key) {
    const Held held(Guard);
    // Only a new key can be refused; one already in the map takes further users. Key 0 stands for
    // unbound and never gets an entry.
    if (!Find(key) && Ports.size() == MostKeys) Key = 0;
    if (!Key) return;
    // Gaps are filled first: with 0, 1 and 3 taken, the new one gets 2.
    auto& taken = Ports[Key].Taken;
    while (taken.contains(Own)) Own++;
    taken.insert(Own);
}

_CTcpAccessRef::~_CTcpAccessRef() {
    const Held held(Guard);
    SharedPort* shared = Find(Key);
    if (!shared) return;
    shared->Taken.erase(Own);
    if (!shared->Taken.empty()) return;
    // Somebody may still hold the table, so erasing the entry alone might not close the sockets.
    if (shared->Table) shared->Table->Stop();
    Ports.erase(Key);
}

uint32_t _CTcpAccessRef::GetConnectionCount() const {
    const Held held(Guard);
    const SharedPort* shared = Find(Key);
    return shared ? shared->Connections : 0;
}

std::shared_ptr<_CTcpAccess> _CTcpAccessRef::Table() const {
    const Held held(Guard);
    const SharedPort* shared = Find(Key);
    return shared ? shared->Table : nullptr;
}

bool _CLinkStream::PopEvent(TcpEvent event) {
    const auto table = Table();
    // With 2 ahead of 0 in the queue, connection 0 gets false until 2 has taken its own.
    if (!table || table->PeekEvent(event) != Connection()) return false;
    table->PopEvent(event);
    return true;
}

bool _CLinkStream::IsConnected() const {
    const auto table = Table();
    return table && table->IsConnected(Connection());
}

void _CLinkStream::Close() const {
    if (const auto table = Table()) table->CloseConnection(Connection());
}

size_t _CLinkStream::BytesAvailable() const {
    const auto table = Table();
    return table ? table->BytesAvailable(Connection()) : 0;
}

bool _CLinkStream::WaitForBytes(size_t count, int ms) const {
    const auto table = Table();
    return table && table->WaitForBytes(count, ms, Connection());
}

bool _CLinkStream::Receive(Room room) const {
    const auto table = Table();
    return table && table->Receive(room, Connection());
}

bool _CLinkStream::Send(Bytes bytes) const {
    const auto table = Table();
    return table && table->Send(bytes, Connection());
}
