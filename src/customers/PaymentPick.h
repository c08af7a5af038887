// A list of the payments, to choose one where no key names it.
#pragma once

#include <cstdint>
#include <optional>

struct PickedPayment {
    uint16_t Payment, Quantity;
};
std::optional<PickedPayment> PaymentPick_Run(int32_t due); // what is due heads the list
