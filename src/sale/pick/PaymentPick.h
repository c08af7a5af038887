// A list of the payments, to choose one of them and how often.
#pragma once

#include <cstdint>
#include <optional>

struct PickedPayment {
    uint16_t Payment, Quantity;
};
std::optional<PickedPayment> PaymentPick_Run(int32_t due);
