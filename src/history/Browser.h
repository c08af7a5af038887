// The closed documents as cards: to be found, looked at, printed again, corrected or cancelled.
#pragma once

struct Sale;

void JournalBrowser_Screen(Sale&);
void BillHistory_Screen(Sale&);
