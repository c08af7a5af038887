// The rows of a bill as its card lists them.
#pragma once

#include "core/Stringx.h"

#include <functional>
#include <vector>

struct TrackRecord;
struct TrackRow;

struct CardOptions {
    uint8_t Code = 245; // what a touch tells the screen
    uint16_t Value = 0;
    std::function<bool(const TrackRow&)> Rows{}; // those of this card; empty: all
    int Sign = 1;
    int32_t Override = -1; // in place of the amount of combo menus that include their items
    bool Journal = false;  // a closed document: its payments always have room, and it tells what was not charged
};

struct CardLine {
    Stringx Text{""}, Amount{""};
    bool IsRule = false; // stands for the rows that have no room
};

std::vector<CardLine> Card_Lines(const TrackRecord&, const CardOptions&, int most);
Stringx Card_Number(const TrackRecord&, bool journal); // "12", or "12.3" of a part
Stringx Card_Document(const TrackRecord&);             // "Ticket 12/01"; empty: it has no number
