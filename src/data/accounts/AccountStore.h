// The balances of all customers, and the one way to change them.
#pragma once

#include "core/sync/Sync.h"
#include "data/accounts/AccountFile.h"

#include <map>

// Whoever else changes an account, or copies its file, waits until this one is done.
class AccountChange {
public:
    explicit AccountChange(uint16_t customer);
    AccountChange(const AccountChange&) = delete;
    AccountChange& operator=(const AccountChange&) = delete;

    // Movement and balance as one step. False: nothing has changed.
    bool Post(const AccountMovement&, std::string_view text);
    bool Save(int32_t added = 0); // the same for all that was changed of the movements
    bool Forget();                // and for the end of them all
    bool SetBalance(int32_t);

    AccountFile& Movements() { return File; }
    int32_t Balance() const;

private:
    bool Mark();

    const Held Changing;
    const uint16_t Customer;
    AccountFile File;
};

// For those who copy or replace the files of accounts
Lock& CustomerAccounts_Lock();
Path AccountIndex_Path();
bool AccountIndex_Load(const Held&);
bool AccountIndex_AddUp(const Held&); // from the movements: the copy of an index may be of another moment than theirs
