#include "fiscal/store/AccountPayment.h"
#include "core/DateTime.h"
#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/BillDocument.h"
#include "fiscal/store/DocumentStore.h"

namespace {

const Stringx AccountLetter(static_cast<char>(FiscalKind::AccountPayment));

FiscalRow AccountHead(const AccountPayment& payment) {
    using enum FiscalColumn;
    FiscalRow head;
    head[RowLetter] = "H";
    head[OperationType] = AccountLetter;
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

FiscalRow AccountRow(const AccountPayment& payment, const Stringx& stamp) {
    using enum FiscalColumn;
    CPaymentCursor record;
    record.Read(payment.Payment);
    FiscalRow row;
    row[RowLetter] = "P";
    row[RowOperation] = AccountLetter;
    row[DateTime] = stamp;
    row[Operator].AssignUnsigned(payment.Operator);
    row[ItemNumber].AssignUnsigned(payment.Payment);
    row[Description] = record.Name;
    row[Quantity] = "1";
    row[UnitPrice] = row[RowTotal] = Stringx("|e", {int64_t{payment.Amount}});
    row[RowNet].Format("|e", {int64_t{std::abs(payment.Amount)}});
    row[UnitPriceNet] = row[TaxRate] = Stringx("|e", {int64_t{0}});
    row[TaxIndex] = "0";
    row[RowIndex] = "1";
    row[Source] = "In";
    row[PaymentType] = "E";
    return row;
}

} // namespace

bool NF525_WriteAccountRow(const AccountPayment& payment) {
    const Held held(FiscalDocuments.Guard);
    FiscalDocument document{AccountHead(payment), {}};
    FiscalRow_SetRestaurant(document.Head, FiscalDocuments.Restaurant(held));
    if (payment.Payment) document.Rows.push_back(AccountRow(payment, document.Head[FiscalColumn::DateTime]));
    return FiscalDocuments.Write(held, document);
}
