// What the clock asks of the screens: macros, menus, reports.
#pragma once

#include <cstdint>

struct EventRecord;

bool Alarms_CheckDue(EventRecord&); // true: it has posted a request, whose KeyId is an AlarmKind
