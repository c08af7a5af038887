// The machine's memory.
#pragma once

#include <cstdint>

uint64_t Memory_Available(); // bytes that a program can take without driving others out
