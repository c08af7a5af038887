// Proof of a meal for an expense claim: a share of a closed bill, without what was eaten.
#pragma once

#include "core/Stringx.h"

#include <array>

struct Justificatif {
    uint16_t Number = 0; // of this bill's justificatifs
    uint16_t Operator = 0;
    uint16_t Parts = 1;
    Stringx Reference = {}, Date = {}; // of the document: "(T1) Ticket 1520/01"
    std::array<int32_t, 9> Amounts{};  // with their tax, by VAT code; the last bears none
    uint8_t TextBlock = 0;             // of the four that the shop has written, from 0
};

bool Print_Justificatif(const Justificatif&, uint16_t printer); // false: the printer did not take it
