// All waiters with their pictures, to choose one.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

constexpr uint16_t EveryWaiter = 0xFFFF;

// 0: none was chosen
uint16_t WaiterPicker_Run();                         // with a search by name
uint16_t WaiterPicker_RunForJournal(bool offersAll); // whose documents are shown
