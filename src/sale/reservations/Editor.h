// The page on which a reservation is entered or changed, and its guests are seated.
#pragma once

#include "data/records/Reservations.h"

bool Reservation_Edit(ReservationEntry&, uint16_t waiter); // true: closed with OK; else the entry is as it was
