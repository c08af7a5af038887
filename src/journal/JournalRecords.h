// The electronic journal: a header, then records of 33 bytes that are only ever appended.
// A transaction is an opening record, the records of a document or an event, and a closing record that counts them.
#pragma once

#include "core/Checksum.h"

#include <algorithm>

struct [[gnu::packed]] JournalHeader {
    char Release[10];
    uint8_t Terminal;
    uint8_t Unused11[4];
    uint8_t Export[17]; // filled in copies that leave the till
    uint8_t Unused32[2];
    uint32_t Version;  // 1
    uint32_t Capacity; // in transactions
    uint8_t Unused42[13];
    uint16_t Board;
    char Mac[12]; // hexadecimal digits without separators
    uint8_t Unused69[441];
    uint16_t Crc;
};
static_assert(sizeof(JournalHeader) == 512 && alignof(JournalHeader) == 1);

enum class JournalKind : char {
    Opening = '@',
    Closing = '*',
    Tail = '$',
    TableBill = 'T',
    CounterBill = 'B',
    Item = 'A',
    TakenBackItem = 'a',
    Department = 'R',
    TakenBackDepartment = 'r',
    RowExtension = '=', // behind each item and department
    Subtotal = 'S',
    Discount = '-',
    Surcharge = '+',
    Payment = 'P',
    Voucher = 'K',
    ForeignMoney = 'v', // behind a payment
    Condiment = 'H',
    TakenBackCondiment = 'h',
    Modifier = 'M',
    TakenBackModifier = 'm',
    Measure = 'N',
    TakenBackMeasure = 'n',
    Covers = 'Y',
    Promotion = 'L',
    FreeText = 'F',
    Round = 'J',
    Split = 'b',
    Customer = 'C',
    WaiterShare = 'W',
    Document = 'D',
    DocumentWaiter = 'o',
    Vat = 'V',
    CardPayment = 'Z',
    BillCard = 'X',
    CardName = '\0', // behind both
    Signatures = 's',
    WaiterVoids = 'w',
    HotelCharge = 'l',
    DownloadMark = '.',
    AccountOperation = 'G',
    CardCharge = 'I',
    CardReload = 'z',
    Attendance = 'O',
    CashMovement = 'c',
    PaymentList = 'p',
    OpenBillList = 'k',
    OpenBill = 't'
};

enum class JournalEvent : uint8_t { // what a transaction is about
    Bill,
    Cancellation,
    CancelledBill,
    FollowUp,
    SettledCopy,
    SpecialBill,
    DownloadMark,
    AccountOperation,
    OfferedBill,
    SelfOfferedBill,
    CardCharge = 11,
    Attendance,
    PaymentList,
    OpenBills,
    CashMovement = 16,
    HotelCharge,
    SettledBill = 31
};

struct [[gnu::packed]] JournalRecord {
    JournalKind Kind;
    uint8_t Fields[30];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalStamp {
    uint32_t Date : 20; // yymmdd
    uint32_t Time : 12; // hhmm
};

struct [[gnu::packed]] JournalOpening {
    JournalKind Kind = JournalKind::Opening;
    uint32_t Number;
    uint32_t Date; // yymmdd
    uint32_t Time; // hhmmss
    uint8_t Unused13[18];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalClosing {
    JournalKind Kind = JournalKind::Closing;
    uint32_t Number; // the same as in the opening
    uint8_t VoidReason : 5;
    uint8_t OfOneSeat : 1;
    uint8_t : 2;
    uint16_t Count; // records behind the opening, this one included
    uint32_t Period;
    uint8_t OnAccount : 1; // charged to the customer, or a part of it
    uint8_t PaidFlag : 1;
    uint8_t HasEvents : 1;
    uint8_t Event : 5; // a JournalEvent
    uint32_t Change : 31;
    uint32_t ChangeAsSlip : 1;
    JournalStamp Opened;
    uint8_t : 4;
    uint8_t VatOverride : 4; // 15: none, or no customer
    uint8_t NoDocumentNumber : 1;
    uint8_t DocumentPrinted : 1;
    uint8_t : 4;
    uint8_t SelfOffered : 1;
    uint8_t Moved : 1;
    char Letter; // 'F' invoice, 'T' ticket, 'X' neither
    uint32_t SlipChange;
    uint8_t RefundReason : 5;
    uint8_t : 3;
    uint16_t InnerCrc; // of all before it
    uint16_t Crc;

    void SealInner() { InnerCrc = Crc16(BytesOf(*this).first(sizeof *this - sizeof InnerCrc - sizeof Crc)); }
};

struct [[gnu::packed]] JournalTail {
    JournalKind Kind = JournalKind::Tail;
    int32_t ExcludedPayments;
    int32_t Tips;
    uint8_t PaidAt[22]; // of the payments in their order: the till that took it before another closed the bill, or 0
    uint16_t Crc;
};

struct [[gnu::packed]] JournalHeading {
    JournalKind Kind; // TableBill or CounterBill
    JournalStamp Closed;
    uint8_t VatOverride : 4; // 15: none, or no customer
    uint8_t : 4;
    uint8_t Unused6;
    uint16_t Waiter;
    char WaiterName[19];
    uint16_t Track;
    uint8_t PartsClosed : 4;
    uint8_t TrackKind : 3;
    uint8_t Marked : 1;
    uint16_t Crc;
};

struct [[gnu::packed]] JournalRow { // most rows of a bill, and both card records
    JournalKind Kind;
    char Name[20];
    uint16_t Index;
    int32_t Amount;
    uint32_t Quantity : 27;
    uint32_t SecondTotal : 1;
    uint32_t Vat : 4; // 15: none
    uint16_t Crc;
};

struct [[gnu::packed]] JournalVoucher {
    JournalKind Kind = JournalKind::Voucher;
    char Name[20];
    uint16_t Index;
    int32_t Amount;
    uint32_t Quantity : 8;
    uint32_t Value : 20; // of one
    uint32_t Vat : 4;    // 15
    uint16_t Crc;
};

struct [[gnu::packed]] JournalForeignMoney {
    JournalKind Kind = JournalKind::ForeignMoney;
    char Name[20];
    uint16_t Currency;
    int32_t Amount; // in that currency
    uint32_t Rate;
    uint16_t Crc;
};

struct [[gnu::packed]] JournalRowExtension {
    JournalKind Kind = JournalKind::RowExtension;
    uint8_t LinkGroup;
    uint8_t MenuPosition;
    uint32_t Sequence;
    uint8_t Unpaid : 2; // broken, wasted, corked; only without a refund reason
    uint8_t RefundReason : 5;
    uint8_t Ordered : 1;
    uint16_t Waiter;
    uint8_t PromoKind;
    uint8_t ExtraSelection;
    uint8_t VoidReason : 5;
    uint8_t PortionPaid : 1;
    uint8_t : 1;
    uint8_t Timed : 1;
    uint8_t DayMenu;   // not 0: the department row before stands for this menu of the day
    uint8_t PriceList; // that a menu was sold by, from 1; 0: not known
    uint8_t MoreShares;
    uint8_t PortionsTaken, Portions; // 0: it was not sold in portions
    int32_t UnitPrice;               // of a kilo, a minute or a drink card when it was sold
    uint8_t Seat;
    int32_t AmountBefore; // a promotion gave it another price; 0: none did, or it is not known
    uint8_t Unused27[4];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalCovers {
    JournalKind Kind = JournalKind::Covers;
    char Name[20];
    uint16_t Index;
    uint32_t Amount : 24;
    uint32_t ExtraSelection : 8;
    uint32_t Quantity : 27;
    uint32_t SecondTotal : 1;
    uint32_t Vat : 4;
    uint16_t Crc;
};

struct [[gnu::packed]] JournalPromotion {
    JournalKind Kind = JournalKind::Promotion;
    uint16_t Promotion;
    uint8_t Quantity;
    char PromoKind;
    int32_t Amount;
    char Name[20];
    uint16_t : 11;
    uint16_t SecondTotal : 1;
    uint16_t Vat : 4;
    uint16_t Crc;
};

struct [[gnu::packed]] JournalFreeText {
    JournalKind Kind = JournalKind::FreeText;
    uint8_t Record;
    char Text[23]; // 22 letters and a NUL
    uint8_t Vat;
    int32_t Amount;
    uint8_t Quantity; // of the first line; the others have their line number here
    uint16_t Crc;
};

struct [[gnu::packed]] JournalRound {
    JournalKind Kind = JournalKind::Round;
    uint16_t Waiter;
    char WaiterName[19];
    uint8_t Mark;  // bit 1; the other bits repeat the waiter's high byte
    uint32_t Time; // yymmddhhmm
    uint32_t : 27;
    uint32_t Marked : 1;
    uint32_t Vat : 4; // 15
    uint16_t Crc;
};

struct [[gnu::packed]] JournalSplit {
    JournalKind Kind = JournalKind::Split;
    uint8_t Parts;
    uint16_t SplitId;
    uint8_t IsCopy : 1;
    uint8_t : 7;
    uint8_t Unused5[16];
    uint16_t Index; // SplitId again
    int32_t Amount;
    uint32_t Quantity; // Parts again
    uint16_t Crc;
};

struct [[gnu::packed]] JournalCustomer {
    JournalKind Kind = JournalKind::Customer;
    uint16_t Customer;
    char Text[20];
    int32_t Amount;
    uint32_t : 28;
    uint32_t Vat : 4; // 15
    uint16_t Crc;

    // Behind a text that leaves room for it.
    void RepeatCustomer() { std::copy_n(BytesOf(Customer).begin(), sizeof Customer, Text + sizeof Text - 2); }
};

struct [[gnu::packed]] JournalShare { // what a waiter sold: of a bill, or of one menu item
    JournalKind Kind = JournalKind::WaiterShare;
    uint16_t Waiter;
    int32_t First;
    uint16_t MenuCount;
    uint16_t MenuItem;
    uint16_t MenuShare;
    int32_t Second;
    uint8_t Unused17[4];
    uint16_t Index;
    int32_t Amount;
    uint32_t Quantity : 27;
    uint32_t : 1;
    uint32_t Vat : 4;
    uint16_t Crc;
};

struct [[gnu::packed]] JournalDocument {
    JournalKind Kind = JournalKind::Document;
    uint16_t Type;
    char Name[15];
    uint8_t Terminal; // that opened the bill
    uint32_t Number;
    int32_t Total;
    int32_t OnAccount;
    uint16_t Crc;
};

struct [[gnu::packed]] JournalDocumentWaiter { // of a document without a total
    JournalKind Kind = JournalKind::DocumentWaiter;
    uint16_t Waiter;
    uint8_t Unused3[18];
    uint16_t Index; // Waiter again
    int32_t Amount;
    uint32_t : 28;
    uint32_t Vat : 4; // 15
    uint16_t Crc;
};

struct [[gnu::packed]] JournalVatEntry {
    uint16_t Rate;
    int32_t Net;
    int32_t Vat : 29; // below 0 when more was taken off a rate than was sold at it
    uint32_t Code : 3;
};

struct [[gnu::packed]] JournalVat {
    JournalKind Kind = JournalKind::Vat;
    JournalVatEntry Entries[3];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalCardName {
    JournalKind Kind = JournalKind::CardName;
    char Name[30];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalSignatures {
    JournalKind Kind = JournalKind::Signatures;
    char Previous[4];
    uint8_t Unused5;
    char Own[4];
    uint8_t Unused10[21];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalWaiterVoids {
    JournalKind Kind = JournalKind::WaiterVoids;
    uint16_t Waiter;
    char WaiterName[19];
    uint16_t Quantity;
    int32_t Amount;
    uint8_t Unused28[3];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalHotelCharge {
    JournalKind Kind = JournalKind::HotelCharge;
    char Room[21];
    uint32_t Number;
    uint8_t Unused26[5];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalMark {
    JournalKind Kind = JournalKind::DownloadMark;
    JournalStamp Made;
    char Text[20];
    uint8_t Unused25[6];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalAccountOperation {
    JournalKind Kind = JournalKind::AccountOperation;
    uint32_t Date;
    uint16_t Time;     // hhmm
    uint8_t SignClass; // of the balance: 0 negative, 1 positive, 2 zero
    int32_t Balance;
    uint16_t Operator;
    uint16_t Customer;
    uint8_t Direction : 1;
    uint8_t : 7;
    uint8_t Unused17[14];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalCardCharge {
    JournalKind Kind; // CardReload or CardCharge
    uint32_t Date;
    uint16_t Time; // hhmm
    uint8_t One;
    uint32_t Amount; // on the card now
    uint16_t Operator;
    uint16_t Customer;
    uint8_t Unused16[15];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalAttendance {
    JournalKind Kind = JournalKind::Attendance;
    uint16_t Waiter;
    char WaiterName[18];
    uint8_t Unused21;
    uint32_t Date;
    uint16_t Time; // hhmm
    uint8_t Arrived : 1;
    uint8_t : 7;
    uint8_t Unused29[2];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalCashMovement {
    JournalKind Kind = JournalKind::CashMovement;
    uint8_t Terminal;
    uint16_t Code;
    uint32_t Date;
    uint32_t Time; // hhmmss
    int32_t Amount;
    uint8_t Type;
    uint8_t Unused17[14];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalPaymentList { // payments follow as rows
    JournalKind Kind = JournalKind::PaymentList;
    uint32_t Date;
    uint16_t Time; // hhmm
    uint16_t Waiter;
    char WaiterName[18];
    uint8_t Unused27[4];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalOpenBillList {
    JournalKind Kind = JournalKind::OpenBillList;
    uint32_t Date;
    uint32_t Time; // hhmmss
    uint16_t Waiter;
    char WaiterName[18];
    uint8_t Unused29[2];
    uint16_t Crc;
};

struct [[gnu::packed]] JournalOpenBill {
    JournalKind Kind = JournalKind::OpenBill;
    uint8_t TrackKind;
    uint16_t Track;
    int32_t Total;
    uint32_t Date;
    uint32_t Time; // hhmmss
    uint16_t Waiter;
    int32_t SecondTotal;
    uint8_t Unused22[9];
    uint16_t Crc;
};

template<class... R> constexpr bool AreJournalRecords = ((sizeof(R) == 33 && alignof(R) == 1) && ...);
static_assert(
    AreJournalRecords<JournalRecord, JournalOpening, JournalClosing, JournalTail, JournalHeading, JournalRow>);
static_assert(AreJournalRecords<JournalVoucher, JournalForeignMoney>);
static_assert(AreJournalRecords<JournalRowExtension, JournalCovers, JournalPromotion, JournalFreeText, JournalRound>);
static_assert(AreJournalRecords<JournalSplit, JournalCustomer, JournalShare, JournalDocument, JournalDocumentWaiter>);
static_assert(
    AreJournalRecords<JournalVat, JournalCardName, JournalSignatures, JournalWaiterVoids, JournalHotelCharge>);
static_assert(AreJournalRecords<JournalMark, JournalAccountOperation, JournalCardCharge, JournalAttendance>);
static_assert(AreJournalRecords<JournalCashMovement, JournalPaymentList, JournalOpenBillList, JournalOpenBill>);
