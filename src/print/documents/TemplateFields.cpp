/*
 * Maps the three-character field names of document templates to one-byte codes, and the codes to
 * functions that fetch values from a PrintModel or one of its rows. One table, Families, drives
 * both directions: TemplateField_Find walks it from name to code, TemplateField_Of from code to a
 * TemplateFieldRow. That row's Of then calls the getter. Fields that steer the layout, such as
 * cuts or the body's limits, have a kind but no getter.
 */
#include "print/documents/TemplateFields.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"

namespace {

using enum TemplateField;

constexpr uint8_t FirstCode = 65;

// An empty text counts as not there, so getters can pass an empty string for a missing customer,
// payment or line.
FieldValue TextValue(const Stringx& text) {
    FieldValue value{FieldValue::Text, !text.IsEmpty()};
    if (value.IsThere) value.Words = text;
    return value;
}
// Zero is a value here and in AmountValue; a getter that wants it left out must say so with
// isThere.
FieldValue NumberValue(int64_t number, bool isThere = true) { return {FieldValue::Number, isThere, {}, number}; }
FieldValue AmountValue(int64_t amount, bool isThere = true) { return {FieldValue::Amount, isThere, {}, amount}; }
FieldValue Digits(int number) { return TextValue(Stringx("|2#", {number})); }

// The n-th line of a head or foot; they stand in one table.
template<int Before> FieldValue FixedLine(const PrintModel&, int n) {
    // Before shifts n to the record number: IA reads 1 to 6, FA 7 and 8, IB 9 to 14, FB 15 and 16.
    // A missing or disabled record gives an empty text.
    HeaderFooterRecord line;
    const bool isThere = Table_Read(static_cast<uint16_t>(Before + n), line) && !line.Disabled;
    return TextValue(isThere ? Text(line.Text) : Stringx());
}

template<auto Field> FieldValue OfCustomer(const PrintModel& model, int) {
    return TextValue(model.Customer.Number ? Text(model.Customer.Record.*Field) : Stringx());
}

// The n-th payment, or the n-th that is not 0.
template<bool OnlyUsed> const PrintedPayment* PaymentAt(const PrintModel& model, int n) {
    // n is counted down only by payments that qualify, since the && stops before the decrement.
    // With amounts 500, 0 and 300, the second is the 0, or 300 when OnlyUsed is set. The pointer
    // leads into the model's own list.
    for (const PrintedPayment& payment : model.Payments)
        if ((!OnlyUsed || payment.Amount != 0) && --n == 0) return &payment;
    return nullptr;
}
template<bool OnlyUsed> FieldValue PaymentName(const PrintModel& model, int n) {
    const PrintedPayment* payment = PaymentAt<OnlyUsed>(model, n);
    // Name and amount use the same search, so PD2 and PI2 belong to one payment, as do BD2 and
    // BI2.
    return TextValue(payment ? payment->Name : Stringx());
}
template<bool OnlyUsed> FieldValue PaymentAmount(const PrintModel& model, int n) {
    const PrintedPayment* payment = PaymentAt<OnlyUsed>(model, n);
    return AmountValue(payment ? payment->Amount : 0, payment != nullptr);
}

int64_t OnAccount(const PrintModel& model) {
    int64_t sum = 0;
    for (const PrintedPayment& payment : model.Payments)
        if (payment.Kind == PaymentKind::Account) sum += payment.Amount;
    return sum;
}
// Feeds four fields. With 1000 on account, 500 in cash and a total of 1200, BPT is 1500, NPY 1000,
// PPY 500 and RST 300.
int64_t Given(const PrintModel& model) {
    int64_t sum = 0;
    for (const PrintedPayment& payment : model.Payments) sum += payment.Amount;
    return sum;
}

bool IsUsed(const PrintedVat& vat) { return vat.Net != 0 || vat.Tax != 0; }
template<auto Field> FieldValue OfVat(const PrintModel& model, int n) {
    // n runs from 1 to 8, as the families using this have a Count of 8, which must not exceed the
    // size of the model's Vat array.
    const PrintedVat& vat = model.Vat[n - 1];
    // Whether the field is there depends on net and tax, not on the field asked for: a rate
    // without turnover stays away, while a tax of 0 on a net amount is shown.
    return AmountValue(vat.*Field, IsUsed(vat));
}
FieldValue VatLetter(const PrintModel& model, int n) {
    const PrintedVat& vat = model.Vat[n - 1];
    return TextValue(IsUsed(vat) ? vat.Mark : Stringx());
}

FieldValue CoverAmount(const PrintModel& model, int) {
    int64_t sum = 0;
    for (const PrintedRow& row : model.Rows)
        if (row.ShowsAmount && Is(*row.Source, RowType::Covers)) sum += row.Amount;
    return AmountValue(sum, sum != 0);
}

FieldValue RowQuantity(const PrintedRow& row) {
    const int quantity = row.Source->Quantity;
    // Adjustments have no quantity to show, and others only from 1 to 99.
    return NumberValue(quantity, !AdjustmentRows(*row.Source) && quantity >= 1 && quantity <= 99);
}
FieldValue RowUnitPrice(const PrintedRow& row) {
    const int quantity = row.Source->Quantity;
    // The row's amount is shared out over its quantity, with rounding; a quantity of 0 would
    // divide by zero, so the amount itself is taken.
    return AmountValue(quantity ? Amount_DivRound(row.Amount, quantity) : row.Amount, row.ShowsAmount);
}

// In the order of the codes. The last of ten is called 0.
constexpr struct {
    // A code is 65 plus the places of all families before it, where a single field takes one place
    // and a numbered family Count places: $$$ is 65, DES 70, IA1 to IA6 71 to 76, FA1 77.
    // Inserting or removing a family therefore shifts the codes of those behind it. The last, ACX,
    // has 201, and codes must stay within a byte.
    const char* Name;
    int Count; // 0: a single one, whose name is complete
    TemplateField Field = Value;
    // A family has a getter for the bill or one for a row, not both; layout fields have neither.
    FieldValue (*OfBill)(const PrintModel&, int n) = nullptr;
    FieldValue (*OfRow)(const PrintedRow&) = nullptr;
} Families[] = {
    {"$$$", 0, Nothing},
    {"BOD", 0, RowsPerPage},
    {"NXT", 0, LineEnds},
    {"BBD", 0, BodyBegins},
    {"EBD", 0, BodyEnds},
    {"DES", 0, Value, nullptr, [](auto& row) { return TextValue(row.Text); }},
    {"IA", 6, Value, FixedLine<0>},
    {"FA", 2, Value, FixedLine<6>},
    {"RAG", 0, Value, [](auto& m, int) { return TextValue(m.Customer.Number ? m.Customer.Name : Stringx()); }},
    {"CIT", 0, Value, OfCustomer<&CustomerRecord::City>},
    {"IND", 0, Value, OfCustomer<&CustomerRecord::Address>},
    {"CAP", 0, Value, OfCustomer<&CustomerRecord::ZipCode>},
    {"PRV", 0, Value, OfCustomer<&CustomerRecord::Province>},
    {"COF", 0, Value, OfCustomer<&CustomerRecord::VatCode2>},
    {"PIV", 0, Value, OfCustomer<&CustomerRecord::VatCode1>},
    {"FAX", 0, Value, OfCustomer<&CustomerRecord::Email>},
    {"TEL", 0, Value, OfCustomer<&CustomerRecord::Telephone1>},
    {"CEL", 0, Value, OfCustomer<&CustomerRecord::Telephone2>},
    {"OPE", 0, Value, [](auto& m, int) { return TextValue(m.Operator.Name); }},
    {"PGN", 0, Page},
    {"QNT", 0, Value, nullptr, RowQuantity},
    {"PZZ", 0, Value, nullptr, [](auto& row) { return AmountValue(row.Amount, row.ShowsAmount); }},
    {"DAT", 0, Date, [](auto& m, int) { return TextValue(m.Date); }},
    {"ORA", 0, Value, [](auto& m, int) { return TextValue(m.Time); }},
    {"PD", 10, Value, PaymentName<false>},
    {"SUX", 0, Value, [](auto& m, int) { return m.Document.Record.Suffix ? Digits(m.Till) : TextValue({}); }},
    {"CU1", 0, CutAtEnd},
    {"TAV", 0, Value, [](auto& m, int) { return NumberValue(TableNumberOf(m.Bill)); }},
    {"POS", 0, Value, [](auto& m, int) { return Digits(m.Till); }},
    {"QCP", 0, Value, [](auto& m, int) { return NumberValue(m.Bill.Covers, m.Bill.Covers != 0); }},
    {"IDV", 0, Nothing},
    {"PRG", 0, Value, [](auto& m, int) { return NumberValue(m.Bill.CloseStamp); }},
    {"TOT", 0, Value, [](auto& m, int) { return AmountValue(m.Total); }},
    {"RST", 0, Value, [](auto& m, int) { return AmountValue(Given(m) - m.Total); }},
    {"ICP", 0, Value, CoverAmount},
    {"NPY", 0, Value, [](auto& m, int) { return AmountValue(OnAccount(m)); }},
    {"PI", 10, Value, PaymentAmount<false>},
    {"PPY", 0, Value, [](auto& m, int) { return AmountValue(Given(m) - OnAccount(m)); }},
    {"CUT", 0, Cut},
    {"BPT", 0, Value, [](auto& m, int) { return AmountValue(Given(m)); }},
    {"IS", 8, Value, OfVat<&PrintedVat::Tax>},
    {"IP", 8, Value, OfVat<&PrintedVat::Net>},
    {"AL", 8, Value, OfVat<&PrintedVat::Rate>},
    {"LG", 5, Logo},
    {"IB", 6, Value, FixedLine<8>},
    {"FB", 2, Value, FixedLine<14>},
    {"BD", 10, Value, PaymentName<true>},
    {"BI", 10, Value, PaymentAmount<true>},
    {"TRK", 0, Value, [](auto& m, int) { return TextValue(TrackSetup_Of(m.Bill.Kind).Name); }},
    {"DOC", 0, Value, [](auto& m, int) { return TextValue(m.Document.Name); }},
    {"EMP", 0, Value, [](auto& m, int) { return TextValue(Text(m.Bill.EmployeeName)); }},
    {"PZU", 0, Value, nullptr, RowUnitPrice},
    {"GIO", 0, Value, [](auto& m, int) { return TextValue(m.Date.Left(2)); }},
    {"MES", 0, Value, [](auto& m, int) { return TextValue(m.Date.Mid(3, 2)); }},
    {"ANN", 0, Value, [](auto& m, int) { return TextValue(m.Date.Mid(6, 4)); }},
    {"AC", 8, Value, VatLetter},
    {"ACX", 0, Value, nullptr, [](auto& row) { return TextValue(row.VatMark); }},
};

} // namespace

// Adds up the places passed on the way until a name fits. PD starts at 95, so PD1 gives 95 and
// PD0, the tenth, 104.
uint8_t TemplateField_Find(std::string_view name) {
    uint8_t code = FirstCode;
    for (const auto& family : Families) {
        const std::string_view first = family.Name;
        if (family.Count == 0 && name == first) return code;
        if (family.Count != 0 && name.size() == 3 && name.starts_with(first) && name[2] >= '0' && name[2] <= '9') {
            const int n = name[2] == '0' ? 10 : name[2] - '0';
            // A digit beyond the family's Count does not end the search; LG6 runs on to the end
            // and gives 0.
            if (n <= family.Count) return static_cast<uint8_t>(code + n - 1);
        }
        code = static_cast<uint8_t>(code + std::max(family.Count, 1));
    }
    return 0;
}

// The reverse walk, which must count places as TemplateField_Find does. Code 104 starts as place
// 39; the families before PD take 30, and the 9 left make Number 10.
TemplateFieldRow TemplateField_Of(uint8_t code) {
    int place = code - FirstCode;
    for (const auto& family : Families) {
        // A code below 65 starts negative and would otherwise match the first family.
        if (place < 0) break;
        if (place < std::max(family.Count, 1)) return {family.Field, place + 1, family.OfBill, family.OfRow};
        place -= std::max(family.Count, 1);
    }
    return {};
}

// Asking a bill for a row's field, or the reverse, gives a value of kind None rather than a
// failure.
FieldValue TemplateFieldRow::Of(const PrintModel& bill) const { return OfBill ? OfBill(bill, Number) : FieldValue(); }
FieldValue TemplateFieldRow::Of(const PrintedRow& row) const { return OfRow ? OfRow(row) : FieldValue(); }
