// Two bills become one. All is done on copies: a bill that can't take the other stays as it was.
#pragma once

#include "data/bill/TrackRecord.h"

#include <array>

constexpr int MostCovers = 99; // on one bill

// The steps that all ways of joining share. Each answers false when the target has no room.
class BillJoin {
public:
    BillJoin(const TrackRecord& target, const TrackRecord& source) : Target(target), Source(source) {}

    bool MapWaiterSlots(); // source rows then name the same waiters by the target's places
    bool AppendTexts();
    bool AppendLogs();
    bool ShiftMenus(); // and promotions: those of both bills keep apart
    bool JoinCovers();
    bool AddRows(bool atTop); // below the covers, or at the end
    void JoinHeader();

    TrackRecord Target, Source;
};

void Row_FixPercentage(TrackRow&); // of a discount or surcharge: it is worth what it is now

bool Track_Merge(TrackRecord& target, const TrackRecord& source);                      // neither may hold payments
bool Track_Append(TrackRecord& target, const TrackRecord& source, bool atTop = false); // also with payments

// Takes back a part of a bill that was split into equal parts.
bool Track_MergeSplitPart(TrackRecord& target, const TrackRecord& part);
