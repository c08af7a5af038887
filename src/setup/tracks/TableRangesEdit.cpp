#include "setup/tracks/TableRangesEdit.h"

#include "data/system/Dictionary.h"
#include "gui/screen/Ask.h"
#include "gui/settings/ValueRows.h"

void Range_Take(NumberRange& range, bool isLast, uint16_t number) {
    if (isLast)
        range.To = number;
    else
        range.From = number;
    if (range.From == 0 || range.To < range.From) range.To = range.From;
}

void TableRangesEdit::Draw(TableRanges ranges, bool isEditable) const {
    for (size_t i = 0; i < ranges.size(); i++) {
        const auto shown = [&](int number) { return ranges[i].From ? Stringx(number) : Stringx("-"); };
        Zone_DrawValue(FirstZone + i, shown(ranges[i].From), isEditable);
        Zone_DrawValue(FirstZone + ranges.size() + i, shown(ranges[i].To), isEditable);
    }
}

void TableRangesEdit::Edit(TableRanges ranges, const EventRecord& event) const {
    const bool isLast = event.Arg != 0;
    if (event.KeyId >= ranges.size() || (isLast && ranges[event.KeyId].From == 0)) return;
    const Stringx title("|s |i |s...", {Word("Range"), event.KeyId + 1, Word(isLast ? "To" : "From")});
    NumberRange& range = ranges[event.KeyId];
    if (const auto number = AskNumber(title.CStr(), 0, UINT16_MAX, 0, isLast ? range.To : range.From))
        Range_Take(range, isLast, static_cast<uint16_t>(*number));
    Draw(ranges);
}
