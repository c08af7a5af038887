// The server of a shop: one thread that answers up to 32 tills, its own among them, one request at a time.
#pragma once

#include "data/records/Printers.h"
#include "link/protocol/Admission.h"
#include "link/protocol/BillCommands.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/LockList.h"
#include "net/server/DrinkQueue.h"
#include "net/server/LastOrders.h"
#include "net/server/PrintWorker.h"

#include <atomic>
#include <deque>
#include <list>
#include <map>

bool PosServer_Start(); // once all books are open
void PosServer_Stop();
inline std::atomic<uint32_t> HotelPauseMs = 60'000; // between two tries to reach one that fell silent

// What the server knows of a till, and what that holds. All of it ends with the connection.
struct PeerState {
    static constexpr uint8_t NoTerminal = 255;

    uint8_t Terminal = NoTerminal;
    bool IsEnabled = false;
    std::vector<LinkFrame> Withheld; // what happened since it logged on, until it is ready for it
    uint16_t ClaimedTable = Net::ClaimDataTable::Release;
    Net::ClaimDocument::Question Document{};
    uint8_t Number = 0; // of a fiscal printer's port
    uint16_t Account = 0;
    bool ShowsLastBill = false;
    bool HasClosedGate = false, RunsZReport = false, HasStoppedMail = false;
    std::optional<Net::ClosedPeriod> EndsPeriod; // the others begin the next one when the books have
    std::vector<uint64_t> Records;
    std::vector<PrinterRecord> Printers; // that it was told of at its log-on
    std::vector<Buffer> Sheet;           // what has come of it
    bool HasSentClone = false;
    bool HasDispenser = false;
};

// Where an answer goes, also much later.
struct Asker {
    uint8_t Slot = 0;
    uint32_t Visit = 0;
    uint16_t Tag = 0;
    uint8_t Terminal = PeerState::NoTerminal;
    uint16_t Request = 0;
};

struct _CPosPeer : PeerState {
    bool IsOwnTill() const; // it shares the server's files
    Asker AskerOf(const PosLinkHeader& asked) const { return {Index, Visit, asked.Tag, Terminal, asked.Request}; }

    _CPosLink Link;
    uint8_t Index = 0;
    uint32_t Visit = 0; // counts the connections
    uint32_t LastHeard = 0;
    std::optional<LinkFrame> Parked; // a request that has to wait; so do all behind it
    uint32_t ParkedSince = 0;
};

// The last numbered request of a till: when it misses the answer it asks again.
struct NumberedRequest {
    Asker From;
    std::optional<LinkFrame> Answer{};
};

struct Audience { // one bit a slot
    uint32_t Slots;
    Audience operator-(Audience other) const { return {Slots & ~other.Slots}; }
};
constexpr Audience Everyone{0xFFFFFFFF};
inline Audience Only(const _CPosPeer& peer) { return {uint32_t{1} << peer.Index}; }
inline Audience AllBut(const _CPosPeer& peer) { return Everyone - Only(peer); }

class ClosedBill;
enum class ClosingStep : uint8_t { Number, Paper };

// A bill on its way to a document, while the till that prints it has its turn.
struct OpenClosing {
    TrackRecord Bill;
    uint8_t AskedBy, Target;                    // tills
    uint32_t AskerLogOns = 0, TargetLogOns = 0; // when it was asked for
    ClosingStep Waits = ClosingStep::Number;
    uint32_t Since = 0;
    std::shared_ptr<ClosedBill> Signed{}; // from now on it is a sale, unless its till says that it did not print
};

struct ClosedDocument {
    std::array<uint32_t, 3> Name; // till, type and number
    uint32_t Date, Time;          // when it was closed
};

// A request that another till answers.
struct OpenRelay {
    Asker From;
    uint16_t Command;
    uint8_t AskedBy, Target;
    uint32_t Since;
    NodeId Terminal; // whose order it is
    uint16_t Order;  // 0: it has no number
};

class _CPosServer {
public:
    _CPosServer();
    ~_CPosServer();
    void Turn(); // waits for something to do, and does it
    void Wake();

    _CPosPeer* SlotOf(uint8_t terminal);
    Audience Till(uint8_t terminal);
    void Answer(const Asker&, LinkFrame);
    void Push(Audience, const LinkFrame&);
    template<class C>
    void Push(Audience to, const typename C::Question& question = {}, const typename C::Data& data = {}) {
        Push(to, Net::FrameOf<C>(question, data));
    }
    void Tell(Audience, BillKey, Net::News, const TrackRecord* = nullptr, uint32_t value = 0);
    void TellLock(Audience, BillKey);

    void Enable(_CPosPeer&);
    void Forget(_CPosPeer&);   // as if it had just connected
    void SendAway(_CPosPeer&); // and ends the connection

    bool IsBusy(BillKey) const; // its table is being printed or closed
    bool HasWork(BillKey bill) const { return Printer.Has(bill) || Hotel.Has(bill); }

    std::array<_CPosPeer, 32> Slots;
    TrackLockList Locks;
    PrintWorker Printer, Hotel; // which may not answer for long: the kitchen must not wait for it
    std::list<OpenClosing> Closings;
    std::list<OpenRelay> Relays;
    std::map<uint8_t, TrackRecord> Unheard; // parts that came back while their tills were away
    std::deque<ClosedDocument> LastClosed;
    std::array<uint32_t, 256> LogOns{}; // so far, of each till
    LastOrders Orders;
    DrinkQueue Drinks;
    uint16_t ListVersion = 0; // counter sales of the day
    _CPosLink Service;        // a tool that hears of all changes of the master data
    const NodeId Node;

private:
    void Listen();
    void Accept();
    bool ServeOne(_CPosPeer&);
    bool IsRepeated(_CPosPeer&, const LinkFrame&);
    void Watch(_CPosPeer&);
    void Send(_CPosPeer&, LinkFrame);
    void WaitForWork();

    const bool HasTools = PosLink_AdmitsTools();
    std::optional<TcpListener> Door, ServiceDoor;
    const Handle Woken;
    std::map<uint8_t, NumberedRequest> Numbered; // by till
    bool HasMore = false;
};
