// A course is called: at the till, or by a handheld or another till, from a stored bill.
#pragma once

#include "data/bill/TrackRecord.h"

void Track_FireCourse(TrackRecord&, int head); // the next order for the kitchen has it, and the history tells of it
int Track_NextCourse(const TrackRecord&);      // its head, -1: all were called
bool Track_FireNextCourse(TrackRecord&);       // false: there is none
