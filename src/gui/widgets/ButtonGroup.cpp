/*
 * Combines plain buttons into ones with a state, and these into bars, tabs and cycles. A tri-state
 * button keeps a separate CButton for each look at the same place and hides them all before it
 * shows one. CButtonBar keeps at most one button selected as long as the choice goes through
 * Select, and IconBar relies on it to find the tab to draw. ButtonCycle works on plain buttons and
 * remembers which of them is on the screen.
 */
#include "gui/widgets/ButtonGroup.h"

#include "core/file/DataFolders.h"
#include "gui/draw/Display.h"
#include "gui/draw/IconFile.h"
#include "gui/screen/ScreenLayout.h"

TriStateSpec TriState_AtZone(uint8_t index) {
    constexpr uint16_t selectedLook = 200;
    const TouchZone zone = ScreenLayout_Zone(index);
    // A zone with value 14 gives picture 14 for the normal look and 214 for the selected one.
    return {index, {zone.X0, zone.Y0, 0, 0}, static_cast<uint16_t>(zone.Value + selectedLook), zone.Value};
}

void CTriStateButton::Create(const TriStateSpec& spec) {
    Id = spec.Id;
    HasThird = spec.Third != 0;
    Look = ButtonLook::Normal;
    // The selected face comes first because a box without a size takes that of its picture; the
    // other two then get the finished area. No face is drawn before SetState.
    CButton& selected = FaceOf(ButtonLook::Selected);
    selected.Create({.Value = Id, .Box = spec.Box, .Picture = spec.Selected, .Caption = spec.Caption});
    const Rect area = selected.Area();
    FaceOf(ButtonLook::Normal).Create({.Value = Id, .Box = area, .Picture = spec.Normal, .Caption = spec.Caption});
    FaceOf(ButtonLook::Third).Create({.Value = Id, .Box = area, .Picture = spec.Third, .Caption = spec.Caption});
}

void CTriStateButton::SetState(ButtonLook look) {
    Look = look;
    for (CButton& face : Faces) {
        if (look == ButtonLook::Forgotten) {
            face.DropBackground();
        } else {
            face.Hide();
        }
    }
    // These two looks may not reach FaceOf: as an index Off is 2, the third face, and Forgotten is
    // 4, beyond the array.
    if (look != ButtonLook::Off && look != ButtonLook::Forgotten) FaceOf(look).Show();
}

ButtonLook CTriStateButton::Toggle() {
    // With a third picture the round is normal, third, selected, normal; without one it just
    // alternates. Off and Forgotten stay as they are.
    switch (Look) {
    case ButtonLook::Normal: SetState(HasThird ? ButtonLook::Third : ButtonLook::Selected); break;
    case ButtonLook::Selected: SetState(ButtonLook::Normal); break;
    case ButtonLook::Third: SetState(ButtonLook::Selected); break;
    default: break;
    }
    return Look;
}

void CTriStateButton::SetCaption(const Stringx& text) {
    // Each face has its own caption, so all three must change, or the old text would return with
    // the next state.
    for (CButton& face : Faces) face.SetCaption(text);
}

void CTriStateButton::SetCaptionSize(uint8_t size) {
    // Nothing is redrawn here; the size shows when a face is next drawn.
    for (CButton& face : Faces) face.Caption.Size = size;
}

bool CButtonBar::Add(const TriStateSpec& spec) {
    if (Buttons.size() >= Room) return false;
    // The button is drawn at once in its normal look. A deque doesn't move its elements when one
    // is added at the end.
    Buttons.emplace_back(spec).SetState(ButtonLook::Normal);
    return true;
}

CTriStateButton* CButtonBar::Find(uint16_t id) {
    const auto found = std::ranges::find(Buttons, id, &CTriStateButton::Id);
    return found == Buttons.end() ? nullptr : &*found;
}

bool CButtonBar::Select(uint16_t id) {
    CTriStateButton* chosen = Find(id);
    // A repeated touch on the selected button ends here, before anything is redrawn.
    if (chosen && chosen->State() == ButtonLook::Selected) return false;
    for (CTriStateButton& button : Buttons) {
        // Buttons that are off stay off, except the chosen one, which is selected whatever its
        // state. An unknown id releases the others and gives false.
        if (button.State() != ButtonLook::Off) button.SetState(ButtonLook::Normal);
    }
    if (chosen) chosen->SetState(ButtonLook::Selected);
    return chosen;
}

void CButtonBar::SetStateById(uint16_t id, ButtonLook look) {
    if (CTriStateButton* button = Find(id)) button->SetState(look);
}

void CButtonBar::SetCaptionById(uint16_t id, const Stringx& text) {
    if (CTriStateButton* button = Find(id)) button->SetCaption(text);
}

void CButtonBar::ReleaseAll() {
    // Unlike Select, this also brings back the buttons that are off.
    for (CTriStateButton& button : Buttons) button.SetState(ButtonLook::Normal);
}

void CButtonBar::DisableAll() {
    for (CTriStateButton& button : Buttons) button.SetState(ButtonLook::Off);
}

int CButtonBar::PressedIndex() const {
    const auto pressed = std::ranges::find(Buttons, ButtonLook::Selected, &CTriStateButton::State);
    return pressed == Buttons.end() ? -1 : static_cast<int>(pressed - Buttons.begin());
}

uint16_t CButtonBar::PressedValue() const {
    const int index = PressedIndex();
    // 0 also stands for no selection, so an id of 0 couldn't be told from it.
    return index < 0 ? 0 : Buttons[index].Id;
}

bool IconBar::Add(uint16_t id, Rect area, int icon, const Stringx& caption) {
    // Tabs and Bar.Buttons must grow together, as Select uses the index of the one in the other. A
    // full bar therefore leaves before a tab is made.
    if (!Bar.Add({.Id = id, .Box = area})) return false;
    Tab& tab = Tabs.emplace_back();
    tab.Icon.Load(Icon_File(icon));
    CTextField& text = tab.Caption;
    text.X = area.X0;
    text.Y = area.Y0;
    text.Width = area.X1 - area.X0;
    text.Height = area.Y1 - area.Y0;
    text.TextColour = 0xFFFFFF;
    text.Typeface = Face::Haettenschweiler;
    text.Size = 18;
    text.H = text.V = 'C';
    text.Text = caption;
    return true;
}

bool IconBar::Select(uint16_t id) {
    if (!Bar.Select(id)) return false;
    App.DrawImage(ClassCApp::ScreenLayer, Tabs[Bar.PressedIndex()].Icon, Place.X, Place.Y);
    // The picture has just covered the place of all the tabs, so every caption is drawn again, not
    // only the chosen one.
    for (const Tab& tab : Tabs) tab.Caption.Draw();
    return true;
}

bool ButtonCycle::Add(uint16_t picture) {
    if (Buttons.size() >= Room) return false;
    Buttons.emplace_back(Id, Place.X, Place.Y, picture);
    return true;
}

void ButtonCycle::Show(int button) {
    // The old button goes first, as both lie at the same place. The new index must be that of a
    // button already added.
    if (Current >= 0) Buttons[Current].Show(false);
    Current = button;
    Buttons[Current].Show();
}

int ButtonCycle::Next() {
    // After the last button comes the first: with three of them, 2 leads to 0.
    if (Current >= 0) Show((Current + 1) % static_cast<int>(Buttons.size()));
    return Current;
}
