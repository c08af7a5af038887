// The table of a reservation, chosen on the map of a room.
#pragma once

#include <cstdint>
#include <optional>

std::optional<uint16_t> Reservation_PickTable(uint16_t table, uint32_t date,
                                              uint16_t time); // 0: none; nothing: cancelled
