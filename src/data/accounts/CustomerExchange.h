// Customers on their way out of the till, and what an electronic invoice asks of their data.
#pragma once

#include "data/records/Customers.h"

bool Customer_ExportWithBalances(const Path&); // one line for each, for the fiscal archive

enum EInvoiceProblem : uint32_t {
    BadName = 1,
    BadAddress = 2,
    BadCity = 4,
    BadZipCode = 8,
    BadVatNumber = 16,
    BadTaxCode = 32,
    BadCountry = 64,
    BadSdiCode = 128,
    BadPec = 256,
    BadAddress2 = 4096
};
uint32_t Customer_CheckEInvoiceData(const CustomerRecord&); // all its problems
