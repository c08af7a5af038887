// Cards of customers and waiters, and the profiles that give cards their common values. Balances are kept apart.
#pragma once

#include "data/table/Table.h"

#include <cstddef>

enum class CardType : uint8_t { Function, CashLess, Order, Fidelity, Waiter };

struct [[gnu::packed]] CardRecord {
    CardType Type;
    char Code[31];
    char SecondText[21];
    uint16_t Holder; // customer, or waiter
    uint16_t MinimumPoints;
    uint32_t PointsExpiry : 20; // yymmdd
    uint32_t : 4;
    uint8_t Unnamed60[11];
    uint8_t Disabled : 1;
    uint8_t Rank : 2;
    uint8_t Profile : 3;
    uint8_t : 2;
    uint16_t DiscountPoints; // most points for one discount
    uint8_t Unnamed74[50];
    uint16_t Function; // function cards: macro; order cards: item
    uint16_t Crc;
};
static_assert(sizeof(CardRecord) == 128 && alignof(CardRecord) == 1);
static_assert(offsetof(CardRecord, DiscountPoints) == 72 && offsetof(CardRecord, Function) == 124);

struct [[gnu::packed]] CardProfile {
    char Name[21];
    uint32_t PointsExpiry : 20; // yymmdd
    uint32_t : 4;
    uint8_t : 4;
    uint8_t Rank : 2;
    uint8_t : 2;
    uint16_t MinimumPoints;
    uint16_t DiscountPoints;
    uint8_t Unnamed29[69];
    uint16_t Crc;
};
static_assert(sizeof(CardProfile) == 100 && alignof(CardProfile) == 1);
static_assert(offsetof(CardProfile, MinimumPoints) == 25);
void Card_ApplyProfile(CardRecord&, const CardProfile&); // whose it is stays

class CCardCursor : public TableCursor<CardRecord> { // its second order is by code
public:
    using TableCursor::TableCursor;

    bool Write(uint16_t n = 0);
    uint16_t LoadCache();

    // The card's number, with the record in the cursor; 0: none, and the cursor stays as it is
    uint16_t FindByCode(const Stringx& code, std::optional<CardType> = {}); // letter case counts
    uint16_t FindFidelityCard(uint16_t customer);                           // not the one that he has lost
    bool IsOfOther(uint16_t customer) const { return Number && Record.Holder && Record.Holder != customer; }
    uint16_t CreateOrderCard(const Stringx& code, uint16_t item); // a barcode for an item; 0: no room
};
