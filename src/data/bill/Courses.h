// Courses of a table bill: each is headed by a course row, which also tells whether the kitchen has been called.
#pragma once

#include "data/bill/TrackRecord.h"

constexpr uint32_t CourseRecalled = 0x0FFFFFFD; // amount of a course row: it was called by mistake, and waits again

TrackRow CourseRow(int course);
TrackRow CourseRow(const TrackRecord&, int course); // waits as what is ordered for it does

bool Track_InsertCourseSeparator(TrackRecord&, uint8_t course, bool called); // false: the bill is full
// The heads of empty courses go. Both give the number of fresh rows dropped.
int Track_CollapseCourseSeparators(TrackRecord&);
int Track_TidyCourseSeparators(TrackRecord&); // also what stands before the first item

bool Track_HasMoreThanCourses(const TrackRecord&); // else one was only begun, or has lost all its dishes
uint8_t Track_CourseMask(const TrackRecord&);      // bit c - 1: course c
bool Track_AllCoursesCalled(const TrackRecord&);
void Track_MarkCoursesCalled(TrackRecord&); // those of which the kitchen has every item

bool Track_CourseWaits(const TrackRecord&, int course); // so what is ordered for it waits as well
void Track_OrderCourse(TrackRecord&, int head);         // its dishes go to the kitchen with the next order
void Track_HoldMenus(TrackRecord&);                     // set menus wait as their first dish does
void Track_OrderHeld(TrackRecord&);                     // all that waits does: the guests have paid for it

// While rows are moved about, the items themselves remember that their course was called.
void Track_ExpandCalledCourses(TrackRecord&);
void Track_FoldCalledCourses(TrackRecord&);
