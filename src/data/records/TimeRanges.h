// Price lists by time of day and by table number. Record n belongs to track setup n.
#pragma once

#include "data/records/TrackSetups.h"

struct [[gnu::packed]] TimeSlot {
    static constexpr int NoPriceList = 6; // this or more

    uint32_t Start : 12, End : 12; // hhmm; an end before the start: over midnight
    uint32_t : 2;
    uint32_t PriceList1 : 3, PriceList2 : 3; // of the six table ranges
    uint16_t PriceList3 : 3, PriceList4 : 3, PriceList5 : 3, PriceList6 : 3;
    uint16_t OtherPriceList : 3; // of tables in no range
    uint16_t Handled : 1;
    uint8_t Weekdays : 7; // from Monday
    uint8_t On : 1;
    uint8_t Unnamed7;

    int PriceList(int range) const {
        const uint32_t lists[] = {PriceList1, PriceList2, PriceList3, PriceList4, PriceList5, PriceList6};
        return static_cast<int>(range >= 0 && range < 6 ? lists[range] : OtherPriceList);
    }
    // Its last minute is that of its end. One over midnight is of the day on which it begins.
    bool Holds(int weekday, int now) const {
        constexpr int week = 7;
        const int start = Start, end = End;
        const bool isLater = now >= start, sinceYesterday = start > end && !isLater;
        const bool isOfDay = Weekdays >> (weekday + (sinceYesterday ? week - 1 : 0)) % week & 1;
        return On && isOfDay && (start <= end ? isLater && now <= end : isLater || now <= end);
    }
};
static_assert(sizeof(TimeSlot) == 8 && alignof(TimeSlot) == 1);

struct [[gnu::packed]] TimeRangeRecord {
    NumberRange TableRanges[6]; // from 0: unused
    TimeSlot Slots[5];
    uint8_t Unnamed64[14];
    uint16_t Crc;
};
static_assert(sizeof(TimeRangeRecord) == 80 && alignof(TimeRangeRecord) == 1);

using CTimeRangeCursor = TableCursor<TimeRangeRecord>;
