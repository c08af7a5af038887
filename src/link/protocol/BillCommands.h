// Commands about open bills: who works on them, what is ordered, how they are closed.
#pragma once

#include "link/protocol/SessionCommands.h"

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
    NumberedOrder = 11, // from an older server: a handheld's order, and its bill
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

struct BillNews : Notice<PLK_DATA_REPLY> {
    using Question = OneNumber;
    using Data = Block<PosLinkHeader::MostData>; // update records, each with what its code calls for
};
struct ListVersion : Notice<PLK_LIST_VERSION> {
    using Question = OneNumber;
};

// Locks

struct ReleaseBill : Notice<PLK_RELEASE_TRACK> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
        uint8_t IsAudited;
    };
};
struct DropBill : Notice<PLK_DROP_TRACK> {
    using Question = OneBill;
};
struct ReleaseWaiter : NetCommand<PLK_RELEASE_WAITER, PLK_RELEASE_WAITER, 10> {
    using Question = OneWaiter;
};
struct WaiterBusy : NetCommand<PLK_WAITER_BUSY> {
    enum : uint32_t { Busy = 3, Free = 5 };
    using Question = OneWaiter;
    using Answer = OneNumber;
};
struct QueryBill : NetCommand<PLK_TRACK_QUERY> {
    enum : uint32_t { NotSplit = 23 };
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
    };
    using Answer = OneNumber; // NotSplit, or as for opening
};
struct StopCourseTimer : NetCommand<PLK_STOP_COURSE_TIMER> {
    struct Question {
        uint16_t Number, : 16;
        uint8_t Kind;
    };
};

// Opening, storing, moving

struct OpenBill : NetCommand<PLK_OPEN_TRACK, PLK_TRACK_REPLY, 13> {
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
struct SaveBill : NetCommand<PLK_SAVE_TRACK, PLK_SAVE_TRACK, 20> { // answered only when it checks the stock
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
struct PrepareTransfer : NetCommand<PLK_PREPARE_TRANSFER, PLK_TRANSFER_REPLY> {
    struct Question {
        uint16_t Number, To;
        uint8_t Kind : 7, ChecksSource : 1, ToKind;
        uint16_t Waiter;
    };
    using Data = TransferTarget;
    using Answer = Moved;
};
struct TransferBill : NetCommand<PLK_TRANSFER_TRACK, PLK_TRANSFER_REPLY> {
    struct Question {
        uint16_t Number, To;
        uint8_t Kind, ToKind;
        uint16_t Waiter;
    };
    using Data = Maybe<TrackRecord>; // none: as the server has it
    using Answer = Moved;
    using AnswerData = Maybe<StoredTrack>;
};
struct MoveRows : NetCommand<PLK_MOVE_ROWS, PLK_TRANSFER_REPLY> {
    struct Question {
        uint16_t Number, To;
        uint8_t Kind : 4, ToKind : 4, RemovesSource;
        uint16_t Waiter;
    };
    using Data = Maybe<TrackRecord>;
    using Answer = Moved;
};
struct NoteSplitOff : NetCommand<PLK_NOTE_SPLIT_OFF> { // before a part of the table is paid or moved: what is left then
    struct Question {
        uint32_t OpenDate, OpenTime; // of the part
    };
    using Data = Maybe<TrackRecord>; // none: only asks. An older server doesn't know this, and says nothing
};
struct WasOrdered : NetCommand<PLK_WAS_ORDERED> { // is a terminal's last order stored? For when its answer was lost
    struct Question {
        uint32_t Order; // the subcode of the frame that brought it
    };
};
struct HasSigned : NetCommand<PLK_HAS_SIGNED> { // the last note of a bill? Not if its disk was put back since
    using Data = TrackRecord;
};
struct EraseBills : NetCommand<PLK_ERASE_TRACKS> { // answered by a refusal, or by the notices that all tills get
    enum : uint32_t { OperatorIsBusy = 0xF001 };
    struct Question {
        uint8_t Kinds, : 8; // one bit each
        uint16_t : 16, Operator;
    };
    struct Refusal {
        uint32_t Value, IsDiskFull; // an older till reads only the first
    };
    using Answer = Refusal;
};
struct BillsErased : Notice<PLK_ERASE_TRACKS> {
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
using LinkTables = TableLink<PLK_LINK_TABLES>;
using UnlinkTables = TableLink<PLK_UNLINK_TABLES>;
using ClearLinks = TableLink<PLK_CLEAR_LINKS>;
struct LinksCleared : Notice<PLK_BILL_LIST> {
    using Question = OneNumber;
    using Data = Many<DissolvedTrack, 4096>;
};

struct SplitBill : NetCommand<PLK_SPLIT_BILL> { // the answer's value is the number that the parts share
    struct Question {
        uint16_t Number;
        uint8_t Kind, Parts;
    };
};
struct BillWasSplit : Notice<PLK_SPLIT_RELAY> {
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
struct RejoinSplit : NetCommand<PLK_REJOIN_SPLIT> {
    using Question = PartsOfBill;
    struct Answer {
        uint32_t Number, Parts; // 0: refused
    };
    using AnswerData = Maybe<TrackRecord>;
};
struct BillWasRejoined : Notice<PLK_REJOIN_RELAY> {
    using Question = PartsOfBill;
    using Data = TrackRecord;
};

// Orders

struct OrderBill : NetCommand<PLK_ORDER_TRACK, PLK_ORDER_TRACK, 20> { // answered only when it checks the stock
    struct Question {
        uint16_t Number;
        uint8_t Kind, Terminal;
        uint16_t Waiter;
        uint8_t Document, ChecksStock;
    };
    using Data = TrackRecord;
    using AnswerData = Maybe<TrackRecord>;
};
struct NextCourse : NetCommand<PLK_NEXT_COURSE> {
    struct Question {
        uint16_t Number;
        uint8_t Kind;
        uint32_t Value;
    };
};
struct SaveAndFetch : NetCommand<PLK_SAVE_AND_FETCH, PLK_SAVE_AND_FETCH, 38> {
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
struct StoreBill : NetCommand<PLK_STORE_TRACK, PLK_STORE_TRACK, 38> {
    using Data = TrackRecord;
};

// The till that has the dispenser

struct PourDrinks : Notice<PLK_POUR> {
    struct Question {
        uint32_t Number, TakesBack; // 1: what it has poured for this bill
    };
    using Data = TrackRecord;
};
struct HasPoured : Notice<PLK_HAS_POURED> { // also said after a log-on, by which the server knows that till
    using Question = OneNumber;             // the last; 0: none since it was switched on
};

// Closing

struct BillClosed : Notice<PLK_TRACK_CLOSED> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, IsFinal;
        uint16_t Waiter;
        uint8_t Document, TextStore;
    };
    using Data = TrackRecord;
};
struct VoidBill : NetCommand<PLK_CLOSE_TRACK> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, PrintsFirst;
        uint16_t Waiter;
        uint8_t Reason;
    };
    using Data = TrackRecord;
};
struct SettleAt : NetCommand<PLK_SETTLE_AT, PLK_SETTLE_AT, 50> { // the header names the till that waits
    struct Question {
        uint32_t Value;
        uint8_t Terminal;
    };
    using Data = TrackRecord;
};
struct SettleDone : Notice<PLK_SETTLE_DONE> { // the header names the till that waits
    using Data = Maybe<TrackRecord>;          // none: it failed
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
struct CloseAtRoute : NetCommand<PLK_CLOSE_AT_ROUTE> { // the header names the till that waits, as do the next three
    using Question = Route;
    using Data = RouteData;
};
struct RouteRelay : Notice<PLK_ROUTE_RELAY> {
    using Question = Route;
    using Data = RouteData;
};
struct RouteClosed : Notice<PLK_ROUTE_CLOSED> {
    using Question = Route;
    using Data = RouteData;
};
struct CloseAtRouteDone : Notice<PLK_CLOSE_AT_ROUTE_DONE> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t : 16;
        uint8_t Document, HasRest;
    };
    using Data = Then<TrackRecord, Maybe<TrackRecord>>; // what was closed, what stays open
};

struct JobFailed : Notice<PLK_JOB_DONE> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Document, Terminal;
    };
};
struct PrebillDone : Notice<PLK_PREBILL_DONE> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, : 8;
        uint16_t Waiter;
        uint8_t IsPrinted, TellsAll;
    };
    using Data = TrackRecord;
};

// The numbers of documents

struct PrintAtTerminal : Notice<PLK_PRINT_AT_TERMINAL> {
    struct Question {
        uint16_t Operator, Document, Number;
        uint8_t Kind, IsTraining;
    };
};
struct DocumentNumbered : Notice<PLK_DOCUMENT_NUMBERED> {
    struct Question {
        uint16_t Operator, Number;
        uint32_t Value : 23; // the document's number, or the printer that failed
        uint32_t HasFailed : 1, Kind : 8;
    };
};
struct NumberDocument : NetCommand<PLK_NUMBER_DOCUMENT> {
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

struct GetDocCounters : NetCommand<PLK_GET_DOC_COUNTERS> {
    static constexpr size_t Most = 292;
    using AnswerData = Many<LastDocument, Most>;
};
struct NextCounter : NetCommand<PLK_NEXT_COUNTER, PLK_NEXT_COUNTER, 38> {
    using Answer = OneNumber;
};

// Histories

constexpr size_t MostChronoEvents = 65535 / 15;
using Chronology = Many<ChronoRecord, MostChronoEvents>;
struct AddChronology : NetCommand<PLK_ADD_CHRONOLOGY, PLK_ADD_CHRONOLOGY, 10> {
    using Question = OneBill;
    using Data = Chronology;
};
struct GetChronology : NetCommand<PLK_GET_CHRONOLOGY> {
    struct Question {
        uint16_t Number;   // of the open bill; with a document the till that issued it
        uint16_t Document; // 0: an open bill
        uint32_t Stamp : 24, Kind : 8;
    };
    using AnswerData = Chronology;
};
struct ReopenChronology : NetCommand<PLK_REOPEN_CHRONOLOGY, PLK_REOPEN_CHRONOLOGY, 50> {
    struct Question {
        uint16_t Number;
        uint8_t Kind, Terminal;
        uint32_t Stamp : 24, Document : 8;
    };
};

} // namespace Net
