// The times for which tables can be reserved, and which of them belong to the first service and which to the second.
#pragma once

#include "core/Types.h"

#include <array>
#include <vector>

struct [[gnu::packed]] ServiceRange {
    static constexpr uint16_t Unused = 0xFFFF; // as Start: no more ranges
    uint16_t Start, End;                       // hhmm
    bool operator==(const ServiceRange&) const = default;
};

class ServiceRanges {
public:
    static constexpr int Most = 48;

    ServiceRanges(); // half hours; the second service begins at 19:00

    static bool BeginShop();        // a new till takes bookings for lunch and dinner
    static ServiceRanges Current(); // a copy of the till's
    static bool Load();             // at start; without a file they stay
    static bool Replace(Bytes);     // with those of another till, for good. False: no such table, or not on the disk

    Bytes ForOthers() const { return BytesOf(Table); } // what Replace takes

    int IndexOf(int hhmm) const; // -1: after the last one
    int ServiceOf(int hhmm) const { return hhmm >= SecondStart() ? 1 : 0; }
    int SecondStart() const { return Table.Ranges[Table.Split].Start; }
    std::vector<ServiceRange> Of(int service) const;
    std::vector<ServiceRange>
    With(const std::vector<int>& times) const; // those in use; the whole day when there is none

private:
    struct [[gnu::packed]] Image { // as it is stored and sent
        uint8_t Split;             // the first range of the second service
        ServiceRange Ranges[Most];
    };
    static_assert(sizeof(Image) == 193);
    static bool IsSound(const Image&);

    Image Table;
};
