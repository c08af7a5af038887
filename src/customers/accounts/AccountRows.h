// The movements of an account as a list that the operator chooses from. It needs no screen.
#pragma once

#include "data/accounts/AccountFile.h"

#include <map>
#include <set>

struct AccountFilter {
    bool OnlyToPay = true;
    uint8_t Month = 0; // 0: all
};

struct AccountRow {
    uint32_t Id;
    AccountMovement Movement;
    Stringx Description;
    int32_t Shown; // what the customer owes is above 0, and so is what he has paid
    bool Selected = false;
};

bool Movement_IsMoney(const AccountMovement&);   // paid in before there was a bill for it
Stringx Statement_Title(const AccountMovement&); // with its month

class AccountRows {
public:
    void Fill(const AccountFile&, AccountFilter); // nothing is selected then
    void Toggle(size_t row);
    void SelectAll();
    void ClearSelection();

    int32_t Total() const;      // to pay for the selected rows; below 0: the deposits among them are more
    bool HasDebt() const;       // among the selected rows
    bool PaysDebt() const;      // the selected deposits cover all other selected rows
    int32_t CreditLeft() const; // of them, then
    size_t SelectedCount() const;
    const AccountRow* Reversible() const;        // the one selected row, if its money can be given back
    const AccountRow* SelectedStatement() const; // there is one at most

    MovementIds SelectedIds() const;
    MovementIds ToSettle() const; // a statement brings its bills along
    MovementIds ToRead() const;   // a statement that is selected alone stands for its bills; empty: all
    MovementIds ToPrint() const;  // the selected rows, or all

    std::vector<AccountRow> Rows;

private:
    std::multimap<uint16_t, uint32_t> BillsOfStatement;
    std::set<uint16_t> Payments; // that were not reversed, also those that are not listed
    void AddBills(MovementIds&, const AccountRow& statement) const;
};
