// A waiter counts what he hands in, payment by payment. A difference to what he has cashed goes on file.
#pragma once

#include "core/Stringx.h"

#include <optional>
#include <vector>

struct DeclaredAmount {
    Stringx Name;
    std::optional<int32_t> Amount{};
    uint8_t Currency = 0; // in which it was counted
};

struct CashDeclaration {
    CashDeclaration(); // nothing is declared yet

    int32_t Total() const;
    bool HandIn(uint16_t waiter, uint16_t by); // false: its receipt was not printed

    std::vector<DeclaredAmount> Rows;

private:
    std::vector<Stringx> Recorded; // a second try at the receipt doesn't put the same on file again
};
