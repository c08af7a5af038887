/*
 * Sorts payments into kinds and links meal vouchers to their company.
 */
#include "data/records/Payments.h"

#include "data/records/Customers.h"

PaymentKind CPaymentCursor::GetKind() const {
    // The order decides: a voucher stays one even with IsCash set, and the account is known by its
    // number before IsCash counts.
    if (Record.Company != 0) return PaymentKind::MealVoucher;
    if (Number == PaymentAccount) return PaymentKind::Account;
    return Record.IsCash ? PaymentKind::Cash : PaymentKind::Other;
}

uint16_t Payment_FindVoucher(const Held&, uint8_t company, uint32_t value) {
    return TheTable<PaymentRecord>.FindIf(
        [&](const PaymentRecord& payment) { return payment.Company == company && payment.Price == value; });
}

void Record_OwnName(const PaymentRecord& payment, Stringx& name) {
    if (payment.Company == 0) return;
    CCompanyCursor company;
    // If the company can't be read, the name stays.
    if (company.Read(payment.Company)) name = company.Name;
}
