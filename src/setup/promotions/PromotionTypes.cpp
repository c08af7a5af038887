/*
 * Loads the kinds of promotion from a text file and translates between the choices on the rule
 * screen and a rule. The text made here is what the screen has parsed when it saves.
 */
#include "setup/promotions/PromotionTypes.h"

#include "core/file/DataFolders.h"
#include "core/file/SectionBook.h"

std::vector<PromotionType> PromotionTypes_Load() {
    std::vector<PromotionType> types;
    const auto book = SectionBook_Load(DataFolder(DataFolders::Documents) + "\\Promo\\PromotionType.txt");
    // Without the file there are no types, and nothing to choose from.
    for (const TextSection& section : book.value_or(std::vector<TextSection>())) {
        if (section.Name != "PROMO") continue;
        const int32_t action = section.Value("ACTION").ToLong();
        // An action outside the enum becomes None, and no second value is asked for; 4 is Price.
        const bool isKnown = action >= PromotionType::Percent && action <= PromotionType::Points;
        types.push_back({section.Value("NAME"), section.Value("SET")[0],
                         isKnown ? static_cast<PromotionType::SecondValue>(action) : PromotionType::None,
                         section.Value("RULE")});
    }
    return types;
}

Path PromotionHelp_Path(size_t type) {
    return {"|s\\Promo\\|3#_PromoHelp.jpg", {DataFolder(DataFolders::Documents), type}};
}

Stringx PromotionRule_Text(uint16_t promotion, const PromotionType& type, std::span<const RuleItem> items,
                           int32_t first, int32_t second) {
    // Product 12, marked, and D 3 give "P12_+D3". Without items it is "P0".
    std::string named = items.empty() ? "P0" : "";
    for (const RuleItem& item : items)
        named += (named.empty() ? "" : "+") + (item.Kind + std::to_string(item.Record)) + (item.Marked ? "_" : "");
    Stringx rest = type.Rule;
    rest.Replace("#1", std::to_string(first).c_str());
    rest.Replace("#2", std::to_string(second).c_str());
    // Mid(2) skips the kind and its sign. Nothing is put between the items and the rest, so the
    // type's rule must bring its own separator.
    return std::to_string(promotion) + ';' + type.Rule[0] + ';' + named + std::string(rest.Mid(2).View());
}

int32_t PromotionRule_FirstValue(const PromotionRule& rule, const PromotionType& type) {
    uint32_t value = 0;
    for (const PromotionGroup& group : rule.Groups)
        if (group.Kind == type.Set) value += group.Threshold;
    return static_cast<int32_t>(value);
}
