// The screens of the reservations: the book of one day, the list of all, and the times that can be reserved.
#pragma once

struct EventRecord;

void Reservations_Screen(EventRecord&);
void ReservationList_Screen(EventRecord&);
void PrenoRange_Screen(EventRecord&);
