// A bill as the kitchen reads it: equal lines are one line with the sum of their quantities, in the order of the
// courses. The same makes a long bill short before it is stored.
#pragma once

#include "data/bill/TrackRecord.h"

#include <vector>

struct KitchenRules {
    static KitchenRules Of(uint8_t billKind); // as its settings want it

    bool SkipAdjustments = false;  // leaves out discounts, surcharges and promotions
    bool NoSubtotalBreak = false;  // leaves out subtotals; else lines on both sides of one stay apart
    bool IgnoreWaiterSlot = true;  // lines of different waiters may become one
    bool SortByGroup = false;      // by item group and item, else as entered
    bool ComparePrice = false;     // only lines of the same price become one
    bool SplitSecondTotal = false; // offered lines stay apart
    bool ClearSequence = false;    // forgets to which entry a row belongs
    uint32_t StripPrinters = 0;    // they print every row anew
};

// For the bill itself: what was sold, offered, or sold at another price stays apart.
inline constexpr KitchenRules RulesOfBill{.IgnoreWaiterSlot = false, .ComparePrice = true, .SplitSecondTotal = true};

class KitchenSplit {
public:
    KitchenSplit(TrackRecord& bill, const KitchenRules&);

    TrackRecord Image; // to be printed in place of the bill

    void Finish(); // tells the rows of the bill what became of their lines in the image

private:
    struct Line {
        uint8_t Row;                  // in the image
        std::vector<uint8_t> Sources; // rows of the bill
    };

    TrackRecord& Bill;
    std::vector<Line> Lines;
};

void Track_FoldEqualLines(TrackRecord&, const KitchenRules& = RulesOfBill); // in the bill itself
