// What goes into the electronic journal. Each call appends one transaction, whole or not at all.
#pragma once

#include "core/Stringx.h"

struct TrackRecord;

enum class Journal : uint8_t { Main = 1, Training = 5 }; // by their page stores

enum class JournalMode : uint8_t {
    Bill = 0,
    Cancellation = 1,
    Refund = 3,
    SettledCopy = 4,
    Offered = 8,
    HotelCharge = 17,
    Settled = 255
};

// Stamps the bill with the time of closing and with its place in the journal.
bool Journal_WriteTrack(TrackRecord&, JournalMode, Journal, uint8_t textStore);

// Whether it was written since it was closed: asked when the power may have gone in between.
bool Journal_HasTrack(const TrackRecord&, Journal);
// The same for what goes before it: the items of a bill that is paid in parts, what a customer is credited, and what
// games have paid out.
bool Journal_HasItemsOf(const TrackRecord& table, const TrackRecord& closed, Journal);
bool Journal_HasCreditOf(const TrackRecord& closed, Journal);
bool Journal_HasWinningsOf(const TrackRecord& closed, Journal);

struct AccountEvent {
    bool Direction = false;
    uint32_t Period = 0;
    int32_t Balance = 0;
    uint16_t Customer = 0, Operator = 0;
    int32_t Amount = 0;
    uint16_t Payment = 0, Card = 0; // paid with the card when there is one
};
bool Journal_WriteAccountOperation(const AccountEvent&, Journal);

struct CardEvent {
    uint16_t Card = 0;
    bool Reload = false;
    uint16_t Operator = 0;
    int32_t Amount = 0;
    uint32_t Balance = 0; // on the card now
};
bool Journal_WriteCardCharge(const CardEvent&, Journal);

struct AttendanceEvent {
    bool Arrived = false;
    uint16_t Waiter = 0;
    Stringx Name{};
    uint32_t Date = 0; // yymmdd
    uint16_t Time = 0; // hhmm
};
bool Journal_WriteOperatorEvent(const AttendanceEvent&, Journal);

struct CashEvent {
    uint8_t Terminal = 0;
    uint16_t Code = 0;
    uint32_t Date = 0, Time = 0; // yymmdd, hhmmss
    int32_t Amount = 0;
    uint8_t Type = 0;
};
bool Journal_WriteCashRecord(const CashEvent&, Journal);

struct PaymentSum {
    uint16_t Payment;
    uint32_t Count;
    int32_t Amount;
};
bool Journal_WritePaymentList(std::span<const PaymentSum>, uint32_t period, uint16_t waiter, Journal);

struct OpenBillSums {
    uint16_t Bills = 0; // 0: none is open, or nothing was written
    int32_t Total = 0;
};
OpenBillSums Journal_WriteOpenBills(uint16_t waiter, uint8_t kinds, Journal);
