/*
 * Picks nobody: tells that this is not enabled and returns 0.
 */
#include "customers/staff/WaiterPicker.h"
#include "gui/screen/Messages.h"

uint16_t WaiterPicker_Run() {
    Tell(NotEnabled);
    return 0;
}
