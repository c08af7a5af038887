// What is done to reservations, here and on the other tills of the shop.
#pragma once

#include "bill/TrackStore.h"
#include "data/records/Reservations.h"
#include "link/protocol/BookCommands.h"

bool Reservation_IsStored(const ReservationRecord&);
bool Reservation_Store(ReservationEntry&, const ReservationRecord& before); // false: the stored one stands
void Reservations_Start(); // the power may have gone while one was moved, or its guests were seated
bool Reservation_Erase(const ReservationRecord&);
uint16_t Reservation_CheckTable(const ReservationRecord&); // the table that it may have, 0: guests sit there

ReservedTable Reservation_Guests(const ReservationRecord&); // as its bill takes them
enum class Seated { Yes, TableInUse, NotStored };
Seated Reservation_Seat(const ReservationRecord&); // it becomes the bill of its table

void Reservations_TakeOver(Net::ReservationStep, Bytes records); // what another till has done

bool ReservationRanges_Store(Bytes image);
