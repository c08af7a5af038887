// The three records that every screen of the sale works on. A key of the sale is a function over them.
#pragma once

#include "sale/screen/RegEntry.h"

struct Sale {
    EventRecord& Event;
    TrackRecord& Bill;
    RegEntry& Entry;
};
