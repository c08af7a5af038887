// A row may stand for several combo menus, its parts. Here the waiter says which of them are meant.
#pragma once

#include "data/bill/TrackRecord.h"

enum class PartChoice : uint8_t { ToVoid, ToSplit };

uint32_t BillSplit_Choose(const TrackRecord&, int row, PartChoice); // the bits of some of its parts, 0: cancelled

struct MenuPart {
    uint8_t LinkGroup = 0; // 0: none was chosen
    uint32_t Bit = 0;
};
MenuPart SelectSplit_Choose(const TrackRecord&); // one of all menus of the bill

int Split_FirstSplittableRow(const TrackRecord&); // the first marked row, if it is several whole menus; else -1

void Track_MarkPartsForVoid(TrackRecord&, uint32_t parts); // of the marked rows only these are voided then

// They become a menu of their own, whose rows are the marked ones. False: no room, nothing has changed.
bool Track_SplitOffParts(TrackRecord&, uint8_t linkGroup, uint32_t parts);
