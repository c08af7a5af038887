// Six ranges of table numbers on a screen: twelve zones, all the first numbers and then all the last ones.
#pragma once

#include "data/records/TrackSetups.h"
#include "gui/screen/EventRecord.h"

using TableRanges = std::span<NumberRange, 6>;

void Range_Take(NumberRange&, bool isLast, uint16_t number); // it never ends before it begins; from 0: unused

struct TableRangesEdit {
    static constexpr uint8_t Touched = 203; // the code of the zones

    uint8_t FirstZone;

    void Draw(TableRanges, bool isEditable = true) const;
    void Edit(TableRanges, const EventRecord&) const;
};
