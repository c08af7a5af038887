// The screen on which a customer is searched, chosen or entered anew.
#pragma once

#include "data/records/Waiters.h"

struct CustomerChoice {
    uint16_t Customer = 0; // 0: cancelled
    uint16_t Card = 0;     // that named the customer
    bool OpensAccount = false;
};
CustomerChoice Customer_Screen(const CWaiterCursor& by, bool mayOpenAccount, bool withCards = false);
