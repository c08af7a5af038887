// Payments and the companies of their meal vouchers, which count them.
#pragma once

#include "data/records/Payments.h"

bool Payment_Store(uint16_t n, PaymentRecord); // a voucher takes the name of its company
bool Payment_Erase(uint16_t n);
bool Company_Store(uint16_t n, const struct CompanyRecord&);
bool Company_Erase(uint16_t n); // with its payments
