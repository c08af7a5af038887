// What is new on a bill, compared with the stored one that it was taken from.
#pragma once

#include "data/bill/TrackRecord.h"

#include <optional>

uint32_t Bill_Checksum(const TrackRecord&); // of what was ordered and paid; never 0
bool Bill_HasRowsOf(const TrackRecord& sent, const TrackRecord& stored);

// False: something was taken back, given away or handed out since, which no checksum tells.
bool Bill_HasSameLog(const TrackHeader&, const TrackHeader&);

bool Bill_HasSameCustomer(const TrackHeader&, const TrackHeader&); // or card

// What waited is to be made now, which no checksum tells either.
bool Bill_HasCalled(const TrackRecord& own, const TrackRecord& known);

// Fewer of some item: it was taken back.
bool Bill_LacksPiecesOf(const TrackRecord& known, const TrackRecord& own);

// Of what was taken back; the known bill tells of the rest. False: there is nothing new.
bool Bill_KeepNewVoids(TrackRecord& own, const TrackHeader& known);

// Money for a document that failed is stored already, though its guest may still take it back.
bool Bill_HasMoney(const TrackRecord& known, const TrackRow& payment);

// What is new on the bill since it was as known goes onto the stored one, but for what an earlier try has brought
// there: it may be paid by now. False: there is no room, and the bill is as it was.
bool Bill_PutOnto(TrackRecord& bill, const TrackRecord& known, const std::optional<TrackRecord>& stored,
                  const TrackRecord* arrived);
