// Bills that were divided into equal parts, which lie beside each other until the last one is paid. The undivided bill,
// their base, stays under the number of the table so long.
#pragma once

#include "data/bill/BillNumbers.h"

uint16_t Track_NextSplitId(); // 0: it could not be stored
// False: the bill is as it was. A client follows its server, which may be older and refuse less.
bool Track_SplitEqually(uint8_t kind, uint16_t table, int parts, uint16_t splitId, bool followsServer = false);

// In masks bit k stands for part k + 1.
bool Track_RejoinSplitParts(TrackRecord& joined, uint8_t kind, uint16_t table, uint16_t mask); // stores nothing
void Track_DeleteSplitParts(uint8_t kind, uint16_t table, uint16_t mask);
void Track_UnsplitCopy(TrackRecord& to, const TrackRecord& allParts);
void Track_CopyKeepingSharedRows(TrackRecord& to, const TrackRecord& part); // under the number of its table

// What waits for all guests is called from any part, and made once: the base tells the others that it was.
void Track_NoteCalled(const TrackRecord& part);
void Track_TakeCalled(TrackRecord& part); // each time that it is loaded

bool Track_LoadSplit(TrackRecord&, uint8_t kind, uint16_t table, int part);
bool Track_SplitPartExists(uint8_t kind, uint16_t table, uint16_t splitId = 0); // 0: of any split
bool Track_FindBySplitId(uint8_t kind, uint16_t splitId);
bool Track_AnySplitPartOpen(bool alsoPractice = false);

void Track_EndSplit(const TrackHeader& closedPart); // the base goes with the last of its parts
void Track_DropStrayParts();                        // at start: of a split or a rejoining that the power cut short
