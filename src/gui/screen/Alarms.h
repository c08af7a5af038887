// What the clock asks of the screens: macros, menus, reports.
#pragma once

#include "data/system/Alarms.h"

struct EventRecord;

// Kinds: those that the screen can serve; the others wait. True: it has posted a request, whose KeyId is an AlarmKind.
bool Alarms_CheckDue(EventRecord&, uint16_t kinds);
