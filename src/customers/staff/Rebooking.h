// What was taken today with each payment, and amounts that are moved from the wrong payment to the right one.
#pragma once

#include "core/Stringx.h"
#include "customers/cash/MoneyRequest.h"
#include "reports/booking/PaymentCorrection.h"

#include <optional>
#include <vector>

struct PaymentTakings {
    uint16_t Payment;
    Stringx Name;
    int32_t Counted;
    std::optional<int32_t> Moved{}; // to it; nothing: it took no part

    int32_t Amount() const { return Counted + Moved.value_or(0); }
};

class Rebooking {
public:
    explicit Rebooking(uint16_t waiter); // 0: the whole till

    bool MayMove(size_t from, int32_t amount) const;
    void Move(size_t from, size_t to, int32_t amount);
    std::vector<PaymentAmountEntry> Changes() const;
    bool Book(uint16_t by) const; // false: nothing was counted

    std::vector<PaymentTakings> Rows; // the first one holds all that is cash

private:
    bool IsStillThere() const; // what is moved: another till may have moved it, or closed the day

    const uint16_t Waiter;
};

// Into this till's statistics and journal, which on the server are the shop's.
bool Rebooking_Apply(std::span<const PaymentAmountEntry>, uint16_t waiter, uint16_t by, uint8_t terminal,
                     const MoneyRequest& = {});
bool Rebooking_Finish(); // see Money_Finish
