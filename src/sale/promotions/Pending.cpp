/*
 * Answers true at once and looks at nothing it is given.
 */
#include "sale/promotions/HintDialog.h"

bool PromotionHintDialog_Run(EventRecord&, const PromotionRuleList&) { return true; }
