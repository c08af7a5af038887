// The balances of all cards at once, to and from the storage card. Nothing is booked meanwhile.
#pragma once

bool CardBalances_BackUp();   // into a folder that has none yet
void CardBalances_CopyAnew(); // where the storage card lags behind
bool CardBalances_Restore();  // false: the till has those it had
bool Cards_Clear();           // all balances begin at 0; the cards that only carried money are erased
