#include "handheld/stations/IwrapMux.h"

#include "core/Stringx.h"
#include "core/Trace.h"
#include "core/ports/Route.h"

namespace {

constexpr int MostFrameData = 90, FramePauseMs = 2, CommandPauseMs = 10;
constexpr int FrameRestMs = 4000, BridgeMs = 5000, QueryMs = 6000, ListMs = 30000;

bool IsLink(int link) { return link >= 0 && link < IwrapLinks; }

// The module counts in slots of 0.625 ms.
std::string Slots(int ms) {
    char text[16];
    std::snprintf(text, sizeof text, "%X", ms * 8 / 5);
    return text;
}

} // namespace

_CIWrapTarn_MuxToTcp::~_CIWrapTarn_MuxToTcp() {
    Stop();
    Handle_Close(Stopped);
}

void _CIWrapTarn_MuxToTcp::Note(const char* method, const char* form, Args args, TraceLevel level) const {
    if (!Tracing.Wants(TraceClass::Multiplexer, level)) return;
    Trace(TraceClass::Multiplexer, level, Stringx("_CIWrapTarn_MuxToTcp::|s", {method}).CStr(),
          Stringx("|2# |||s", {Id, form}).CStr(), args);
}

void _CIWrapTarn_MuxToTcp::SetForward(const NetAddress& address) {
    const Held held(Guard);
    Forward = address;
}

int _CIWrapTarn_MuxToTcp::SetMaxFrameData(int bytes) {
    return FrameData.exchange(bytes < 1 || bytes > MostFrameData ? MostFrameData : bytes);
}

bool _CIWrapTarn_MuxToTcp::Start() {
    if (Running || Channel.GetRxEvent() == NoHandle) return Running;
    Sockets.fill(NoHandle);
    Event_Reset(Stopped);
    Running = true;
    Poller = std::thread([this] { Thr_ChPoll(); });
    return true;
}

bool _CIWrapTarn_MuxToTcp::Stop() {
    if (!Running) return false;
    Event_Set(Stopped);
    Poller.join();
    for (int link = 0; link < IwrapLinks; link++) Unbridge(link);
    const std::scoped_lock held(Sending, Guard);
    Running = false;
    Links = {};
    Changed.notify_all();
    return true;
}

bool _CIWrapTarn_MuxToTcp::SendFrame(const MuxFrame& frame) {
    const Held held(Sending);
    if (!Running) return false;
    if (frame.Link == ControlLink) {
        if (const int pause = NextCommand.Left()) Thread_Sleep(pause);
        NextCommand = Deadline(CommandPauseMs);
    }
    if (Channel.Write(frame.Wire())) return true;
    Note("SendFrame", "Send frame over serial channel Error, Connection ID = %d", {frame.Link}, TraceLevel::Error);
    return false;
}

bool _CIWrapTarn_MuxToTcp::SendCommand(std::string_view text) {
    return SendFrame({ControlLink, Buffer(text.begin(), text.end())});
}

template<class F> bool _CIWrapTarn_MuxToTcp::Await(int ms, F done) {
    std::unique_lock held(Guard);
    Changed.wait_for(held, std::chrono::milliseconds(ms), [&] { return !Running || done(); });
    return done();
}

template<class T> std::optional<T> _CIWrapTarn_MuxToTcp::Query(const char* command, std::optional<T>& answer, int ms) {
    const Held asking(Asking);
    {
        const Held held(Guard);
        answer.reset();
    }
    if (!SendCommand(command) || !Await(ms, [&] { return answer.has_value(); })) return std::nullopt;
    const Held held(Guard);
    return answer;
}

std::optional<uint64_t> _CIWrapTarn_MuxToTcp::GetBthMAC() { return Query("SET", Address, QueryMs); }
std::optional<std::string> _CIWrapTarn_MuxToTcp::GetBthName() { return Query("SET", Name, QueryMs); }
std::optional<std::vector<IwrapLinkRecord>> _CIWrapTarn_MuxToTcp::ListBthLinks() { return Query("LIST", List, ListMs); }

bool _CIWrapTarn_MuxToTcp::SetBthName(const std::string& name, bool reset) {
    if (!BtName_IsSafe(name)) return false;
    return GetBthName() == name || (SendCommand("SET BT NAME " + name) && (!reset || SendCommand("RESET")));
}

bool _CIWrapTarn_MuxToTcp::SetPageMode(bool connectable, bool visible, int ms) {
    return SendCommand(Stringx("SET BT PAGEMODE |i |s 1", {2 * connectable + visible, Stringx(Slots(ms))}).View());
}

bool _CIWrapTarn_MuxToTcp::SetRole(int policy, int supervisionMs) {
    return policy >= 0 && policy <= 3 &&
           SendCommand(Stringx("SET BT ROLE |i F |s", {policy, Stringx(Slots(supervisionMs))}).View());
}

bool _CIWrapTarn_MuxToTcp::SetPower(int usual, int most, int inquiry) {
    return SendCommand(Stringx("SET BT POWER |-l |l |l", {usual, most, inquiry}).View());
}

bool _CIWrapTarn_MuxToTcp::SetPioDirection(uint8_t mask, uint8_t value) {
    return SendCommand(Stringx("PIO SETDIR |h |h", {mask, value}).View()) &&
           SendCommand(Stringx("PIO SETBIAS |h |h", {mask, value}).View());
}

bool _CIWrapTarn_MuxToTcp::SetPio(uint8_t mask, uint8_t value) {
    return SendCommand(Stringx("PIO SET |h |h", {mask, value}).View());
}

bool _CIWrapTarn_MuxToTcp::CloseBthConn(int link) {
    if (!IsLink(link)) return false;
    {
        const Held held(Guard);
        Links[link] = {.Closing = true};
    }
    return SendCommand("CLOSE " + std::to_string(link));
}

int _CIWrapTarn_MuxToTcp::CountIncomingLinks() {
    const Held held(Guard);
    return static_cast<int>(
        std::ranges::count_if(Links, [](const Link& link) { return link.Connected && !link.Outgoing; }));
}

bool _CIWrapTarn_MuxToTcp::CallBthDevice(uint64_t address, const NetAddress& forward, int replyMs, int closeMs,
                                         bool closeExisting) {
    if (closeExisting) {
        const auto links = ListBthLinks();
        if (!links) return false;
        for (const IwrapLinkRecord& link : *links) {
            if (link.Peer != address) continue;
            Note("CallBthDevice", "Already connected to BthDev - LinkId = %d\n", {link.Link});
            CloseBthConn(link.Link);
        }
    }
    const Held asking(Asking);
    if (!Await(closeMs, [&] { return std::ranges::none_of(Links, &Link::Closing); })) {
        Note("CallBthDevice", "RETURN FALSE - timeout wait for NoCarrierReceived for Closed conn.", {},
             TraceLevel::Error);
        return false;
    }
    {
        const Held held(Guard);
        Calling = Call{forward};
    }
    if (SendCommand("CALL " + BtAddress_Text(address, true) + " 1101 RFCOMM") &&
        Await(replyMs, [&] { return Calling->Link >= 0; }))
        Await(replyMs, [&] { return Calling->Result != CallResult::Waiting; });
    const Held held(Guard);
    const Call call = *std::exchange(Calling, std::nullopt);
    if (call.Result == CallResult::Ok)
        Note("CallBthDevice", "completed Result OK - Link ID = %d", {call.Link});
    else
        Note("CallBthDevice", "completed Result ERROR = %d - Link ID = %d",
             {static_cast<int>(call.Result) - 1, call.Link}, TraceLevel::Error);
    return call.Result == CallResult::Ok;
}

void _CIWrapTarn_MuxToTcp::Thr_ChPoll() {
    MuxFrameReader reader;
    for (Deadline frameRest(FrameRestMs);;) {
        std::vector<Handle> handles{Stopped, Channel.GetRxEvent()};
        std::ranges::copy_if(Sockets, std::back_inserter(handles), [](Handle socket) { return socket != NoHandle; });
        const int woken = Wait_Objects(handles, false, 500);
        if (woken == 0) return;
        uint8_t bytes[2048];
        const size_t count = Channel.Read(bytes);
        if (count == 0 && woken == 1 && Deadline(20).WaitFor(Stopped))
            return; // the channel is dead, its owner will see
        if (count == 0 && frameRest.IsOver() && reader.GiveUpFrame())
            Note("Thr_ChPoll", "Timeout waiting for data!\n", {}, TraceLevel::Error);
        if (count != 0) frameRest = Deadline(FrameRestMs);
        reader.Take({bytes, count});
        while (const auto frame = reader.Next()) Deliver(*frame);
        ForwardFromSockets();
    }
}

void _CIWrapTarn_MuxToTcp::ForwardFromSockets() {
    for (uint8_t link = 0; link < IwrapLinks; link++) {
        const int waiting = Sockets[link] == NoHandle ? 0 : Line_Waiting(Sockets[link]);
        if (waiting < 0) {
            Note("Thr_ChPoll", "TCP Connection %d Closed , closing BTH connection!\n", {link});
            Unbridge(link);
            CloseBthConn(link);
        } else if (waiting > 0) {
            MuxFrame frame{link, Buffer(std::min<int>(waiting, FrameData))};
            frame.Data.resize(Line_Read(Sockets[link], frame.Data));
            SendFrame(frame);
            Thread_Sleep(FramePauseMs);
        }
    }
}

void _CIWrapTarn_MuxToTcp::Deliver(const MuxFrame& frame) {
    if (frame.Link == ControlLink) return ParseIncomingControlFrame(IwrapLine(frame.Data));
    if (!IsLink(frame.Link)) return Note("Thr_ChPoll", "INVALID LINK ID discard frame\n", {}, TraceLevel::Error);
    if (Sockets[frame.Link] == NoHandle) return;
    if (Line_Waiting(Sockets[frame.Link]) < 0) {
        std::unique_lock held(Guard);
        const bool isOutgoing = Links[frame.Link].Outgoing;
        const NetAddress forward = Forward;
        held.unlock();
        if (isOutgoing) return; // a printer's last words are nothing for those who serve handhelds
        Note("Thr_ChPoll", "Try Reconnect: %d\n", {frame.Link});
        if (!Bridge(frame.Link, forward, false)) return;
    }
    Line_Write(Sockets[frame.Link], frame.Data, BridgeMs);
}

void _CIWrapTarn_MuxToTcp::ParseIncomingControlFrame(const IwrapLine& line) {
    const std::string first = line.Word(0);
    if (first == "RING") OnRing(line.Number(1));
    if (first == "CONNECT") OnConnect(line.Number(1));
    if (first == "NO") OnNoCarrier(line.Number(2));
    const Held held(Guard);
    if (first == "LIST") OnList(line);
    if (first == "CALL" && Calling && Calling->Link < 0 && IsLink(line.Number(1))) Calling->Link = line.Number(1);
    if (first == "SET" && line.Word(1) == "BT" && line.Word(2) == "BDADDR") Address = BtAddress_Parse(line.Word(3));
    if (first == "SET" && line.Word(1) == "BT" && line.Word(2) == "NAME") Name = line.From(3).substr(0, 255);
    Changed.notify_all();
}

void _CIWrapTarn_MuxToTcp::OnRing(int link) {
    if (!IsLink(link))
        return Note("ParseIncomingControlFrame", "RING TOKEN: INVALID CON ID %d\n", {link}, TraceLevel::Error);
    const bool isFull = MostIncoming != IwrapLinks && CountIncomingLinks() >= MostIncoming;
    std::unique_lock held(Guard);
    const NetAddress forward = isFull ? NetAddress{} : Forward;
    held.unlock();
    Bridge(link, forward, false);
}

void _CIWrapTarn_MuxToTcp::OnConnect(int link) {
    std::unique_lock held(Guard);
    const std::optional<Call> call = Calling;
    held.unlock();
    if (call && IsLink(link) && call->Link == link)
        return EndCall(link, Bridge(link, call->Forward, true) ? CallResult::Ok : CallResult::NoForwardConnection);
    Note("ParseIncomingControlFrame", "TRAP: iWrap BUG -> CONNECTION ABORTED (%d)", {link}, TraceLevel::Error);
    CloseBthConn(link);
    if (call) EndCall(call->Link, CallResult::Aborted);
}

void _CIWrapTarn_MuxToTcp::OnNoCarrier(int link) {
    if (!IsLink(link)) return;
    Note("ParseIncomingControlFrame", "Close Conn: %d\n", {link});
    EndCall(link, CallResult::NoCarrier);
    Unbridge(link);
    const Held held(Guard);
    Links[link] = {};
}

// A link that the module doesn't list is gone, even when the word of that got lost.
void _CIWrapTarn_MuxToTcp::OnList(const IwrapLine& line) {
    if (line.Word(2).empty()) {
        Listed.clear();
        ListLinesDue = line.Number(1);
    } else if (ListLinesDue > 0) {
        ListLinesDue--;
        if (IsLink(line.Number(1))) Listed.push_back(line.AsLinkRecord());
    } else {
        return;
    }
    if (ListLinesDue != 0) return;
    List = Listed;
    for (int link = 0; link < IwrapLinks; link++)
        if (!std::ranges::count(Listed, link, &IwrapLinkRecord::Link)) Links[link].Closing = false;
}

bool _CIWrapTarn_MuxToTcp::Bridge(int link, const NetAddress& forward, bool outgoing) {
    Unbridge(link);
    if (forward.Port != 0) Sockets[link] = Net_OpenLine(forward, BridgeMs);
    if (Sockets[link] == NoHandle) {
        CloseBthConn(link);
        return false;
    }
    const Held held(Guard);
    Links[link] = {.Connected = true, .Outgoing = outgoing};
    return true;
}

void _CIWrapTarn_MuxToTcp::Unbridge(int link) {
    if (Sockets[link] != NoHandle) Line_Close(std::exchange(Sockets[link], NoHandle));
}

void _CIWrapTarn_MuxToTcp::EndCall(int link, CallResult result) {
    const Held held(Guard);
    if (Calling && link >= 0 && Calling->Link == link && Calling->Result == CallResult::Waiting)
        Calling->Result = result;
}
