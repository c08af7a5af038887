// Guests of one table who pay seat by seat.
#pragma once

#include "sale/screen/Sale.h"

bool Track_CopySeat(TrackRecord& target, const TrackRecord& source); // the bill of the seat that pays; false: no rows
// For a guest who then did not pay.
void Track_TakeMade(TrackRecord&, const TrackRecord& ofSeat, bool onlyNew = false);
void Track_NextSeatBill(TrackRecord&);
// The stored bill knows of a seat that has paid, and this one does not. What is not stored yet goes to the next seat.
void Track_SkipPaidSeats(TrackRecord&, const TrackHeader& stored);

bool Track_HaveSeatsPaid(const TrackRecord&); // and nobody has ordered since; false also for other bills
bool SeatBills_End(Sale&);                    // then; false: the server doesn't answer
void SeatBills_EndLeft();                     // at the first log-on: when the power went, all had paid

// Makes the bill one that is paid seat by seat. False: there is no number for it.
bool Track_ConvertToSeatBill(TrackRecord&, uint16_t number);

void Track_RepayBySeats(TrackRecord&); // one payment for each seat in place of all others
