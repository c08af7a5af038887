// A shop whose till may sell: with keys and fiscal files.
#pragma once

#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "fiscal/FiscalStarts.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/store/DocumentStore.h"

#include <fstream>

// Adds to BillShop what a fiscal sale needs: an operator, a receipt and an invoice form, and a
// customer. The customer's name contains the semicolon that also separates the columns of the
// fiscal file.
struct FiscalShop : BillShop {
    static constexpr uint16_t Receipt = 1, InvoiceForm = 2;

    FiscalShop() {
        Put<WaiterRecord>(1, "Ann");
        Put<DocumentRecord>(Receipt, "Receipt");
        Put<DocumentRecord>(InvoiceForm, "Invoice", [](DocumentRecord& document) {
            document.InvoiceForm = document.AlwaysCustomer = document.PrintCustomer = 1;
        });
        Put<CustomerRecord>(7, "Miller; Son", [](CustomerRecord& customer) {
            Stringx("75011").CopyTo(customer.ZipCode, '\0');
            Stringx("12345678901").CopyTo(customer.VatCode1, '\0');
        });
        // A constructor cannot use gtest's ASSERT macros, so it throws to stop the test.
        if (!NF525_Start()) throw std::runtime_error("the test's fiscal files cannot be made");
    }
};

// Paid and closed with the number
inline TrackRecord ClosedBill(std::initializer_list<TrackRow> rows, uint32_t number) {
    // The rows may be empty. Whoever sets them later has to call Track_Recompute again, because
    // the totals here come from these rows.
    TrackRecord bill = Bill(rows);
    Track_Recompute(bill);
    bill.DocumentType = FiscalShop::Receipt;
    bill.CloseStamp = number;
    bill.EntryTerminal = 1;
    return bill;
}
