/*
 * Finds or creates the payment for a company's meal voucher, and assembles a customer's data for
 * paper, cards and the head of the account file. Only the voucher part changes tables: it writes
 * the payment, then the company, then reports both.
 */
#include "data/records/Customers.h"

#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "data/table/MasterEdit.h"

namespace {

constexpr uint16_t FirstVoucherPayment = 20;

} // namespace

uint16_t CCompanyCursor::GetVoucherPayment(uint32_t value) {
    const auto company = static_cast<uint8_t>(Number);
    CPaymentCursor payment;
    {
        // Held from the search to the write, so that nobody else under this lock takes the free
        // record or adds the same voucher in between. It is released before the company is
        // written.
        const Held held(TableLock<PaymentRecord>());
        // Value 0 finds the company's common payment, which serves for vouchers of whatever value.
        if (Setup().NoSaveMealVoucher) return Payment_FindVoucher(held, company, 0);
        if (const uint16_t known = Payment_FindVoucher(held, company, value)) return known;
        const uint16_t common = Payment_FindVoucher(held, company, 0);
        const bool isFree = payment.FindFree(held, FirstVoucherPayment);
        // The last one counts the change. Nobody is kept from paying by a full table.
        if (!isFree || payment.Number == Table_Capacity<PaymentRecord>()) return common;
        payment.Record.Price = value;
        payment.Record.OpenDrawer = common != 0 && TheTable<PaymentRecord>.Find(common)->OpenDrawer;
        payment.Record.Company = company;
        Name.CopyToBuffer(payment.Record.Name, sizeof payment.Record.Name - 1, '\0');
        if (!payment.Write(held)) return 0;
    }
    Record.VoucherPayments++;
    Write();
    const MasterBatch together; // the other tills must know it before they hear of the bill
    Master::Changed(TableTraits<PaymentRecord>, payment.Number, sizeof(PaymentRecord));
    Master::Changed(TableTraits<CompanyRecord>, Number, sizeof(CompanyRecord));
    return payment.Number;
}

std::array<Stringx, 4> CustomerBlock(const CCustomerCursor& customer) {
    const CustomerRecord& record = customer.Record;
    // With a province the town reads like "00100 Roma (RM)", without one "00100 Roma", with no
    // empty brackets.
    const char* const form = Text(record.Province).IsEmpty() ? "|t |t" : "|t |t (|t)";
    const Stringx town(form, {record.ZipCode, record.City, record.Province});
    return {customer.Name, Text(record.Address), town, Text(record.VatCode1)};
}

void AccountFileHead_Init(AccountFileHead& head, uint16_t customer) {
    head = {};
    head.Version = 1;
    head.Length = sizeof(CustomerRecord);
    head.Number = customer;
    CCustomerCursor cursor;
    // When the customer can't be read, his record stays zeroed, while Number is set all the same.
    if (cursor.Read(customer)) head.Customer = cursor.Record;
}
