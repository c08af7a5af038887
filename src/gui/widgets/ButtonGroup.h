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

// Up to three pictures at one place. Without a picture of its own a look is the caption alone, or nothing.
struct TriStateSpec {
    uint16_t Id = 0;
    Rect Box{};
    uint16_t Selected = 0, Normal = 0, Third = 0;
    Stringx Caption{};
};

class CTriStateButton {
public:
    CTriStateButton() = default;
    explicit CTriStateButton(const TriStateSpec& spec) { Create(spec); }

    void Create(const TriStateSpec&);
    void SetState(ButtonLook);
    ButtonLook Toggle();
    void SetCaption(const Stringx&);
    void SetCaptionSize(uint8_t size); // 0: the largest that fits
    ButtonLook State() const { return Look; }
    uint16_t Id = 0;

private:
    CButton SelectedFace, NormalFace, ThirdFace;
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
    int Selected = -1;

private:
    size_t Room;
};

// A bar whose selected entry shows its picture at one common place, with captions over all.
class IconBar {
public:
    IconBar(size_t room, Point pictures) : Bar(room), Place(pictures) {}

    bool Add(uint16_t id, Rect, uint16_t icon, const Stringx& caption);
    bool Select(uint16_t id);

    CButtonBar Bar;

private:
    Point Place;
    std::deque<CImage> Icons;
    std::deque<CTextField> Captions;
};

// Buttons at one place, of which each touch shows the next.
class ButtonCycle {
public:
    ButtonCycle(uint16_t id, Point at, size_t room) : Id(id), Place(at), Room(room) {}

    bool Add(uint16_t picture);
    int Next(); // the new one; -1: none is shown yet

    int Current = -1;

private:
    uint16_t Id;
    Point Place;
    size_t Room;
    std::deque<CTriStateButton> Buttons;
};
