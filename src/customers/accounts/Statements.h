// Monthly statements, which gather the bills of an account, and the summary that ends a long list of movements.
#pragma once

#include "data/accounts/AccountFile.h"

struct StatementOrder {
    uint16_t Number; // 0: a new one; else the movements join that one
    uint8_t Month;
    bool Settled;
    MovementIds Movements;
};
bool CustomerAccount_CloseStatement(uint16_t customer, const StatementOrder&);

// A statement that was made elsewhere, and names its bills by their documents.
struct [[gnu::packed]] StatementHead {
    uint16_t Customer;
    uint32_t Date;
    uint16_t DocumentType;
    uint32_t Reference;
    uint8_t Terminal;
    int32_t Amount;
    uint16_t Operator;
};
struct [[gnu::packed]] StatementKey {
    uint32_t Date;
    uint16_t DocumentType;
    uint32_t Reference;
    uint8_t Terminal;
    uint8_t Unused11[4];
};
static_assert(sizeof(StatementHead) == 19 && sizeof(StatementKey) == 15);

bool CustomerAccount_CloseStatementByKeys(const StatementHead&, std::span<const StatementKey>);

// All movements become one that carries the balance forward.
bool CustomerAccount_Summarise(uint16_t customer, uint16_t waiter);
