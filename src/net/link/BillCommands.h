// Commands about open bills: who works on them, what is ordered, how they are closed.
#pragma once

#include "net/link/SessionCommands.h"

struct ChronoRecord;

namespace Net {

struct OneBill {
    uint16_t Number;
    uint8_t Kind;
};
struct OneWaiter {
    uint16_t Waiter;
};

// What the server tells of bills

enum class News : uint32_t {
    Changed = 2,
    Locked = 3,
    Released = 5,
    Closed = 6,
    CloseHere = 10,
    NumberedOrder = 11, // of a handheld, in front of its bill
    PrebillHere = 13,
    JobEnded = 14,
    NumberedBill = 15,
    ClosedByYou = 16,
    GoneForYou = 17,
    SettleHere = 18,
    Prebilled = 19,
    Gone = 22,
    HotelRefused = 24,
    HotelNothing = 25,
    AlarmOver = 26
};
struct [[gnu::packed]] TrackUpdateRecord {
    uint8_t Kind;
    uint16_t Number;
    News Code;
    uint16_t Length; // of what follows; news of a closed bill may carry the list version here
};
static_assert(sizeof(TrackUpdateRecord) == 9);

struct BillNews : Notice<4096> {
    using Question = OneNumber;
    using Data = Block<PosLinkHeader::MostData>; // update records, each with what its code calls for
};
struct ListVersion : Notice<4119> {
    using Question = OneNumber;
};

// Locks

struct ReleaseBill : Notice<269> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
        uint8_t IsAudited;
    };
};
struct DropBill : Notice<288> {
    using Question = OneBill;
};
struct ReleaseWaiter : NetCommand<304, 304, 10> {
    using Question = OneWaiter;
};
struct WaiterBusy : NetCommand<322> {
    enum : uint32_t { Busy = 3, Free = 5 };
    using Question = OneWaiter;
    using Answer = OneNumber;
};
struct QueryBill : NetCommand<316> {
    enum : uint32_t { NotSplit = 23 };
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
    };
    using Answer = OneNumber; // NotSplit, or as for opening
};
struct StopCourseTimer : NetCommand<324> {
    struct Question {
        uint16_t Number, : 16;
        uint8_t Kind;
    };
};

// Opening, storing, moving

struct OpenBill : NetCommand<257, 4097, 13> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
        uint8_t SignsIn;
        char Letter;
    };
    struct Answer {
        uint32_t Decision, Number;
    };
    using AnswerData = Maybe<TrackRecord>;
};
struct SaveBill : NetCommand<258, 258, 20> { // answered only when it checks the stock
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
        uint8_t ChecksStock : 1, Releases : 1;
    };
    using Data = Maybe<TrackRecord>; // none: the till drops it
    using AnswerData = Maybe<TrackRecord>;
};

struct [[gnu::packed]] TransferTarget {
    uint8_t Kind;
    uint16_t Number;
    uint8_t Zero[10];
    uint16_t SplitId;
};
static_assert(sizeof(TransferTarget) == 15);

struct Moved {
    uint32_t Result, To;
};
struct PrepareTransfer : NetCommand<260, 4102> {
    struct Question {
        uint16_t Number, To;
        uint8_t Kind : 7, ChecksSource : 1, ToKind;
        uint16_t Waiter;
    };
    using Data = TransferTarget;
    using Answer = Moved;
};
struct TransferBill : NetCommand<261, 4102> {
    struct Question {
        uint16_t Number, To;
        uint8_t Kind, ToKind;
        uint16_t Waiter;
    };
    using Data = Maybe<TrackRecord>; // none: as the server has it
    using Answer = Moved;
    using AnswerData = Maybe<StoredTrack>;
};
struct MoveRows : NetCommand<271, 4102> {
    struct Question {
        uint16_t Number, To;
        uint8_t Kind : 4, ToKind : 4, RemovesSource;
        uint16_t Waiter;
    };
    using Data = Maybe<TrackRecord>;
    using Answer = Moved;
};
struct NoteSplitOff : NetCommand<399> { // before a part of the table is paid or moved: what is left then
    struct Question {
        uint32_t OpenDate, OpenTime; // of the part
    };
    using Data = Maybe<TrackRecord>; // none: only asks. An older server doesn't know this, and says nothing
};
struct EraseBills : NetCommand<262> { // answered by a refusal, or by the notices that all tills get
    enum : uint32_t { OperatorIsBusy = 0xF001 };
    struct Question {
        uint8_t Kinds, : 8; // one bit each
        uint16_t : 16, Operator;
    };
    using Answer = OneNumber;
};
struct BillsErased : Notice<262> {
    struct Question {
        uint32_t Erased, Operator; // the kind
    };
};

// Linked tables, split bills

struct [[gnu::packed]] DissolvedTrack {
    uint16_t Head;
    uint8_t Kind, Zero;
    uint32_t Member; // 0: the head itself
};
static_assert(sizeof(DissolvedTrack) == 8);

template<uint16_t Code> struct TableLink : NetCommand<Code> {
    struct Question {
        uint8_t Kind, : 8;
        uint16_t Waiter, Count;
    };
    using Data = Many<uint16_t, 4096>; // the head first
    using Answer = OneNumber;          // 1 done; of ClearLinks: how many follow
    using AnswerData = Many<DissolvedTrack, 4096>;
};
using LinkTables = TableLink<290>;
using UnlinkTables = TableLink<294>;
using ClearLinks = TableLink<298>;
struct LinksCleared : Notice<4114> {
    using Question = OneNumber;
    using Data = Many<DissolvedTrack, 4096>;
};

struct SplitBill : NetCommand<315> { // the answer's value is the number that the parts share
    struct Question {
        uint16_t Number;
        uint8_t Kind, Parts;
    };
};
struct BillWasSplit : Notice<4121> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, Parts;
        uint16_t Serial;
    };
};
struct PartsOfBill {
    uint16_t Number;
    uint8_t Kind;
    uint32_t Parts; // one bit each
};
struct RejoinSplit : NetCommand<317> {
    using Question = PartsOfBill;
    struct Answer {
        uint32_t Number, Parts; // 0: refused
    };
    using AnswerData = Maybe<TrackRecord>;
};
struct BillWasRejoined : Notice<4122> {
    using Question = PartsOfBill;
    using Data = TrackRecord;
};

// Orders

struct OrderBill : NetCommand<265, 265, 20> { // answered only when it checks the stock
    struct Question {
        uint16_t Number;
        uint8_t Kind, Terminal;
        uint16_t Waiter;
        uint8_t Document, ChecksStock;
    };
    using Data = TrackRecord;
    using AnswerData = Maybe<TrackRecord>;
};
struct NextCourse : NetCommand<267> {
    struct Question {
        uint16_t Number;
        uint8_t Kind;
        uint32_t Value;
    };
};
struct SaveAndFetch : NetCommand<287, 287, 38> {
    struct Question {
        uint16_t Number;
        uint8_t UnderKind, : 8; // beyond the kinds: it is only printed
        uint16_t Waiter;
        uint8_t Ticket; // 247: the kitchen gets it all once more
    };
    using Data = TrackRecord;
    using Answer = OneNumber; // the printers that failed
    using AnswerData = TrackRecord;
};
struct StoreBill : NetCommand<300, 300, 38> {
    using Data = TrackRecord;
};

// Closing

struct BillClosed : Notice<259> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, IsFinal;
        uint16_t Waiter;
        uint8_t Document, TextStore;
    };
    using Data = TrackRecord;
};
struct VoidBill : NetCommand<263> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, PrintsFirst;
        uint16_t Waiter;
        uint8_t Reason;
    };
    using Data = TrackRecord;
};
struct SettleAt : NetCommand<280, 280, 50> { // the header names the till that waits
    struct Question {
        uint32_t Value;
        uint8_t Terminal;
    };
    using Data = TrackRecord;
};
struct SettleDone : Notice<281> {    // the header names the till that waits
    using Data = Maybe<TrackRecord>; // none: it failed
};

constexpr size_t HandheldOrderSize = 4976;
struct Route {
    uint16_t Number;
    uint8_t Kind, Terminal; // the till to ask when no range of tables names one
    uint16_t Operator;
    uint8_t Document;
    uint8_t HasOrder : 1; // a handheld's order, behind which the server puts its bill
    uint8_t EndsBill : 1, : 1, IsNumbered : 1, IsNotFiled : 1;
};
using RouteData = Block<17944>;
struct CloseAtRoute : NetCommand<266> { // the header names the till that waits, as do the next three
    using Question = Route;
    using Data = RouteData;
};
struct RouteRelay : Notice<4123> {
    using Question = Route;
    using Data = RouteData;
};
struct RouteClosed : Notice<309> {
    using Question = Route;
    using Data = RouteData;
};
struct CloseAtRouteDone : Notice<268> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t : 16;
        uint8_t Document, HasRest;
    };
    using Data = Then<TrackRecord, Maybe<TrackRecord>>; // what was closed, what stays open
};

struct JobFailed : Notice<270> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Document, Terminal;
    };
};
struct PrebillDone : Notice<283> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
        uint8_t IsPrinted, TellsAll;
    };
    using Data = TrackRecord;
};

// The numbers of documents

struct PrintAtTerminal : Notice<4124> {
    struct Question {
        uint16_t Operator, Document, Number;
        uint8_t Kind, IsTraining;
    };
};
struct DocumentNumbered : Notice<308> {
    struct Question {
        uint16_t Operator, Number;
        uint32_t Value : 23; // the document's number, or the printer that failed
        uint32_t HasFailed : 1, Kind : 8;
    };
};
struct NumberDocument : NetCommand<310> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, Operator;
    };
    using AnswerData = Block<65535>; // for the handheld's printer
};

struct [[gnu::packed]] LastDocument {
    uint8_t Terminal;
    uint16_t Type;
    uint32_t Number;
};
static_assert(sizeof(LastDocument) == 7);

struct GetDocCounters : NetCommand<320> {
    static constexpr size_t Most = 292;
    using AnswerData = Many<LastDocument, Most>;
};
struct NextCounter : NetCommand<337, 337, 38> {
    using Answer = OneNumber;
};

// Histories

constexpr size_t MostChronoEvents = 65535 / 15;
using Chronology = Many<ChronoRecord, MostChronoEvents>;
struct AddChronology : NetCommand<332, 332, 10> {
    using Question = OneBill;
    using Data = Chronology;
};
struct GetChronology : NetCommand<331> {
    struct Question {
        uint16_t Number;   // of the open bill; with a document the till that issued it
        uint16_t Document; // 0: an open bill
        uint32_t Stamp : 24, Kind : 8;
    };
    using AnswerData = Chronology;
};
struct ReopenChronology : NetCommand<333, 333, 50> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, Terminal;
        uint32_t Stamp : 24, Document : 8;
    };
};

} // namespace Net
