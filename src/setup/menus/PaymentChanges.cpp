/*
 * Stores and erases payments and voucher companies so that the two tables agree: a company counts
 * its payments, and a voucher bears its company's name. The company functions change vouchers
 * through Payment_Store and Payment_Erase, which keep the count.
 */
#include "setup/menus/PaymentChanges.h"

#include "data/records/Customers.h"
#include "data/table/MasterEdit.h"
#include "data/table/RecordRows.h"

namespace {

// Company 0 means none and is passed over, like one that can't be read. The count stops at 0:
// taking 1 from 0 would otherwise wrap to 65535.
void CountPayment(uint16_t n, int more) {
    CCompanyCursor company;
    if (n == 0 || !company.Read(n)) return;
    company.Record.VoucherPayments = static_cast<uint16_t>(std::max(company.Record.VoucherPayments + more, 0));
    company.Write();
}

uint8_t CompanyOf(uint16_t n) {
    CPaymentCursor payment;
    return payment.Read(n) ? payment.Record.Company : uint8_t{0};
}

std::vector<RecordRow> VouchersOf(uint16_t company) {
    return Records<PaymentRecord>([company](uint16_t, const auto& one) { return one.Company == company; });
}

} // namespace

bool Payment_Store(uint16_t n, PaymentRecord payment) {
    if (payment.Company == 1) payment.AccountPayment = 0;
    if (CCompanyCursor company; payment.Company != 0 && company.Read(payment.Company))
        Stringx("|?a", {int{sizeof payment.Name - 1}, company.Record.FullName}).CopyTo(payment.Name, '\0');
    // Read before the store overwrites it. A payment moved from company 2 to 5 takes one from 2
    // and adds one to 5; a new payment comes from company 0.
    const uint8_t before = CompanyOf(n);
    if (!MasterEdit<PaymentRecord>::Store(n, payment)) return false;
    if (before == payment.Company) return true;
    CountPayment(before, -1);
    CountPayment(payment.Company, 1);
    return true;
}

bool Payment_Erase(uint16_t n) {
    if (!CPaymentCursor().Read(n)) return true;
    const uint8_t company = CompanyOf(n);
    if (!MasterEdit<PaymentRecord>::Erase(n)) return false;
    CountPayment(company, -1);
    return true;
}

// Its vouchers bear its name.
bool Company_Store(uint16_t n, const CompanyRecord& company) {
    const MasterBatch batch;
    CCompanyCursor before;
    const bool isRenamed = before.Read(n) && Text(before.Record.FullName) != Text(company.FullName);
    if (!MasterEdit<CompanyRecord>::Store(n, company)) return false;
    if (!isRenamed) return true;
    // The company must be stored by now, because Payment_Store reads the new name from its record.
    return std::ranges::all_of(VouchersOf(n), [](const RecordRow& row) {
        CPaymentCursor payment;
        return payment.Read(row.Record) && Payment_Store(row.Record, payment.Record);
    });
}

bool Company_Erase(uint16_t n) {
    const MasterBatch batch;
    for (const RecordRow& row : VouchersOf(n)) {
        CPaymentCursor payment;
        payment.Read(row.Record);
        payment.Record.Company = 0;
        // Payments up to PaymentAccount are fixed, so they just lose their company; the others are
        // erased.
        const bool isKept = row.Record <= PaymentAccount;
        if (!(isKept ? Payment_Store(row.Record, payment.Record) : Payment_Erase(row.Record))) return false;
    }
    return !CCompanyCursor().Read(n) || MasterEdit<CompanyRecord>::Erase(n);
}
