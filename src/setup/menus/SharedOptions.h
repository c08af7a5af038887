// Lists that several programming screens offer.
#pragma once

#include "gui/settings/FieldPanel.h"

namespace SharedOptions {
OptionList Documents();  // with "NONE"
OptionList FixedLines(); // the sets of lines at the top and the end of the paper
OptionList WeightModifiers();
void AddWeekdays(CFieldPanel&, BitField fromMonday);
} // namespace SharedOptions
