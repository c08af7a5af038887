// Before a bill is closed: the promotions that it nearly meets, and what is missing for each.
#pragma once

#include "data/promotions/PromotionRules.h"

bool PromotionHintDialog_Run(const PromotionRuleList& hints); // false: back to the bill
