// Reports know a record by its number: the next one that gets it has what an erased one has brought.
#pragma once

#include "reports/stats/StatKinds.h"

void OldFigures_Tell(StatKind, uint16_t newRecord); // to who programs it, if there are any in this month
