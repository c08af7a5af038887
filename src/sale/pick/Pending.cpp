/*
 * Answers at once without a choice or a weight: MenuSelect_Screen silently, the others after
 * telling NotEnabled.
 */
#include "gui/screen/Messages.h"
#include "sale/pick/ItemSearch.h"
#include "sale/pick/MenuSelection.h"
#include "sale/pick/WeighDialog.h"

bool MenuSelect_Screen(Sale&, SelectionMode, bool) { return false; }
uint16_t PluSearch_Popup() {
    Tell(NotEnabled);
    return 0;
}
int32_t Weigh_Dialog(const CPluCursor&) {
    Tell(NotEnabled);
    return 0;
}
bool Weight_Type(Sale&, int) {
    Tell(NotEnabled);
    return false;
}
