// A small palette over the picture of a key page.
#pragma once

#include "setup/layouts/LayoutDraft.h"

void LayoutEditor_Run(LayoutDraft&);                          // stores what was changed
std::optional<LayoutDraft> LayoutTemplate_Choose(uint16_t n); // for a new page of this number
