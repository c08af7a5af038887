#include "setup/menus/SharedOptions.h"

#include "data/records/Documents.h"
#include "data/records/Modifiers.h"

namespace SharedOptions {

OptionList Documents() {
    return OptionList::Records<DocumentRecord>().After("NONE").Titled({Diz_Documenti, "DOCUMENTS"});
}

OptionList FixedLines() { return OptionList::Rows(Diz_ModoHF, {"NONE", "#1", "#2"}).Titled({Diz_ModoHF, "TYPE"}); }

OptionList WeightModifiers() {
    return OptionList::Records<ModifierRecord>(
        [](uint16_t, const ModifierRecord& modifier) { return modifier.Type == ModifierType::Measure; });
}

} // namespace SharedOptions
