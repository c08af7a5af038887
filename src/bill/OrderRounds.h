// What was taken back from a table since its order was last sent: each round is noted in the bill's order log,
// from which the kitchen and the statistics read it.
#pragma once

#include "core/Types.h"

struct TrackRecord;

enum class RoundResult : int8_t { DoesNotFit = -1, NothingToSend = 0, Registered = 1 };

// Looks at the first rows of the bill; onlyNew takes only rows of which nothing is left.
RoundResult Track_RegisterOrderRound(TrackRecord&, uint8_t rows, bool onlyNew);
int32_t Track_LastRoundAmount(const TrackRecord&);
bool Track_UndoLastRoundItem(TrackRecord&); // gives the last event of the marked item back to its row
