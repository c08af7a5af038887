// What the keys of a page offer that is filled while it is shown.
#pragma once

#include "gui/keys/KeyLayerPanel.h"

class CPluCursor;

PanelEntry KeyLayer_Item(const CPluCursor&);

// Those that price condiments are of no use where there are none.
std::vector<PanelEntry> KeyLayer_Modifiers(bool withCondiments);

std::vector<PanelEntry> KeyLayer_Measures(const CPluCursor&); // the item's own, else all there are
std::vector<PanelEntry> KeyLayer_Payments();                  // that a guest can pay with
