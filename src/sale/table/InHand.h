// What a waiter has in his hand when the power goes is there again when he signs on.
#pragma once

#include "data/bill/TrackRecord.h"

void InHand_Keep(const TrackRecord&); // whenever the till waits for the next key
void InHand_GiveBack(TrackRecord&);   // to who has just signed on
void InHand_PutAway(uint16_t next);   // what others had, before he signs on: it waits for them
