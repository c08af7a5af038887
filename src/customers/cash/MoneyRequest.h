// A till that has missed its server's answer asks again. Its money is not booked twice, also when the power went.
#pragma once

#include <cstdint>
#include <vector>

struct [[gnu::packed]] MoneyRequest {
    uint8_t Terminal = 0;
    uint16_t Number = 0; // 0: it never asks again
    uint32_t Answer[2] = {};
};

std::vector<MoneyRequest> MoneyRequests_Booked(); // the last one of each till
