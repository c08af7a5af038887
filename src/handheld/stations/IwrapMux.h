// A Bluetooth module that carries its commands and up to nine links over one channel. Each link is bridged to a TCP
// connection of its own, so that a handheld or a printer looks like any other peer on the network.
#pragma once

#include "core/Trace.h"
#include "core/ports/CommDevice.h"
#include "core/ports/Deadline.h"
#include "handheld/stations/IwrapReplies.h"
#include "platform/Socket.h"

class _CIWrapTarn_MuxToTcp {
public:
    explicit _CIWrapTarn_MuxToTcp(_CCommDevice& channel) : Channel(channel) {}
    ~_CIWrapTarn_MuxToTcp();

    void SetForward(const NetAddress&); // of links that others make; port 0: they are refused
    int SetMaxFrameData(int bytes);     // gives the former number
    void SetMaxIncomingLinks(int links) { MostIncoming = links; }
    bool Start(); // on an open channel
    bool Stop();
    bool IsRunning() const { return Running; }

    bool CallBthDevice(uint64_t address, const NetAddress& forward, int replyMs, int closeMs,
                       bool closeExisting = true);
    bool CloseBthConn(int link);
    std::optional<std::vector<IwrapLinkRecord>> ListBthLinks();
    int CountIncomingLinks();

    std::optional<uint64_t> GetBthMAC();
    std::optional<std::string> GetBthName();
    bool SetBthName(const std::string&, bool reset);
    bool SetPageMode(bool connectable, bool visible, int ms);
    bool SetRole(int policy, int supervisionMs);
    bool SetPower(int usual, int most, int inquiry);
    bool SetPioDirection(uint8_t mask, uint8_t value);
    bool SetPio(uint8_t mask, uint8_t value);

private:
    enum class CallResult { Waiting, Ok, NoCarrier, NoForwardConnection, Aborted };
    struct Link {
        bool Connected = false, Outgoing = false;
        bool Closing = false; // until the module says that it is gone
    };
    struct Call {
        NetAddress Forward;
        int Link = -1; // that the module has given it
        CallResult Result = CallResult::Waiting;
    };

    bool SendCommand(std::string_view);
    bool SendFrame(const MuxFrame&);
    template<class F> bool Await(int ms, F done);
    template<class T> std::optional<T> Query(const char* command, std::optional<T>& answer, int ms);
    void Note(const char* method, const char* form, Args = {}, TraceLevel = TraceLevel::Info) const;

    // On the polling thread, which alone touches the sockets
    void Thr_ChPoll();
    void ForwardFromSockets();
    void Deliver(const MuxFrame&);
    void ParseIncomingControlFrame(const IwrapLine&);
    void OnRing(int link);
    void OnConnect(int link);
    void OnNoCarrier(int link);
    void OnList(const IwrapLine&);
    bool Bridge(int link, const NetAddress&, bool outgoing);
    void Unbridge(int link);
    void EndCall(int link, CallResult);

    static inline std::atomic<int> Count = 0;
    const int Id = ++Count; // in the trace
    _CCommDevice& Channel;
    std::atomic<int> FrameData = 90, MostIncoming = IwrapLinks;
    std::atomic<bool> Running = false;
    const Handle Stopped = Event_Create(false, true);
    std::thread Poller;
    std::array<Handle, IwrapLinks> Sockets{};

    Lock Asking;  // one question or call at a time
    Lock Sending; // frames go out whole
    Deadline NextCommand{0};

    Lock Guard; // of all that follows
    std::condition_variable Changed;
    NetAddress Forward{};
    std::array<Link, IwrapLinks> Links;
    std::optional<Call> Calling;
    std::optional<uint64_t> Address;
    std::optional<std::string> Name;
    std::optional<std::vector<IwrapLinkRecord>> List;
    std::vector<IwrapLinkRecord> Listed; // so far
    int ListLinesDue = 0;
};
