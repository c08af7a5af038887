// Reservations that a client takes, changes or erases while it works alone. Its server hears of them later.
#pragma once

bool AwayBookings_Begin(); // notes what the server has
bool AwayBookings_End();   // and what has changed
void AwayBookings_Tell();  // the server is back
void AwayBookings_Forget();
