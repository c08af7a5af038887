#include "sale/pay/PaymentFields.h"

#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "sale/bill/TrackPayments.h"

namespace {

// Keys of the payment page
enum PageKey {
    NumberKey = 0,
    CustomerKey = 1,
    TotalKey = 3,
    CoversKey = 4,
    PartKey = 5,
    DueKey = 6,
    VatTextKeys = 9,
    VatAmountKeys = 17,
    VatRateKeys = 25,
    PaymentKeys = 33
};

constexpr Colour White = 0xFFFFFF, Pale = 0xE9F0FA, Grey = 0xC9C9C9, Faint = 0xC0C0C0, Marked = 0xFF0000;
constexpr uint8_t KeepsRowVat = 8; // bit of a customer's VAT rule

struct FieldLook {
    Face Typeface;
    uint8_t Size;
    Colour Ink, Ground;
    char H;
};
constexpr FieldLook Amount{Face::Tahoma, 18, 0, White, 'R'};

CTextField FieldOn(Rect place, const FieldLook& look) {
    CTextField field;
    field.X = static_cast<uint16_t>(place.X0);
    field.Y = static_cast<uint16_t>(place.Y0);
    field.Width = static_cast<uint16_t>(place.X1 - place.X0);
    field.Height = static_cast<uint16_t>(place.Y1 - place.Y0);
    field.Typeface = look.Typeface;
    field.Size = look.Size;
    field.TextColour = look.Ink;
    field.BackColour = look.Ground;
    field.H = look.H;
    field.V = 'C';
    return field;
}

} // namespace

PaymentFields::PaymentFields(KeypadLayoutRecord& page) : Page(page) {
    const auto on = [&](int key, const FieldLook& look) { return FieldOn(page.Keys[key].Place, look); };
    Number = on(NumberKey, {Face::Impact, 30, 0, NoColour, 'C'});
    PartOf = on(PartKey, {Face::Tahoma, 18, Marked, White, 'C'});
    Covers = on(CoversKey, {Face::Tahoma, 18, 0, Pale, 'C'});
    Total = on(TotalKey, {Face::Impact, 34, 0, Pale, 'R'});
    Due = on(DueKey, {Face::ArialNarrow, 18, 0, Grey, 'R'});
    Discount = on(VatAmountKeys, Amount);

    constexpr int lineHeight = 20, height = 22;
    Rect line = page.Keys[CustomerKey].Place;
    for (CTextField& field : Customer) {
        line.Y1 = line.Y0 + height;
        field = FieldOn(line, {Face::ArialNarrow, 18, 0, White, 'L'});
        field.Weight = 700;
        line.Y0 += lineHeight;
    }
    for (int i = 0; i < VatCodes; ++i) {
        Vat[i] = {on(VatTextKeys + i, {Face::Tahoma, 18, 0, White, 'L'}), on(VatAmountKeys + i, Amount),
                  on(VatRateKeys + i, {Face::ArialNarrow, 12, Faint, White, 'R'})};
        page.Keys[VatTextKeys + i].On = 1;
        page.Keys[VatTextKeys + i].Value = static_cast<uint32_t>(i);
    }
    for (int i = 0; i < PaymentLines; ++i) Payments[i] = on(PaymentKeys + i, {Face::Impact, 16, 0, White, 'R'});
}

void PaymentFields::ShowPart(PaymentSplit& split, const CCustomerCursor& customer,
                             const std::array<Stringx, VatCodes>& vatTexts) {
    if (split.Parts.empty()) return;
    SplitPart& part = split.Parts.front();
    const bool hasCustomer = customer.Number != 0;
    if (hasCustomer && customer.Record.Discount) split.SetDiscount(part, customer.Record.Discount);
    const uint8_t rule = customer.Record.TaxIndex;
    split.SetSingleVat(part, hasCustomer && !(rule & KeepsRowVat) ? rule : NoVat);

    ShowCustomer(customer);
    ShowVat(part, vatTexts);
    Total.SetText(Stringx("|E", {part.Total - part.Discount}));
}

void PaymentFields::ShowCustomer(const CCustomerCursor& customer) {
    std::array<Stringx, 4> lines;
    if (customer.Number) {
        lines = CustomerBlock(customer);
        lines[3] = Stringx("Vat Code 2: |t", {lines[3]});
    }
    for (size_t i = 0; i < lines.size(); ++i) Customer[i].SetText(lines[i]);
}

// Line by line those codes that the part has; under a single code all of it is one line.
void PaymentFields::ShowVat(const SplitPart& part, const std::array<Stringx, VatCodes>& vatTexts) {
    int line = 0;
    for (int code = 0; code < VatCodes; ++code) {
        if (part.Gross[code] == 0) continue;
        const int text = part.SingleVat == NoVat ? code : 0;
        Vat[line].Text.SetText(vatTexts[text]);
        Vat[line].Amount.SetText(Stringx("|E", {part.Gross[code]}));
        Vat[line].Rate.SetText(Stringx("( |E %)", {+Setup().VatRates[code]}));
        ++line;
    }
    Discount.Y = Vat[std::min(line, VatCodes - 1)].Amount.Y;
    for (; line < VatCodes; ++line) {
        for (CTextField* field : {&Vat[line].Text, &Vat[line].Amount, &Vat[line].Rate}) field->SetText("");
        Page.Keys[VatTextKeys + line].On = 0;
    }
    if (part.Discount) Discount.SetText(Stringx("|E", {-part.Discount}));
}

void PaymentFields::TakePayments(const TrackRecord& bill, TrackRecord& part) {
    Track_DropPaymentRows(part);
    int line = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment) || !InsertRows(part, part.RowCount, {&row, 1})) continue;
        part.PaidTotal += static_cast<int32_t>(row.Amount);
        if (line >= PaymentLines) continue;
        CPaymentCursor payment;
        payment.Read(row.Item);
        Payments[line].SetText(Stringx("|20a |E", {payment.Name, +row.Amount}));
        Page.Keys[PaymentKeys + line++].On = 1;
    }
    EnablePayments(line < PaymentLines && part.PaidTotal < part.RunningTotal);
    for (; line < PaymentLines; ++line) Page.Keys[PaymentKeys + line].On = 0;
    ShowDue(part);
}

void PaymentFields::ShowDue(const TrackRecord& part) {
    const int32_t due = part.RunningTotal - part.PaidTotal;
    Due.SetText(Stringx("|20a |E", {due > 0 ? "Give    " : "Change  ", std::abs(due)}));
}

void PaymentFields::EnablePayments(bool on) {
    const int end = std::min<int>(Page.FirstGroupKey + Page.GroupKeyCount, KeypadLayoutRecord::MostKeys);
    for (int key = Page.FirstGroupKey; key < end; ++key) Page.Keys[key].On = on;
}
