/*
 * Builds the fiscal document for a change of payment on a sale, and finds out whether one was
 * written. The head takes its identity from the row that FiscalRow_OfBill gives for the sale; each
 * changed payment then becomes one row for the old and one for the new. The search compares those
 * same head columns and the time, so both functions must fill and read them alike. Both hold the
 * documents' guard throughout.
 */
#include "fiscal/store/OtherDocuments.h"

#include "core/DateTime.h"
#include "data/records/Payments.h"
#include "fiscal/store/BillDocument.h"
#include "fiscal/store/DocumentStore.h"

namespace {

// The head must be complete before this is called: date, operator and operation type are copied
// from it.
void AddMoneyRow(FiscalDocument& document, const char* letter, uint16_t payment, const Stringx& text, int64_t amount) {
    using enum FiscalColumn;
    FiscalRow& row = document.Rows.emplace_back();
    row[RowLetter] = letter;
    for (const FiscalColumn common : {DateTime, Operator}) row[common] = document.Head[common];
    row[ItemNumber].AssignUnsigned(payment);
    row[Description] = text;
    row[Quantity] = "1";
    row[UnitPrice].Format("|e", {amount});
    row[RowTotal] = row[UnitPrice];
    row[TaxIndex] = "0";
    for (const FiscalColumn untaxed : {UnitPriceNet, TaxRate, RowNet}) row[untaxed].Format("|e", {int64_t{0}});
    row[RowOperation] = document.Head[OperationType];
    // The new row is in the list already, so the first one gets index 1.
    row[RowIndex].AssignUnsigned(static_cast<uint32_t>(document.Rows.size()));
    row[Source] = "In";
}

} // namespace

void FiscalDocument_AddPayment(FiscalDocument& document, uint16_t number, int64_t amount) {
    CPaymentCursor payment;
    payment.Read(number);
    AddMoneyRow(document, "P", number, MealVoucher_FiscalText(payment.Record).value_or(payment.Name), amount);
    document.Rows.back()[FiscalColumn::PaymentType] = number == PaymentAccount ? "S" : "E";
}

bool NF525_RegisterPaymentChange(const TrackRecord& sold, const PaymentChange& change, uint32_t time) {
    using enum FiscalColumn;
    const Held held(FiscalDocuments.Guard);
    const FiscalRow ofBill = FiscalRow_OfBill(sold, FiscalKind::PaymentChange, {});
    FiscalDocument document;
    for (const FiscalColumn column : {RowLetter, OperationType, DocumentId, Progressive, PosUid, DocumentTotal})
        document.Head[column] = ofBill[column];
    FiscalRow_SetRestaurant(document.Head, FiscalDocuments.Restaurant(held));
    document.Head[DocumentType] = Stringx(sold.DocumentLetter);
    // NF525_HasPaymentChange looks for the time at the end of this text, so its format must be the
    // same there.
    document.Head[DateTime] = Stringx("20|6#|6#", {Date_TodayYYMMDD(), time});
    document.Head[DocumentVat].Format(
        "|e", {std::accumulate(std::begin(sold.VatAmount), std::end(sold.VatAmount), int64_t{0})});
    FiscalRow_SetOperator(document.Head, change.Head.Waiter);
    // A line that moves 2000 from one payment to another gives a row of -2000 and a row of 2000,
    // which cancel each other out.
    for (const PaymentChangeLine& line : change.Lines) {
        FiscalDocument_AddPayment(document, line.OldPayment, -line.OldAmount);
        FiscalDocument_AddPayment(document, line.Payment(), line.NewAmount);
    }
    if (change.Head.NewChange > 0) AddMoneyRow(document, "R", 0, "RENDU", change.Head.NewChange);
    if (change.Head.NewTips > 0) AddMoneyRow(document, "Y", 0, "TIPS", change.Head.NewTips);
    return FiscalDocuments.Write(held, document);
}

bool NF525_HasPaymentChange(const TrackRecord& sold, uint32_t time) {
    using enum FiscalColumn;
    const Held held(FiscalDocuments.Guard);
    const FiscalRow ofBill = FiscalRow_OfBill(sold, FiscalKind::PaymentChange, {});
    const Stringx when("|6#", {time});
    bool found = false;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        const FiscalFields head = document.Fields();
        const auto isSame = [&](FiscalColumn column) { return head[column] == ofBill[column].View(); };
        // The date is left out of the comparison, as registering takes the current day and not one
        // from the caller.
        found = std::ranges::all_of(std::array{OperationType, DocumentId, Progressive, PosUid}, isSame) &&
                head[DateTime].ends_with(when.View());
        // The result is assigned anew for each document, so the walk has to end at the first hit
        // or the next document would overwrite it.
        return !found;
    });
    return found;
}
