/*
 * Runs the server as one loop. Each turn waits until there is something to do, takes in new
 * connections, finishes what the print workers have done, serves the frames of each connected slot
 * and then lets open closings, relays and the rest move on. A frame is looked up by its command,
 * checked for permission, repetition and a running Z report, and then served, parked or refused.
 * The slots have no lock because this one thread works on them; the print workers reach it through
 * Wake.
 */
#include "net/server/Handlers.h"

#include "core/Trace.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "link/protocol/Addresses.h"
#include "link/protocol/Admission.h"
#include "link/protocol/BookCommands.h"
#include "platform/Thread.h"
#include "platform/Wait.h"

namespace {

constexpr uint32_t KeepAliveMs = 60'000;
constexpr int IdleMs = 250, SendingMs = 5;
constexpr int FramesATurn = 8; // then the other tills have theirs
constexpr size_t MostWithheld = 4096;

const Handler* HandlerOf(uint16_t command) {
    static const auto byCode = [] {
        std::map<uint16_t, const Handler*> all;
        for (const Handlers family : {SessionHandlers(), LockHandlers(), OrderHandlers(), MoveHandlers(),
                                      ClosingHandlers(), RelayHandlers(), SharedDataHandlers(), FileHandlers(),
                                      JournalHandlers(), MasterDataHandlers(), BookHandlers(), HotelHandlers()})
            for (const Handler& handler : family) all[handler.Code] = &handler;
        return all;
    }();
    const auto found = byCode.find(command);
    return found == byCode.end() ? nullptr : found->second;
}

bool MayAsk(const _CPosPeer& peer, uint16_t command) {
    switch (command) {
    case Net::LogOn::Code:
    case Net::Ping::Code: return true;
    case Net::PutFile::Code: return PosLink_AdmitsTool(peer.Link.Peer());
    case Net::ClearAfterZ::Code:
    case Net::DbSyncRequest::Code: return peer.IsOwnTill();
    default: return peer.Terminal != PeerState::NoTerminal;
    }
}

// What is booked between a Z report's figures and their clearing would be in no report. Who logs on hears the number of
// the period that has begun.
bool WaitsForZReport(const _CPosServer& server, const _CPosPeer& peer, uint16_t command) {
    using namespace Net;
    if (command == LogOn::Code)
        return std::ranges::any_of(server.Slots, [](auto& slot) { return slot.EndsPeriod.has_value(); });
    constexpr uint16_t booking[] = {OrderBill::Code,      VoidBill::Code,        SettleAt::Code,
                                    CloseAtRoute::Code,   CashMovement::Code,    AccountPayment::Code,
                                    CardCharge::Code,     WaiterOffer::Code,     PostAccountMovement::Code,
                                    WaiterPayments::Code, ChangePayments::Code,  PutJustificatif::Code,
                                    DocDuplicate::Code,   FetchJournalBill::Code};
    // The till that makes the report is not held up, or it would wait for itself.
    if (peer.RunsZReport || std::ranges::none_of(server.Slots, &PeerState::RunsZReport)) return false;
    const bool endsClosing = std::ranges::count(server.Closings, peer.Terminal, &OpenClosing::Target) > 0;
    return command == BillClosed::Code ? !endsClosing : std::ranges::count(booking, command) > 0;
}

LinkFrame NewsFrame(const Net::TrackUpdateRecord& update, Bytes more, uint32_t value) {
    LinkFrame frame = Net::MakeFrame(Net::BillNews::Code, Net::OneNumber{value}, update);
    frame.Data.insert(frame.Data.end(), more.begin(), more.end());
    return frame;
}

std::unique_ptr<_CPosServer> Running;
std::jthread Thread;

} // namespace

bool PosServer_Start() {
    if (Running) return true;
    Running = std::make_unique<_CPosServer>();
    PosServer_LoadSharedData(*Running);
    Thread = std::jthread([](std::stop_token stop) {
        while (!stop.stop_requested()) Running->Turn();
    });
    return true;
}

void PosServer_Stop() {
    if (!Running) return;
    Thread.request_stop();
    // The stop request is seen between two turns; waking the thread saves waiting out the rest of
    // IdleMs. The server may go only after the join, since the thread uses it to the end.
    Running->Wake();
    Thread.join();
    Running.reset();
}

bool _CPosPeer::IsOwnTill() const { return Terminal == Setup().PosNumber; }

_CPosServer::_CPosServer()
    : Printer([this] { Wake(); }), Hotel([this] { Wake(); }), Node(PosLink_OwnNode()),
      Woken(Event_Create(false, false)) {
    for (uint8_t index = 0; _CPosPeer & slot : Slots) slot.Index = index++;
    for (const MoneyRequest& last : MoneyRequests_Booked()) {
        const PosLinkHeader answer{.Param1 = last.Answer[0], .Param2 = last.Answer[1]};
        // Visit stays 0 while a slot's first connection is visit 1, so a till that repeats its
        // request after a restart counts as a repeat and gets the booked answer instead of a
        // second booking.
        Numbered[last.Terminal] = {{.Terminal = last.Terminal, .Request = last.Number}, LinkFrame{answer, {}}};
    }
    Listen();
}

_CPosServer::~_CPosServer() {
    // Both workers call Wake after a job, and what follows their jobs may use the server, so they
    // must have stopped before the event is closed.
    Printer.Stop();
    Hotel.Stop();
    Handle_Close(Woken);
}

void _CPosServer::Wake() { Event_Set(Woken); }

// The port of a server that has just ended may not be free yet.
void _CPosServer::Listen() {
    if (!Door || !Door->IsOpen()) {
        const uint16_t port = PosLink_ServerAddress().Port;
        Door.emplace(Till_IsAlone() ? NetAddress{{127, 0, 0, 1}, port} : NetAddress{{}, port}); // its only client
    }
    if (HasTools && (!ServiceDoor || !ServiceDoor->IsOpen()))
        ServiceDoor.emplace(NetAddress{{}, PosLink_ServicePort()});
}

// Callers who never log on must not keep a till out.
void _CPosServer::Accept() {
    for (TcpStream stream; (stream = Door->Accept()).Handle() != NoHandle;) {
        if (!PosLink_AdmitsTill(stream.Peer())) continue;
        // A free slot outranks all others. Next come callers without a log-on, the longest silent
        // first: 3000 ms of silence give 3001, and the 1 added keeps one heard just now above a
        // till that is logged on, which gives 0. If such a till is the best there is, the new
        // caller gets no slot.
        const auto rank = [now = Ticks_Now()](const _CPosPeer& slot) {
            return std::pair(slot.Link.Handle() == NoHandle && !slot.Parked,
                             slot.Terminal == PeerState::NoTerminal ? now - slot.LastHeard + 1 : 0);
        };
        _CPosPeer& slot = *std::ranges::max_element(Slots, {}, rank);
        if (slot.Terminal != PeerState::NoTerminal) continue;
        slot.Link.Attach(std::move(stream));
        // Answers still due to the slot's former caller carry the old number and are dropped in
        // Answer.
        slot.Visit++;
        slot.LastHeard = Ticks_Now();
    }
    if (!ServiceDoor) return;
    TcpStream tool = ServiceDoor->Accept();
    if (tool.Handle() != NoHandle && !Service.IsConnected() && PosLink_AdmitsTool(tool.Peer()))
        Service.Attach(std::move(tool));
    while (Service.Poll()) {
    } // it only says that it has heard
    if (!Service.IsConnected()) Service.Close();
}

// A till asks again when the answer was lost, if only to hear it: then the data are left out.
bool _CPosServer::IsRepeated(_CPosPeer& peer, const LinkFrame& frame) {
    const Asker asker = peer.AskerOf(frame.Head);
    if (asker.Request == 0 || asker.Terminal == PeerState::NoTerminal) return false;
    NumberedRequest& last = Numbered[asker.Terminal];
    const bool isKnown = last.From.Request == asker.Request;
    if (!isKnown) last = {asker};
    // The same number from the same connection is a parked request that has come round again, and
    // it must reach its handler.
    if (!isKnown || (last.From.Visit == asker.Visit && last.From.Slot == asker.Slot)) return false;
    if (last.Answer && last.Answer->Head.Command == 0) last.Answer->Head.Command = frame.Head.Command; // from the disk
    if (last.Answer)
        Answer(asker, *last.Answer);
    else
        peer.Parked = frame; // it is still at work
    return true;
}

// False: it has nothing more to say now.
bool _CPosServer::ServeOne(_CPosPeer& peer) {
    const bool wasParked = peer.Parked.has_value();
    const auto frame = wasParked ? std::exchange(peer.Parked, std::nullopt) : peer.Link.Poll();
    if (!frame) return false;
    peer.LastHeard = Ticks_Now();
    // Set once, when the frame comes in, so that the handler hears the whole wait: one that came
    // at 1000 and is tried again at 1750 gets 750.
    if (!wasParked) peer.ParkedSince = peer.LastHeard;

    const PosLinkHeader& head = frame->Head;
    const Handler* handler = HandlerOf(head.Command);
    const bool isKnown = handler && MayAsk(peer, head.Command);
    if (!handler && head.Tag == 0) return true; // of a newer till, which doesn't wait for an answer
    // Comes before the wait for the Z report, so that a request that already has its answer gets
    // it at once.
    if (isKnown && IsRepeated(peer, *frame)) return !peer.Parked;
    if (isKnown && WaitsForZReport(*this, peer, head.Command)) {
        peer.Parked = frame;
        return false;
    }
    if (isKnown && handler->Serve(*this, peer, *frame, peer.LastHeard - peer.ParkedSince)) return !peer.Parked;

    Trace(TraceClass::Data, TraceLevel::Error, "PosServer", "refused: |i from |i", {+head.Command, peer.Terminal});
    // Without permission or a handler the command is Refused, so a null handler is not read below.
    const uint16_t command = isKnown ? handler->RefusedBy : uint16_t{Net::Refused};
    const uint32_t value = command == Net::Refused ? head.Param1 : handler->Refusal;
    if (command != Net::NoAnswer) Answer(peer.AskerOf(head), {{.Command = command, .Param1 = value}, {}});
    return true;
}

// What a till has sent before it went still counts.
void _CPosServer::Watch(_CPosPeer& peer) {
    const bool hasEnded = !peer.Link.IsConnected();
    int served = 0;
    while (served < FramesATurn && ServeOne(peer)) served++;
    if (served == FramesATurn) {
        HasMore = true;
    } else if (hasEnded && !peer.Parked) {
        SendAway(peer);
    } else if (peer.IsEnabled && Ticks_Now() - peer.LastHeard > KeepAliveMs) {
        // Else the next turn would send another one at once; now it takes a further minute of
        // silence.
        peer.LastHeard = Ticks_Now();
        Push<Net::KeepAlive>(Only(peer));
    }
}

void _CPosServer::WaitForWork() {
    std::vector<int> handles{Woken, Door->Handle(), ServiceDoor ? ServiceDoor->Handle() : NoHandle, Service.Handle()};
    int ms = std::exchange(HasMore, false) ? 0 : IdleMs;
    for (_CPosPeer& slot : Slots) {
        if (slot.Link.Handle() == NoHandle) continue;
        // The link of a parked till is not read, so data waiting there could end the wait again
        // and again. Its request is tried again after IdleMs at the latest.
        if (!slot.Parked) handles.push_back(slot.Link.Handle());
        if (!slot.Link.Flush(0)) ms = std::min(ms, SendingMs);
        if (!slot.Parked && slot.Link.HasFrame()) ms = 0; // sending takes in what has arrived
    }
    std::erase(handles, NoHandle);
    Handle_Wait(handles, ms);
}

void _CPosServer::Turn() {
    WaitForWork();
    Listen();
    Accept();
    // Before the slots are served, so that a request parked for a table whose job is done can find
    // it free in the same turn.
    Printer.Finish();
    Hotel.Finish();
    for (_CPosPeer& slot : Slots)
        if (slot.Link.Handle() != NoHandle) Watch(slot);
    Closings_Watch(*this);
    Relays_Watch(*this);
    Hotel_Watch(*this);
    Stock_Watch(*this);
    Deposits_Watch(*this);
}

_CPosPeer* _CPosServer::SlotOf(uint8_t terminal) {
    const auto slot = std::ranges::find(Slots, terminal, &_CPosPeer::Terminal);
    // Free slots also hold NoTerminal, so a search for it would find one of them.
    return slot == Slots.end() || terminal == PeerState::NoTerminal ? nullptr : &*slot;
}

Audience _CPosServer::Till(uint8_t terminal) {
    const _CPosPeer* slot = SlotOf(terminal);
    return slot ? Only(*slot) : Audience{0};
}

void _CPosServer::Send(_CPosPeer& to, LinkFrame frame) {
    PosLinkHeader& head = frame.Head;
    if (head.Terminal == 0) head.Terminal = to.Terminal;
    head.Node = Node;
    const bool isPlain = head.Command == Net::KeepAlive::Code || head.Command == Net::ClaimDataTable::Code;
    if (head.Cycle == 0 && !isPlain) head.Cycle = SystemData_GetCycle();
    to.Link.SendFrame(frame);
}

void _CPosServer::Answer(const Asker& asker, LinkFrame frame) {
    // Kept before the connection is looked at: if the till has gone, it gets this answer when it
    // asks again. Once the till has sent another number, a late answer to the former one is not
    // kept.
    if (const auto asked = Numbered.find(asker.Terminal); asker.Request && asked != Numbered.end())
        if (asked->second.From.Request == asker.Request) asked->second.Answer = frame;
    frame.Head.Tag = asker.Tag;
    if (Slots[asker.Slot].Visit == asker.Visit) Send(Slots[asker.Slot], std::move(frame));
}

void _CPosServer::Push(Audience to, const LinkFrame& frame) {
    for (_CPosPeer& slot : Slots) {
        if (!(to.Slots >> slot.Index & 1) || slot.Terminal == PeerState::NoTerminal) continue;
        if (slot.IsEnabled)
            Send(slot, frame);
        else if (slot.Withheld.size() < MostWithheld)
            slot.Withheld.push_back(frame);
    }
}

void _CPosServer::Enable(_CPosPeer& peer) {
    if (peer.Withheld.size() == MostWithheld) return SendAway(peer); // it has missed too much: it logs on anew
    peer.IsEnabled = true;
    for (LinkFrame& frame : std::exchange(peer.Withheld, {})) Send(peer, std::move(frame));
}

void _CPosServer::Tell(Audience to, BillKey key, Net::News news, const TrackRecord* bill, uint32_t value) {
    const Bytes more = bill ? BytesOf(*bill) : Bytes();
    // For a closed bill the length field carries ListVersion, even if a record follows; for other
    // news it is the number of bytes that follow, 0 without a bill.
    const auto length = static_cast<uint16_t>(news == Net::News::Closed ? ListVersion : more.size());
    Push(to, NewsFrame({key.Kind, key.Number, news, length}, more, value));
}

void _CPosServer::TellLock(Audience to, BillKey key) {
    const TrackLockEntry* entry = Locks.Of(key);
    if (entry) Push(to, NewsFrame({key.Kind, key.Number, Net::News::Locked, sizeof *entry}, BytesOf(*entry), 0));
}

void _CPosServer::Forget(_CPosPeer& peer) {
    // Just the PeerState part is cleared; link, index and visit stay. From here on SlotOf no
    // longer finds the till, which is how Relays_Watch sees that it has gone.
    const PeerState was = std::exchange<PeerState>(peer, {});
    if (was.Terminal == PeerState::NoTerminal) return;
    Closings_Watch(*this); // before the till can be back
    Relays_Watch(*this);
    Locks_End(*this, was.Terminal);
    Session_End(*this, was);
}

void _CPosServer::SendAway(_CPosPeer& peer) {
    // An entry without an answer would be taken as still at work, and the till's repeat would stay
    // parked for good. The terminal must be read before Forget clears it.
    if (peer.Parked && peer.Parked->Head.Request) Numbered.erase(peer.Terminal); // it never happens
    peer.Link.Close();
    peer.Parked.reset();
    peer.Visit++;
    Forget(peer);
}

bool _CPosServer::IsBusy(BillKey bill) const {
    const auto isIt = [&](const OpenClosing& closing) {
        // Both keys go through WholeTable first, so a closing counts for every key that gives the
        // same table.
        return WholeTable({closing.Bill.Kind, closing.Bill.Number}) == WholeTable(bill);
    };
    return HasWork(bill) || std::ranges::any_of(Closings, isIt);
}
