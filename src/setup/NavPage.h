// Pages that only lead to other screens: the main menu, that of this till, and those behind them.
#pragma once

struct EventRecord;

void NavPage_Screen(EventRecord&);
