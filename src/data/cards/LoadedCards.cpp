/*
 * Reads all balances once, then keeps the records of those cards whose number has an amount or
 * points; numbers beyond the balances count as empty.
 */
#include "data/cards/LoadedCards.h"

#include "data/cards/CardBalances.h"
#include "data/system/Role.h"

std::map<uint16_t, CardRecord> LoadedCards() {
    std::map<uint16_t, CardRecord> loaded;
    if (Till_IsClient()) return loaded;
    const std::vector<CardBalance> balances = CardBalances_All();
    for (const auto& card : Table<CardRecord>())
        if (card.Number < balances.size() && (balances[card.Number].Amount || balances[card.Number].Points))
            loaded[card.Number] = card.Record;
    return loaded;
}
