// What the server is told of operators.
#pragma once

#include <cstdint>

bool PosLink_SendOperatorLogoff(uint16_t waiter);
