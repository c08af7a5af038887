// What an account holds, on paper and as a text to read on the screen.
#pragma once

#include "data/accounts/AccountFile.h"

struct StatementPrint {
    uint16_t Printer;
    MovementIds Movements;
    std::optional<int32_t> Balance; // nothing: it is left out
    bool MustBeWhole = false;       // nothing else will tell what it holds
};

// False: not printed. A printer that doesn't answer is told of.
bool AccountStatement_Print(const AccountFile&, const StatementPrint&);           // with the rows of each bill
bool AccountStatement_PrintTicketList(const AccountFile&, const StatementPrint&); // a line for each

struct PaymentReceipt {
    uint16_t Printer, Customer, Payment;
    int32_t Before, After; // the balance
    MovementIds Paid;
};
bool AccountPayment_PrintReceipt(const AccountFile&, const PaymentReceipt&);

std::string AccountStatement_Text(const AccountFile&, const MovementIds&); // without any: of all
