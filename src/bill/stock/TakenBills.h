// The last closed bills that changed the stock. A bill that the next start finishes may be among them, or not yet.
#pragma once

#include "core/Stringx.h"
#include "data/bill/TrackRecord.h"

class TakenBills {
public:
    // Levels: what their file holds.
    void Load(const Path&, Bytes levels);
    void Add(const TrackRecord&, Bytes levels); // before the new ones are written
    void Add(uint32_t mark, Bytes levels);
    bool Has(const TrackRecord&) const;
    bool Has(uint32_t mark) const { return std::ranges::count(Marks, mark); }

private:
    void Write(uint32_t levelsBefore) const;

    Path File;
    std::vector<uint32_t> Marks; // the newest last
};
