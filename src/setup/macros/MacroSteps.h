// The steps of a macro, as they are recorded and shown.
#pragma once

#include "data/records/Macros.h"
#include "gui/settings/OptionList.h"

constexpr int LongestMacroText = 16;

// False: there is no room for it.
bool Macro_AddStep(MacroRecord&, Command, std::optional<uint32_t> argument = {});
bool Macro_AddText(MacroRecord&, const Stringx&);

Stringx Macro_SlotText(const MacroRecord&, size_t slot);

bool Command_MayBeRecorded(Command);
std::optional<OptionList> Command_Arguments(Command); // nothing: it takes none

struct EventRecord;
void Macros_Screen(EventRecord&);
