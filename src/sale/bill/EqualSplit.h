// Bills that were divided into equal parts, which lie beside each other until the last one is paid.
#pragma once

#include <cstdint>

bool Track_SplitPartExists(uint8_t kind, uint16_t table);
