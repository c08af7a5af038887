/*
 * Builds the text fields of the payment screen on the key places of its page and fills them from
 * the current part. The constructor copies places out of the page, so the page has to be loaded
 * first. ShowPart writes customer, VAT lines and total, and ShowPayments the payment rows and the
 * change; both can be repeated after each input. The two also switch keys on or off, so that a
 * line without text takes no touch. CodeOnLine must walk the codes as ShowVat does.
 */
#include "sale/pay/PaymentFields.h"

#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "sale/pay/Payments.h"
#include "zones/PaymentKeys.h"
#include "zones/Theme.h"

namespace {

constexpr Colour White = Theme::Sheet, Marked = Theme::Accent;

struct FieldLook {
    Face Typeface;
    uint8_t Size;
    Colour Ink, Ground;
    char H;
};
constexpr FieldLook Amount{Face::Tahoma, 18, 0, White, 'R'};

// A place is given by its corners, a field by corner and size. The text is centred vertically, and
// the look decides how it stands horizontally.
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

Stringx PaymentText(const TrackRow& row) {
    CPaymentCursor payment;
    payment.Read(row.Item);
    const bool isCard = Payment_IsCard(row);
    const Stringx name = isCard ? Stringx("|t #|5#", {"CARD", row.Item}) : payment.Name;
    const bool isVoucher = row.NoZeroPrice;                                 // which has its code there
    const bool isForeign = row.ForeignAmount != 0 && !isCard && !isVoucher; // what the guest counts out
    // A foreign amount is shown in place of the row's own, except for cards and vouchers, where
    // that member holds something else.
    return Stringx("|20a |E", {name, isForeign ? +row.ForeignAmount : static_cast<int32_t>(row.Amount)});
}

} // namespace

PaymentFields::PaymentFields(KeypadLayoutRecord& page) : Page(page) {
    const auto on = [&](int key, const FieldLook& look) { return FieldOn(page.Keys[key].Place, look); };
    Number = on(PaymentKeys::BillNumber, {Face::Impact, 30, 0, NoColour, 'C'});
    PartOf =
        on(PaymentKeys::PartCount, {Face::Impact, Theme::PaymentCounterSize, Theme::PartCounter, Theme::Paper, 'C'});
    Covers = on(PaymentKeys::CoverCount, {Face::Impact, Theme::PaymentCounterSize, 0, Theme::Paper, 'C'});
    Total = on(PaymentKeys::Amount, {Face::Impact, Theme::PaymentDueSize, 0, Theme::Paper, 'R'});
    Due = on(PaymentKeys::Change, {Face::ArialNarrow, Theme::PaymentChangeSize, 0, Theme::ChangeGround, 'R'});
    // Its height on the page is provisional: ShowVat moves it to the first free VAT line.
    Discount = on(PaymentKeys::VatAmount, Amount);

    // Customer lines follow at 20 but are 22 high, so neighbours overlap by 2. The four of them
    // end 82 below the top of the key.
    constexpr int lineHeight = 20, height = 22;
    Rect line = page.Keys[PaymentKeys::Customer].Place;
    for (CTextField& field : Customer) {
        line.Y1 = line.Y0 + height;
        field = FieldOn(line, {Face::ArialNarrow, 18, 0, White, 'L'});
        field.Weight = 700;
        line.Y0 += lineHeight;
    }
    for (int i = 0; i < VatCodes; ++i) {
        Vat[i] = {on(PaymentKeys::VatText + i, {Face::Tahoma, 18, 0, White, 'L'}),
                  on(PaymentKeys::VatAmount + i, Amount),
                  on(PaymentKeys::VatRate + i, {Face::ArialNarrow, Theme::VatRateSize, Theme::VatRate, White, 'R'})};
        // The value is the line, not the VAT code: which code stands on a line changes from part
        // to part, and CodeOnLine translates.
        page.Keys[PaymentKeys::VatText + i].Value = static_cast<uint32_t>(i);
    }
    for (int i = 0; i < PaymentLines; ++i)
        Payments[i] = on(PaymentKeys::PaymentLine + i, {Face::Impact, Theme::PaymentLineSize, 0, White, 'R'});
}

void PaymentFields::ShowPart(const SplitPart& part, const CCustomerCursor& customer,
                             const std::array<Stringx, VatCodes>& vatTexts, int32_t others) {
    ShowCustomer(customer);
    ShowVat(part, vatTexts);
    Total.SetText(Stringx("|E", {part.Total - part.Discount + others}));
}

void PaymentFields::ShowCustomer(const CCustomerCursor& customer) {
    // Without a customer the lines stay empty, and writing them wipes the previous one's.
    std::array<Stringx, 4> lines;
    if (customer.Number) {
        lines = CustomerBlock(customer);
        lines[3] = Stringx("|t |t", {Word("Vat Code 2:"), lines[3]});
    }
    for (size_t i = 0; i < lines.size(); ++i) Customer[i].SetText(lines[i]);
}

// Line by line those codes that the part has; under a single code all of it is one line.
void PaymentFields::ShowVat(const SplitPart& part, const std::array<Stringx, VatCodes>& vatTexts) {
    int line = 0;
    for (int code = 0; code < VatCodes; ++code) {
        if (part.Gross[code] == 0) continue;
        // With a single VAT the text of code 0 is taken, whatever code carries the amount.
        // ChooseText in the payment screen stores by the same rule.
        const int text = part.SingleVat == NoVat ? code : 0;
        Vat[line].Text.SetText(vatTexts[text]);
        Vat[line].Amount.SetText(Stringx("|E", {part.Gross[code]}));
        Vat[line].Rate.SetText(Stringx("( |E %)", {+Setup().VatRates[code]}));
        Page.Keys[PaymentKeys::VatText + line++].On = 1;
    }
    const int free = line;
    Discount.Y = Vat[std::min(free, VatCodes - 1)].Amount.Y;
    // The unused lines are cleared before the discount label is written, as that label borrows the
    // first of them.
    for (; line < VatCodes; ++line) {
        for (CTextField* field : {&Vat[line].Text, &Vat[line].Amount, &Vat[line].Rate}) field->SetText("");
        Page.Keys[PaymentKeys::VatText + line].On = 0;
    }
    if (part.Discount == 0) return;
    Discount.SetText(Stringx("|E", {-part.Discount}));
    if (free < VatCodes) Vat[free].Text.SetText(Dict_Text({Diz_Cliente, "Discount %  "}));
}

int PaymentFields::CodeOnLine(const SplitPart& part, int line) {
    for (int code = 0; code < VatCodes; ++code) {
        if (part.Gross[code] != 0 && line-- == 0) return code;
    }
    return -1;
}

int32_t PaymentFields::Change(const TrackRecord& part, int32_t others) {
    const int32_t change = Bill_MoneyBack(part);
    // If 500 would go back to the guest and the others come to 300, the change is 200; with 800
    // for the others it is -300, still to be given. A part without money back gives 0, not a debt.
    return change ? change - others : 0; // a share alone is given for each of them
}

void PaymentFields::ShowPayments(const TrackRecord& part, int selectedLine, int32_t others) {
    int row = -1;
    for (int line = 0; line < PaymentLines; ++line) {
        // Each search starts behind the row found last. Once one fails, row stays -1 and the
        // remaining lines are emptied, rather than starting again from the top.
        if (line == 0 || row >= 0) row = FindRow(part, RowTypes{RowType::Payment}, row + 1);
        Payments[line].BackColour = line == selectedLine ? Marked : White;
        Payments[line].TextColour = line == selectedLine ? White : 0;
        Payments[line].SetText(row < 0 ? "" : PaymentText(part.Row[row]));
        Page.Keys[PaymentKeys::PaymentLine + line].On = row >= 0;
    }
    const int32_t balance = Change(part, others);
    // The excess of a voucher pays for the others if it is enough: 500 with 300 for them leaves a
    // tip of 200. An excess of 200 would not cover them and is shown whole.
    const int32_t tips = part.VoucherExcess - (part.VoucherExcess >= others ? others : 0);
    const bool isTip = balance == 0 && tips; // there is room for one line
    const char* what = isTip ? "Tips" : balance < 0 ? "Give    " : "Change  ";
    constexpr int room = 20, usualDigits = 7, blanksOfADigit = 3;
    const Stringx amount("|E", {isTip ? tips : std::abs(balance)});
    // Label and amount share one field, so a long amount narrows the label. Nine characters are
    // two more than usual, which takes its width from 20 to 14.
    const int more = std::max(static_cast<int>(amount.Length()) - usualDigits, 0);
    Due.SetText(Stringx("|?a |t", {room - more * blanksOfADigit, Word(what), amount}));
}
