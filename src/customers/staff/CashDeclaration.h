// A waiter counts what he hands in, payment by payment. A difference to what he has cashed goes on file.
#pragma once

#include "core/Stringx.h"
#include "reports/stats/StatKinds.h"

#include <optional>
#include <vector>

struct DeclaredAmount {
    Stringx Name;
    std::optional<int32_t> Amount{};
    uint8_t Currency = 0; // in which it was counted
    StatSum Taken{};      // of that currency, and for how much

    int32_t Worth() const;
};

struct CashDeclaration {
    CashDeclaration(uint16_t waiter, uint16_t by); // nothing is declared yet

    int32_t Total() const;
    bool IsCounted() const; // it may be nothing: whoever closes the month after the day has none
    bool HandIn();          // false: its receipt was not printed

    std::vector<DeclaredAmount> Rows;

private:
    const uint16_t Waiter, By;
    std::optional<std::vector<Stringx>> Recorded; // a second try at the receipt doesn't put the same on file again
};
