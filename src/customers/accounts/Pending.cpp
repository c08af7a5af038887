/*
 * Gives fixed answers to five account calls, reading and storing nothing: success, no record, zero
 * or an empty list.
 */
#include "customers/accounts/Accounts.h"

bool CustomerAccounts_Start() { return true; }
std::optional<AccountRecord> CustomerAccount_Find(uint16_t) { return std::nullopt; }
int32_t CustomerAccounts_Total() { return 0; }
std::vector<AccountBalanceEntry> CustomerAccount_ListBalances() { return {}; }
bool CustomerAccount_ChargeTrack(const TrackRecord&, MovementKind) { return true; }
