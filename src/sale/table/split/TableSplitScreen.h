// Guests of one table pay apart: rows go from the table's bill to one beside it, which is closed on its own.
// Other screens get that part as the bill of the sale, while SystemData.PendingTable names the table, and come back.
#pragma once

#include "sale/screen/Sale.h"

void TableSplit_Screen(Sale&);
void TableScreen_TakeBack(TrackRecord&); // nobody comes back: the part is that of its table again

// For a part that the sales page has, or any other bill. The statistics count a bottle with the first of its portions
// that is paid: of one that was voided there that's the next. False: the disk is full.
bool TableScreen_NotePaid(const TrackRecord&);
bool TableScreen_Void(TrackRecord&);

bool TableScreen_SpendsPointsOf(uint16_t card); // those who stay at the table that is being divided
