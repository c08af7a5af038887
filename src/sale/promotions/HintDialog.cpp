/*
 * Shows promotions that the bill has not reached yet and asks whether to go on. The names stand in
 * one list; touching one fills the other with the items of its rule and draws how much is missing.
 * The dialog changes nothing in the bill: it returns true for GoOn and false for Back.
 */
#include "sale/promotions/HintDialog.h"

#include "data/promotions/PromotionItems.h"
#include "gui/lists/ChoiceGrid.h"
#include "gui/screen/Modal.h"
#include "gui/settings/ValueRows.h"
#include "zones/PromotionHintZones.h"
#include "zones/Screens.h"

namespace {

// Only the last group of the rule counts. With a threshold of 5 and 3 reached it gives "+2 pcs";
// kind 'A' is shown as an amount in Eur. A rule without groups gives an empty text.
Stringx StillMissing(const PromotionRule& rule) {
    if (rule.Groups.empty()) return "";
    const PromotionGroup& last = rule.Groups.back();
    const auto missing = static_cast<int32_t>(last.Threshold - last.Reached);
    return last.Kind == 'A' ? Stringx("+|E |s", {missing, "Eur"}) : Stringx("+|i |s", {missing, "pcs"});
}

class HintDialog : public Popup<bool> {
public:
    explicit HintDialog(const PromotionRuleList& hints) : Popup(WholeArea, -200), Hints(hints) {
        Screen_LoadLayout(Event, Screens::PromotionHint);
        Promotions.Lay(Zones::Promotions, {{CellType::Text, 224}});
        Items.Lay(Zones::Items, {{CellType::Check, 24}, {CellType::Text, 230}, {CellType::Text, 20}});
        for (const PromotionRule& hint : Hints) {
            CPromotionCursor promotion;
            // A promotion that can't be read still gets a row, without a name. Leaving it out
            // would shift the rows, and ShowItems would take the wrong hint by its index.
            Promotions.Add({promotion.Read(hint.Number) ? Text(promotion.Record.Name) : Stringx("")});
        }
        for (const uint8_t key : {Zones::GoOn, Zones::Back}) {
            Keys.emplace_back().Place(key);
            Keys.back().Show();
        }
        Promotions.Show();
    }

private:
    using Zones = PromotionHintZones;

    void On(EventRecord& event) override {
        // The item list is asked first and keeps its own events, so that they don't reach the
        // promotions or the buttons.
        if (Items.On(event)) return;
        if (Promotions.On(event)) return ShowItems();
        if (event.Code == EventCode::Button) Close(event.KeyId == Zones::GoOn);
    }

    // What the chosen one still needs.
    void ShowItems() {
        // If no promotion is selected, the items are emptied and the missing amount is wiped. The
        // rows can't be touched; their check marks only show what the rule has marked.
        const auto row = Promotions.SelectedRow();
        Items.Clear();
        if (row)
            for (const RuleItem& item : PromotionRuleItems_Fill(Hints[*row]))
                Items.Add({item.Marked, item.Name, Stringx(item.Kind)}).Touchable = false;
        Items.Show();
        Zone_DrawValue(Zones::Missing, row ? StillMissing(Hints[*row]) : "");
    }

    // A reference to the caller's list, which has to live until the dialog is closed.
    const PromotionRuleList& Hints;
    ChoiceGrid Promotions, Items;
    std::deque<ZoneButton> Keys;
};

} // namespace

bool PromotionHintDialog_Run(const PromotionRuleList& hints) { return HintDialog(hints).Run(); }
