// What a waiter may do, as rows of a panel and as lines on paper.
#pragma once

#include "data/records/Waiters.h"
#include "gui/settings/FieldPanel.h"

struct WaiterRightRules {
    Field::Test AreShown = [] { return true; };
    Field::Test MayLeaveHandhelds = [] { return true; };
};
void WaiterRights_AddFields(CFieldPanel&, const WaiterRightRules&);

std::vector<Stringx> Waiter_PrintSettings(const CWaiterCursor&); // without his code and his password
bool Waiters_PrintSettings(uint8_t printer);                     // false: it doesn't answer
