// How the screens of the reservations write them.
#pragma once

#include "data/records/Reservations.h"
#include "data/records/ServiceRanges.h"
#include "gui/widgets/TextField.h"

class Gridx;

enum ReservationField {
    GuestField,
    DateField,
    TimeField,
    CoversField,
    TableField,
    PhoneField,
    NoteField,
    WriterField,
    ReservationFields
};

CTextField Reservation_ZoneText(size_t zone); // the zone behind it holds colours and alignment
void Reservation_StyleGrid(Gridx&, size_t zone, size_t inks);
void Reservation_DrawFields(const ReservationRecord&, size_t firstZone, const Stringx& time);

bool Reservations_AreSame(const DayBook&, const DayBook&); // what a page shows, and what has come of it
std::vector<ServiceRange> Ranges_OfDay();
Stringx Range_Text(const ServiceRange&);

void Reservation_PrintOrTell(const ReservationRecord&);
void Reservation_TellPrinter(); // has failed
