#include "data/records/Modifiers.h"

bool Modifiers_HaveWeight() {
    const Held held(TableLock<ModifierRecord>());
    return TheTable<ModifierRecord>.FindIf([](const ModifierRecord& modifier) {
        return modifier.Type == ModifierType::Measure && modifier.Value >= 4000 && modifier.Value <= 4003;
    }) != 0;
}
