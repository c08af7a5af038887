/*
 * These functions ignore their arguments and print nothing: the transfer ticket reports true, the
 * summary and both reservation prints false.
 */
#include "print/documents/SmallTickets.h"
#include "print/documents/TransferTicket.h"

bool Print_TransferTicket(const TrackRecord&, const Stringx&, const Stringx&) { return true; }
bool Print_TracksSummary(const TrueReportSummary&, uint8_t) { return false; }
bool Print_Reservation(const ReservationRecord&, uint8_t) { return false; }
bool Print_ReservationList(std::span<const ReservationRecord>, uint8_t) { return false; }
