// What the map of tables shows over a table: the state of its bill, who waits there, how far the kitchen is.
#pragma once

#include "bill/BillDesk.h"
#include "core/Stringx.h"

struct DayBook;

struct TableState {
    Stringx Picture;       // name of its file; empty: the table is free
    bool IsLocked = false; // somebody works on it: the picture's form with a lock
    bool IsLate = false;   // nothing was ordered for too long
    uint16_t Group = 0;    // of joined tables the one with the bill
    uint8_t Covers = 0;
    Stringx Guest;
    uint8_t CoursesEnded = 0, CoursesSent = 0, Courses = 0;
};

TableState TableState_Of(BillKey table, const DayBook& today);

struct TrackHeader;
bool Table_IsOnlySeated(const TrackHeader&); // whoever takes its guests' first order serves them
int Table_StepsWaited(const TrackHeader&);   // since its last order: of five minutes, 11 at most
bool Table_IsLate(const TrackHeader&, uint8_t kind);
