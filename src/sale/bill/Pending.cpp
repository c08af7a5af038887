#include "sale/bill/Chronology.h"

void Chrono(const TrackRecord&, const ChronoRecord&) {}
void Chrono(const TrackRecord&, ChronoCode, int) {}
