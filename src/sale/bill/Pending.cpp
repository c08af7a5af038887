#include "sale/bill/Chronology.h"
#include "sale/bill/OrderRounds.h"

void Chrono(const TrackRecord&, const ChronoRecord&) {}
void Chrono(const TrackRecord&, ChronoCode, int) {}

RoundResult Track_RegisterOrderRound(TrackRecord&, uint8_t, bool) { return RoundResult::NothingToSend; }
int32_t Track_LastRoundAmount(const TrackRecord&) { return 0; }
bool Track_UndoLastRoundItem(TrackRecord&) { return false; }
