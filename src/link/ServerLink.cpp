#include "link/ServerLink.h"

#include "data/system/Role.h"
#include "link/ServerWait.h"
#include "link/protocol/BillCommands.h"
#include "platform/Thread.h"
#include "platform/Trouble.h"

namespace {

constexpr int ConnectMs = 2000;
constexpr uint32_t PingAfterMs = 10'000;
constexpr uint32_t QuietMs = 2000; // then a request is worth a question whether anybody is there
constexpr int PingMs = 5000;
constexpr int SliceMs = 10;    // another thread may take the answer off the line
constexpr int SilentMs = 1500; // then whoever stands before the till reads why it stands still

} // namespace

ServerLink& Server() {
    static ServerLink link;
    return link;
}

bool ServerLink::Connect(const NetAddress& server, const NodeId& own, Dispatcher dispatch) {
    Close();
    TcpStream stream = TcpStream::Connect(server, ConnectMs);
    const Held held(Guard);
    Link.Attach(std::move(stream));
    Own = own;
    Dispatch = dispatch;
    Serving = std::this_thread::get_id();
    LastHeard = LastPing = Ticks_Now();
    MayWaitThere = false;
    return Link.IsConnected();
}

void ServerLink::Start(bool (*logOn)()) { LogOnOnce = logOn; }

void ServerLink::Stop() {
    LogOnOnce = nullptr;
    Close();
}

bool ServerLink::LogOn() {
    const auto logOn = LogOnOnce.load();
    if (!logOn || logOn()) return true;
    Close();
    return false;
}

bool Till_AsksServer() { return Till_IsClient() || Server().IsStarted(); }

void ServerLink::Close() {
    const Held held(Guard);
    Link.Close();
    EndAll(held);
    PushesTaken += Pushes.size();
    Pushes.clear();
}

bool ServerLink::IsConnected() {
    const Held held(Guard);
    return Link.IsConnected();
}

NodeId ServerLink::Node() {
    const Held held(Guard);
    return Own;
}

bool ServerLink::Put(const Held&, LinkFrame& frame, const Envelope& envelope) {
    frame.Head.Terminal = envelope.Terminal;
    frame.Head.Subcode = envelope.Subcode;
    frame.Head.Node = envelope.Node.value_or(Own);
    frame.Head.Cycle = frame.Head.Command == Net::DbSyncUpdate::Code ||
                               frame.Head.Command == Net::DbSyncRequest::Code || frame.Head.Command == Net::End
                           ? 0
                           : Cycle.load();
    if (frame.Head.Command != Net::Ping::Code) MayWaitThere = true;
    return Link.SendFrame(frame);
}

bool ServerLink::Send(LinkFrame frame, const Envelope& envelope) {
    const Held held(Guard);
    return Put(held, frame, envelope);
}

// An older server answers with tag 0. A late answer has the tag of a request that waits no more.
bool ServerLink::HandToAsker(const Held&, const LinkFrame& frame) {
    const PosLinkHeader& head = frame.Head;
    for (Waiting* asker : Askers) {
        if (asker->HasEnded || (head.Tag != asker->Tag && head.Tag != 0)) continue;
        const bool isRefusal = head.Command == Net::Refused && head.Param1 == asker->Param1;
        if (head.Command != asker->AnswerCode && !isRefusal) continue;
        const bool isForAll = head.Command == Net::BillsErased::Code;
        if (!isRefusal) asker->Answer = frame;
        asker->HasEnded = true;
        asker->PushesBefore = PushesTaken + Pushes.size() + isForAll;
        return !isForAll;
    }
    return false;
}

void ServerLink::EndAll(const Held&) {
    for (Waiting* asker : Askers)
        if (!std::exchange(asker->HasEnded, true)) asker->PushesBefore = PushesTaken + Pushes.size();
}

void ServerLink::Receive(const Held& held) {
    const bool hasEnded = !Link.IsConnected(); // asked first: what came before the end still counts
    while (auto frame = Link.Poll()) {
        LastHeard = Ticks_Now();
        MayWaitThere = false;
        if (!HandToAsker(held, *frame)) Pushes.push_back(std::move(*frame));
    }
    if (hasEnded) {
        Link.Close();
        EndAll(held);
    } else if (std::min(Ticks_Now() - LastHeard, Ticks_Now() - LastPing) > (MayWaitThere ? QuietMs : PingAfterMs)) {
        LastPing = Ticks_Now();
        LinkFrame ping = Net::FrameOf<Net::Ping>();
        ping.Head.Tag = Link.NextTag(); // or a closing would take its answer for the end of all sales
        Put(held, ping, {});
    }
}

// What came behind an answer waits until its asker has used that answer.
bool ServerLink::DispatchOne(const Waiting* asker) {
    LinkFrame frame;
    {
        const Held held(Guard);
        Receive(held);
        if (Pushes.empty() || Serving != std::this_thread::get_id()) return false;
        if (asker && asker->HasEnded && PushesTaken >= asker->PushesBefore) return false;
        frame = std::move(Pushes.front());
        Pushes.pop_front();
        PushesTaken++;
    }
    Dispatch(frame);
    return true;
}

bool ServerLink::IsBehindAnswer() {
    const Held held(Guard);
    const auto isBefore = [&](const Waiting* asker) { return asker->Answer && PushesTaken > asker->PushesBefore; };
    return std::ranges::any_of(Askers, isBefore);
}

void ServerLink::Pause(int ms) {
    int handle = NoHandle;
    {
        const Held held(Guard);
        handle = Link.Handle();
    }
    if (handle != NoHandle) Socket_Wait(handle, SocketReady::ToRead, ms);
}

void ServerLink::Serve(int ms) {
    if (!DispatchOne(nullptr) && ms > 0) Pause(ms);
    while (DispatchOne(nullptr)) {
    }
}

// A server that hangs still accepts what is sent, and would hold the till for the whole time of a request. Behind a
// request that has to wait there it answers nothing.
bool ServerLink::Answers() {
    {
        const Held held(Guard);
        if (!Link.IsConnected() || !Askers.empty() || MayWaitThere || Ticks_Now() - LastHeard < QuietMs) return true;
    }
    if (Exchange(Net::FrameOf<Net::Ping>(), {}, Net::Ping::AnswerCode, PingMs)) return true;
    Close();
    return false;
}

std::optional<LinkFrame> ServerLink::Exchange(LinkFrame request, const Envelope& envelope, uint16_t answerCode,
                                              int ms) {
    if (ms > PingMs && !Answers()) return std::nullopt;
    Waiting asker{answerCode, 0, request.Head.Param1};
    std::optional<ServerWaitBox> box;
    {
        const Held held(Guard);
        request.Head.Tag = asker.Tag = Link.NextTag();
        if (!Put(held, request, envelope)) {
            if (IsStarted()) LastTrouble = Trouble::NoServer;
            return std::nullopt;
        }
        Askers.push_back(&asker);
    }
    const bool isHere = Serving == std::this_thread::get_id();
    for (int waited = 0;;) { // the time that pushed jobs take doesn't count
        while (DispatchOne(&asker)) {
        }
        {
            const Held held(Guard);
            if (asker.HasEnded || waited >= ms || (isHere && ServerWait_IsOver())) {
                std::erase(Askers, &asker);
                const bool isGone = !asker.Answer && (!asker.HasEnded || !Link.IsConnected());
                LastTrouble = isGone ? Trouble::NoServer : Trouble::None;
                return std::move(asker.Answer);
            }
        }
        if (waited >= SilentMs && !box && isHere && !ServerWait_IsUp()) box.emplace();
        const uint32_t since = Ticks_Now();
        Pause(SliceMs);
        waited += static_cast<int>(Ticks_Now() - since);
    }
}
