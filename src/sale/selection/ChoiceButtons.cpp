/*
 * Puts choices and modifiers on the screen as buttons and turns their pages. Both classes hold a
 * page position, and their Draw throws the old buttons away and builds those of the current page
 * from the screen's zones. A touch on a choice comes back as an event with the choice's number,
 * while a touch on the bar comes back as a button value that ModifierBar::Touched translates. Turn
 * answers false for an event that turned nothing, so that the caller can offer it elsewhere.
 */
#include "sale/selection/ChoiceButtons.h"

#include "gui/input/Touch.h"
#include "gui/screen/EventRecord.h"
#include "zones/MenuSelectionZones.h"

namespace {

using Zones = MenuSelectionZones;
constexpr uint16_t SelectedLook = 200; // above the number of a button's picture

void Clear(std::deque<CButton>& buttons) {
    // Hidden before they are destroyed, since afterwards no object is left to hide them by.
    for (CButton& button : buttons) button.Hide();
    buttons.clear();
}

bool TurnPages(Pages& pages, const EventRecord& event, const CButton& up, const CButton& down) {
    if (event.Code != EventCode::Button) return false;
    return event.KeyId == up.Value ? pages.Up() : event.KeyId == down.Value && pages.Down();
}

} // namespace

ChoicePage::ChoicePage() : Up(Zones::EarlierChoices), Down(Zones::LaterChoices) {}

void ChoicePage::Show(const ChoiceList& list) {
    if (list == List) return;
    Touch_ChangeScreen(); // a second tap on a scoop would take a sauce, too; two scoops of one list may be the same
    List = list;
    // From large to small, and the first that holds the whole list wins: if Few had 6 places and
    // Some 12, a list of 8 would get Some. When none holds it, the loop ends with Many still set,
    // and the list is spread over pages.
    constexpr std::pair<uint8_t, uint8_t> sizes[] = {{Zones::Few, 22}, {Zones::Some, 18}, {Zones::Many, 16}};
    for (const auto& [zone, font] : sizes) {
        Size = ScreenLayout_Zone(zone);
        FontSize = font;
        if (List.Entries.size() <= Size.Arg) break;
    }
    Shown = {static_cast<uint32_t>(List.Entries.size()), Size.Arg, 0, true};
    Draw();
}

bool ChoicePage::Turn(const EventRecord& event) {
    if (!TurnPages(Shown, event, Up, Down)) return false;
    Draw();
    return true;
}

void ChoicePage::Draw() {
    Clear(Buttons);
    const int look = List.Kind == ListKind::Cooks ? 2 : List.Kind == ListKind::Condiments ? 1 : 0;
    // Size.Value is the zone of the first place, and that zone's Value is the first picture. The
    // pictures of the three looks must therefore have consecutive numbers.
    const auto picture = static_cast<uint16_t>(ScreenLayout_Zone(Size.Value).Value + look);
    for (uint32_t i = 0; i < Shown.PerPage && Shown.First + i < Shown.Count; ++i) {
        const ChoiceEntry& entry = List.Entries[Shown.First + i];
        const TouchZone place = ScreenLayout_Zone(Size.Value + i);
        CButton& button = Buttons.emplace_back(ButtonSpec{.Box = {place.X0, place.Y0, 0, 0},
                                                          .Picture = picture,
                                                          .Caption = entry.Text,
                                                          .Event = ZoneEvent{Touched, 0, entry.Number}});
        button.Caption.Size = FontSize;
        button.Show();
    }
    Up.ShowIf(Shown.HasUp());
    Down.ShowIf(Shown.HasDown());
}

// Modifiers is declared before Shown, so it is filled by the time its size is asked for.
ModifierBar::ModifierBar(const Place& place, ModifierType type)
    : At(place), Modifiers(ChoiceList_Modifiers(type)), Shown(place.Count, static_cast<uint32_t>(Modifiers.size())),
      Up(place.UpZone), Down(place.DownZone) {}

void ModifierBar::Show(bool on, uint16_t current) {
    if (on == IsOn && current == Current) return;
    IsOn = on;
    Current = current;
    const auto found = std::ranges::find(Modifiers, current, &ChoiceEntry::Number);
    // Whole division finds the start of the page: with 5 places, index 12 gives 12 / 5 * 5 = 10.
    // The test of Count prevents a division by zero, and a modifier that isn't in the bar leaves
    // the page as it is.
    if (found != Modifiers.end() && At.Count)
        Shown.First = static_cast<uint32_t>((found - Modifiers.begin()) / At.Count * At.Count);
    Draw();
}

bool ModifierBar::Turn(const EventRecord& event) {
    if (!TurnPages(Shown, event, Up, Down)) return false;
    Draw();
    return true;
}

uint16_t ModifierBar::Touched(const EventRecord& event) const {
    // A KeyId below FirstValue wraps round to a huge number and fails the size test. With
    // FirstValue 100 and First 5, key 102 means Modifiers[7].
    const size_t button = event.KeyId - At.FirstValue;
    return event.Code == EventCode::Button && button < Buttons.size() ? Modifiers[Shown.First + button].Number : 0;
}

void ModifierBar::Draw() {
    Clear(Buttons);
    Shown.Draw([&](int place, int index) {
        // When the bar is off no button is made, so Touched finds none either. A negative index is
        // a place without a modifier.
        if (!IsOn || index < 0) return;
        const TouchZone zone = ScreenLayout_Zone(At.FirstZone + place);
        const ChoiceEntry& modifier = Modifiers[index];
        const auto picture = static_cast<uint16_t>(zone.Value + (modifier.Number == Current ? SelectedLook : 0));
        const auto value = static_cast<uint16_t>(At.FirstValue + place);
        Buttons.emplace_back(ButtonSpec{value, {zone.X0, zone.Y0, 0, 0}, picture, {}, modifier.Text}).Show();
    });
    Up.ShowIf(IsOn && Shown.HasUp());
    Down.ShowIf(IsOn && Shown.HasDown());
}
