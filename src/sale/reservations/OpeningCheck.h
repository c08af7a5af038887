// A waiter opens a table that somebody has reserved for this service.
#pragma once

#include "bill/BillDesk.h"
#include "data/records/Reservations.h"

enum class OpeningChoice : uint8_t { DontOpen, Open, WithoutReservation };

struct OpeningCheck {
    OpeningChoice Choice;
    std::optional<ReservationRecord> Taken{}; // its guests have come
};
OpeningCheck Reservation_CheckOnTableOpen(BillKey);

void Reservation_TakeGuests(TrackRecord&, const ReservationRecord&); // who had a drink elsewhere meanwhile

// Who has reserved the table, or those that it is joined with, and nobody sits there yet.
std::vector<ReservationRecord> Reservation_ExpectedAt(BillKey);
