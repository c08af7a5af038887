// A handheld or another till calls the next course of a stored bill.
#pragma once

#include "data/bill/TrackRecord.h"

bool Track_FireNextCourse(TrackRecord&); // the next order for the kitchen has it; false: all were called
