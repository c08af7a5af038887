// Money goes onto a prepaid card, or its amount is set.
#pragma once

#include "customers/cash/MoneyRequest.h"
#include "data/cards/CardBalances.h"
#include "fiscal/store/FiscalStore.h"

std::optional<CardBalance> Card_FetchBalance(uint16_t card); // wherever it is kept

// For a new card: one that no lost card has money on. 0: there is none.
uint16_t Card_FreeNumber(uint16_t from = 1);

// With its receipt. False: nothing has changed, and the operator was told.
bool Card_ApplyOperation(CardOperation, uint16_t card, uint16_t waiter, int32_t amount);

// What the server does for a till. Nothing: it is refused.
std::optional<ShortSignatures> Card_Operate(uint16_t card, const CardBooking&, const MoneyRequest& = {});
uint32_t ShortSignature_Pack(const Stringx& letters); // as it goes back to the till
