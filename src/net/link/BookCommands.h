// Commands about what the server keeps for the whole shop: journal, statistics, accounts, cards, stock, reservations.
#pragma once

#include "net/link/BillCommands.h"

// A bare declaration is enough while a command merely names these records; the full type is needed
// as soon as its data is packed or read.
struct AccountRecord;
struct CardBalance;
struct CashMovementRecord;
struct JustificativoRecord;
struct StockEntry;
struct StockLevel;
struct TrueReportSummary;

namespace Net {

// The journal

struct [[gnu::packed]] DocumentSummary {
    uint16_t Number; // of the bill
    // Three bits hold kinds 0 to 7 and five bits terminals 0 to 31. A higher number loses its
    // upper bits and would name another till.
    uint8_t Kind : 3, Terminal : 5;
    uint8_t Paid : 1, : 7;
    uint8_t Selector;
    uint16_t Type;
    uint32_t CloseStamp;
    // Twenty bits reach 1048575 and twelve reach 4095, so a time with its seconds would not fit
    // here.
    uint32_t Date : 20, OpenTime : 12;
    uint8_t Covers, Zero;
    uint16_t Waiter;
    int32_t Total;
    Any<uint16_t> Payments[2];
    uint16_t SplitId;
    uint32_t JournalPosition;
};
// Sender and receiver must agree on each offset. The assertion catches a changed size, but not two
// fields of equal width that have changed places.
static_assert(sizeof(DocumentSummary) == 33);

struct [[gnu::packed]] DocumentReference {
    uint16_t Operator;
    char Letter;
    uint16_t Type;
    uint8_t Terminal; // that issued it
    uint32_t Number;
    uint32_t Counter; // of its type on the asking till
    uint8_t IsTraining, PrinterAnswered;
    uint8_t BillKind;
    uint16_t BillNumber;
    uint8_t Printer; // 255: none
    uint8_t Asker;
};
static_assert(sizeof(DocumentReference) == 21);

struct [[gnu::packed]] RelayedReference {
    uint16_t Operator, Type;
    uint8_t Terminal;
    uint32_t Number;
    // The four unnamed bits fill up the byte, so a further flag can take one of them without
    // moving Printer and Asker.
    uint8_t IsTraining : 1, HasNoPrinter : 1, PrinterAnswered : 1, IsPartOfTable : 1, : 4;
    uint8_t Printer, Asker;
};
static_assert(sizeof(RelayedReference) == 12);

struct [[gnu::packed]] LinkedDocumentEntry {
    uint8_t Kind;
    uint16_t Table;
    uint8_t Part;
    uint16_t Invoice;
    uint8_t Terminal;
    uint16_t Type;
    uint32_t Number;
    uint8_t IsTraining;
    char Letter;
};
static_assert(sizeof(LinkedDocumentEntry) == 15);

struct [[gnu::packed]] MailedDocument {
    uint16_t Operator, Customer;
    char Letter;
    uint16_t Type, Terminal;
    uint32_t Number;
    char Address[41];
};
static_assert(sizeof(MailedDocument) == 54);

using PaymentChangeBlock = Block<30 + 12 * 420>; // a head, then old and new payment of each row

struct DocDuplicate : NetCommand<274, 274, 50> {
    using Data = DocumentReference;
};
struct DuplicateRelay : Notice<4116> {
    using Data = Maybe<RelayedReference>;
};
struct FetchJournalBill : NetCommand<335, 335, 50> {
    struct Question {
        uint8_t IsFinal; // 1: it is marked 'F', else 'C'
    };
    using Data = DocumentReference;
    using AnswerData = Maybe<TrackRecord>;
};
struct JournalMark : NetCommand<307> {
    struct Question {
        uint8_t Type, Terminal : 6, IsTraining : 1, Flag : 1;
        uint16_t Operator;
        uint32_t Number;
    };
};
// The bill goes along with the change here, while PaymentsRelay carries the same block without it
// and names the document in its question instead.
struct ChangePayments : NetCommand<319, 319, 50> {
    struct Question {
        // The unnamed 24 bits keep Length at offset 4 and the question at 8 bytes.
        uint32_t Store : 8, : 24, Length;
    };
    using Data = Then<TrackRecord, PaymentChangeBlock>;
};
struct PaymentsRelay : Notice<4126> {
    struct Question {
        uint8_t Store, Terminal;
        uint16_t Type;
        uint32_t Number;
    };
    using Data = PaymentChangeBlock;
};
// The command and its relay share this layout. It is not packed, yet has no gaps: two single
// bytes, two bytes of Type, then Number at offset 4, 8 bytes in all.
struct PaidMark {
    uint8_t Store, Terminal : 7, IsPaid : 1;
    uint16_t Type;
    uint32_t Number;
};
struct SetPaid : NetCommand<341, 341, 38> {
    using Question = PaidMark;
    using Answer = OneNumber; // 1 done
};
struct PaidRelay : Notice<4127> {
    using Question = PaidMark;
};
struct LinkedDocuments : NetCommand<334, 334, 75> {
    struct Question {
        uint16_t Number;
        uint8_t Kind;
        // The question is not packed, so one byte of padding follows Kind and Invoice starts at
        // offset 4.
        uint32_t Invoice;
    };
    using AnswerData = Many<LinkedDocumentEntry, 4096>;
};
struct MailDocument : NetCommand<325> {
    using Data = Then<MailedDocument, Maybe<TrackRecord>>;
};
struct DocumentIndex : NetCommand<330> {
    // A full page is 775 rows of 33 bytes, 25575 bytes. If DocumentSummary grows, this number has
    // to be weighed again against the room in a frame.
    static constexpr size_t PerPage = 775;
    enum : uint32_t { LastPage = 3, FullPage = 6 };
    struct Question {
        uint16_t Page;
    };
    using AnswerData = Many<DocumentSummary, PerPage>;
};
struct FetchJournalDocument : NetCommand<339, 339, 50> {
    struct Question {
        uint32_t Store : 8, : 24, Record;
    };
    using AnswerData = Block<PosLinkHeader::MostData>; // its records
};

// Statistics

struct [[gnu::packed]] OfferedAmount {
    uint16_t Waiter, Discount;
    int32_t Amount;
};
// Without packing, two bytes of padding would follow Key and a row would take 12 bytes instead of
// 10.
struct [[gnu::packed]] ReportRow {
    uint16_t Key;
    int32_t Quantity, Amount;
};
static_assert(sizeof(OfferedAmount) == 8 && sizeof(ReportRow) == 10);

// With Counts at 1 the amount has to be there, or the server refuses; with another value it
// answers and books nothing.
struct WaiterOffer : NetCommand<272, Accepted> { // nobody waits for its answer
    struct Question {
        uint8_t Counts; // 1
    };
    using Data = Maybe<OfferedAmount>;
};
// The steps are characters, not small numbers: Out is 48, so a byte left at zero is none of them
// and the server refuses it.
enum class ClockStep : char { Out = '0', In = '1', Query = 'C' };
struct WaiterClock : NetCommand<301> {
    struct Question {
        ClockStep Step;
        // The server narrows this to 16 bits: 65537 would clock waiter 1.
        uint32_t Waiter;
    };
    using Answer = OneNumber; // 1 done or clocked in, 0 not, or Refused
};
struct CashMovement : NetCommand<302> {
    using Data = CashMovementRecord;
};
struct GetJustificatif : NetCommand<311> {
    struct Question {
        uint16_t Type, Terminal;
        uint32_t Number;
    };
    using AnswerData = Maybe<JustificativoRecord>;
};
struct PutJustificatif : NetCommand<312> {
    struct Question {
        int32_t Count, Amount;
    };
    using Data = JustificativoRecord;
};
struct WaiterPayments : NetCommand<318> {
    struct Question {
        // Has to equal the number of rows in the data; otherwise the server books none of them.
        uint16_t Count;
        uint8_t Terminal, : 8;
        uint16_t Operator, Waiter;
    };
    using Data = Many<ReportRow, 1024>;
};
struct ReportSummary : NetCommand<282> {
    struct Question {
        uint8_t Selector;
    };
    using AnswerData = TrueReportSummary;
};
// The command to clear and the notice about it share this question, so a field added here changes
// both.
struct ClosedPeriod {
    uint16_t ZNumber;
    uint8_t Period, PassedOn;
    uint8_t IsTraining;
};
struct ClearAfterZ : NetCommand<285> { // refused: the answer's value is the till that stands in the way
    using Question = ClosedPeriod;
};
struct ReportReset : Notice<4111> {
    using Question = ClosedPeriod;
};

// Accounts

struct [[gnu::packed]] AccountPaymentData {
    uint16_t Customer, Operator, Payment;
    int32_t Amount;
    uint8_t Sort; // 1: a deposit
    uint8_t Unread;
};
// The movement names no customer: the server takes him from the account record that follows it.
struct [[gnu::packed]] AccountMovementData {
    uint16_t Type, Operator, Payment;
    int32_t Amount;
    uint16_t Zero;
};
static_assert(sizeof(AccountPaymentData) == 12 && sizeof(AccountMovementData) == 12);

using MovementOffsets = Many<uint32_t, 65535>; // in the customer's file

struct AccountPayment : NetCommand<284> {
    using Data = AccountPaymentData;
};
struct PostAccountMovement : NetCommand<342, 342, 38> {
    using Data = Then<AccountMovementData, AccountRecord>;
};
struct AccountSettle : NetCommand<296> {
    struct Question {
        uint16_t Customer, Reference;
        // Repeats the number of offsets in the data. The server refuses when the two differ or
        // when it is 0.
        uint32_t Count;
    };
    using Data = MovementOffsets;
};
struct AccountCompact : NetCommand<297> {
    struct Question {
        // The unnamed 16 bits hold Customer at offset 4; without them it would move to 2.
        uint16_t Operator, : 16, Customer;
    };
};
struct FetchAccount : NetCommand<336> {
    struct Question {
        uint16_t Customer;
    };
    using AnswerData = AccountRecord; // zeros: he has none
};
// Room for 4096 lines of 15 bytes after a head of 19, 61459 bytes at most. The server unpacks the
// block into the head and its list of keys.
struct AccountAddMovement : NetCommand<343> {
    using Data = Block<19 + 15 * 4096>; // a head, then lines
};
struct AccountPay : NetCommand<344, 344, 10> {
    struct Question {
        uint16_t Operator, Customer;
        int32_t Amount;
    };
    using Data = MovementOffsets;
};
struct AccountStatement : NetCommand<345, 345, 38> {
    struct Question {
        uint16_t Customer;
        uint8_t Flag1, Flag2;
        // Must fit into 16 bits, to which the server narrows it: 65536 would become 0 and so ask
        // for the next number.
        uint32_t Statement; // 0: the next one
    };
    using Data = MovementOffsets;
};
struct AccountDelete : NetCommand<346, 346, 38> {
    struct Question {
        uint16_t Customer;
    };
};
struct EInvoiceCheck : NetCommand<347> {
    struct Question {
        uint16_t Customer, : 16, Type;
    };
    using Answer = OneNumber;
};
struct HotelCharge : NetCommand<328, 328, 50> { // takes the charge back
    enum : uint32_t { NothingToCharge = 0xF004 };
    using Data = TrackRecord;
};

// Cards and meal vouchers

struct CardCharge : NetCommand<292> {
    struct Question {
        uint16_t Card, Operator;
        // Amount and Operation share one 32-bit word. The amount has no sign and ends at 16777215;
        // one more would wrap to 0.
        uint32_t Amount : 24, Operation : 8;
    };
    using Data = Then<CardBalance, Maybe<TrackRecord>>;
    // When the charge was booked, First is the packed signature before this one and Second the
    // packed signature of the charge itself.
    struct Answer { // what signing gave; Refused and 0: nothing was booked
        uint32_t First, Second;
    };
};
struct CardCodeInUse : NetCommand<289, 289, 50> {
    using Data = Letters<31>;
    using Answer = OneNumber; // 1, 0 or Refused
};
struct CardRequest : NetCommand<293> {
    struct Question {
        uint16_t Card;
    };
    using Data = Letters<31>; // its code
    using AnswerData = Maybe<CardBalance>;
};
struct MealVoucher : NetCommand<295> { // the answer's value is the voucher's state; after Withdraw 1: it was listed
    enum : uint32_t { Register = '+', Withdraw = '-' };
    struct Question {
        uint32_t Operation;
        // Other than 0, the voucher's state is told but a valid voucher is not entered in the list
        // of used ones, so it can still be registered later.
        uint8_t OnlyChecks;
    };
    using Data = Letters<64>; // the code, or the eight bytes of its key
};

// Stock and reservations

constexpr size_t StockPerFrame = 500;
// The stock goes over in blocks of at most 500 levels, one for each question. IsLast ends the
// series, since a full block alone does not tell whether another follows.
struct SyncStock : NetCommand<291> {
    using Question = OneNumber; // the block
    struct Answer {
        uint32_t IsLast, Count;
    };
    using AnswerData = Many<StockLevel, StockPerFrame>;
};
struct StockMove : NetCommand<299> {
    using Data = StockLevel;
};
// Carries the same StockLevel as StockMove, so that a move can be passed on in the form in which
// it was reported.
struct StockRelay : Notice<4115> {
    using Data = StockLevel;
};
struct GetStockList : NetCommand<321> {
    using Answer = OneNumber;
    using AnswerData = Many<StockEntry, StockPerFrame>;
};
struct StockLevels : Notice<4112> {
    using Question = OneNumber;
    using Data = Many<StockEntry, StockPerFrame>;
};

enum class ReservationStep : char { Check = 'C', Delete = 'D', Ranges = 'F', Seat = 'T', Update = 'U' };
// The step decides how the 1024 bytes are to be read, as reservations or as ranges, so a receiver
// has to look at it before the data. Command and relay share it.
struct ReservationQuestion {
    ReservationStep Step;
};
struct Reservation : NetCommand<305> {
    using Question = ReservationQuestion;
    using Data = Block<1024>; // reservations, or the block of ranges
};
struct ReservationRelay : Notice<4118> {
    using Question = ReservationQuestion;
    using Data = Block<1024>;
};

} // namespace Net
