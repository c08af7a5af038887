// A button where the layout has a zone for it, with the picture that the zone names.
#pragma once

#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Button.h"

class ZoneButton : public CButton {
public:
    explicit ZoneButton(uint8_t zone) : ZoneButton(zone, zone) {} // it sends the zone's number
    ZoneButton(uint8_t zone, uint16_t value) : ZoneButton(ScreenLayout_Zone(zone), value) {}

    void ShowIf(bool wanted) { // draws only a change
        if (wanted != IsVisible()) Show(wanted);
    }

private:
    ZoneButton(const TouchZone& zone, uint16_t value) : CButton(value, zone.X0, zone.Y0, zone.Value) {}
};
