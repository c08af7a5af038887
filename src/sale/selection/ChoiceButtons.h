// The buttons of the selection screen: pages of choices, and bars of modifiers.
#pragma once

#include "gui/lists/Pages.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonSet.h"
#include "sale/selection/ChoiceLists.h"

#include <deque>

struct EventRecord;

// Few choices get large buttons, many get small ones.
class ChoicePage {
public:
    static constexpr uint8_t Touched = 254; // with the number of the choice

    ChoicePage();
    void Show(const ChoiceList&); // the one that shows already stays on its page
    bool Turn(const EventRecord&);

private:
    void Draw();

    ChoiceList List;
    TouchZone Size{}; // how many on a page, and where their places begin
    uint8_t FontSize = 0;
    Pages Shown;
    std::deque<CButton> Buttons;
    ZoneButton Up, Down;
};

class ModifierBar {
public:
    struct Place {
        uint8_t FirstZone, Count, UpZone, DownZone;
        uint16_t FirstValue; // of its buttons
    };
    ModifierBar(const Place&, ModifierType);

    void Show(bool on, uint16_t current); // turns to the page of one that has become the current one
    bool Turn(const EventRecord&);
    uint16_t Touched(const EventRecord&) const; // the modifier; 0: the touch was for somebody else

private:
    void Draw();

    const Place At;
    const std::vector<ChoiceEntry> Modifiers;
    CellPages Shown;
    bool IsOn = false;
    uint16_t Current = 0;
    std::deque<CButton> Buttons;
    ZoneButton Up, Down;
};
