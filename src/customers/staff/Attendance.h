// When waiters come to work, for those whose hours are counted.
#pragma once

#include "data/records/Waiters.h"

bool Attendance_Arrive(const CWaiterCursor&); // nothing changes for who is there already; false: it was not noted
