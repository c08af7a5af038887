// The cash drawers. Each hangs on the board, on a receipt printer or on a fiscal printer, as the settings say.
#pragma once

#include "print/ports/DeviceLine.h"

struct WaiterRecord;

enum class DrawerResult : uint8_t { Done = 0, NoAnswer = 9, NoSuchDrawer = 11 }; // Done also without any drawer

DrawerResult Drawer_Open(int drawer); // 1 or 2
bool Drawer_OpenOrTell(int drawer);

void Drawer_OpenOf(const WaiterRecord&);        // unless it hangs on another till
void Drawer_OpenForRefund(const WaiterRecord&); // a manager may take the money out of any
