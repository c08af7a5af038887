// Why something is taken back.
#pragma once

#include <cstdint>
#include <optional>

std::optional<uint8_t> Reason_Choose(); // 0: the shop has no reasons to choose from; nothing: cancelled
