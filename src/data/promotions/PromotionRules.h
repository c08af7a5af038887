// What must be bought for a promotion, and what it gives: a line of "Promotion.dat" for each.
//
//     12;X;D5Q=2;%m50;       promotion 12: two pieces of department 5, the cheaper one at 50 %
//     7;L;P11_P12_Q=2;Om1;   one of item 11 and one of item 12, the cheaper one free
#pragma once

#include "data/records/Promotions.h"

#include <memory>

struct PromotionTerm {
    char Kind;         // 'D' department, 'G' group, 'P' item
    char Sign;         // '+' counts, '-' never counts
    uint16_t From, To; // from 0: any
    bool operator==(const PromotionTerm&) const = default;
};

struct PromotionGroup {
    char Kind = 'Q';     // what adds up: 'A' amounts, 'Q' pieces
    char Operator = '='; // "=!<>", '[' at most, ']' at least, '&' at least so many of one item
    bool Fixed = false;  // one piece of one thing
    uint32_t Threshold = 1;
    std::vector<PromotionTerm> Terms = {};
    uint32_t Reached = 0; // in hints: what the bill holds already
    bool operator==(const PromotionGroup&) const = default;
};

enum class PromotionGift : char {
    None = 0,
    AmountOff = '$',
    PercentOff = '%',
    Conversion = 'C',
    OneMore = 'D',
    PriceOfAll = 'F', // together
    PriceLevel = 'L',
    Free = 'O',
    Points = 'P',
    Price = 'Z',
};
enum class PromotionOn : char { None = 0, EachPiece = '*', All = '@', Dearest = 'M', Cheapest = 'm' };

struct PromotionAction {
    PromotionGift Gift = PromotionGift::None;
    PromotionOn On = PromotionOn::None;
    int32_t Value = 0;
    bool operator==(const PromotionAction&) const = default;
};

struct PromotionRule {
    uint16_t Number = 0; // of its PromotionRecord
    char Kind = 'X';     // 'L': what it has used stays as it is; other letters never apply
    std::vector<PromotionGroup> Groups = {};
    PromotionAction Action = {};
    bool operator==(const PromotionRule&) const = default;
};
using PromotionRuleList = std::vector<PromotionRule>; // in the order in which they are tried

std::optional<PromotionRule> PromotionRule_Parse(std::string_view line);
Stringx PromotionRule_Format(const PromotionRule&); // the line behind its number

Path PromotionRules_File();
std::shared_ptr<const PromotionRuleList> PromotionRules(); // those in force
bool PromotionRules_Load();                  // erases the records that have no rule; false: no file, nothing changed
bool PromotionRules_Save(PromotionRuleList); // and puts them in force; false: the old ones stand

bool PromotionGroup_HasItem(const PromotionGroup&, uint16_t item, uint16_t department, uint16_t group);
bool PromotionRule_HasItem(const PromotionRule&, uint16_t item, uint16_t department, uint16_t group);
bool Promotion_IsValidNow(const PromotionRecord&); // and automatic
