// Papers that are no documents of a sale. False: the printer did not take them.
#pragma once

#include <cstdint>
#include <span>

struct ReservationRecord;
struct TrueReportSummary;

bool Print_TracksSummary(const TrueReportSummary&, uint8_t printer);
bool Print_Reservation(const ReservationRecord&, uint8_t printer);
bool Print_ReservationList(std::span<const ReservationRecord>, uint8_t printer);
