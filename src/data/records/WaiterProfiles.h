// What a profile gives to its waiters: rights, and nobody's name or code.
#pragma once

#include "data/records/Waiters.h"

void Waiter_CopyIdentity(WaiterRecord& to, const WaiterRecord& from);
void Waiter_ApplyProfile(WaiterRecord&, const WaiterProfile&); // who he is stays
