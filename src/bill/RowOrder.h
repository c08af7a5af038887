// The orders in which the rows of a bill are shown and printed. What belongs to a row always stays behind it.
#pragma once

#include "data/bill/TrackRecord.h"

void Track_GroupRowsByCourse(TrackRecord&); // one head for each course, below it the rows as they were entered
void Track_SortRowsForPrint(TrackRecord&);  // the same, but by group and item below each head
void Track_RegroupCourses(TrackRecord&);    // grouped and added up; the next item goes to the last course
// The same behind a new menu, whose last dish stays last: what is touched next, a discount or a note, is for it. No
// course is begun.
void Track_RegroupBehindMenu(TrackRecord&);
// A dish that took the place of another was put behind all that had been sold since: it joins the rest of its menu.
void Track_JoinMenus(TrackRecord&);
void Track_SortRowsByGroup(TrackRecord&); // between one subtotal and the next
void Track_SortRowsBySeat(TrackRecord&);
void Track_MovePaymentsLast(TrackRecord&);
