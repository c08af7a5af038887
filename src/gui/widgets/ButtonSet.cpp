#include "gui/widgets/ButtonSet.h"

#include "gui/screen/ScreenLayout.h"

ButtonSet::ButtonSet(std::span<const ButtonPlace> places) {
    for (const ButtonPlace& place : places) {
        const TouchZone zone = ScreenLayout_Zone(place.Zone);
        ButtonSpec spec{.Value = place.Value};
        if (place.Kind == ButtonPlace::Picture) {
            spec.Box = {zone.X0, zone.Y0, 0, 0};
            spec.Picture = zone.Value;
        } else {
            spec.Box = zone.Area();
        }
        Buttons.emplace_back(spec);
    }
}

void ButtonSet::Show(uint64_t wanted) {
    for (size_t i = 0; i < Buttons.size(); i++)
        if ((wanted ^ Shown) >> i & 1) Buttons[i].Show(wanted >> i & 1);
    Shown = wanted;
}

ZoneButton::ZoneButton(uint8_t index, uint16_t value) {
    const TouchZone zone = ScreenLayout_Zone(index);
    Create({value, {zone.X0, zone.Y0, 0, 0}, zone.Value});
}

void ZoneButton::Place(uint8_t index) {
    const TouchZone zone = ScreenLayout_Zone(index);
    Create({index, zone.Value ? Rect{zone.X0, zone.Y0, 0, 0} : zone.Area(), zone.Value});
}

void ZoneButton::ShowIf(bool wanted) {
    if (wanted != IsVisible()) Show(wanted);
}
