// Money that is paid into an account, or given back, and the movements that it settles.
#pragma once

#include "customers/cash/MoneyRequest.h"
#include "data/accounts/AccountFile.h"
#include "reports/stats/SetupList.h"

struct AccountPosting {
    MovementKind Kind; // Deposit, Payment or PaymentCancelled
    uint16_t Customer, Operator, Payment;
    int32_t Amount;        // what it adds to the balance
    uint16_t Undoes = 0;   // the number of the payment that is cancelled
    MovementIds Settles{}; // by this payment
};

struct Posted {
    int32_t Before; // the balance
    uint16_t Number;
};

// Movement and balance as one step; then the fiscal file, the journal and the statistics. A trainee's counts, too: the
// customer owes it no more. Nothing: nothing has changed.
std::optional<Posted> PostToAccount(const AccountPosting&, uint8_t terminal, const MoneyRequest& = {});
bool AccountPayment_Finish(); // see Money_Finish

bool CustomerAccount_MarkPaid(uint16_t customer, const MovementIds&, uint16_t payment);

// Charges are settled with deposits. What is left of these stays open as a deposit of its own; the balance stays.
bool CustomerAccount_SettleWithCredit(uint16_t customer, uint16_t waiter, const MovementIds&, int32_t left);
