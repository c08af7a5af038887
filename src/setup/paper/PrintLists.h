// Lists of the shop's settings on paper.
#pragma once

struct EventRecord;

void PrintListsMenu_Screen(EventRecord&);
