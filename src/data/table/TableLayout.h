#pragma once
#include <cstdint>
struct [[gnu::packed]] TablePair { uint16_t First, Capacity; };
struct [[gnu::packed]] TableLayout { TablePair Pairs[30]; };
