#include "fiscal/store/AccountPayment.h"
#include "core/DateTime.h"
#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/BillDocument.h"
#include "fiscal/store/DocumentStore.h"

namespace {

FiscalRow AccountHead(const AccountPayment& payment) {
    using enum FiscalColumn;
    FiscalRow head;
    head[RowLetter] = "H";
    head[OperationType] = Stringx(static_cast<char>(FiscalKind::AccountPayment));
    head[DocumentType] = Stringx(OtherDocument);
    head[DocumentId] = "0";
    head[PosUid].AssignUnsigned(payment.Terminal);
    head[DateTime] = "20" + Date_NowStamp();
    head[DocumentTotal].Format("|e", {int64_t{payment.Amount}});
    head[AccountTotal].Format("|e", {int64_t{payment.Amount} + payment.BalanceBefore});
    FiscalRow_SetOperator(head, payment.Operator);
    FiscalRow_SetCustomer(head, payment.Customer);
    if (CCustomerCursor customer;
        customer.Read(payment.Customer) && customer.Record.TaxIndex < std::size(Setup().VatRates))
        head[CustomerVat].Format("|E", {+Setup().VatRates[customer.Record.TaxIndex]});
    return head;
}

} // namespace

bool NF525_WriteAccountRow(const AccountPayment& payment) {
    const Held held(FiscalDocuments.Guard);
    FiscalDocument document{AccountHead(payment), {}};
    FiscalRow_SetRestaurant(document.Head, FiscalDocuments.Restaurant(held));
    if (payment.Payment) FiscalDocument_AddPayment(document, payment.Payment, payment.Amount);
    return FiscalDocuments.Write(held, document);
}
