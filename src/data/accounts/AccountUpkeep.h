// The accounts of all customers at once.
#pragma once

bool CustomerAccounts_Clear(); // nobody has or owes anything; the storage card keeps what it has
bool CustomerAccounts_ClearBackup();

// Takes the accounts that an older release left on the storage card. False: the till has those it had.
bool CustomerAccounts_ConvertFromCard();
