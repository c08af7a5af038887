// What the keys of a page offer that is filled while it is shown.
#pragma once

#include "gui/keys/KeyLayerPanel.h"

class CPluCursor;
struct ChoiceList;

PanelEntry KeyLayer_Item(const CPluCursor&);

// Those that price condiments are of no use where there are none.
std::vector<PanelEntry> KeyLayer_Modifiers(bool withCondiments);

std::vector<PanelEntry> KeyLayer_Measures(const CPluCursor&); // the item's own, else all there are
std::vector<PanelEntry> KeyLayer_Choices(const ChoiceList&);  // items, condiments or cooking instructions

enum class PaymentsFor { Guests, CompleteMenus, All };
std::vector<PanelEntry> KeyLayer_Payments(PaymentsFor = PaymentsFor::Guests);
std::vector<PanelEntry> KeyLayer_Documents(bool invisibleToo);
