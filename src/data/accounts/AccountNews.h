// What has happened on the accounts of a till that was away from its server, for the server's own.
#pragma once

#include "data/accounts/AccountFile.h"

struct [[gnu::packed]] AccountState {
    uint16_t Customer;
    int32_t Balance; // of the movements
    uint32_t End;    // no later one has a lower id
};
std::vector<AccountState> AccountStates();

struct AccountNews {
    uint16_t Customer;
    AccountMovement Movement;
    std::string Text;
};
std::vector<AccountNews> AccountNews_Since(const std::vector<AccountState>& known);
bool AccountNews_Book(const AccountNews&); // once for each mark, however often it is tried
