/*
 * Shows a text file page by page in a zone of the screen, with two keys that appear only while
 * there is a page in their direction.
 */
#include "reports/screens/ReportPager.h"

#include "gui/widgets/ZoneText.h"

// The zone gives place and size, with X1 as width; each pair of numbers in the colour zone makes
// one colour.
ReportPager::ReportPager(uint8_t text, uint8_t colours, uint8_t up, uint8_t down) : Text(ScreenLayout_Zone(text).Y1) {
    const TouchZone place = ScreenLayout_Zone(text), look = ScreenLayout_Zone(colours);
    Text.X = place.X0;
    Text.Y = place.Y0;
    Text.Width = place.X1;
    Text.TextColour = Zone_Colour(look.X0, look.Y0, Packing::LowHigh);
    Text.BackColour = Zone_Colour(look.X1, look.Y1, Packing::LowHigh);
    Up.Place(up);
    Down.Place(down);
}

void ReportPager::Show(const Path& file) {
    Text.Open(file);
    Text.ShowFirst();
    ShowKeys();
}

// Answers true only for its own two keys, so the screen can pass each event here first and handle
// what is refused.
bool ReportPager::On(const EventRecord& event) {
    if (event.Code != EventCode::Button || (event.KeyId != Up.Value && event.KeyId != Down.Value)) return false;
    if (event.KeyId == Up.Value)
        Text.ShowPrevious();
    else
        Text.ShowNext();
    ShowKeys();
    return true;
}

// Must follow each change of page, or a key would stay for a page that is not there.
void ReportPager::ShowKeys() {
    Up.ShowIf(Text.HasPrevious());
    Down.ShowIf(Text.HasNext());
}
