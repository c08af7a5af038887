// The movements of one customer, as his file holds them.
#pragma once

#include "data/accounts/Accounts.h"
#include "data/records/Customers.h"

Path AccountFolder();
Path AccountFile_Path(uint16_t customer);

struct AccountEntry {
    AccountMovement Movement;
    std::string Text; // lines as they are printed
    uint32_t Id;      // where it stands in the file: tills name it so to their server
};
using MovementIds = std::vector<uint32_t>;

class AccountFile {
public:
    explicit AccountFile(uint16_t customer); // without movements when there is no file yet

    int32_t Balance() const;                                   // what they add up to
    bool IsWhole() const { return !IsUnreadable && !Damaged; } // else they don't tell the balance
    void AccountFor(int32_t balance); // what is missing of it is carried forward in the place of a damaged movement
    bool Append(AccountMovement, std::string_view text);
    AccountMovement& Add(AccountMovement, std::string_view text); // in memory, until it is saved
    MovementIds AllIds() const;
    const AccountEntry* Find(uint32_t id) const;
    std::vector<AccountMovement*> Movements(const MovementIds&); // those that there are, each once
    bool Save();                                                 // after a change of its head or its movements

    AccountFileHead Head{};
    std::vector<AccountEntry> Entries;

private:
    const Path File;
    bool IsOnDisk = false;
    bool IsTorn = false; // it must be written anew: a power cut left a part of the last movement, or one is damaged
    bool IsUnreadable = false;     // nothing is written over it
    std::optional<size_t> Damaged; // the entry that stands in for it
};

AccountFile AccountFile_Read(uint16_t customer); // to look at: nobody writes it meanwhile

AccountMovement AccountMovement_Build(MovementKind, int32_t amount); // at this moment
