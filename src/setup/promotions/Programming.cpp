/*
 * Leads from one promotion screen to the other and changes the stored rules and records for them.
 * One context lives through the whole loop and carries the edited promotion between the screens.
 * Each change is made on a copy of the rules, which is then sorted and saved.
 */
#include "setup/promotions/Programming.h"

#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "zones/Screens.h"

void PromotionProgramming_Run(EventRecord& event) {
    PromotionEditContext context;
    for (;;) {
        // The screens choose the next turn by NextScreen. The rule screen needs a promotion in the
        // context; without one, or with any other screen, the loop ends.
        if (event.NextScreen == Screens::Promotions)
            PromotionListScreen_Run(event, context);
        else if (event.NextScreen == Screens::PromotionRule && context.Number != 0)
            PromotionRuleScreen_Run(event, context);
        else
            return;
    }
}

bool PromotionRules_SaveInOrder(PromotionRuleList rules, std::span<const uint16_t> order) {
    // A rule's rank is its place in the order, and one that isn't named gets the rank after the
    // last. Rules 2, 7, 5 with the order 5, 2 become 5, 2, 7.
    std::ranges::stable_sort(
        rules, {}, [&](const PromotionRule& rule) { return std::ranges::find(order, rule.Number) - order.begin(); });
    return PromotionRules_Save(std::move(rules));
}

// The record first: one that gets no rule is cleared away at the next start.
bool Promotion_Store(const PromotionEditContext& context, const PromotionRule& rule) {
    PromotionRuleList rules = *PromotionRules();
    // The old rule goes first, so a number never has two.
    std::erase_if(rules, [&](const PromotionRule& old) { return old.Number == rule.Number; });
    rules.push_back(rule);
    CPromotionCursor promotion;
    promotion.Record = context.Record;
    return promotion.Write(context.Number) && PromotionRules_SaveInOrder(std::move(rules), context.Order);
}

bool Promotion_Erase(uint16_t number, std::span<const uint16_t> order) {
    PromotionRuleList rules = *PromotionRules();
    std::erase_if(rules, [&](const PromotionRule& rule) { return rule.Number == number; });
    // The rule goes before the record: if saving fails, both are still there.
    if (!PromotionRules_SaveInOrder(std::move(rules), order)) return false;
    CPromotionCursor().Delete(number);
    return true;
}

std::optional<PromotionRule> Promotion_RuleOf(uint16_t number) {
    const auto rules = PromotionRules();
    const auto found = std::ranges::find(*rules, number, &PromotionRule::Number);
    return found == rules->end() ? std::nullopt : std::optional(*found);
}

bool Promotion_MayForget(const PromotionEditContext& context) {
    constexpr Msg noRuleYet{154, "|t has no rule yet_Forget it ?"};
    return Promotion_RuleOf(context.Number) || Confirm(noRuleYet, {Text(context.Record.Name)});
}
