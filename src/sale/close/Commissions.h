// What the waiters earn by a bill.
#pragma once

#include "data/bill/TrackRecord.h"

void Bill_ComputeCommissions(TrackRecord&); // of those who sold its rows
