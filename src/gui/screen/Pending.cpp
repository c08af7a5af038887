#include "gui/screen/Alarms.h"

bool Alarms_CheckDue(EventRecord&) { return false; }
