// Whether a document can be issued as an electronic invoice. Their numbers are kept on the server.
#pragma once

#include <cstdint>
#include <optional>

enum class EInvoiceState : uint8_t {
    Ready = 0,
    BadData = 3,
    NoNumber = 11,
    TooEarly = 13
}; // ready, too: it needs none
EInvoiceState EInvoice_Check(uint16_t document, uint16_t customer);
std::optional<uint32_t> EInvoice_NextNumber();
