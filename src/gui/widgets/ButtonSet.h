// The buttons of a screen. Which of them show follows from the state of the screen: one word with a bit for each.
#pragma once

#include "gui/widgets/Button.h"

#include <deque>

ButtonSpec Button_AtZone(size_t zone, uint16_t value); // with the picture that the zone names

struct ButtonPlace {
    uint8_t Zone; // of the layout
    uint16_t Value;
    enum { Picture, Area } Kind = Picture; // the zone names a picture, or the button is part of the background
};

class ButtonSet {
public:
    explicit ButtonSet(std::span<const ButtonPlace>); // nothing shows yet
    void Show(uint64_t wanted);                       // draws only what changes

private:
    std::deque<CButton> Buttons;
    uint64_t Shown = 0;
};

// One button at a zone of the layout: the picture that the zone names, else the zone's area. Its value is the zone.
class ZoneButton : public CButton {
public:
    ZoneButton() = default;
    explicit ZoneButton(uint8_t zone) { Place(zone); }
    ZoneButton(uint8_t zone, uint16_t value); // for a screen that knows it by another number

    void Place(uint8_t zone);
    void ShowIf(bool wanted); // draws only a change
};
