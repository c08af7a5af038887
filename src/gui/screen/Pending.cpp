#include "gui/screen/Alarms.h"

bool Alarms_CheckDue(EventRecord&, uint16_t) { return false; }
