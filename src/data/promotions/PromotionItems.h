// What the rules of promotions can name, and what one of them names.
#pragma once

#include "data/promotions/PromotionRules.h"
#include "data/table/RecordRows.h"

enum class PromotionSource : uint8_t { Items, Departments, Groups };
constexpr char PromotionSource_Letter(PromotionSource source) { return "PDG"[static_cast<int>(source)]; }

struct PromotionFilter {
    Stringx Name{};                              // a part of it; then nothing else counts
    PromotionSource Of = PromotionSource::Items; // what the records are
    std::vector<uint16_t> Records{};             // only what belongs to one of them; none: all
};
std::vector<RecordRow> PromotionItemList_Fill(PromotionSource, const PromotionFilter&);

struct RuleItem {
    char Kind; // 'P', 'D' or 'G'
    uint16_t Record;
    Stringx Name;        // of one that is gone: its number
    bool Marked = false; // exactly one piece of it
};
std::vector<RuleItem> PromotionRuleItems_Fill(const PromotionRule&);
