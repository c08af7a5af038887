// Which rows a touch marks, and what is asked of a bill before it is stored or closed.
#pragma once

#include "core/Stringx.h"
#include "data/bill/TrackRecord.h"

struct RegEntry;

// A touched row stands for its item with all that belongs to it, or for the whole menu.
enum class MarkUnit : uint8_t { Line, Menu };

// Rows are counted from the first one on the screen. A touch marks that unit alone; toggled, it is added or taken away.
// Gives the number of fresh rows that were marked, below 0: unmarked.
int Track_MarkRow(TrackRecord&, int visibleRow, bool toggle, MarkUnit);
void Track_MarkDishOfPair(TrackRecord&);        // that was touched, and not the whole pair
int Track_MarkSeat(TrackRecord&, uint8_t seat); // its items and no others

bool Track_RowInGroupCategory(const TrackRow&, uint8_t category);

Stringx Row_OpenCourse(const TrackRow&); // "On hold Dessert"

enum class PriceCheck : uint8_t { Passed = 0, OpenCombo = 73, NoPrice = 80 };
PriceCheck Track_CheckPricesBeforeStore(const TrackRecord&, Stringx& item); // or course it is about

bool Track_RepeatLastItem(TrackRecord&, RegEntry&);  // marks it and enters its new quantity; false: refused
bool Track_OnlyExcludedPayments(const TrackRecord&); // a counter sale of gifts only

bool Customer_CheckSpendingLimit(uint16_t customer, int32_t amount); // false: the sale must stop
void Track_EnterEmployeeName(TrackRecord&);
