// A waiter opens a table that somebody has reserved for this service.
#pragma once

#include "bill/BillDesk.h"
#include "data/records/Reservations.h"

enum class OpeningChoice : uint8_t { DontOpen, Open, IsOpen, WithoutReservation };

struct OpeningCheck {
    OpeningChoice Choice;
    std::optional<ReservationRecord> Taken{}; // its guests have come
};
OpeningCheck Reservation_CheckOnTableOpen(BillKey);
