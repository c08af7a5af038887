// What the customer reads while the till sells: the last row of the bill, and what it costs so far.
#pragma once

#include "core/Stringx.h"

#include <optional>

struct TrackRecord;

// With the service or delivery that its kind charges: whoever orders by telephone asks for the total before it is sent.
// What the promotions of this hour will take off at the counter is off already.
TrackRecord Bill_AsCharged(TrackRecord);

struct CustomerLines {
    Stringx First, Second;
    bool operator==(const CustomerLines&) const = default;
};
// Nothing: the display stays as it is.
std::optional<CustomerLines> CustomerLines_Of(const TrackRecord&, const TrackRecord& charged);

void CustomerDisplay_ShowLastLine(const TrackRecord&, const TrackRecord& charged); // when the till has a display for it
