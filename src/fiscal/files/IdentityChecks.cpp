/*
 * Checks company numbers by their check digits and decides whether a customer may have an invoice.
 * NF525_DocumentNeedsCompany reads the document's form and, for an invoice, the customer, whose
 * data go through Customer_CheckInvoiceData and in France on to Siret_IsValid. The certificate
 * number and the comparison of waiters' rights stand apart from this.
 */
#include "fiscal/files/IdentityChecks.h"

#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "platform/BoardTraits.h"

namespace {

constexpr size_t SiretLength = 14, VatLength = 11;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

std::string Trimmed(const Stringx& text) {
    Stringx trimmed = text;
    trimmed.Trim();
    return std::string(trimmed.View());
}

} // namespace

bool Siret_IsValid(const Stringx& text) {
    const std::string trimmed = Trimmed(text);
    // Zeros pass here even with blanks around them; other numbers may not have a blank in front.
    if (trimmed == std::string(SiretLength, '0')) return true;
    if (trimmed.size() != SiretLength) return false;
    int sum = 0;
    for (size_t i = 0; i < SiretLength; ++i) {
        if (!IsDigit(text[i])) return false; // also a blank in front of the number
        const int digit = text[i] - '0', doubled = 2 * digit;
        // Luhn's sum: digits at even indices are doubled, less 9 when that is above 9, so a 7
        // there becomes 14 and counts 5.
        sum += i % 2 == 1 ? digit : doubled > 9 ? doubled - 9 : doubled;
    }
    return sum % 10 == 0;
}

bool FrenchVat_IsValid(const Stringx& text) {
    const std::string number = Trimmed(text);
    if (number.size() != VatLength || !std::ranges::all_of(number, IsDigit)) return false;
    // The first two digits are a key to the nine after them: company 000000001 gives (12 + 3 * 1)
    // % 97 = 15, so 15000000001 is valid.
    const int64_t key = Stringx(number).ToInt64(0, 2), company = Stringx(number).ToInt64(2);
    return (12 + 3 * (company % 97)) % 97 == key;
}

Stringx FrenchVat_WithoutCountry(const Stringx& number) { return number.Left(2).IsSame("FR") ? number.Mid(2) : number; }

const char* NF525_CertificateNumber() {
    switch (Board().Type) {
    case 9: return "0005";
    case 10:
    case 15: return "0006";
    case 18: return "0007";
    case 19: return "0008";
    default: return "";
    }
}

bool Customer_CheckInvoiceData(const CustomerRecord& customer) {
    const Stringx needed[] = {Text(customer.FullName), Text(customer.ZipCode), Text(customer.Address),
                              Text(customer.City)};
    if (std::ranges::any_of(needed, &Stringx::IsEmpty)) return false;
    if (Setup().Country != Region::France) return true; // where companies have other numbers
    // Both or neither: a valid SIRET needs a filled SdiCode, and without a valid one SdiCode must
    // be empty.
    return Siret_IsValid(Stringx("|s", {customer.VatCode2})) == !Text(customer.SdiCode).IsEmpty();
}

bool NF525_DocumentNeedsCompany(uint16_t number, uint16_t customerNumber) {
    CDocumentCursor document;
    if (!document.Read(number)) return false;
    if (!Document_IsInvoiceForm(document.Record)) return true;
    CCustomerCursor customer;
    return customer.Read(customerNumber) && Customer_CheckInvoiceData(customer.Record);
}

bool WaiterRights_Differ(const WaiterRecord& a, const WaiterRecord& b) {
    const auto rights = [](const WaiterRecord& w) {
        // A manager has the last three rights whatever their flags say, so two managers who differ
        // in Offer alone count as equal.
        const bool all = w.Manager;
        return std::array<uint64_t, 18>{w.SystemAccess,      w.DrawerMode,        w.AllTables,         w.VoidRefund,
                                        w.AllowTraining,     w.ChangePriceList,   w.Finalize,          w.CashInOut,
                                        w.DiscountSurcharge, w.XZReportMode,      w.DrawerDeclaration, w.CreateCustomer,
                                        w.ChangePrice,       w.StockEditing,      w.ReportMask,        all || w.Offer,
                                        all || w.Refund,     all || w.SelfConsume};
    };
    return rights(a) != rights(b);
}
