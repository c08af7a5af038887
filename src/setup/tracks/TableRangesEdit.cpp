#include "setup/tracks/TableRangesEdit.h"

#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/Ask.h"
#include "gui/screen/ScreenLayout.h"
#include "zones/Theme.h"

void Range_Take(NumberRange& range, bool isLast, uint16_t number) {
    if (isLast)
        range.To = number;
    else
        range.From = number;
    if (range.From == 0 || range.To < range.From) range.To = range.From;
}

void Zone_DrawValue(size_t zone, const Stringx& text, bool isEditable) {
    constexpr int rim = 6;
    const Rect box = ScreenLayout_Zone(zone).Area();
    const TextStyle style{{Face::Impact, 26}, isEditable ? Theme::White : Theme::Line, Theme::Night, 'C', 'C'};
    DrawInBox(ClassCApp::ScreenLayer, {box.X0 + rim, box.Y0 + rim, box.X1 - rim, box.Y1 - rim}, text.View(), style, Breaks::Never);
    ScreenLayout_EnableZone(zone, isEditable);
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
    const Stringx title("|s |i |s...", {Title, event.KeyId + 1, Word(isLast ? "To" : "From")});
    if (const auto number = AskNumber(title.CStr(), 0, UINT16_MAX))
        Range_Take(ranges[event.KeyId], isLast, static_cast<uint16_t>(*number));
    Draw(ranges);
}
