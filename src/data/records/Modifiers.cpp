#include "data/records/Modifiers.h"

bool Modifier_IsMeasure(uint16_t number) {
    CModifierCursor modifier;
    return modifier.Read(number) && modifier.Record.Type == ModifierType::Measure;
}

bool Modifier_IsPriceList(uint16_t number) {
    CModifierCursor modifier;
    return modifier.Read(number) && modifier.Record.Type == ModifierType::PriceLevel;
}

bool Modifiers_HaveWeight() {
    const Held held(TableLock<ModifierRecord>());
    return TheTable<ModifierRecord>.FindIf([](const ModifierRecord& modifier) {
        return modifier.Type == ModifierType::Measure && modifier.Value >= 4000 && modifier.Value <= 4003;
    }) != 0;
}
