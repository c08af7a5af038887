// A list of the payments, to choose one where no key names it.
#pragma once

#include <cstdint>
#include <optional>

std::optional<uint16_t> PaymentPick_Run(int32_t due); // what is due heads the list
