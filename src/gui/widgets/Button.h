// A picture to press, with a caption over it.
#pragma once

#include "gui/widgets/TextField.h"
#include "gui/widgets/Widget.h"

struct ButtonSpec {
    uint16_t Value = 0;
    Rect Box{};           // without a right and lower edge it takes the picture's size
    uint16_t Picture = 0; // "Button_nnn.bmp"; 0: none
    Stringx File{};       // or any other picture
    Stringx Caption{};
    std::optional<ZoneEvent> Event{}; // else EventCode::Button with the value
};

class CButton : public CWidget {
public:
    CButton() = default;
    explicit CButton(const ButtonSpec& spec) { Create(spec); }
    CButton(uint16_t value, int x, int y, uint16_t picture) { Create({value, {x, y, 0, 0}, picture}); }

    bool Create(const ButtonSpec&); // hidden; once more: it moves and takes the new picture
    bool Show(bool on = true);      // a hidden button lets touches through
    void SetCaption(const Stringx&);

    uint16_t Value = 0;
    CTextField Caption;

private:
    void PlaceCaption(const Stringx&);
};
