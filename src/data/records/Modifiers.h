// Modifiers: what changes the price of an item or of its condiments.
#pragma once

#include "data/table/Table.h"

enum class ModifierType : uint8_t { Condiments = 0, Item = 1, Measure = 2, PriceLevel = 3 };

struct [[gnu::packed]] ModifierRecord {
    char Name[20];
    uint32_t IsAmount : 1; // else hundredths of a percent
    uint32_t ReducePrice : 1;
    uint32_t Value : 30; // Measure: thousandths; PriceLevel: the level, from 1
    ModifierType Type;
    uint8_t : 6;
    uint8_t OnReporting : 1;
    uint8_t FreePrice : 1; // the operator types the value
    uint8_t Unnamed26[4];
    uint16_t Crc;
};
static_assert(sizeof(ModifierRecord) == 32 && alignof(ModifierRecord) == 1);

using CModifierCursor = TableCursor<ModifierRecord>;

constexpr uint16_t FreeModifier = 0xFFFF; // in place of a number: a row without a price, or a weight

uint16_t Modifier_OfKilo(); // the measure that a price by weight is for, 0: there is none
bool Modifier_IsMeasure(uint16_t number);
std::optional<int> Modifier_PriceLevel(uint16_t number); // by which it sells the item; nothing: it is of another kind
