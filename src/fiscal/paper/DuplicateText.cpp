/*
 * Lays out a duplicate from the rows of the fiscal records, as the guest's document looked. The
 * first row is the head; the others are prepared once, by folding hidden extras into their items
 * and then turning foreign payments into own money. DuplicateWriter keeps the result and prints it
 * in sections, from the form's header to its footer. The sections share one PaperText, so their
 * order is that on the paper, and each must leave the print mode normal for the next.
 */
#include "fiscal/paper/DuplicateText.h"

#include "core/Money.h"
#include "data/bill/RowLook.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/documents/DocumentText.h"
#include "print/documents/FixedLines.h"

namespace {

using enum FiscalColumn;

constexpr int FullWidth = 48; // of the forms below; on narrower paper the names are cut
constexpr char Sold = 'd', OnTheHouse = 'o', Cancelled = 'q';

FiscalLetter Letter(const FiscalRow& row) { return static_cast<FiscalLetter>(row[RowLetter][0]); }
char Operation(const FiscalRow& row) { return row[RowOperation][0]; }
bool IsArticle(const FiscalRow& row) { return Letter(row) == FiscalLetter::Item || Letter(row) == FiscalLetter::Group; }
int32_t Number(const FiscalRow& row, FiscalColumn column) {
    return static_cast<int32_t>(Csv_Number(row[column].View()));
}
int32_t Amount(const FiscalRow& row, FiscalColumn column) {
    return static_cast<int32_t>(Csv_Amount(row[column].View()));
}

// By a prepaid card, whose number is not that of a payment: "CARD #1 : code".
bool IsByCard(const FiscalRow& payment) { return payment[Description].View().starts_with("CARD #"); }

// Whoever knows the code of a card can pay with it.
Stringx PaymentText(const FiscalRow& payment) {
    const std::string_view text = payment[Description].View();
    // "CARD #1 : 1234" gives "CARD #1"; without " : " find returns npos, and substr keeps the
    // whole text.
    return IsByCard(payment) ? text.substr(0, text.find(" : ")) : text;
}

struct Moment {
    Stringx Date, Time;

    // Cuts by fixed positions: 20240315143005 becomes 15-03-2024 and 14:30:05.
    explicit Moment(const Stringx& stamp) // yyyymmddhhmmss
        : Date("|s-|s-|s", {stamp.Mid(6, 2), stamp.Mid(4, 2), stamp.Left(4)}),
          Time("|s:|s:|s", {stamp.Mid(8, 2), stamp.Mid(10, 2), stamp.Mid(12, 2)}) {}
};

bool IsExtra(const FiscalRow& row) {
    using enum FiscalLetter;
    constexpr FiscalLetter extras[] = {Surcharge, Discount, Modifier, Promotion, Condiment, Measure};
    return std::ranges::count(extras, Letter(row)) != 0;
}

// Where free items are hidden, those that cost what was chosen with them are not. Service has no VAT code, as it is for
// the whole bill.
bool HasPricedExtras(std::span<const FiscalRow> line) {
    // The span starts at the row in question and runs to the end of the document, so it must hold
    // at least one row.
    const auto extras = line.subspan(1);
    // The item's extras end at the first row that is no extra or has another tax index; a priced
    // row after that doesn't count.
    const auto end = std::ranges::find_if_not(
        extras, [&](const FiscalRow& row) { return IsExtra(row) && row[TaxIndex].View() == line[0][TaxIndex].View(); });
    return IsArticle(line[0]) &&
           std::any_of(extras.begin(), end, [](const FiscalRow& row) { return Amount(row, RowTotal) != 0; });
}

// Extras that the document did not show have their price in that of the item before them.
std::vector<FiscalRow> FoldHidden(std::span<const FiscalRow> rows) {
    std::vector<FiscalRow> shown;
    // Points into shown, which may move its rows when it grows. It is therefore looked up again
    // after each push_back, never kept across one.
    FiscalRow* article = nullptr;
    for (size_t i = 0; i < rows.size(); ++i) {
        const FiscalRow& row = rows[i];
        // The second character of the operation marks a row that was hidden, as in "d*".
        const bool isMarked = row[RowOperation].Length() == 2 && row[RowOperation][1] == '*';
        // A marked item stays visible if one of its extras costs something, or that price would
        // stand below the wrong item.
        if (!isMarked || HasPricedExtras(rows.subspan(i))) {
            shown.push_back(row);
            const auto last = std::find_if(shown.rbegin(), shown.rend(), IsArticle);
            article = last == shown.rend() ? nullptr : &*last;
        } else if (article) {
            // A hidden extra of 0.50 below an item of 5.00 makes it 5.50, in the unit price as in
            // the total. With no item before it, the row is dropped.
            for (const FiscalColumn column : {UnitPrice, RowTotal})
                (*article)[column].Format("|e", {int64_t{Amount(*article, column)} + Amount(row, column)});
        }
    }
    return shown;
}

// Foreign money stands in the books as it was counted, and on the guest's receipt as what it was worth.
std::vector<FiscalRow> InOwnMoney(std::vector<FiscalRow> rows, int32_t total) {
    constexpr int thousandths = 1000, mostOdd = 2; // cents that come of rounding
    FiscalRow* last = nullptr;
    // What the payments leave open: the total, plus change and tip, less each payment that counts.
    // It ends at zero when the receipt adds up.
    int32_t odd = total;
    for (FiscalRow& row : rows) {
        const FiscalLetter letter = Letter(row);
        if (letter == FiscalLetter::Change || letter == FiscalLetter::Tip) odd += Amount(row, RowTotal);
        if (letter != FiscalLetter::Payment || Operation(row) == Cancelled) continue;
        // The rate is foreign money per own in thousandths: at 1100, an amount of 1100 becomes
        // 1000. A rate of zero means own money, which stays as it is.
        if (const int32_t rate = Amount(row, CurrencyRate)) {
            row[RowTotal].Format("|e", {Amount_DivRound(int64_t{Amount(row, RowTotal)} * thousandths, rate)});
            last = &row;
        }
        odd -= Amount(row, RowTotal);
    }
    // For a total of 1000, 1099 paid at a rate of 1100 gives 999; the odd cent goes to the last
    // foreign payment, which then shows 1000. A larger gap is no matter of rounding and stays.
    if (last && std::abs(odd) <= mostOdd) (*last)[RowTotal].Format("|e", {Amount(*last, RowTotal) + odd});
    return rows;
}

// Holds references to the paper and the duplicate, so both must outlive it. The duplicate needs at
// least its head row, which the constructor takes by front().
class DuplicateWriter {
public:
    DuplicateWriter(PaperText& paper, const FiscalDuplicate& duplicate)
        : Paper(paper), Duplicate(duplicate), Head(duplicate.Rows.front()),
          Rows(InOwnMoney(FoldHidden(std::span(duplicate.Rows).subspan(1)), Amount(Head, DocumentTotal))),
          IsInvoice(Head[DocumentType][0] == Invoice),
          IsShared(Head[TableUid].View().find('.') != std::string_view::npos),
          HasVatInPrices(std::ranges::any_of(duplicate.Rows, [](const FiscalRow& row) {
              // One item whose net differs from its total shows that the prices include VAT;
              // PrintNetPrices then has to take it out.
              return IsArticle(row) && Amount(row, RowNet) != std::abs(Amount(row, RowTotal));
          })) {
        Form.Read(static_cast<uint16_t>(Number(Head, DocumentId)));
    }

    void PrintHead();
    void PrintRows();
    void PrintPayments();
    void PrintVat();
    void PrintPeople();
    void PrintFoot();

private:
    // Takes from a column what the paper lacks of 48: on 42 characters, 25 becomes 19. At least
    // one character is left for the name.
    int Narrowed(int column) const { return std::max(column - (FullWidth - Paper.Width()), 1); }
    void PrintCovers();
    void PrintReplacedPayments();
    void PrintArticle(const FiscalRow&);
    void PrintNetPrices(const FiscalRow&);
    int PrintRow(const FiscalRow&); // gives the number of lines
    Stringx Reference() const;
    Stringx Place() const;

    // Members are initialised in the order they are declared, and Rows needs Head for the total,
    // so Head must stay above Rows.
    PaperText& Paper;
    const FiscalDuplicate& Duplicate;
    const FiscalRow& Head;
    const std::vector<FiscalRow> Rows;
    const bool IsInvoice, IsShared, HasVatInPrices;
    CDocumentCursor Form;
};

void DuplicateWriter::PrintHead() {
    Paper.Start();
    if (Form.Record.Logo) Paper.Logo();
    Print_HeadLines(Paper, Form.Record.Header);
    // The time of the duplicate itself; that of the sale follows in the foot.
    const Moment now(Head[DuplicateDateTime]);
    Paper.Pair(now.Date.View(), now.Time.View());
    Paper.Pair(Stringx("Duplicata N. |s", {Head[DuplicateUid]}).View(),
               Stringx("POS# |2I", {Setup().PosNumber}).View());
}

void DuplicateWriter::PrintCovers() {
    const Stringx waiter("|t : (|s) |t", {Word("Operator  "), Head[DuplicateOperator], Head[DuplicateOperatorName]});
    const auto covers = std::ranges::find(Rows, FiscalLetter::Covers, Letter);
    // The covers are shown for a table only; a document whose table is "0" has the waiter alone on
    // this line.
    const bool shown = covers != Rows.end() && Head[TableUid] != "0";
    Paper.Pair(waiter.View(), shown ? Stringx("|t : |s", {(*covers)[Description], (*covers)[Quantity]}).View() : "");
    Paper.Rule();
}

// In small print below an invoice's line
void DuplicateWriter::PrintNetPrices(const FiscalRow& row) {
    constexpr int whole = 10'000;
    // A whole is 100.00%, so 20% makes 12000 and a total of 1200 gives 1200 * 10000 / 12000 = 1000
    // net. Without VAT in the prices the rate is the whole and the amounts stay. 64 bits are
    // needed, as the product passes 32 bits from 214749 cents on.
    const int64_t total = std::abs(Amount(row, RowTotal)), rate = whole + (HasVatInPrices ? Amount(row, TaxRate) : 0);
    // A quantity of zero would divide by zero and is taken as one.
    const int64_t unit = total / std::max(Number(row, Quantity), 1);
    Paper.Mode(SmallPrint);
    Paper.Line("|25B|12E|14E", {Amount_DivRound(unit * whole, rate), Amount_DivRound(total * whole, rate)});
    Paper.Mode(NormalPrint);
}

void DuplicateWriter::PrintArticle(const FiscalRow& row) {
    // The shares stand between two enclosing characters, which are cut off; a text of two
    // characters or fewer holds none.
    const bool hasShares = IsShared && row[Shares].Length() > 2;
    const Stringx shares = hasShares ? row[Shares].Mid(1, row[Shares].Length() - 2) : Stringx("");
    const Stringx count = hasShares ? Stringx("|5S", {shares}) : Stringx("|4S", {row[Quantity]});
    const int tax = Number(row, TaxIndex), total = Amount(row, RowTotal);
    // A free item has "Offert" in place of its amounts and returns before the net prices, so it
    // takes one line on an invoice, too.
    if (Operation(row) == OnTheHouse)
        return Paper.Line("|s x |?a|15S", {count, Narrowed(25), row[Description], "Offert"});
    const Stringx mark(IsInvoice ? "(|s)" : " (|s)", {tax || IsInvoice ? row[TaxIndex] : Stringx(" ")});
    // A count of five characters instead of four makes the name one shorter, which keeps the
    // amounts in their columns.
    const int wider = count.Length() - 4; // of a shared line
    // A ticket line of one item fills the paper: 4 for the count, 3 for " x ", 30 for the name, 7
    // for the amount and 4 for the mark make 48.
    const int name = Narrowed(IsInvoice ? 27 : 30) - wider, amount = IsInvoice ? 10 : 7;
    // For a single item the unit price would only repeat the total, so the name gets its room.
    if (Number(row, Quantity) < 2)
        Paper.Line("|s x |?a|?E|s", {count, name, row[Description], amount, total, mark});
    else
        Paper.Line("|s x |?a|8E|10E|s",
                   {count, Narrowed(19) - wider, row[Description], Amount(row, UnitPrice), total, mark});
    if (IsInvoice) PrintNetPrices(row);
}

int DuplicateWriter::PrintRow(const FiscalRow& row) {
    const char operation = Operation(row);
    const int total = Amount(row, RowTotal);
    // Cancelled rows, among others, print nothing and don't count as lines.
    if (operation != Sold && operation != OnTheHouse) return 0;
    switch (Letter(row)) {
    case FiscalLetter::Covers:
        if (total == 0) return 0; // only counted, above the lines
        [[fallthrough]];
    case FiscalLetter::Item:
    // Must agree with PrintArticle: a sold item on an invoice has a second line with its net
    // prices.
    case FiscalLetter::Group: PrintArticle(row); return IsInvoice && operation == Sold ? 2 : 1;
    case FiscalLetter::Surcharge:
    case FiscalLetter::Discount:
    case FiscalLetter::Modifier:
    case FiscalLetter::Promotion:
    case FiscalLetter::Condiment:
        if (operation == OnTheHouse)
            Paper.Line("|7B|?a|15S", {Narrowed(25), row[Description], "Offert"});
        else
            Paper.Line("|7B|?a|12E(|s)",
                       {Narrowed(25), row[Description], total, Number(row, TaxIndex) ? row[TaxIndex] : " "});
        return 1;
    case FiscalLetter::Subtotal: Paper.Line("|7B|?a|12E", {Narrowed(25), Word("Sub-Total  "), total}); return 1;
    case FiscalLetter::Measure: Paper.Line("|7B|?a", {Paper.Width() - 7, row[Description]}); return 1;
    // These have their place in PrintPeople and PrintPayments. Printed here as well, they would
    // appear twice and raise the number of rows.
    case FiscalLetter::None:
    case FiscalLetter::Employee:
    case FiscalLetter::Payment:
    case FiscalLetter::Change:
    case FiscalLetter::Tip: break;
    }
    return 0;
}

void DuplicateWriter::PrintRows() {
    PrintCovers();
    int lines = 0;
    for (const FiscalRow& row : Rows) lines += PrintRow(row);
    Paper.Pair(Stringx("___|t : |i", {Word("N. ROWS"), lines}).View(), "", '_');
    Paper.Mode(DoubleSize);
    // Taken from the head as it was recorded, not added up from the printed rows.
    Paper.Pair(Word("Total ").View(), Stringx("|E", {Amount(Head, DocumentTotal)}).View());
    Paper.Mode(NormalPrint);
    Paper.Rule();
}

void DuplicateWriter::PrintReplacedPayments() {
    const std::vector<FiscalRow>& rows = Duplicate.Repaid;
    // Each row is compared with the one after it, so the last is not looked at itself. Adding to
    // i, rather than taking from size(), keeps an empty list from wrapping around.
    for (size_t i = 0; i + 1 < rows.size(); ++i) {
        const FiscalRow &old = rows[i], &now = rows[i + 1];
        const int32_t amount = Amount(old, RowTotal);
        if (Letter(old) != FiscalLetter::Payment || amount >= 0) continue;
        // A payment taken back and entered again alike has not changed: -2000 followed by 2000
        // with the same item number is left out, while with another number it is printed as
        // cancelled.
        if (-amount == Amount(now, RowTotal) && old[ItemNumber] == now[ItemNumber]) continue;
        Paper.Mode(SmallPrint);
        Paper.Line("paiement annule' : |t |E", {old[Description], amount});
        Paper.Mode(NormalPrint);
    }
}

void DuplicateWriter::PrintPayments() {
    PrintReplacedPayments();
    int32_t cash = 0, change = 0, tip = 0;
    std::vector<const FiscalRow*> others;
    const bool isRepaid = !Duplicate.Repaid.empty();
    // Both lists are const vectors, so this picks one without copying it. The pointers in others
    // rely on that: they are used after the loop, when a temporary copy would be gone.
    for (const FiscalRow& row : isRepaid ? Duplicate.Repaid : Rows) {
        // Once payments were replaced, the negative rows are those taken back, which are already
        // printed above.
        if (isRepaid && Amount(row, RowTotal) <= 0) continue;
        if (Letter(row) == FiscalLetter::Change) change = Amount(row, RowTotal);
        if (Letter(row) == FiscalLetter::Tip) tip = Amount(row, RowTotal);
        if (Letter(row) != FiscalLetter::Payment || Operation(row) == Cancelled) continue;
        CPaymentCursor payment;
        // A card's number could hit an unrelated payment, so it is not looked up. A payment that
        // can't be read is not cash and appears under its recorded name.
        const bool isCash = !IsByCard(row) && payment.Read(static_cast<uint16_t>(Number(row, ItemNumber))) &&
                            payment.GetKind() == PaymentKind::Cash;
        // Cash is added up into one line, so 1000 and 500 print as 1500. Gifts and replacing
        // payments keep a line each.
        if (isCash && !payment.Record.Gift && !isRepaid)
            cash += Amount(row, RowTotal);
        else
            others.push_back(&row);
    }
    if (cash) Paper.Pair("", Stringx("|t |9E", {Word("Cash    "), cash}).View());
    for (const FiscalRow* row : others) Paper.Pair("", Stringx("|t |t", {PaymentText(*row), (*row)[RowTotal]}).View());
    if (change) {
        Paper.Mode(DoubleWidth);
        Paper.Pair("", Stringx("RENDU: |7E", {change}).View());
        Paper.Mode(NormalPrint);
    }
    if (tip) Paper.Pair("", Stringx("|t: |-7E", {Word("Tips"), -tip}).View());
    Paper.Rule();
}

void DuplicateWriter::PrintVat() {
    std::vector<PrintedVat> rates;
    int32_t untaxed = 0;
    for (const FiscalRow& row : Rows) {
        // The tax rows carry the letter T, one per row of the VAT block. Index 0 has no rate, so
        // its total goes into the untaxed sum.
        if (row[RowLetter] != "T") continue;
        if (Number(row, TaxIndex) == 0)
            untaxed += Amount(row, TaxTotal);
        else
            rates.push_back(
                {row[TaxIndex], static_cast<uint16_t>(Amount(row, TaxRate)), Amount(row, TaxNet), Amount(row, TaxVat)});
    }
    Print_VatBlock(Paper, rates, untaxed);
}

void DuplicateWriter::PrintPeople() {
    if (Number(Head, Customer) != 0) {
        Paper.Pair(Stringx("___|t (|s)", {Word("CUSTOMER    "), Head[Customer]}).View(), "", '_');
        Paper.Whole({"|s |t", {Head[Customer], Head[CustomerName]}});
        Paper.Whole({"|t", {Head[CustomerAddress]}});
        Paper.Line("|t |t", {Head[CustomerPostalCode], Head[CustomerCity]});
        Paper.Line("|t", {Head[CustomerVat]});
    } else {
        // Without a customer's number there may still be a tax identifier, which is printed
        // without name and address.
        Print_TaxIdentifier(Paper, Head[CustomerVat]);
    }
    const auto employee = std::ranges::find(Rows, FiscalLetter::Employee, Letter);
    if (employee == Rows.end()) return;
    const std::string_view text = (*employee)[Description].View();
    // Without a comma the whole text is the first line, and the test below fails. "A,B" gives "A"
    // and then "B"; "A," prints no second line.
    const size_t comma = std::min(text.find(','), text.size());
    Paper.Line("|t: |t", {Word("Employee"), Stringx(text.substr(0, comma))});
    if (comma + 1 < text.size()) Paper.Line(text.substr(comma + 1));
}

Stringx DuplicateWriter::Reference() const {
    const char type = Head[DocumentType][0];
    // Stays empty for another type; the letter in front still tells which it is.
    const char* kind = "";
    if (type == Invoice) kind = "Facture";
    if (type == NotInvoiced) kind = "Nota";
    if (type == SalesTicket) kind = "Ticket";
    return {"(|C|s) |s |s/|t", {type, Head[DocumentId], kind, Head[Progressive], Head[PosUid]}};
}

Stringx DuplicateWriter::Place() const {
    const std::string_view table = Head[TableUid].View();
    // The table stands before the bar and the number of its kind behind it: "5|2" reads set-up 2
    // and gives its name, then 5. Without a bar the sale was made at the counter.
    const size_t bar = table.find('|');
    if (bar == table.npos) return Word("Counter Mode");
    CTrackSetupCursor kind;
    kind.Read(static_cast<uint16_t>(Csv_Number(table.substr(bar + 1))));
    return {"|t |t", {kind.Name, Stringx(table.substr(0, bar))}};
}

void DuplicateWriter::PrintFoot() {
    const Moment sold(Head[DateTime]);
    Paper.Rule();
    Paper.Mode(Emphasised | DoubleHeight);
    Paper.Line("DUPLICATA DU |s A |s", {sold.Date, sold.Time});
    Paper.Mode(NormalPrint);
    Paper.Pair(Reference().View(), Place().View());
    Paper.Line("Operateur : (|s) |t", {Head[Operator], Head[OperatorName]});
    Paper.Line("Vendeur   : (|s) |t", {Head[Owner], Head[OwnerName]});
    Paper.Rule();
    // If the shop's identity is not to be had, this whole block is left out, with the software
    // lines and signatures.
    if (const auto shop = Identity()) {
        constexpr int close = 20, usual = 34;
        Paper.Mode(SmallPrint);
        Paper.Command(PrinterCommand::Spacing, close);
        Paper.Centred(Stringx("|U - |U", {shop->Company, shop->Address}).View());
        Paper.Centred(Stringx("|t |t |t", {shop->PostalCode, shop->City, shop->Country}).View());
        Paper.Centred(Stringx("SIRET : |t - N.TVA : |t", {shop->Siret, shop->VatNumber}).View());
        Paper.Centred(Stringx("NAF : |t", {shop->NafCode}).View());
        const ShortSignatures& signatures = Duplicate.Signatures;
        Print_SoftwareLines(Paper, *shop, signatures.Previous, signatures.Own, Number(Head, PrintingCounter));
        // The closer spacing is a setting of the printer that lasts, so it must be set back or the
        // footer would be squeezed, too.
        Paper.Command(PrinterCommand::Spacing, usual);
        Paper.Rule();
    }
    Print_FootLines(Paper, Form.Record.Footer);
    constexpr int feed = 5;
    Paper.End(feed, true);
}

} // namespace

void Duplicate_Print(PaperText& paper, const FiscalDuplicate& duplicate) {
    // The rows are prepared in the constructor, before anything is printed. PrintHead must come
    // first, as it starts the paper, and PrintFoot last, as it ends it.
    DuplicateWriter writer(paper, duplicate);
    writer.PrintHead();
    writer.PrintRows();
    writer.PrintPayments();
    writer.PrintVat();
    writer.PrintPeople();
    writer.PrintFoot();
}
