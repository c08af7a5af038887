// What an operator does with the account of one customer. Each step asks and tells what it has to; a client books at
// its server first, then in its own copy.
#pragma once

#include "customers/accounts/AccountRows.h"
#include "customers/accounts/Payments.h"
#include "data/records/Waiters.h"

class AccountDesk {
public:
    AccountDesk(uint16_t customer, uint16_t waiter);

    void SetFilter(AccountFilter); // a month that is to be paid has all its rows selected
    AccountFilter Filter() const { return Shown; }
    int32_t Balance() const;
    bool HasPrinter() const;
    std::string StatementText() const;

    // False: the list is as it was.
    bool Pay(uint16_t payment, int32_t amount); // for the selected rows; without any it is a deposit
    bool SettleWithCredit();                    // the selected bills with the selected deposits
    bool Reverse();
    bool Print(bool withRows); // of a month: its bills become a statement
    bool Compact();

    AccountRows List;

private:
    bool PrinterIsReady() const;
    bool SettleSelected();
    int32_t AskChange(int32_t given) const;
    void OpenDrawer(uint16_t payment) const;
    std::optional<Posted> Post(const AccountPosting&) const;
    void OfferToClose();
    void Reload(AccountFilter);

    const uint16_t Customer;
    CWaiterCursor Waiter;
    AccountFilter Shown;
};

std::optional<int32_t> CustomerAccount_Balance(uint16_t customer); // wherever it is kept; nothing: he has no account
