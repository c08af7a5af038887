// The times at which the ranges of the two services begin, while they are being changed.
#pragma once

#include "data/records/ServiceRanges.h"

class RangeTimes {
public:
    static constexpr size_t MostShown = 24; // of each service

    explicit RangeTimes(const ServiceRanges&);

    bool Enter(int service, size_t row, int hhmm); // behind the last one: a new time; those that it overtakes go
    bool Delete(int service, size_t row);
    Buffer Image() const; // as ServiceRanges::Replace takes it

    std::array<std::vector<uint16_t>, 2> Shown;

private:
    std::array<std::vector<uint16_t>, 2> Hidden; // for which the lists have no room: they stay as they are
};
