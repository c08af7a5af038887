/*
 * Gives out page numbers and remembers which old sales pages were claimed again. When old numbers
 * are kept, they stay in use from the start, so a new page can't take one before its owner asks
 * for it. All pages must have taken their numbers before the leftovers are read.
 */
#include "sale/keypages/PageNumbers.h"

#include "data/system/SetupRecord.h"

#include <algorithm>

static PageKey PageKeyOf(const KeypadSummary& page) { return {page.Menu, page.Group, page.Owner, page.Sequence}; }

PageNumbers::PageNumbers(bool keepOld)
    : InUse(Setup().Tables.Pairs[KeypadPair].Capacity + 1), Taken(InUse.size()), KeepsOld(keepOld) {
    for (const KeypadSummary& page : Keypad_Summaries()) {
        const bool isOld = page.IsGenerated && page.Kind == PageKind::Sales;
        if (isOld) Old.push_back(page);
        InUse[page.Number] = !isOld || keepOld;
    }
}

uint16_t PageNumbers::Take(const PageKey& key) {
    const auto old = std::ranges::find(Old, key, PageKeyOf);
    size_t number = FirstGeneratedPage;
    // A key asked for twice gets its old number once and a free one the second time.
    if (KeepsOld && old != Old.end() && !Taken[old->Number])
        number = old->Number;
    else
        while (number < InUse.size() && InUse[number]) number++;
    if (number >= InUse.size()) return 0;
    InUse[number] = Taken[number] = true;
    return static_cast<uint16_t>(number);
}

std::vector<uint16_t> PageNumbers::Leftovers() const {
    std::vector<uint16_t> numbers;
    for (const KeypadSummary& page : Old)
        if (!Taken[page.Number]) numbers.push_back(page.Number);
    return numbers;
}
