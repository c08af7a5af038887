/*
 * Shows the modifiers of an item in the key layer's panel and turns their pages. Both functions
 * share Panel, which Show builds anew for each item that has modifiers.
 */
#include "sale/keypages/CondimentPage.h"

#include "data/keys/KeyPages.h"
#include "gui/draw/Display.h"
#include "sale/keypages/KeyLayerFill.h"
#include "sale/screen/SalesPage.h"
#include "sale/selection/ChoiceLists.h"

namespace {

std::optional<CKeyLayerPanel> Panel; // of the page that was shown last

} // namespace

bool CondimentPage_Show(Sale& sale, const CPluCursor& item) {
    std::vector<PanelEntry> modifiers = KeyLayer_Modifiers(Item_HasCondiments(item));
    if (modifiers.empty() || !sale.Event.KeyLayerPanel) return false;
    App.Hold(true);
    const bool loaded =
        Panel.emplace(*sale.Event.KeyLayerPanel).Load(KeyPage_Number(KeyPage::Modifiers), PanelStyle::Choices);
    if (loaded) {
        Panel->Fill(std::move(modifiers));
        SalesPage_PlaceView(sale);
    }
    App.Hold(false);
    return loaded;
}

bool CondimentPage_Turn(const EventRecord& event) {
    // Panel outlives its page, so the kind tells whether the layer still shows modifiers when the
    // touch comes.
    const bool isShown = Panel && event.KeyLayerPanel && event.KeyLayerPanel->Kind == PageKind::Modifiers;
    return isShown && Panel->TurnPage(event);
}
