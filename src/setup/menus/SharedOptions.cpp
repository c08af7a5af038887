/*
 * Builds the option lists and the weekday flags that several programming screens share, so that
 * they offer the same choices.
 */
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

// Each day is one bit of the field, counted from the given one: Monday is at offset 0, Sunday at
// 6.
void AddWeekdays(CFieldPanel& panel, BitField fromMonday) {
    int day = 0;
    for (const char* name : {"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"})
        panel.AddField(Diz_Macro, Field::Flag(name, Field_Bits(fromMonday, day++)));
}

} // namespace SharedOptions
