// The open bills and their locks, as a till gets them when it logs on.
#pragma once

#include "core/Types.h"
#include "data/bill/TrackRecord.h"
#include "link/protocol/LockList.h"

struct OpenBillList {
    std::vector<TrackLockEntry> Locks;
    std::vector<StoredTrack> Bills;
};

void LogOnBlock_Add(Buffer&, BillKey, const TrackLockEntry*, const StoredTrack*);
bool LogOnBlock_Read(Bytes, OpenBillList&); // adds to it; false: damaged
