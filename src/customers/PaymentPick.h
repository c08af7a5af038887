// A list of the payments, to choose one where no key names it.
#pragma once

#include <cstdint>
#include <optional>

class CPaymentCursor;

bool Payment_PaysBills(const CPaymentCursor&); // some are for customers' accounts only, but never cash

std::optional<uint16_t> PaymentPick_Run(int32_t due); // what is due heads the list
