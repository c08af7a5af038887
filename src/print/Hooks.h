// What printing asks of the folders above it.
#pragma once

#include "core/Hook.h"
#include "core/Stringx.h"

#include <optional>

// This till wants a number for itself among the tills of the shop; 0 gives back the one it has.
inline Hook<bool, uint32_t> ClaimNumber;

// The shop as the tax office knows it, and the program that signs its documents.
struct ShopIdentity {
    Stringx Company{}, Address{}, PostalCode{}, City{}, Country{};
    Stringx VatNumber{}, NafCode{}, Siret{};
    Stringx Software{}, Category{}, Certificate{};
    bool BakeryMode = false; // small totals are printed without rows
};
inline Hook<std::optional<ShopIdentity>> Identity; // nothing: the till keeps no such data
