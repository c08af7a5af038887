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
bool Giornale_WriteTrack(TrackRecord&, JournalMode, Journal, uint8_t textStore);

// Whether it was written since it was closed: asked when the power may have gone in between.
bool Giornale_HasTrack(const TrackRecord&, Journal);

struct AccountEvent {
    bool Direction;
    uint32_t Period;
    int32_t Balance;
    uint16_t Customer, Operator;
    int32_t Amount;
    uint16_t Payment, Card; // paid with the card when there is one
};
bool Giornale_WriteAccountOperation(const AccountEvent&, Journal);

struct CardEvent {
    uint16_t Card;
    bool Reload;
    uint16_t Operator;
    int32_t Amount;
    uint32_t Balance; // on the card now
};
bool Giornale_WriteCardCharge(const CardEvent&, Journal);

struct AttendanceEvent {
    bool Arrived;
    uint16_t Waiter;
    Stringx Name;
    uint32_t Date; // yymmdd
    uint16_t Time; // hhmm
};
bool Giornale_WriteOperatorEvent(const AttendanceEvent&, Journal);

struct CashEvent {
    uint8_t Terminal;
    uint16_t Code;
    uint32_t Date, Time; // yymmdd, hhmmss
    int32_t Amount;
    uint8_t Type;
};
bool Giornale_WriteCashRecord(const CashEvent&, Journal);

struct PaymentSum {
    uint16_t Payment;
    uint32_t Count;
    int32_t Amount;
};
bool Giornale_WritePaymentList(std::span<const PaymentSum>, uint32_t period, uint16_t waiter, Journal);

struct OpenBillSums {
    uint16_t Bills = 0; // 0: none is open, or nothing was written
    int32_t Total = 0;
};
OpenBillSums Giornale_WriteOpenBills(uint16_t waiter, uint32_t date, uint32_t time, uint8_t kinds, Journal);
