#include "fiscal/store/DocumentLines.h"

namespace {

using enum FiscalColumn;

constexpr const char* ColumnNames[] = {"Row Type",
                                       "Row UID",
                                       "Signature",
                                       "Operation Type",
                                       "Table UID",
                                       "Document Type",
                                       "Document ID",
                                       "Document Progressive",
                                       "Pos UID",
                                       "Date Time",
                                       "Printing Counter",
                                       "Restaurant Name",
                                       "Restaurant address",
                                       "Restaurant Postal Code",
                                       "Restaurant City",
                                       "Restaurant Country",
                                       "Restaurant Siret",
                                       "Restaurant NAF Code",
                                       "Restaurant TVA",
                                       "Operator Code",
                                       "Operator Name",
                                       "Number of Covers",
                                       "Software Release",
                                       "Document TVA",
                                       "PLU Number",
                                       "PLU Description",
                                       "Quantity",
                                       "Unit Price HT",
                                       "Unit Price TTC",
                                       "Total Price",
                                       "Tax Index",
                                       "Tax Percentage",
                                       "Taxable",
                                       "Row Operation Type",
                                       "Row Index",
                                       "Data Source",
                                       "Order Owner Index",
                                       "Order Owner Name",
                                       "Join",
                                       "Total TVA",
                                       "Total Taxable",
                                       "Total Amount",
                                       "Total Document",
                                       "Duplicata Operator Index",
                                       "Duplicata Operator Name",
                                       "Date-Time Duplicata",
                                       "Duplicata UID",
                                       "Customer Index",
                                       "Company",
                                       "Customer Address",
                                       "Customer Postal Code",
                                       "Customer City",
                                       "Customer Country",
                                       "Customer NAF Code",
                                       "Customer TVA",
                                       "Customer Siret Code",
                                       "Statement Client",
                                       "Payment Type",
                                       "Currency Rate",
                                       "Currency Code",
                                       "Currency Total",
                                       "Justificatory UID",
                                       "Justificatory Counter",
                                       "Quantity Shareable",
                                       "Qnt Body Rows",
                                       "Is First Signature"};
static_assert(std::size(ColumnNames) == FiscalColumns);

constexpr DocumentKind Kinds[] = {
    {FiscalKind::Cancellation, FiscalCounter::OfBill, true, -1},
    {FiscalKind::OpenAtClosure, FiscalCounter::Orders, false, 0},
    {FiscalKind::AccountPayment, FiscalCounter::Accounts, false, 0},
    {FiscalKind::Sale, FiscalCounter::OfBill, true, 1},
    {FiscalKind::MovedByServer, FiscalCounter::OfBill, true, 0},
    {FiscalKind::ServerRequest, FiscalCounter::ServerRequests, true, 0},
    {FiscalKind::Justificatif, FiscalCounter::Justificatifs, true, 0},
    {FiscalKind::MoneyOperation, FiscalCounter::Money, false, 0},
    {FiscalKind::PaymentChange, FiscalCounter::OfBill, false, 0},
    {FiscalKind::Refund, FiscalCounter::OfBill, true, -1},
    {FiscalKind::Duplicate, FiscalCounter::OfBill, false, 0},
    {FiscalKind::KitchenOrder, FiscalCounter::Orders, false, 0},
    {FiscalKind::OpenBill, FiscalCounter::OpenBills, false, 0},
    {FiscalKind::PurgedBill, FiscalCounter::OpenBills, false, 0},
    {FiscalKind::Training, FiscalCounter::Training, true, 0},
};

FiscalFields FieldsOf(std::string_view line) {
    FiscalFields fields;
    fields.Parse(line);
    return fields;
}

std::string Number(int64_t word) { return std::to_string(static_cast<uint32_t>(word)); }

std::string Trimmed(std::string_view field) {
    Stringx text(field);
    text.Trim();
    return std::string(text.View());
}

// Amounts with VAT one by one, then what bears none as a whole.
std::string TaxText(const DocumentLines& document, uint32_t total) {
    std::string text;
    uint32_t sum = 0;
    const auto add = [&](uint32_t gross, uint32_t vat) {
        if (gross != 0) text += Number(gross) + Number(vat);
        sum += gross;
    };
    for (const std::string& line : document.Taxes) {
        const FiscalFields tax = FieldsOf(line);
        const int64_t vat = Csv_Amount(tax[TaxVat]);
        if (vat != 0) add(static_cast<uint32_t>(Csv_Amount(tax[TaxTotal])), static_cast<uint32_t>(vat));
    }
    if (sum < total) add(total - sum, 0);
    return text;
}

} // namespace

const DocumentKind& DocumentKind_Of(FiscalKind letter) {
    const auto* kind = std::ranges::find(Kinds, letter, &DocumentKind::Letter);
    return kind == std::end(Kinds) ? DocumentKind_Of(FiscalKind::Duplicate) : *kind;
}

std::string FiscalFile_Header() {
    FiscalRow names;
    for (size_t i = 0; i < FiscalColumns; ++i)
        names[static_cast<FiscalColumn>(i)].Format("(|i) |s", {i + 1, ColumnNames[i]});
    return names.Line();
}

bool DocumentLines::Read() {
    FiscalFields foot, tax;
    return ReadHead() && foot.Parse(Foot) && Fields()[Signature] == foot[Signature] &&
           std::ranges::all_of(Taxes, [&](const std::string& line) { return tax.Parse(line); });
}

bool DocumentLines::ReadHead() { return HeadFields.Parse(Head) && Fields()[OperationType].size() == 1; }

bool DocumentLines::CountsInPeriod() const {
    const std::string_view type = Fields()[DocumentType];
    const bool isReceipt = type.starts_with(Invoice) || type.starts_with(SalesTicket);
    return isReceipt && DocumentKind_Of(Kind()).TaxSign != 0;
}

bool DocumentLines::EndsRest() const {
    const FiscalKind kind = Kind();
    return kind != FiscalKind::OpenAtClosure && kind != FiscalKind::MoneyOperation && kind != FiscalKind::PaymentChange;
}

std::string DocumentLines::SignedText() const {
    const FiscalFields head = Fields();
    const std::string number = std::string(head[DocumentId]).append(head[Progressive]).append(head[PosUid]);
    if (Kind() == FiscalKind::Duplicate) {
        return std::string(head[DuplicateUid])
            .append(head[DocumentType])
            .append(head[PrintingCounter])
            .append(head[DuplicateOperator])
            .append(Trimmed(head[DuplicateDateTime]) + number);
    }
    const auto total = static_cast<uint32_t>(Csv_Amount(head[DocumentTotal]));
    std::string taxes = DocumentKind_Of(Kind()).SignsVat ? TaxText(*this, total) : "";
    if (taxes.empty()) taxes = "000";
    const std::string text = taxes + Number(total) + Trimmed(head[DateTime]) + number;
    const bool isInvoice = CountsInPeriod() && head[DocumentType].front() == Invoice;
    if (!isInvoice) return text + static_cast<char>(Kind());
    return text + Trimmed(head[CustomerName]) + Trimmed(head[CustomerPostalCode]) + Trimmed(head[CustomerVat]);
}

bool DocumentLines::IsSigned(const Stringx& previous) const {
    return Chain_Verify(SignedText(), previous, Fields()[Signature]);
}

DocumentReader::DocumentReader(const Path& path) : Lines(path) {}

DocumentReader::Result DocumentReader::Next(DocumentLines& document) {
    document.Head.clear();
    document.Taxes.clear();
    CsvLines::Result result;
    while ((result = Lines.Next(Line)) == CsvLines::Line) {
        if (NextUid == 0) {
            NextUid = 1;
            continue;
        }
        if (!TakeRow(document)) return AnotherFollows() ? Broken : TornEnd;
        if (Line.front() != 'F') continue;
        document.Foot = Line;
        if (document.Read()) return Document;
        return AnotherFollows() ? Broken : TornEnd;
    }
    return result == CsvLines::End && document.Head.empty() ? End : TornEnd;
}

// Rows without gaps, a head before all others. Promotions that take nothing off have no letter.
bool DocumentReader::TakeRow(DocumentLines& document) {
    const size_t letters = Line.find(';');
    if (letters > 1) return false;
    const size_t uid = letters + 1, end = Line.find(';', uid);
    if (end == std::string::npos || Csv_Number(std::string_view(Line).substr(uid, end - uid)) != NextUid) return false;
    ++NextUid;
    const bool isHead = Line.front() == 'H';
    if (isHead != document.Head.empty()) return false;
    if (isHead) document.Head = Line;
    if (Line.front() == 'T') document.Taxes.push_back(Line);
    return true;
}

bool DocumentReader::AnotherFollows() {
    while (Lines.Next(Line) == CsvLines::Line) {
        if (Line.starts_with("H;")) return true;
    }
    return false;
}
