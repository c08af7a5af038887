// Buttons that show a state, and groups of them.
#pragma once

#include "gui/widgets/Button.h"

#include <deque>

enum class ButtonLook : uint8_t {
    Normal,
    Selected,
    Off, // nothing is shown
    Third,
    Forgotten // nothing is shown, and what was below isn't put back
};

// Up to three pictures at one place. A look without a picture is the caption alone.
struct TriStateSpec {
    uint16_t Id = 0;
    Rect Box{}; // without a right and lower edge the size of the first picture
    uint16_t Selected = 0, Normal = 0, Third = 0;
    Stringx Caption{};
};

TriStateSpec TriState_AtZone(uint8_t zone); // with the picture that it names and its selected look; its id is the zone

class CTriStateButton {
public:
    CTriStateButton() = default;
    explicit CTriStateButton(const TriStateSpec& spec) { Create(spec); }

    void Create(const TriStateSpec&);
    void SetState(ButtonLook);
    void Show(bool selected) { SetState(selected ? ButtonLook::Selected : ButtonLook::Normal); }
    ButtonLook Toggle();
    void SetCaption(const Stringx&);
    void SetCaptionSize(uint8_t size); // 0: the largest that fits
    ButtonLook State() const { return Look; }
    uint16_t Id = 0;

private:
    CButton& FaceOf(ButtonLook look) { return Faces[look == ButtonLook::Third ? 2 : static_cast<int>(look)]; }

    CButton Faces[3]; // normal, selected, third
    ButtonLook Look = ButtonLook::Normal;
    bool HasThird = false;
};

// A row of buttons, one of which is selected.
class CButtonBar {
public:
    explicit CButtonBar(size_t room) : Room(room) {}

    bool Add(const TriStateSpec&); // false: the bar is full
    bool Select(uint16_t id);      // false: it is selected already, or there is none
    void SetStateById(uint16_t id, ButtonLook);
    void SetCaptionById(uint16_t id, const Stringx&);
    void ReleaseAll();
    void DisableAll();
    int PressedIndex() const; // -1: none
    uint16_t PressedValue() const;

    std::deque<CTriStateButton> Buttons;

private:
    CTriStateButton* Find(uint16_t id);
    size_t Room;
};

// Tabs over a common picture: the selected one shows its own there, the captions lie on top.
class IconBar {
public:
    IconBar(size_t room, Point pictures) : Bar(room), Place(pictures) {}

    bool Add(uint16_t id, Rect, int icon, const Stringx& caption);
    bool Select(uint16_t id);

    CButtonBar Bar;

private:
    struct Tab {
        CImage Icon;
        CTextField Caption;
    };
    Point Place;
    std::deque<Tab> Tabs;
};

// Buttons at one place: each touch shows the next.
class ButtonCycle {
public:
    ButtonCycle(uint16_t id, Point at, size_t room) : Id(id), Place(at), Room(room) {}

    bool Add(uint16_t picture);
    void Show(int button);
    int Next(); // the new one; -1: none is shown yet

private:
    uint16_t Id;
    Point Place;
    size_t Room;
    std::deque<CButton> Buttons;
    int Current = -1;
};
