/*
 * Looks up a modifier's record and answers only if it has the type asked for; a number that can't
 * be read counts as another type.
 */
#include "data/records/Modifiers.h"

#include "data/items/PluRecord.h"

bool Modifier_IsMeasure(uint16_t number) {
    CModifierCursor modifier;
    return modifier.Read(number) && modifier.Record.Type == ModifierType::Measure;
}

std::optional<int> Modifier_PriceLevel(uint16_t number) {
    CModifierCursor modifier;
    if (!modifier.Read(number) || modifier.Record.Type != ModifierType::PriceLevel) return {};
    // Stored 1 gives level 0; stored 0 gives -1 and so nothing.
    const int level = static_cast<int>(modifier.Record.Value) - 1;
    return level >= 0 && level < PriceLevels ? std::optional(level) : std::nullopt;
}

uint16_t Modifier_OfKilo() {
    const Held held(TableLock<ModifierRecord>());
    return TheTable<ModifierRecord>.FindIf([](const ModifierRecord& modifier) {
        return modifier.Type == ModifierType::Measure && modifier.Value == 1000;
    });
}
