// When waiters come to work and leave it, for those whose hours are counted.
#pragma once

#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"

enum class ClockStep : char { Out = '0', In = '1', Query = 'C' };

// In this till's books, which on the server are the shop's. False: not noted; to a query: not at work.
bool Attendance_Step(ClockStep, uint16_t waiter, uint8_t terminal);
bool Attendance_Finish(); // see Money_Finish

// Once a day for who never leaves. False: it was not noted.
bool Attendance_Arrive(const CWaiterCursor&, uint8_t terminal = Setup().PosNumber);
void Attendance_Leave(uint16_t waiter);      // nothing changes for who is not there
void Attendance_Offer(const CWaiterCursor&); // to clock in, or out when the waiter is at work
