// Papers that are no documents of a sale. False: the printer did not take them.
#pragma once

#include <cstdint>
#include <span>

struct ReservationRecord;
struct TrackRecord;

bool Print_Reservation(const ReservationRecord&, uint8_t printer);
bool Print_ReservationList(std::span<const ReservationRecord>, uint8_t printer); // by date and time

bool CardSlip_Print(const TrackRecord&, uint8_t printer); // what is left on the card that paid
