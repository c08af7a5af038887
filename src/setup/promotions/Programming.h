// Promotions are programmed on two screens: their list, with when each holds, and the rule of one of them.
#pragma once

#include "data/promotions/PromotionRules.h"

struct EventRecord;

void PromotionProgramming_Run(EventRecord&);

struct PromotionEditContext {
    uint16_t Number = 0; // of the one that is edited, 0: none
    PromotionRecord Record{};
    std::vector<uint16_t> Order; // of the list's rows, in which the rules are tried
};

void PromotionListScreen_Run(EventRecord&, PromotionEditContext&);
void PromotionRuleScreen_Run(EventRecord&, PromotionEditContext&);

// False: the old rules stand.
bool PromotionRules_SaveInOrder(PromotionRuleList, std::span<const uint16_t> order); // those it doesn't name come last
bool Promotion_Store(const PromotionEditContext&, const PromotionRule&);
bool Promotion_Erase(uint16_t number, std::span<const uint16_t> order);

std::optional<PromotionRule> Promotion_RuleOf(uint16_t number);
bool Promotion_MayForget(const PromotionEditContext&); // asks, where a new one has no rule yet: nothing of it stays
