// The kinds of promotion that can be programmed. They come from a file, each with the form of its rule.
#pragma once

#include "data/promotions/PromotionItems.h"

struct PromotionType {
    enum SecondValue { None, Percent, AmountOff, PriceLevel, Price, PriceOfAll, FreePieces, Points };

    Stringx Name;
    char Set = 0; // its first value: 'A' an amount, 'Q' a quantity, else none
    SecondValue Action = None;
    Stringx Rule; // its kind, a sign, and what follows the items: "#1" and "#2" stand for the values

    bool HasFirstValue() const { return Set == 'A' || Set == 'Q'; }
    bool SecondIsAmount() const {
        return Action == AmountOff || Action == Price || Action == PriceOfAll || Action == Points;
    }
};

std::vector<PromotionType> PromotionTypes_Load();
Path PromotionHelp_Path(size_t type); // from 1

Stringx PromotionRule_Text(uint16_t promotion, const PromotionType&, std::span<const RuleItem>, int32_t first,
                           int32_t second);
int32_t PromotionRule_FirstValue(const PromotionRule&, const PromotionType&);
