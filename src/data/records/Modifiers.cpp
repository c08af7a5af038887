#include "data/records/Modifiers.h"

bool Modifiers_HaveWeight() {
    for (const auto& modifier : Table<ModifierRecord>())
        if (modifier.Record.Type == ModifierType::Measure && modifier.Record.Value >= 4000 &&
            modifier.Record.Value <= 4003)
            return true;
    return false;
}
