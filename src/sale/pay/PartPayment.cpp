#include "sale/pay/PartPayment.h"

#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Discounts.h"
#include "data/records/PartTexts.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

#include <numeric>

namespace {

std::vector<TrackRow> PaymentsOf(const TrackRecord& bill) {
    std::vector<TrackRow> rows;
    std::ranges::copy_if(Rows(bill), std::back_inserter(rows), RowTypes{RowType::Payment});
    return rows;
}

int TextOf(int code) { return SystemData_Get().VatLineTexts[code] % PartPayment::TextCount; }

constexpr int Whole = 10000; // hundredths of a percent

bool IsForCustomer(const TrackRow& row) {
    const bool isAsGiven = Is(row, RowType::Promotion) && row.Item == BillItem::PercentDiscount;
    return isAsGiven ? row.Extra == RowMark::Customer : DiscountRows(row) && row.Item == PromotionDiscount;
}

// What the whole table pays less because of its regulars. Who joined them has no part of their percentage.
int GivenToCustomers(const TrackRecord& bill) {
    const int last = FindRowBack(bill, LineRows);
    int64_t sold = 0, taken = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (LineRows(row) && !row.SecondTotal) sold += row.Amount;
        if (!IsForCustomer(row)) continue;
        if (row.Quantity > 1 && &row > bill.Row + last) return row.Quantity;
        taken += row.Amount;
    }
    return sold ? std::min(static_cast<int>(Amount_DivRound(taken * Whole, sold)), Whole - 1) : 0;
}

uint16_t DiscountLeft(const TrackRecord& bill, int discount) {
    const int given = GivenToCustomers(bill);
    return discount > given ? static_cast<uint16_t>((discount - given) * Whole / (Whole - given)) : uint16_t{0};
}

// Beside the last part, which takes over what was paid before, each has something to pay.
void SetPartsOf(TrackRecord& bill, int parts) {
    const int32_t paid = Track_PaidForGood(bill), due = std::max(Track_Unpaid(bill) - paid, 0);
    const int most = paid ? std::min<int32_t>(PartPayment::MostParts - 1, due) + 1 : PartPayment::MostParts;
    bill.PartCount = bill.PartsOpen = std::clamp(parts, 1, most);
}

TrackRecord Begun(TrackRecord bill, int parts) {
    Parts_Begin(bill);
    if (parts || bill.PartsOpen == 0) SetPartsOf(bill, parts);
    return bill;
}

} // namespace

PartPayment::PartPayment(const TrackRecord& bill, int parts)
    : Bill(Begun(bill, parts)), Covers(std::clamp<int>(bill.Covers, 1, MostCount)), Meals(Covers),
      Split(Parts_Divide(Bill)), Host(bill.Customer) {
    if (!Customer.Read(bill.Customer)) Customer.Clear();
    Divide();
    DropPayments();
}

void PartPayment::Divide(int32_t first) {
    Split = Parts_Divide(Bill, first);
    Settles = Current().Total;
    SettledVat = std::accumulate(Current().Tax.begin(), Current().Tax.end(), 0);
    ApplyCustomer();
}

int32_t PartPayment::OthersDue() const {
    PaymentSplit alike = Split;
    int32_t due = 0;
    while (alike.CloseCurrent() && alike.Rest().Total > 0) { // what is left is divided anew each time
        alike.AddEqualParts(static_cast<int>(alike.Parts.size()));
        alike.Balance();
        SplitPart& part = alike.Parts.front();
        part.DiscountRate = Current().DiscountRate;
        alike.SetSingleVat(part, Current().SingleVat);
        due += part.Total - part.Discount;
    }
    return due;
}

// One voucher and the rest by card would be a voucher for each.
bool PartPayment::PaysOthersAlike() const {
    const std::vector<TrackRow> payments = PaymentsOf(Part);
    const auto isCash = [](const TrackRow& row) { return row.Sent != 0; };
    if (Bill.PartsOpen == 1 || std::ranges::all_of(payments, isCash)) return true;
    const int32_t share = Part.RunningTotal;
    const bool isEnough = Part.PaidTotal == share || Part.PaidTotal >= share + OthersDue();
    const TrackRow& one = payments.front();
    return payments.size() == 1 && isEnough && !one.NoZeroPrice && !Payment_IsCard(one); // those pay once
}

// Else each of them would be paid with the whole card, or get the change for a note that was given once.
void PartPayment::LeaveOthersDue() {
    const int32_t forOthers = std::min(OthersDue(), Part.PaidTotal - Part.RunningTotal);
    if (forOthers <= 0) return;
    TrackRow& payment = Part.Row[FindRowBack(Part, RowTypes{RowType::Payment})];
    payment.Quantity = static_cast<uint16_t>(std::max(payment.Quantity / Bill.PartsOpen, 1)); // of vouchers
    LowerPayments(forOthers);
}

// A small part may not need all the notes that paid the one before.
void PartPayment::LowerPayments(int32_t tooMuch) {
    std::vector<TrackRow> payments = PaymentsOf(Part);
    while (tooMuch > 0 && !payments.empty()) {
        TrackRow& last = payments.back();
        if (last.Sent && Setup().Country == Region::Australia) return; // there each part is rounded to coins
        const int32_t left = static_cast<int32_t>(last.Amount) - tooMuch;
        if (left > 0)
            Payment_SetAmount(last, static_cast<uint32_t>(left));
        else
            payments.pop_back();
        tooMuch = -left;
    }
    Rebuild(payments);
}

void PartPayment::ApplyCustomer() {
    const bool isThere = Customer.Number != 0, isGuest = isThere && Customer.Number != Host;
    const uint8_t ownVat = Customer.Record.TaxIndex;
    Split.SetDiscount(Split.Parts.front(), isGuest ? DiscountLeft(Bill, Customer.Record.Discount) : uint16_t{0});
    Split.SetSingleVat(Split.Parts.front(), isThere ? ownVat : NoVat);
}

void PartPayment::Rebuild(std::span<const TrackRow> payments) {
    const TrackRecord before = std::exchange(Part, Bill);
    Track_DropPaymentRows(Part);
    InsertRows(Part, Part.RowCount, payments);
    Part.LastPaymentSequence = std::max(before.LastPaymentSequence, Bill.LastPaymentSequence);
    const auto card = std::ranges::find_if(payments, Payment_IsCard);
    Part.HasCardPayment = card != payments.end();
    Part.CardIndex = Part.HasCardPayment ? card->Item : 0;
    Part.Customer = Customer.Number;
    Part.AskEmployee = Customer.Number && Customer.Record.TickBox16;
    if (Customer.Number != Host) Part.EmployeeName[0] = Part.EmployeeInfo[0] = '\0'; // who eats for his company
    Part.RunningTotal = Current().Total - Current().Discount;
    if (Bill.PartsOpen != 1) Part.VoucherExcess = 0; // a tip on the whole bill goes with its payments
    Track_Recompute(Part);
}

void PartPayment::TakePayments() {
    if (Part.Customer != Customer.Number) return SetCustomer(Part.Customer); // the holder of a card
    Rebuild(PaymentsOf(Part));
}

void PartPayment::SetCustomer(uint16_t number) {
    if (!Customer.Read(number)) Customer.Clear();
    ApplyCustomer();
    Rebuild(PaymentsOf(Part));
}

void PartPayment::SetParts(int open) {
    SetPartsOf(Bill, open);
    Divide();
    DropPayments();
}

// Beside others, nobody pays again what was paid before.
PartPayment::Share PartPayment::CheckShare(int32_t amount) const {
    const int32_t whole = Parts_Divide(Bill).Rest().Total;
    if (amount > whole) return Share::AboveAll;
    const bool isWrong = Bill.PartsOpen == 1 ? amount < whole : amount > whole - Track_PaidForGood(Bill);
    return isWrong ? Share::Wrong : Share::Fine;
}

void PartPayment::SetShare(int32_t amount) {
    const bool isAbove = CheckShare(amount) == Share::AboveAll;
    Divide(isAbove ? Settles : amount);
    if (isAbove) Split.AddToCurrent(amount - Settles);
    Rebuild(PaymentsOf(Part));
    if (Part.VoucherExcess) DropPayments(); // his card had paid for more, which would be a tip
}

bool PartPayment::TakesPayments() const {
    return PaymentsOf(Part).size() < PaymentRoom && Part.PaidTotal < Part.RunningTotal;
}

// Those that the bill has brought stay on it.
void PartPayment::Withdraw(const TrackRow& payment) const {
    const auto isSame = [&](const TrackRow& row) {
        return Is(row, RowType::Payment) && row.Sequence == payment.Sequence;
    };
    if (!AnyRow(Bill, isSame)) Ticket_WithdrawPayment(payment);
}

bool PartPayment::IsDeposit(int line) const {
    const std::vector<TrackRow> payments = PaymentsOf(Part);
    return line >= 0 && line < std::ssize(payments) && payments[line].Saved;
}

void PartPayment::RemovePayment(int line) {
    std::vector<TrackRow> payments = PaymentsOf(Part);
    if (line < 0 || line >= std::ssize(payments)) return;
    Withdraw(payments[line]);
    payments.erase(payments.begin() + line);
    Rebuild(payments);
}

// What was paid on the bill before goes into the part that closes it.
void PartPayment::DropPayments() {
    for (const TrackRow& payment : PaymentsOf(Part)) Withdraw(payment);
    for (const TrackRow& payment : PaymentsOf(Bill))
        Bill.LastPaymentSequence = std::max(Bill.LastPaymentSequence, static_cast<uint8_t>(payment.Sequence));
    Rebuild(Bill.PartsOpen == 1 ? PaymentsOf(Bill) : std::vector<TrackRow>());
}

TrackRecord PartPayment::Completed(uint16_t document, size_t index) const {
    const SplitPart& share = Split.Parts[index];
    TrackRecord part = Part;
    std::ranges::copy(share.Net, part.VatBase);
    std::ranges::copy(share.Tax, part.VatAmount);
    part.RunningTotal = share.Total - share.Discount;
    part.PartsTotal = static_cast<uint32_t>(Settles);
    part.AddedVat = SettledVat; // else reports would take a VAT of his own for a discount
    part.DocumentType = document;
    part.Covers = static_cast<uint8_t>(Covers);
    Track_StampNow(part);
    part.EntryTerminal = Setup().PosNumber;
    part.KeepBill = 0;
    if (Settles == Track_Unpaid(Bill)) part.PartsOpen = 1; // he pays for the others, too
    int at = FindRow(part, RowTypes{RowType::Payment});
    if (at < 0) at = part.RowCount;
    for (int code = 0; code < VatCodes; ++code) {
        if (share.Net[code] + share.Tax[code] == 0) continue;
        TrackRow line{};
        line.Type = RowType::FixedText;
        line.Item = static_cast<uint16_t>(TextOf(share.SingleVat == NoVat ? code : 0) + 1);
        line.Quantity = static_cast<uint16_t>(Meals);
        line.VatCode = code;
        line.Amount = RowAmount(share.Net[code] + share.Tax[code]);
        at += InsertRows(part, at, {&line, 1});
    }
    return part;
}

void PartPayment::GoOn(const TrackHeader& closed, bool paidAlike) {
    if (paidAlike) LeaveOthersDue();
    std::vector<TrackRow> payments = PaymentsOf(Part);
    std::erase_if(payments, [](const TrackRow& row) { return row.NoZeroPrice || Payment_IsCard(row); });
    Part = {};
    Parts_TakeOff(Bill, closed);
    if (IsPaid()) return;
    if (!paidAlike) Customer.Clear();
    Divide();
    DropPayments();
    if (!paidAlike || Part.PaidTotal) return;
    Rebuild(payments);
    if (Track_TopUpFirstPayment(Part)) Rebuild(PaymentsOf(Part));
    // Change and tip are given once, and the part before may have been a cent dearer.
    LowerPayments(Part.PaidTotal - Part.RunningTotal);
}

Stringx PartPayment::LineText(int index) {
    const auto number = static_cast<uint16_t>(index + 1);
    TextRowsRecord texts = PartTexts_Of(number);
    TextRowsRecord stored;
    if (!Table_Read(number, stored) || Text(stored.Lines[0]).IsEmpty()) Table_Write(number, texts);
    return Text(texts.Lines[0]);
}

Stringx PartPayment::VatLine(int code) const { return Stringx("|2I x |t", {Meals, LineText(TextOf(code))}); }
