#include "customers/staff/WaiterPicker.h"

uint16_t WaiterPicker_Run() { return 0; }
