// What was taken back from a table since its order was last sent: each round is noted in the bill's order log,
// from which the kitchen and the statistics read it.
#pragma once

#include "core/Types.h"

struct TrackRecord;
struct TrackRow;

enum class RoundResult : int8_t { DoesNotFit = -1, NothingToSend = 0, Registered = 1 };

// From the pre-bill, or from his plate. He may have paid it: it is told when it is taken back, whether the kitchen ever
// gets it or not.
bool Row_GuestKnows(const TrackRecord&, const TrackRow&);
// Whether the next round tells what is taken back of a line. Else the log of voids has to.
bool Row_IsOfRound(const TrackRecord&, int row);
uint16_t Row_PiecesOfRound(const TrackRecord&, int row); // without those that were only typed since
// The kitchen has not heard of the dish, or has taken it back: it gets all of it.
bool Row_IsToBeMade(const TrackRecord&, const TrackRow&);
uint32_t Row_MadeBy(const TrackRecord&, const TrackRow&);     // the printers that have the dish
bool Track_HasRoomForRound(const TrackRecord&, uint8_t rows); // for all that was taken back

// Looks at the first rows of the bill; onlyNew takes only rows of which nothing is left.
RoundResult Track_RegisterOrderRound(TrackRecord&, uint8_t rows, bool onlyNew);
// The kitchen hears that a line is taken back, and gets it anew: it costs nothing less.
RoundResult Track_MakeAgain(TrackRecord&, int line, uint8_t end);
void Track_OrderAnew(TrackRecord&, int line, uint8_t end); // the same, and the line stays
// The same for dishes that the kitchen has otherwise than their guests want them by now: some row behind them says so.
// As long as the log keeps room for what is taken back: else it gives the printers of those who have to be told.
uint32_t Track_MakeAgainIf(TrackRecord&, bool (*isOtherwise)(const TrackRow&));
// A line cost more when it was served, or on the pre-bill: the guest may have paid that. False: the log is full.
bool Track_LogCheaperLine(TrackRecord&, const TrackRow& line, int32_t saved, uint16_t pieces = 1);
int64_t Track_LastItemWorth(const TrackRecord&); // with what belongs to it; of one whose timer runs: so far
// The last item was worth more before it got a modifier. What the shop itself takes off a new one is part of the order.
void Track_TellCheaperItem(TrackRecord&, int64_t before, uint16_t modifier, bool isServed);
// An order for another day may change daily: once the log is half full, it forgets the free extras of what was taken
// back in former rounds, and equal dishes become one event.
void Track_FoldFormerRounds(TrackRecord&);
bool Track_UndoLastRoundItem(TrackRecord&); // gives the last event of the marked item back to its row
