// What the dispenser of a client is to pour, until that has heard of it, also when one of the two has been off since.
#pragma once

#include "data/bill/TrackRecord.h"

#include <vector>

struct [[gnu::packed]] DueDrinks {
    uint32_t Number;
    uint32_t TakesBack; // 1: what was poured for this bill
    TrackRecord Bill;
};

class DrinkQueue {
public:
    DrinkQueue(); // as the last run has left it

    void Begin();                                             // a client has a dispenser
    const DueDrinks* Add(const TrackRecord&, bool takesBack); // null: none has one
    void Heard(uint32_t number);                              // of this one, and so of all before it; old ones go, too
    const std::vector<DueDrinks>& All() const { return Due; }

private:
    bool IsKept;
    std::vector<DueDrinks> Due;
    uint32_t Last = 0;
};
