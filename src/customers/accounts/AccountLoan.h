// Among linked tills one at a time works on an account. The server lends it, and sends a copy.
#pragma once

#include <cstdint>

class AccountLoan {
public:
    explicit AccountLoan(uint16_t customer); // tells why when it isn't granted
    ~AccountLoan();
    AccountLoan(const AccountLoan&) = delete;
    AccountLoan& operator=(const AccountLoan&) = delete;

    explicit operator bool() const { return IsGranted; }

private:
    const uint16_t Customer;
    bool IsGranted = true, IsLent = false;
};
