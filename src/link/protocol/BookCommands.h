// Commands about what the server keeps for the whole shop: journal, statistics, accounts, cards, stock, reservations.
#pragma once

#include "link/protocol/BillCommands.h"

struct AccountMovement;
struct AccountRecord;
struct CardBalance;
struct CardNews;
struct CashMovementRecord;
struct JustificatifRecord;
struct SoldStock;
struct StockEntry;
struct StockLevel;
struct TrueReportSummary;

namespace Net {

// The journal

struct [[gnu::packed]] DocumentSummary {
    uint16_t Number; // of the bill
    uint8_t Kind : 3, Terminal : 5;
    uint8_t Paid : 1, : 7;
    uint8_t Event; // of the journal: 0 a sale; older tills leave out the others
    uint16_t Type; // HotelDocument: what follows is the number of a room's charge
    uint32_t CloseStamp;
    uint32_t Date : 20, OpenTime : 12;
    uint8_t Covers, Zero;
    uint16_t Waiter;
    int32_t Total;
    Any<uint16_t> Payments[2];
    uint16_t SplitId;
    uint32_t JournalPosition;
};
static_assert(sizeof(DocumentSummary) == 33);

struct [[gnu::packed]] DocumentReference {
    uint16_t Operator;
    char Letter;
    uint16_t Type;
    uint8_t Terminal; // that issued it
    uint32_t Number;
    uint32_t Counter; // of its type on the asking till
    uint8_t IsTraining;
    uint8_t PrinterAnswered : 1, IsSellersToCount : 1, : 6;
    uint8_t BillKind;
    uint16_t BillNumber;
    uint8_t Reason; // why it is cancelled; 255: it goes on as another document
    uint8_t Asker;
};
static_assert(sizeof(DocumentReference) == 21);

struct [[gnu::packed]] RelayedReference {
    uint16_t Operator, Type;
    uint8_t Terminal;
    uint32_t Number;
    uint8_t IsTraining : 1, IsMoved : 1, PrinterAnswered : 1, IsPartOfTable : 1, IsSellersToCount : 1, : 3;
    uint8_t Reason, Asker;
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

struct [[gnu::packed]] SignatureCodes {
    char Previous[4], Own[4];
};
struct DocDuplicate : NetCommand<PLK_DOC_DUPLICATE, PLK_DOC_DUPLICATE, 50> {
    using Data = DocumentReference;
    using AnswerData = Maybe<SignatureCodes>; // of what cancels it, for the asker's paper; older servers give none
};
struct DuplicateRelay : Notice<PLK_DUPLICATE_RELAY> {
    using Data = Maybe<RelayedReference>;
};
struct FetchJournalBill : NetCommand<PLK_FETCH_JOURNAL_BILL, PLK_FETCH_JOURNAL_BILL, 50> {
    struct Question {
        uint8_t IsFinal; // 1: it is marked 'F', else 'C'
    };
    using Data = DocumentReference;
    using AnswerData = Maybe<TrackRecord>;
};
struct JournalMark : NetCommand<PLK_JOURNAL_MARK> {
    struct Question {
        uint8_t Type, Terminal : 6, IsTraining : 1, Flag : 1;
        uint16_t Operator;
        uint32_t Number;
    };
};
struct ChangePayments : NetCommand<PLK_CHANGE_PAYMENTS, PLK_CHANGE_PAYMENTS, 50> {
    struct Question {
        uint32_t Store : 8, : 24, Length;
    };
    using Data = Then<TrackRecord, PaymentChangeBlock>;
};
struct PaymentsRelay : Notice<PLK_PAYMENTS_RELAY> {
    struct Question {
        uint8_t Store, Terminal;
        uint16_t Type;
        uint32_t Number;
    };
    using Data = PaymentChangeBlock;
};
struct PaidMark {
    uint8_t Store, Terminal : 7, IsPaid : 1;
    uint16_t Type;
    uint32_t Number;
};
struct SetPaid : NetCommand<PLK_SET_PAID, PLK_SET_PAID, 38> {
    using Question = PaidMark;
    using Answer = OneNumber; // 1 done
};
struct PaidRelay : Notice<PLK_PAID_RELAY> {
    using Question = PaidMark;
};
struct DepositsRelay : Notice<PLK_DEPOSITS> { // in the drawer of the till that is told
    struct Question {
        uint32_t Day;
        int32_t Amount; // all of the day
    };
};
struct LinkedDocuments : NetCommand<PLK_LINKED_DOCUMENTS, PLK_LINKED_DOCUMENTS, 75> {
    struct Question {
        uint16_t Number;
        uint8_t Kind;
        uint32_t Invoice;
    };
    using AnswerData = Many<LinkedDocumentEntry, 4096>;
};
struct MailDocument : NetCommand<PLK_DOCUMENT_RECORD> {
    using Data = Then<MailedDocument, Maybe<TrackRecord>>;
};
struct DocumentIndex : NetCommand<PLK_DOCUMENT_INDEX> {
    static constexpr size_t PerPage = 775;
    enum : uint32_t { LastPage = 3, FullPage = 6 };
    struct Question {
        uint16_t Page, All; // 1: also sales that were cancelled, or paid in parts; an older server leaves them out
    };
    using AnswerData = Many<DocumentSummary, PerPage>;
};
struct FetchJournalDocument : NetCommand<PLK_FETCH_JOURNAL_DOC, PLK_FETCH_JOURNAL_DOC, 50> {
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
struct [[gnu::packed]] ReportRow {
    uint16_t Key;
    int32_t Quantity, Amount;
};
static_assert(sizeof(OfferedAmount) == 8 && sizeof(ReportRow) == 10);

struct WaiterOffer : NetCommand<PLK_WAITER_OFFER, Accepted> {
    struct Question {
        uint8_t Counts; // 1
    };
    using Data = Maybe<OfferedAmount>;
};
enum class ClockStep : char { Out = '0', In = '1', Query = 'C' };
struct WaiterClock : NetCommand<PLK_WAITER_CLOCK> {
    struct Question {
        ClockStep Step;
        uint32_t Waiter;
    };
    using Answer = OneNumber; // 1 done or clocked in, 0 not, or Refused
};
struct CashMovement : NetCommand<PLK_CASH_MOVEMENT> {
    using Data = CashMovementRecord;
};
struct GetJustificatif : NetCommand<PLK_GET_JUSTIFICATIF> {
    struct Question {
        uint16_t Type, Terminal;
        uint32_t Number;
    };
    using AnswerData = Maybe<JustificatifRecord>;
};
struct PutJustificatif : NetCommand<PLK_PUT_JUSTIFICATIF> {
    struct Question {
        int32_t Count, Amount;
    };
    using Data = JustificatifRecord;
};
struct WaiterPayments : NetCommand<PLK_WAITER_PAYMENTS> {
    struct Question {
        uint16_t Count;
        uint8_t Terminal, : 8;
        uint16_t Operator, Waiter;
    };
    using Data = Many<ReportRow, 1024>;
};
struct ReportSummary : NetCommand<PLK_REPORT_SUMMARY> {
    struct Question {
        uint8_t Selector;
    };
    using AnswerData = TrueReportSummary;
};
struct ClosedPeriod {
    uint16_t ZNumber;
    uint8_t Period, PassedOn;
    uint8_t IsTraining;
};
struct ClearAfterZ : NetCommand<PLK_CLEAR_AFTER_Z> { // refused: the answer's value is the till that stands in the way
    using Question = ClosedPeriod;
};
struct ReportReset : Notice<PLK_REPORT_RESET> {
    using Question = ClosedPeriod;
};

// Accounts

struct [[gnu::packed]] AccountPaymentData {
    uint16_t Customer, Operator, Payment;
    int32_t Amount;
    uint8_t Sort; // 1: a deposit
    uint8_t Unread;
};
struct [[gnu::packed]] AccountMovementData {
    uint16_t Type, Operator, Payment;
    int32_t Amount;
    uint16_t Zero;
};
static_assert(sizeof(AccountPaymentData) == 12 && sizeof(AccountMovementData) == 12);

using MovementOffsets = Many<uint32_t, 65535>; // in the customer's file

struct AccountPayment : NetCommand<PLK_ACCOUNT_PAYMENT> {
    using Data = Then<AccountPaymentData, MovementOffsets>; // those that it settles: see LinkLevel::PaidBills
};
struct PostAccountMovement : NetCommand<PLK_ACCOUNT_MOVEMENT, PLK_ACCOUNT_MOVEMENT, 38> {
    using Data = Then<AccountMovementData, AccountRecord>;
};
struct AccountSettle : NetCommand<PLK_ACCOUNT_SETTLE> {
    struct Question {
        uint16_t Customer, Reference;
        uint32_t Count;
    };
    using Data = MovementOffsets;
};
struct AccountCompact : NetCommand<PLK_ACCOUNT_COMPACT> {
    struct Question {
        uint16_t Operator, : 16, Customer;
    };
};
struct FetchAccount : NetCommand<PLK_FETCH_LIST_RECORD> {
    struct Question {
        uint16_t Customer;
    };
    using AnswerData = AccountRecord; // zeros: he has none
};
struct AccountAddMovement : NetCommand<PLK_ACCOUNT_ADD_MOVEMENT> {
    using Data = Block<19 + 15 * 4096>; // a head, then lines
};
struct AccountPay : NetCommand<PLK_ACCOUNT_PAY, PLK_ACCOUNT_PAY, 10> {
    struct Question {
        uint16_t Operator, Customer;
        int32_t Amount;
    };
    using Data = MovementOffsets;
};
struct AccountStatement : NetCommand<PLK_ACCOUNT_STATEMENT, PLK_ACCOUNT_STATEMENT, 38> {
    struct Question {
        uint16_t Customer;
        uint8_t Flag1, Flag2;
        uint32_t Statement; // 0: the next one
    };
    using Data = MovementOffsets;
};
struct AccountDelete : NetCommand<PLK_ACCOUNT_DELETE, PLK_ACCOUNT_DELETE, 38> {
    struct Question {
        uint16_t Customer;
        uint32_t Movements; // that its till knows; 0: an older till doesn't say
    };
};
struct AccountNews : NetCommand<PLK_ACCOUNT_NEWS> { // a movement of a till that was away, with its text
    struct Question {
        uint16_t Customer;
    };
    using Data = Then<AccountMovement, Letters<65535>>;
};
struct EInvoiceCheck : NetCommand<PLK_EINVOICE> {
    struct Question {
        uint16_t Customer, : 16, Type;
    };
    using Answer = OneNumber;
};
struct HotelCharge : NetCommand<PLK_HOTEL_CHARGE, PLK_HOTEL_CHARGE, 50> { // takes the charge back
    enum : uint32_t { NothingToCharge = 0xF004 };
    using Data = TrackRecord;
};

// Cards and meal vouchers

struct CardCharge : NetCommand<PLK_CARD_CHARGE> {
    struct Question {
        uint16_t Card, Operator;
        uint32_t Amount : 24, Operation : 8;
    };
    using Data = Then<CardBalance, Maybe<TrackRecord>>;
    struct Answer { // what signing gave; Refused and 0: nothing was booked
        uint32_t First, Second;
    };
};
struct CardNews : NetCommand<PLK_CARD_NEWS> { // the same for a card
    struct Question {
        uint32_t Mark;
    };
    using Data = ::CardNews;
};
struct [[gnu::packed]] OpenedBill {
    uint8_t Kind;
    uint16_t Number;
    uint32_t Date, Time; // when it was opened
    bool operator==(const OpenedBill&) const = default;
};
struct PaidAlone : NetCommand<PLK_PAID_ALONE> { // a till that was away was paid for this table
    struct Question {
        uint32_t IsVoided; // and has given back what the guests had paid
    };
    using Data = OpenedBill;
};
struct CardCodeInUse : NetCommand<PLK_CARD_CODE_IN_USE, PLK_CARD_CODE_IN_USE, 50> {
    using Data = Letters<31>;
    using Answer = OneNumber; // 1, 0 or Refused
};
struct CardRequest : NetCommand<PLK_CARD_OP> {
    struct Question {
        uint16_t Card;
    };
    using Data = Letters<31>; // its code
    using AnswerData = Maybe<CardBalance>;
};
struct MealVoucher
    : NetCommand<PLK_MEAL_VOUCHER> { // the answer's value is the voucher's state; after Withdraw 1: it was listed
    enum : uint32_t { Register = '+', Withdraw = '-', ForgetLost = '0' }; // ForgetLost is not answered
    struct Question {
        uint32_t Operation;
        uint8_t OnlyChecks;
    };
    using Data = Letters<64>; // the code, or the eight bytes of its key
};

// Stock and reservations

constexpr size_t StockPerFrame = 500;
struct SyncStock : NetCommand<PLK_SYNC_REQUEST> {
    using Question = OneNumber; // the block
    struct Answer {
        uint32_t IsLast, Count;
    };
    using AnswerData = Many<StockLevel, StockPerFrame>;
};
struct StockMove : NetCommand<PLK_STOCK_MOVE> {
    struct Question {
        uint32_t HasMore; // 0: the data say what there is then
        int32_t More;     // others sell some meanwhile
    };
    using Data = StockLevel;
};
struct StockNews : NetCommand<PLK_STOCK_NEWS> { // what a till that was away has sold
    struct Question {
        uint32_t Mark;
    };
    using Data = Many<SoldStock, StockPerFrame>;
};
struct StockRelay : Notice<PLK_STOCK_RELAY> {
    using Data = StockLevel;
};
struct GetStockList : NetCommand<PLK_GET_STOCK_LIST> {
    using Answer = OneNumber;
    using AnswerData = Many<StockEntry, StockPerFrame>;
};
struct StockLevels : Notice<PLK_STOCK_LEVELS> {
    using Question = OneNumber;
    using Data = Many<StockEntry, StockPerFrame>;
};

enum class ReservationStep : char { Check = 'C', Delete = 'D', Ranges = 'F', Seat = 'T', Update = 'U' };
struct ReservationQuestion {
    ReservationStep Step;
};
struct Reservation : NetCommand<PLK_RESERVATION> {
    using Question = ReservationQuestion;
    using Data = Block<1024>; // reservations, or the block of ranges
};
struct ReservationRelay : Notice<PLK_RESERVATION_RELAY> {
    using Question = ReservationQuestion;
    using Data = Block<1024>;
};

} // namespace Net
