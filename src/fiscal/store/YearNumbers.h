// The last number of each till's documents since the year began. The fiscal files only tell of those since the last
// closing, but a till on a new disk has to go on behind all of them.
#pragma once

#include "fiscal/store/Progressives.h"

DocumentProgressives YearNumbers(); // also those since the last closing
bool YearNumbers_AreKept();
bool YearNumbers_Keep(const DocumentProgressives&); // before the fiscal files begin anew
bool YearNumbers_Forget();
