/*
 * Spreads numbered cards over pages and keeps one choice flag for each card, whatever page is
 * shown. The owner passes each event to On and reads Chosen once that returns true. Cards are
 * painted through the owner's callback, which gets the card's number; that number comes back as
 * the button's value. Each touch that doesn't end the choice redraws the page, its counters and
 * its buttons.
 */
#include "sale/share/CardPicker.h"

#include "core/file/DataFolders.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/widgets/ZoneText.h"
#include "zones/BillSplitZones.h"

namespace {

using Zones = BillSplitZones; // the first ones are the same on all such screens

// Tries the larger cards first and takes them only if all fit the number held in that zone's
// Value; beyond both limits the small ones are left, spread over pages.
uint8_t VariantFor(int count) {
    for (const uint8_t variant : {Zones::Large, Zones::Middle}) {
        if (count <= ScreenLayout_Zone(variant).Value) return variant;
    }
    return Zones::Small;
}

} // namespace

CardPicker::CardPicker(const CardPickerLook& look, int count, DrawCard draw)
    : Look(look), Paint(std::move(draw)), Variant(look.TakesOne ? +Zones::Small : VariantFor(count)),
      Area(ScreenLayout_Zone(Variant)), Shown(std::max<uint8_t>(Area.Arg, 1), count), IsChosen(count),
      Cards(Shown.PerPage), Confirm(Zones::Ok, look.Confirm), Previous(Zones::Previous, look.Confirm + 1),
      Next(Zones::Next, look.Confirm + 2) {
    if (Look.All.Id) All.Create(Look.All);
    DrawPage();
}

bool CardPicker::On(const EventRecord& event) {
    if (event.Code != EventCode::Button) return false;
    const uint16_t value = event.KeyId;
    if (value == Confirm.Value) return true;
    if (value == Previous.Value || value == Next.Value) {
        value == Next.Value ? Shown.Down() : Shown.Up();
    } else if (Look.All.Id && value == Look.All.Id) {
        // With 3 of 5 chosen, 3 < 5 sets all; with 5 of 5 the comparison is false and clears all.
        IsChosen.assign(IsChosen.size(), Chosen().size() < IsChosen.size());
    } else if (value < IsChosen.size()) {
        IsChosen[value].flip();
        if (Look.TakesOne) return true;
    }
    DrawPage();
    return false;
}

std::vector<int> CardPicker::Chosen() const {
    std::vector<int> chosen;
    for (int card = 0; card < std::ssize(IsChosen); ++card) {
        if (IsChosen[card]) chosen.push_back(card);
    }
    return chosen;
}

void CardPicker::DrawPage() {
    const Path skin("|t\\BillPartition\\|s\\Vista|2#\\Bkg", {DataFolder(DataFolders::Icons), Look.Skins, Variant});
    App.Hold(true);
    Shown.Draw([&](int place, int card) {
        // Hidden first, so that places after the last card of a short page stay empty.
        Cards[place].Hide();
        if (card < 0) return;
        const TouchZone corner = ScreenLayout_Zone(Area.Code + place);
        Cards[place].LoadSkin(skin, IsChosen[card]);
        Paint(Cards[place], {corner.X0, corner.Y0}, static_cast<uint16_t>(card));
    });
    ShowState();
    App.Hold(false);
}

void CardPicker::ShowState() {
    const TouchZone colours = ScreenLayout_Zone(Look.Colours), labels = ScreenLayout_Zone(Look.Colours + 1);
    const TextStyle style{labels.Code, Zone_Colour(colours.X1, colours.Y1, Packing::LowHigh),
                          Zone_Colour(colours.X0, colours.Y0, Packing::LowHigh)};
    const auto chosen = static_cast<uint32_t>(Chosen().size());
    // Rounded up: 9 cards at 4 a page give (9 + 3) / 4 = 3. No cards would give 0, hence the 1.
    const uint32_t pages = std::max((Shown.Count + Shown.PerPage - 1) / Shown.PerPage, 1u);
    Screen_DrawText(labels.X0, labels.Y0, Stringx("|i/|i   ", {Shown.First / Shown.PerPage + 1, pages}).View(), style);
    if (!Look.TakesOne) Screen_DrawText(labels.X1, labels.Y1, Stringx("|i/|i   ", {chosen, Shown.Count}).View(), style);
    Confirm.ShowIf(chosen);
    Previous.ShowIf(Shown.HasUp());
    Next.ShowIf(Shown.HasDown());
    if (Look.All.Id) All.SetState(chosen && chosen == Shown.Count ? ButtonLook::Selected : ButtonLook::Normal);
}
