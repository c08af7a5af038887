#include "sale/bill/Chronology.h"
#include "sale/bill/ConsolidateByItem.h"

void Chrono(const TrackRecord&, const ChronoRecord&) {}
void Chrono(const TrackRecord&, ChronoCode, int) {}
void Track_ConsolidateByItem(TrackRecord&, bool, bool) {}
