// What is on the cards: the money of prepaid cards, the points of fidelity cards. Balances live where the shop's data
// live, each twice: in the till's folder and on the storage card.
#pragma once

#include "core/Types.h"

#include <optional>
#include <vector>

struct TrackRecord;

struct [[gnu::packed]] CardBalance {
    int32_t Amount;   // left on the card
    int32_t Credited; // in all
    int32_t Paid;     // in all
    uint16_t Payments;
    uint16_t Points;
    uint16_t Settings;      // how often it was set to an amount
    uint32_t PointsExpired; // the day with which the last ones did, yymmdd
    uint32_t PointsLacking; // taken back without being there: a till alone has left them at its server
    uint8_t Unused26[72];
    uint16_t Crc;
};
static_assert(sizeof(CardBalance) == 100 && alignof(CardBalance) == 1);

enum class CardOperation : char { Payment = '-', Reload = '+', Setting = '=' };

struct CardBooking {
    CardOperation Operation;
    int32_t Amount;
    uint16_t Waiter, Terminal;
    uint16_t Document = 0; // type and number of the bill that was paid
    uint32_t Number = 0;
};

void CardBalance_Apply(CardBalance&, const CardBooking&);

bool CardBalances_Start(); // makes the files that are missing; not on a till that asks the server

// Nothing: no such card, none with a balance, or both its copies are damaged. Expired points are gone.
std::optional<CardBalance> Card_Balance(uint16_t card);

// What is left on a number that has no card, which may come back: with another backup, or its sheet.
int32_t Card_MoneyLeft(uint16_t number);

// Changes the balance and notes it in the card's log, whatever other tills do meanwhile. Nothing: it is as it was.
std::optional<CardBalance> Card_Book(uint16_t card, const CardBooking&);
std::optional<CardBalance> Card_AddPoints(uint16_t card, int points);
bool Card_Forget(uint16_t card); // balance and log, when the card is erased

// What the bill was paid with. False: a card that is there could not be debited.
bool CardLog_DebitBill(const TrackRecord&, bool mayBeBookedYet = true);
bool CardLog_ReturnBill(const TrackRecord& cancelled, uint16_t waiter); // once, however often it is tried

// What has happened to a card at a till that was away from its server, for the server's balance.
struct [[gnu::packed]] CardNews {
    uint16_t Card;
    uint8_t WasSet; // then the amount is what is on it, else what it has more
    int32_t Amount, Paid;
    uint16_t Payments;
    int32_t Points;
};
std::vector<CardBalance> CardBalances_All(); // by the card's number
std::vector<CardNews> CardNews_Since(const std::vector<CardBalance>& known);
bool CardNews_Book(const CardNews&, uint32_t mark, uint16_t terminal); // once for each mark, however often it is tried

inline constexpr int32_t PointWorth = 100;                                    // and the steps of the discount
int32_t Fidelity_Discount(uint16_t card, const CardBalance&, int32_t amount); // what its points are worth on a bill
