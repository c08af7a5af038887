/*
 * Constant answers that leave the sale as it is: expanding succeeds, composing reports false, and
 * the choice of parts is the lowest bit.
 */
#include "sale/menus/ComboComposition.h"
#include "sale/menus/MenuComposition.h"
#include "sale/menus/MenuExpansion.h"
#include "sale/menus/PartPicker.h"

bool Menu_ExpandHead(Sale&, int) { return true; }
bool Menu_ComposeTrack(TrackRecord&) { return false; }
bool Menu_ComposeMarked(Sale&) { return false; }
bool Combo_Compose(Sale&, uint16_t, int) { return false; }
bool Multiple_Compose(Sale&, uint16_t) { return false; }
uint32_t BillSplit_Choose(const TrackRecord&, int, PartChoice) { return 1; }
