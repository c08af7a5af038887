/*
 * Lists the means of payment a waiter can count, values what he enters in the till's own currency
 * and puts the outcome on file and on paper. The constructor fills Rows, whose Amounts the caller
 * sets before Total, which sums Worth, and HandIn. HandIn compares that total with what the waiter
 * has cashed, records it and then prints. Which books are read, true or training, depends on the
 * one who operates, not on the waiter who hands in.
 */
#include "customers/staff/CashDeclaration.h"
#include "customers/Slip.h"
#include "data/records/Currencies.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "fiscal/rows/AuditTrail.h"
#include "print/PrintMessages.h"
#include "reports/Hooks.h"
#include "reports/WaiterLog.h"
#include "reports/sections/waiters/WaiterCounters.h"
#include "reports/sections/waiters/WaiterReport.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr uint8_t OwnReportOnly = 1;

CSetupList BooksOf(uint16_t waiter) {
    CWaiterCursor cursor;
    return CSetupList::Of(cursor.Read(waiter) && cursor.Record.Training);
}

int32_t CashedBy(const CSetupList& books, uint16_t waiter) {
    const StatFile waiters(books.Folder, StatKind::Waiter);
    const StatRow row = waiters.Row(waiter, 0);
    return row.Records.empty() ? 0 : Waiter_CashedTotal(row);
}

bool CashDeclaration_PrintReceipt(std::span<const Stringx> lines, int32_t declared, int32_t cashed, uint16_t waiter) {
    auto slip = Slip::On(Setup().ReportPrinter, {.ShopLines = false}, Slip::AnyFiscal);
    if (!slip) return Printer_TellFault(Setup().ReportPrinter), false;
    slip->NowAndWaiter(waiter);
    slip->Rule();
    // HandIn builds each amount line from 32 characters of name, a space and the amount, so the
    // amount starts at 33.
    for (const Stringx& line : lines) slip->Pair(line.Mid(0, 32), line.Mid(33));
    slip->Rule();
    slip->Right(Money_Text(declared), {DoubleSize, FiscalStyle::Title});
    slip->Right({"|t |t", {Word("Cashed In"), Money_Text(cashed)}});
    return slip->PrintOrTell();
}

} // namespace

// Each sale was rounded, perhaps at another rate: who hands in all that he took lacks no cent.
int32_t DeclaredAmount::Worth() const {
    const int32_t amount = Amount.value_or(0);
    // With nothing taken in this currency, the day's sales give no rate to go by.
    if (Taken.Quantity <= 0 || Taken.Amount <= 0) return Currency_ConvertBack(amount, Currency);
    // Half the divisor is added to round. With 3000 taken for 2755, a count of 3000 is worth 2755
    // and one of 2000 is worth 1837. The product needs 64 bits.
    const int64_t worth = (int64_t{amount} * Taken.Amount + Taken.Quantity / 2) / Taken.Quantity;
    return static_cast<int32_t>(std::clamp<int64_t>(worth, -INT32_MAX, INT32_MAX));
}

CashDeclaration::CashDeclaration(uint16_t waiter, uint16_t by) : Waiter(waiter), By(by) {
    const StatFile taken(BooksOf(by).Folder, StatKind::WaiterPayment, waiter);
    CPaymentCursor cash;
    cash.Read(PaymentCash);
    Rows.push_back({cash.Name});
    for (const auto& payment : Table<CPaymentCursor>())
        if (payment.Record.IsCash && payment.Record.Currency)
            Rows.push_back({payment.Name, {}, payment.Record.Currency, taken.Row(payment.Number, 0).Sum()});
    // Two passes put the payments with a Company after those without.
    for (const bool vouchers : {false, true}) {
        for (const auto& payment : Table<CPaymentCursor>()) {
            const PaymentRecord& record = payment.Record;
            const bool isCounted = record.IsCash && !record.Gift; // winning tickets lie beside the money they have cost
            if (payment.Number <= PaymentAccount || isCounted || (record.Company != 0) != vouchers) continue;
            const bool hasValue = vouchers && record.Price;
            Rows.push_back({hasValue ? Stringx("|20a |5E", {payment.Name, +record.Price}) : payment.Name});
        }
    }
}

int32_t CashDeclaration::Total() const {
    int64_t total = 0;
    // Summed in 64 bits, so that many large rows end at the limit instead of overflowing.
    for (const DeclaredAmount& row : Rows) total += row.Worth();
    return static_cast<int32_t>(std::clamp<int64_t>(total, -INT32_MAX, INT32_MAX));
}

bool CashDeclaration::IsCounted() const {
    return std::ranges::any_of(Rows, [](const DeclaredAmount& row) { return row.Amount.has_value(); });
}

bool CashDeclaration::HandIn() {
    CWaiterCursor waiter;
    waiter.Read(Waiter);
    const CSetupList books = BooksOf(By);
    SalesWait(); // what a full disk has kept out of the books was cashed, too
    const int32_t declared = Total(), cashed = CashedBy(books, Waiter);
    std::vector<Stringx> lines;
    if (books.IsTraining) lines.push_back(Word("TRAINING")); // the true closing lists it, too
    for (const DeclaredAmount& row : Rows)
        if (row.Amount.value_or(0)) lines.push_back({"|32a |9S", {row.Name, Stringx("|E", {*row.Amount})}});

    // Recorded takes the new lines before the comparison. While it is empty it differs from any
    // list, so the first call records even a list without lines; a repeat records again just when
    // a line has changed.
    if (std::exchange(Recorded, lines) != lines) {
        if (declared != cashed && !books.IsTraining)
            NF525_AuditEvent(
                AuditedOn::ShopTill, AuditType::CashFloat, Waiter, AuditCode::None,
                {"(|i) |t : declared amount EUR |E;cashed montant EUR |E", {Waiter, waiter.Name, declared, cashed}});
        WaiterLog_AppendDeclaration(books, lines, declared, Waiter, waiter.Record.XZReportMode != OwnReportOnly);
    }
    // The record is made by now, so a failed receipt can be tried again. The report follows only a
    // printed receipt.
    if (!CashDeclaration_PrintReceipt(lines, declared, cashed, Waiter)) return false;
    if (CPrinterCursor printer; printer.Read(Setup().ReportPrinter))
        Print_Tell(WaiterPaymReport_Print(printer.Record, books, By));
    return true;
}
