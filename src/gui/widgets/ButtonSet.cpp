/*
 * Builds buttons from the zones of the loaded layout and shows or hides them only when their state
 * changes. The place of an entry in the list given to ButtonSet is its bit in Show, so a set has
 * room for 64.
 */
#include "gui/widgets/ButtonSet.h"

#include "gui/screen/ScreenLayout.h"

ButtonSpec Button_AtZone(size_t index, uint16_t value) {
    const TouchZone zone = ScreenLayout_Zone(index);
    return {value, {zone.X0, zone.Y0, 0, 0}, zone.Value};
}

ButtonSet::ButtonSet(std::span<const ButtonPlace> places) {
    for (const ButtonPlace& place : places) {
        if (place.Kind == ButtonPlace::Picture)
            Buttons.emplace_back(Button_AtZone(place.Zone, place.Value));
        else
            Buttons.emplace_back(ButtonSpec{place.Value, ScreenLayout_Zone(place.Zone).Area()});
    }
}

void ButtonSet::Show(uint64_t wanted) {
    // From 0110 to 0011 the differing bits are 0101: button 0 appears, button 2 goes and button 1
    // isn't touched.
    for (size_t i = 0; i < Buttons.size(); i++)
        if ((wanted ^ Shown) >> i & 1) Buttons[i].Show(wanted >> i & 1);
    Shown = wanted;
}

ZoneButton::ZoneButton(uint8_t zone, uint16_t value) { Create(Button_AtZone(zone, value)); }

void ZoneButton::Place(uint8_t index) {
    const TouchZone zone = ScreenLayout_Zone(index);
    // A zone value of 0 means no picture to take the size from, so the zone's whole area is used.
    // The button is hidden afterwards, even if it was visible before.
    Create({index, zone.Value ? Rect{zone.X0, zone.Y0, 0, 0} : zone.Area(), zone.Value});
}

void ZoneButton::ShowIf(bool wanted) {
    if (wanted != IsVisible()) Show(wanted);
}
