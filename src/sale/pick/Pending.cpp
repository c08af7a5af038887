#include "sale/pick/ItemSearch.h"
#include "sale/pick/MenuSelection.h"
#include "sale/pick/WeighDialog.h"

bool MenuSelect_Screen(Sale&, SelectionMode, bool) { return false; }
uint16_t PluSearch_Popup() { return 0; }
int32_t Weigh_Dialog(const CPluCursor&) { return 0; }
bool Weight_Type(Sale&, int) { return false; }
