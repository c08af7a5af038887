// What the customer reads while the till sells: the last row of the bill, and what it costs so far.
#pragma once

#include "core/Stringx.h"

#include <optional>

struct TrackRecord;

struct CustomerLines {
    Stringx First, Second;
    bool operator==(const CustomerLines&) const = default;
};
std::optional<CustomerLines> CustomerLines_Of(const TrackRecord&); // nothing: the display stays as it is

void CustomerDisplay_ShowLastLine(const TrackRecord&); // when the till has a display for it
