// When a sale opens the cash drawer.
#pragma once

#include "print/devices/CashDrawer.h"

struct DocumentRecord;
struct TrackRecord;
struct WaiterRecord;

bool Drawer_OpenOrTell(int drawer);
void Drawer_OpenOf(const WaiterRecord&);        // unless it hangs on another till
void Drawer_OpenForRefund(const WaiterRecord&); // a manager may take the money out of any

enum class DrawerMoment : uint8_t { OnRequest = 1, OnFinalize = 2 };
void OpenDrawerFor(const TrackRecord&, const DocumentRecord&, DrawerMoment); // that of the operator who closes the bill
