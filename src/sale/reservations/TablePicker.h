// The table of a reservation, chosen on the map of a room.
#pragma once

#include "data/records/Reservations.h"

std::optional<uint16_t> Reservation_PickTable(const ReservationRecord&); // 0: none; nothing: cancelled
