#include "print/documents/TemplateFields.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"

#include <functional>

namespace {

using enum TemplateField;

constexpr uint8_t FirstCode = 65;

// In the order of the codes. The last of ten is called 0.
constexpr struct {
    const char* Name;
    int Count; // 0: a single one, whose name is complete
    TemplateField Field;
} Families[] = {
    {"$$$", 0, Nothing},
    {"BOD", 0, RowsPerPage},
    {"NXT", 0, LineEnds},
    {"BBD", 0, BodyBegins},
    {"EBD", 0, BodyEnds},
    {"DES", 0, RowText},
    {"IA", 6, HeadLine},
    {"FA", 2, FootLine},
    {"RAG", 0, CustomerName},
    {"CIT", 0, City},
    {"IND", 0, Address},
    {"CAP", 0, ZipCode},
    {"PRV", 0, Province},
    {"COF", 0, TaxCode},
    {"PIV", 0, VatNumber},
    {"FAX", 0, Email},
    {"TEL", 0, Telephone1},
    {"CEL", 0, Telephone2},
    {"OPE", 0, Operator},
    {"PGN", 0, Page},
    {"QNT", 0, RowQuantity},
    {"PZZ", 0, RowSum},
    {"DAT", 0, Date},
    {"ORA", 0, Time},
    {"PD", 10, PaymentName},
    {"SUX", 0, Suffix},
    {"CU1", 0, CutAtEnd},
    {"TAV", 0, TableNumber},
    {"POS", 0, Terminal},
    {"QCP", 0, Covers},
    {"IDV", 0, Nothing},
    {"PRG", 0, Number},
    {"TOT", 0, Total},
    {"RST", 0, Rest},
    {"ICP", 0, CoverAmount},
    {"NPY", 0, OnAccount},
    {"PI", 10, PaymentAmount},
    {"PPY", 0, Paid},
    {"CUT", 0, Cut},
    {"BPT", 0, Given},
    {"IS", 8, VatTax},
    {"IP", 8, VatNet},
    {"AL", 8, VatRate},
    {"LG", 5, Logo},
    {"IB", 6, SecondHeadLine},
    {"FB", 2, SecondFootLine},
    {"BD", 10, UsedPaymentName},
    {"BI", 10, UsedPaymentAmount},
    {"TRK", 0, Track},
    {"DOC", 0, Document},
    {"EMP", 0, Employee},
    {"PZU", 0, RowUnitPrice},
    {"GIO", 0, Day},
    {"MES", 0, Month},
    {"ANN", 0, Year},
    {"AC", 8, VatLetter},
    {"ACX", 0, RowVatLetter},
};

FieldValue TextValue(const Stringx& text) {
    FieldValue value{FieldValue::Text, !text.IsEmpty()};
    if (value.IsThere) value.Words = text;
    return value;
}
FieldValue NumberValue(int64_t number, bool isThere = true) { return {FieldValue::Number, isThere, {}, number}; }
FieldValue AmountValue(int64_t amount, bool isThere = true) { return {FieldValue::Amount, isThere, {}, amount}; }
FieldValue Digits(int number) { return TextValue(Stringx("|2#", {number})); }

FieldValue FixedLine(int number) {
    HeaderFooterRecord line;
    const bool isThere = Table_Read(static_cast<uint16_t>(number), line) && !line.Disabled;
    return TextValue(isThere ? Text(line.Text) : Stringx());
}

FieldValue Customer(const PrintModel& model, TemplateField field) {
    if (model.Customer.Number == 0) return TextValue({});
    const CustomerRecord& customer = model.Customer.Record;
    switch (field) {
    case City: return TextValue(Text(customer.City));
    case Address: return TextValue(Text(customer.Address));
    case ZipCode: return TextValue(Text(customer.ZipCode));
    case Province: return TextValue(Text(customer.Province));
    case TaxCode: return TextValue(Text(customer.VatCode2));
    case VatNumber: return TextValue(Text(customer.VatCode1));
    case Email: return TextValue(Text(customer.Email));
    case Telephone1: return TextValue(Text(customer.Telephone1));
    case Telephone2: return TextValue(Text(customer.Telephone2));
    default: return TextValue(model.Customer.Name);
    }
}

int64_t Sum(const PrintModel& model, const std::function<bool(const PrintedPayment&)>& counts) {
    int64_t sum = 0;
    for (const PrintedPayment& payment : model.Payments) sum += counts(payment) ? payment.Amount : 0;
    return sum;
}

// The n-th payment, or the n-th that is not 0.
const PrintedPayment* PaymentAt(const PrintModel& model, int n, bool onlyUsed) {
    for (const PrintedPayment& payment : model.Payments)
        if ((!onlyUsed || payment.Amount != 0) && --n == 0) return &payment;
    return nullptr;
}

FieldValue Payment(const PrintModel& model, TemplateField field, int n) {
    const PrintedPayment* payment = PaymentAt(model, n, field == UsedPaymentName || field == UsedPaymentAmount);
    if (field == PaymentName || field == UsedPaymentName) return TextValue(payment ? payment->Name : Stringx());
    return AmountValue(payment ? payment->Amount : 0, payment != nullptr);
}

FieldValue Vat(const PrintModel& model, TemplateField field, int n) {
    const PrintedVat& vat = model.Vat[n - 1];
    const bool isUsed = vat.Net != 0 || vat.Tax != 0;
    switch (field) {
    case VatTax: return AmountValue(vat.Tax, isUsed);
    case VatNet: return AmountValue(vat.Net, isUsed);
    case VatRate: return AmountValue(vat.Rate, isUsed);
    default: return TextValue(isUsed ? vat.Mark : Stringx());
    }
}

FieldValue Covers_Amount(const PrintModel& model) {
    int64_t sum = 0;
    for (const PrintedRow& row : model.Rows) sum += Is(*row.Source, RowType::Covers) ? row.Amount : 0;
    return AmountValue(sum, sum != 0);
}

FieldValue TrackName(const PrintModel& model) {
    CTrackSetupCursor kind;
    return TextValue(kind.Read(model.Bill.Kind + 1) ? kind.Name : Stringx());
}

} // namespace

uint8_t TemplateField_Find(std::string_view name) {
    uint8_t code = FirstCode;
    for (const auto& [family, count, field] : Families) {
        const std::string_view first = family;
        if (count == 0 && name == first) return code;
        if (count != 0 && name.size() == 3 && name.starts_with(first) && name[2] >= '0' && name[2] <= '9') {
            const int n = name[2] == '0' ? 10 : name[2] - '0';
            if (n <= count) return static_cast<uint8_t>(code + n - 1);
        }
        code = static_cast<uint8_t>(code + std::max(count, 1));
    }
    return 0;
}

TemplateFieldRow TemplateField_Of(uint8_t code) {
    int place = code - FirstCode;
    for (const auto& [name, count, field] : Families) {
        if (place < std::max(count, 1)) return {place < 0 ? Nothing : field, place + 1};
        place -= std::max(count, 1);
    }
    return {Nothing, 0};
}

FieldValue TemplateField_Value(const PrintModel& model, TemplateFieldRow row) {
    const TrackRecord& bill = model.Bill;
    const auto& [field, n] = row;
    switch (field) {
    case HeadLine: return FixedLine(n);
    case FootLine: return FixedLine(6 + n);
    case SecondHeadLine: return FixedLine(8 + n);
    case SecondFootLine: return FixedLine(14 + n);
    case CustomerName:
    case City:
    case Address:
    case ZipCode:
    case Province:
    case TaxCode:
    case VatNumber:
    case Email:
    case Telephone1:
    case Telephone2: return Customer(model, field);
    case Operator: return TextValue(model.Operator.Name);
    case Date: return TextValue(model.Date);
    case Time: return TextValue(model.Time);
    case Day: return TextValue(model.Date.Left(2));
    case Month: return TextValue(model.Date.Mid(3, 2));
    case Year: return TextValue(model.Date.Mid(6, 4));
    case PaymentName:
    case PaymentAmount:
    case UsedPaymentName:
    case UsedPaymentAmount: return Payment(model, field, n);
    case OnAccount: return AmountValue(Sum(model, [](auto& p) { return p.Kind == PaymentKind::Account; }));
    case Paid: return AmountValue(Sum(model, [](auto& p) { return p.Kind != PaymentKind::Account; }));
    case Given: return AmountValue(Sum(model, [](auto&) { return true; }));
    case Rest: return AmountValue(Sum(model, [](auto&) { return true; }) - model.Total);
    case Total: return AmountValue(model.Total);
    case VatTax:
    case VatNet:
    case VatRate:
    case VatLetter: return Vat(model, field, n);
    case Suffix: return model.Document.Record.Suffix ? Digits(bill.Terminal) : TextValue({});
    case Terminal: return Digits(bill.Terminal);
    case TableNumber: return NumberValue(TableNumberOf(bill));
    case Covers: return NumberValue(bill.Covers, bill.Covers != 0);
    case CoverAmount: return Covers_Amount(model);
    case Number: return NumberValue(bill.CloseStamp);
    case Track: return TrackName(model);
    case Document: return TextValue(model.Document.Name);
    case Employee: return TextValue(Text(bill.EmployeeName));
    default: return {};
    }
}

FieldValue TemplateField_RowValue(const PrintedRow& row, TemplateField field) {
    const int quantity = row.Source->Quantity;
    switch (field) {
    case RowText: return TextValue(row.Text);
    case RowQuantity: return NumberValue(quantity, !AdjustmentRows(*row.Source) && quantity >= 1 && quantity <= 99);
    case RowSum: return AmountValue(row.Amount);
    case RowUnitPrice: return AmountValue(quantity ? Amount_DivRound(row.Amount, quantity) : row.Amount);
    case RowVatLetter: return TextValue(row.VatMark);
    default: return {};
    }
}
