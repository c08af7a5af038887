// Rows and menus taken apart, so that some of their pieces can go their own way. No cent is lost on the way.
#pragma once

#include "data/bill/TrackRecord.h"

#include <span>
#include <vector>

enum class RowSplit : uint8_t { Refused, Pending, Done }; // Pending: its change is still to be sent to the kitchen

// Takes pieces off an item or covers row (-1: the first marked one) into a row of their own, which stays marked, or
// leaves its mark to the rest.
RowSplit Track_SplitRowQuantity(TrackRecord&, int row, uint16_t quantity, bool marksPieces);

// What was added to a line that has to stay as it was: the dispenser hears of each line once, and only what was ordered
// within a happy hour may take the place of what goes back after it.
void Track_SplitOffNewPieces(TrackRecord&);

void Track_KeepSelectedUnits(TrackRecord&, bool onlyNew); // of marked rows, those whose bit is set
bool Track_DropLastItems(TrackRecord&, int count);        // false: there aren't so many

std::vector<TrackRow> Track_NewRows(TrackRecord); // also for more pieces of a line that was stored
// The bill has lines that were changed elsewhere: also those that cost more now. A lower price is told where it is
// typed.
bool Track_TakeDearerPrices(TrackRecord& bill, const TrackRecord& changed, const TrackRecord& before);
// The line begins with the row. An item then costs what it does alone.
void Track_TakeOutOfMenu(std::span<TrackRow> line, int priceLevel);

enum class MenuExpansion : uint8_t { NoRoom, Done, Nothing };
MenuExpansion Track_ExpandMenus(TrackRecord&); // one combo menu row for each menu sold
