/*
 * Puts an account's movements on paper as a statement, a ticket list or a payment receipt, and
 * writes them as text for the screen. The caller passes ids; ForEach finds their entries in the
 * AccountFile, the line writers draw them on a Slip, and Sums gathers the total and the VAT for
 * the foot. Debts are stored as amounts below 0, so most lines show the amount with its sign
 * turned. On a statement the head comes first, then the movements, then the foot, which needs the
 * finished sums and whose print call gives the result.
 */
#include "customers/accounts/AccountPrints.h"
#include "core/DateTime.h"
#include "customers/Slip.h"
#include "customers/accounts/AccountRows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Texts.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/store/DocumentStore.h"
#include "print/PrintMessages.h"
#include "print/documents/DocumentText.h"

namespace {

constexpr TicketFrame StatementFrame{.Spacing = 20, .Feed = 8};
constexpr SlipStyle Wide{DoubleWidth}, Strong{DoubleWidth, FiscalStyle::Title};
constexpr SlipStyle Large{DoubleSize, FiscalStyle::Title};

// A deposit keeps its payment number in Reference, which is wider than what the cursor reads, so
// the number is narrowed here.
template<class Cursor> Stringx NameOf(uint32_t number) {
    Cursor cursor;
    cursor.Read(static_cast<uint16_t>(number));
    return cursor.Name;
}

Stringx DateOf(const AccountMovement& movement) { return {"|1D", {+movement.Date}}; }

// Visits in the order of the ids, not of the file. An id that the file doesn't hold is passed over
// silently, and one that is given twice is visited twice.
template<class F> void ForEach(const AccountFile& file, const MovementIds& ids, F visit) {
    for (const uint32_t id : ids)
        if (const AccountEntry* entry = file.Find(id)) visit(entry->Movement, entry->Text);
}

// The signed books have all VAT rates that there ever were.
auto SignedRates() {
    // Held to the end of the function, so it covers both the load and the copy of the rates that
    // is returned.
    const Held held(FiscalDocuments.Guard);
    GrandTotalState totals;
    // Totals that don't pass the check may be half filled, so blank ones take their place. A
    // client till doesn't try the load at all.
    if (Till_IsClient() || GrandTotal_Load(totals) != FileCheck::Sound) totals = {};
    return totals.Rates;
}

// Total and VAT are apart because a bill that a deposit has settled still belongs in the VAT table
// but is no longer to be paid. Add counts both, AddVat the VAT alone.
struct Sums {
    int32_t Total = 0;
    struct Vat {
        int32_t Base = 0, Amount = 0;
    };
    // One code has a row for each rate it was sold at, so bills at 20 % and at 22 % aren't mixed.
    // The order of the keys is the order of the rows on paper.
    std::map<std::pair<size_t, uint16_t>, Vat> Taxes; // by VAT code and rate

    void Add(const AccountMovement& movement, const AccountFile& file) {
        Total += movement.Amount;
        AddVat(movement, file);
    }
    // For a statement the VAT comes from its bills, which are searched in the whole file and not
    // just among the ids being printed. That is why a statement whose bills are printed too must
    // not be added.
    void AddVat(const AccountMovement& movement, const AccountFile& file) {
        AddVat(movement);
        if (movement.Kind != MovementKind::Statement) return;
        for (const auto& [bill, text, id] : file.Entries) // it has none itself
            if (IsOfBill(bill.Kind) && bill.StatementNumber == movement.StatementNumber) AddVat(bill);
    }

private:
    void AddVat(const AccountMovement& movement) {
        const int sign = VatSign(movement.Kind);
        for (size_t code = 0; code < std::size(movement.VatBase); code++) {
            const int32_t base = movement.VatBase[code], vat = movement.VatAmount[code];
            // Without a base every rate would miss by the same amount, so none could be chosen.
            if (base == 0) continue;
            Vat& sum = Taxes[{code, RateOf(code, base, vat)}];
            sum.Base += sign * base;
            sum.Amount += sign * vat;
        }
    }

    // A VAT code may have had another rate when the bill was made.
    uint16_t RateOf(size_t code, int32_t base, int32_t vat) {
        // Rates are in hundredths of a percent, so base times rate is the VAT times 10,000. A base
        // of 1000 with 220 VAT misses 2200 by 0, and 2000 by 200,000, which is 20 cents. It is
        // reckoned in 64 bits because a base of 10,000,000 times 2200 is beyond 32.
        constexpr int64_t cent = 10'000;
        const auto misses = [&](uint16_t rate) { return std::abs(int64_t{base} * rate - int64_t{vat} * cent); };
        uint16_t nearest = Setup().VatRates[code];
        // One cent of rounding is allowed, and then the signed books needn't be read. On small
        // amounts the present rate therefore wins: 40 with 8 VAT was 20 %, but 2200 misses by just
        // 8,000 and is taken.
        if (misses(nearest) <= cent) return nearest;
        if (!Signed) Signed = SignedRates();
        for (const TaxRateTotals& used : *Signed)
            if (used.Rate != TaxCounterRecord::Free && misses(used.Rate) < misses(nearest)) nearest = used.Rate;
        // A signed rate replaces the present one only when it is strictly nearer, so on a tie the
        // one found first stays.
        return nearest;
    }

    std::optional<decltype(GrandTotalState::Rates)> Signed; // read once, when a bill needs them
};

// In large letters, where they have room for all of it.
void NameLine(Slip& slip, const Stringx& name, SlipStyle style) {
    // The style is dropped before the width is asked for again below, so the field fits the
    // letters that are really used. A name that fills the large width exactly stays large.
    if (name.Length() > slip.Width(style.Mode)) style = {};
    slip.Line("|?J", {slip.Width(style.Mode), name}, style);
}

void CustomerLines(Slip& slip, const CustomerRecord& customer) {
    const int width = slip.Width() == PaperText::NarrowPaper ? slip.Width() - 1 : slip.Width();
    const auto centred = [&](const char* form, Args args) { slip.Line("|?J", {width, Stringx(form, args)}); };
    centred("|t |t", {customer.Address, customer.City});
    centred("|t |t", {Word("Vat Code 2:"), customer.VatCode1});
    centred("|t |t", {Word("Vat Code 1:"), customer.VatCode2});
    centred("|t |t - |t |t", {Word("Tel. "), customer.Telephone1, Word("Mobile:"), customer.Telephone2});
    slip.Rule();
}

// Receipt printers have them in their frame.
void ShopLines(Slip& slip, uint16_t first, uint16_t last) {
    for (uint16_t n = first; n <= last; n++)
        if (HeaderFooterRecord line; Table_Read(n, line) && !line.Disabled)
            slip.Line(nullptr, "|40J", {Text(line.Text)});
}

void Head(Slip& slip, const CustomerRecord& customer) {
    const bool isWide = slip.Width() == PaperText::WidePaper;
    const DateTime7 now = Time_GetSystem();
    ShopLines(slip, 1, 6);
    if (!isWide) slip.Line("");
    // The time takes five columns. With a width of 42 it starts after column 37 and ends at the
    // edge; on wide paper one column stays free behind it.
    const int timeColumn = slip.Width() - (isWide ? 6 : 5);
    slip.Line("|2#/|2#/|2#|?_|2#:|2#", {now.Day, now.Month, +now.Year, timeColumn, now.Hour, now.Minute});
    slip.Rule();
    NameLine(slip, Text(customer.FullName), Strong);
    CustomerLines(slip, customer);
}

// The rows come from the map, by code and then by rate, and the VAT total is added up from the
// rows that are shown.
void VatTable(Slip& slip, const Sums& sums) {
    const bool isWide = slip.Width() == PaperText::WidePaper;
    const int column = slip.Width() - 10;
    slip.Line(isWide ? "|s|18_|s|39_|t" : "|s|18_|s|34_|t", "|s|17_|s|32_|t",
              {Word("VAT %"), Word("Price  "), Vat_Heading()});
    int32_t total = 0;
    for (const auto& [tax, sum] : sums.Taxes) {
        // A bill and a refund at the same rate can cancel each other out. Such a row is left out,
        // and its VAT stays out of the total as well.
        if (sum.Base == 0) continue;
        const char letter = Setup().VatIndexChars[tax.first];
        // The letter '%' means no mark. A code without a letter gets a blank in the brackets, so
        // its row stays in line with those that have one, such as (A).
        const Stringx mark = letter == '%' ? Stringx("") : Stringx("(|C)", {letter ? letter : ' '});
        slip.Line("|s|5E|15_|10E|?_|10E",
                  {mark.View(), tax.second, sum.Base, column - (isWide && letter != '%'), sum.Amount});
        total += sum.Amount;
    }
    slip.Rule();
    slip.Line("|?S|15E", {column - (isWide ? 6 : 5), Word("VAT Total:"), total});
}

// The amount is printed without its sign, so the title has to tell a debt from a credit. Below 0
// the customer owes; at 0 the amount stands without a title.
void BalanceBlock(Slip& slip, int32_t balance) {
    const auto title = [&](const char* text, SlipStyle style) {
        slip.IsFiscal() ? slip.Line("|s", {Word(text)}, style) : slip.Right(Word(text), style);
    };
    const Stringx amount = Money_Text(std::abs(balance), 9);
    slip.Rule('_', {DoubleHeight});
    if (balance < 0) {
        title("Outstanding Balance", Strong);
        // Switched on for the amount alone and off again at once, so that the VAT and shop lines
        // around it stay as they are.
        slip.Reverse(true);
        slip.Right(amount, Large);
        slip.Reverse(false);
    } else if (balance > 0) {
        title("Credit Remaining", Wide);
        slip.Right(amount, Wide);
    } else {
        slip.IsFiscal() ? slip.Line("|t", {amount}) : slip.Right(amount, Wide);
    }
}

// The balance block appears only if the caller gave a balance; 0 counts as given. What PrintOrTell
// returns is the result of the whole print.
bool Foot(Slip& slip, const Sums& sums, const StatementPrint& print) {
    slip.IsFiscal() ? slip.Line("") : slip.Rule();
    VatTable(slip, sums);
    if (print.Balance) BalanceBlock(slip, *print.Balance);
    slip.Line("");
    ShopLines(slip, 7, 8);
    return slip.PrintOrTell(print.MustBeWhole);
}

// Bills of -12.50 and an open deposit of 10.00 make a Total of -250, which is printed as 2.50 to
// pay.
void TotalLine(Slip& slip, const Sums& sums) {
    slip.Right(std::string(20, '_'));
    slip.Right({"|t |E", {Word("Total "), -sums.Total}}, {DoubleHeight});
}

// Used by the paper blocks and by the screen text, so it returns finished lines, each with its own
// line end. A deposit that isn't settled gives just the closing rule.
std::string DepositLines(const AccountMovement& deposit) {
    Stringx lines("");
    if (deposit.Settled) {
        lines = Stringx("|10B|20S|12E|n", {Word("Paid    "), std::abs(deposit.Amount)}) +
                Stringx("|20B|22C|n", {'_'}).View() +
                Stringx("|10B|20S|12E|n", {Dict_Text({Diz_Card, "Current residual"}), -deposit.UsedAmount}).View();
    }
    return std::string((lines + Stringx("|42C|n", {'_'}).View()).View());
}

// 30 columns of title and 12 of amount fill the 42 columns that the rules have.
Stringx StatementLine(const AccountMovement& statement) {
    return {"|30a|12E|n", {Statement_Title(statement), -statement.Amount}};
}

// Empty when no employee is noted, so callers can add it without a test.
Stringx EmployeeLine(const AccountMovement& movement) {
    return movement.EmployeeInfo[0] ? Stringx("|t : |t|2n", {Word("Employee"), movement.EmployeeInfo}) : Stringx("");
}

// Its name and number in two columns. A long number is whole, and takes room from the name.
Stringx NumberedDocument(const char* form, int name, int digits, const AccountMovement& movement) {
    // With 7 columns for the name and 5 for the number, a reference of 1234567 needs 2 more: the
    // name gets 5 and the number 7, still 12 together. Ten digits would leave the name 2.
    const int more = std::max(Stringx("|l", {+movement.Reference}).Length() - digits, 0);
    return {form, {name - more, NameOf<CDocumentCursor>(movement.DocumentType), digits + more, +movement.Reference}};
}

// Nothing when the movement has no reference or its document type has no record. The caller
// chooses what stands there instead.
std::optional<Stringx> DocumentOf(const AccountMovement& movement) {
    if (movement.Reference == 0 || !CDocumentCursor().Read(movement.DocumentType)) return {};
    return NumberedDocument(" |?A |?l", 7, 5, movement);
}

void MovementBlock(Slip& slip, const AccountMovement& movement, std::string_view text) {
    const bool isRefund = movement.Kind == MovementKind::Credit && movement.Reference == 0;
    // The substitute is 14 columns wide like the document form, 1 + 7 + 1 + 5, so the waiter's
    // name keeps its column.
    const Stringx document = DocumentOf(movement).value_or(Stringx(" |13a", {isRefund ? Word("Refund") : Stringx("")}));
    slip.Rule('*');
    slip.Begin(DateOf(movement), DoubleWidth);
    slip.Line("|s |11A", {document, NameOf<CWaiterCursor>(movement.Operator)});
    slip.Rule();
    slip.Lines(text);
    // Deposits and statements end here because their own lines already carry the amount. The large
    // amount and the employee below are for the other kinds.
    if (movement.Kind == MovementKind::Deposit) return slip.Lines(DepositLines(movement));
    if (movement.Kind == MovementKind::Statement) return slip.Lines(StatementLine(movement).View());
    slip.Rule();
    slip.Right(Money_Text(-movement.Amount, 9), Wide);
    slip.Line("");
    slip.Lines(EmployeeLine(movement).View());
}

// Money that was paid in and is used up: it is still printed, but PrintEach and ListLines keep it
// out of the sums.
bool IsSpent(const AccountMovement& movement) { return Movement_IsMoney(movement) && movement.Settled; }

// Of the payable kinds, a cancelled deposit is the one left out; other cancelled movements stay on
// the paper.
bool IsOnPaper(const AccountMovement& movement) {
    return IsPayable(movement.Kind) && !(movement.Kind == MovementKind::Deposit && movement.Cancelled);
}

// Statements whose bills are listed, too: they would count twice.
std::set<uint16_t> GatheredIn(const AccountFile& file, const MovementIds& ids) {
    std::set<uint16_t> gathered;
    ForEach(file, ids, [&](const AccountMovement& movement, std::string_view) {
        // A bill that is in no statement adds 0, the number that stands for none.
        if (IsOfBill(movement.Kind)) gathered.insert(movement.StatementNumber);
    });
    return gathered;
}

// Gives what is asked for: money that has paid other bills doesn't pay these.
template<class F> Sums PrintEach(const AccountFile& file, const MovementIds& ids, F print) {
    Sums sums;
    // Gathered over all the ids before the first line, because a statement may come before its
    // bills.
    const std::set<uint16_t> gathered = GatheredIn(file, ids);
    ForEach(file, ids, [&](const AccountMovement& movement, std::string_view text) {
        if (!IsOnPaper(movement)) return;
        const bool isGathered = movement.Kind == MovementKind::Statement && gathered.contains(movement.StatementNumber);
        // A statement of -30.00 listed with its bills of -10.00 and -20.00 gives -30.00, not
        // -60.00. What isn't added is printed all the same.
        if (!isGathered && !IsSpent(movement)) sums.Add(movement, file);
        print(movement, text);
    });
    return sums;
}

// Of what has no number of a document
Stringx TitleOf(const AccountMovement& movement) {
    if (movement.Kind == MovementKind::Credit) return Word("Refund");
    if (movement.Kind == MovementKind::Statement) return Statement_Title(movement);
    // An empty title tells the caller to go on to the payment or document.
    return movement.Kind == MovementKind::CarriedForward ? Word("Resume ") : Stringx("");
}

Sums FiscalLines(Slip& slip, const AccountFile& file, const MovementIds& ids) {
    // Deposits are tested first because their Reference is a payment number, not that of a
    // document. The forms for deposits, titles and documents are each 21 columns wide, which keeps
    // the amounts in one column.
    return PrintEach(file, ids, [&](const AccountMovement& movement, std::string_view) {
        Stringx what(" |13B", {});
        if (movement.Kind == MovementKind::Deposit)
            what.Format(" |15A|5B", {NameOf<CPaymentCursor>(movement.Reference)});
        else if (const Stringx title = TitleOf(movement); !title.IsEmpty())
            what.Format(" |20a", {title});
        else if (movement.Reference != 0)
            what = NumberedDocument(" |?A |?L", 15, 4, movement);
        slip.Line("|s|s|11E", {DateOf(movement), what, -movement.Amount});
    });
}

Sums Blocks(Slip& slip, const AccountFile& file, const MovementIds& ids) {
    return PrintEach(file, ids, [&](const AccountMovement& movement, std::string_view text) {
        // The block is left out, but PrintEach has dealt with the amount before it calls this, so
        // an open rest still lowers the total.
        const bool isRest = movement.Kind == MovementKind::Deposit && movement.UsedAtOnce && !movement.PartlyUsed;
        if (!isRest) MovementBlock(slip, movement, text);
    });
}

Stringx ListedAs(const AccountMovement& movement) {
    if (const Stringx title = TitleOf(movement); !title.IsEmpty()) return {" |16a", {title}};
    // This must come before the test of Reference, which holds the payment number of a deposit. A
    // paid one gets a longer text, for which ListLines makes room.
    if (movement.Kind == MovementKind::Deposit) {
        const Stringx payment = NameOf<CPaymentCursor>(movement.Reference);
        return movement.Settled ? Stringx(" |25a", {Stringx("|t(|t)", {payment, Word("Paid    ")})})
                                : Stringx(" |16a", {payment});
    }
    if (movement.Reference == 0) return {" |16B", {}};
    return {" |9a |6L", {NameOf<CDocumentCursor>(movement.DocumentType), +movement.Reference}};
}

void ListLines(Slip& slip, const AccountFile& file, const MovementIds& ids, Sums& sums) {
    // The columns are reckoned from here. At 42, the covers begin after column 30 and take 2, and
    // the amount takes the last 10. Without covers the amount field takes whatever the text on the
    // left has left over.
    const int end = std::min(slip.Width(), 46);
    int covers = 0;
    bool hasTitles = false;
    ForEach(file, ids, [&](const AccountMovement& movement, std::string_view) {
        if (!IsOnPaper(movement)) return;
        // The headings wait for the first movement that goes on paper, so a list without any has
        // none.
        if (!std::exchange(hasTitles, true)) {
            slip.Line("|21A|?A", {"Ticket N.", end - 31 + (end < 46 ? 6 : 0), Word("Cover      ")});
            slip.Rule();
        }
        const Stringx left = DateOf(movement) + ListedAs(movement).View();
        if (movement.Covers != 0)
            slip.Line("|s|?_|2I|10E", {left, end - 12, +movement.Covers, -movement.Amount});
        else
            slip.Line("|s|?E", {left, end - left.Length(), -movement.Amount});
        if (movement.EmployeeInfo[0]) slip.Line("|8B|36a", {movement.EmployeeInfo});
        covers += movement.Covers;
        // Three cases: an open movement counts for total and VAT, a settled debt for VAT alone,
        // and spent money for neither. A settled bill in the total would be asked for a second
        // time.
        if (!movement.Settled)
            sums.Add(movement, file);
        else if (!IsSpent(movement)) // a deposit has just paid it
            sums.AddVat(movement, file);
    });
    slip.Right(std::string(23, '_'));
    slip.Line("|?S", {end, Stringx("|8I |9E", {covers, -sums.Total})}, {DoubleHeight});
    slip.Line("");
}

} // namespace

// An empty file gives false without a message; a printer that can't be opened is told of. Empty
// Movements print no lines and are not taken as all, so the caller passes every id that it wants.
bool AccountStatement_Print(const AccountFile& file, const StatementPrint& print) {
    if (file.Entries.empty()) return false;
    auto slip = Slip::On(print.Printer, StatementFrame);
    if (!slip) return Printer_TellFault(print.Printer), false;
    Head(*slip, file.Head.Customer);
    // Fiscal paper gets one line for each movement, other paper a block with the rows of the bill.
    // Both return the sums that the total and the foot need.
    const Sums sums = (slip->IsFiscal() ? FiscalLines : Blocks)(*slip, file, print.Movements);
    TotalLine(*slip, sums);
    return Foot(*slip, sums, print);
}

bool AccountStatement_PrintTicketList(const AccountFile& file, const StatementPrint& print) {
    TicketFrame frame = StatementFrame;
    frame.Width = Paper_Width();
    auto slip = Slip::On(print.Printer, frame);
    // The full statement also takes over when there is no slip or no entry: it opens the printer
    // itself, tells of a fault and gives the result.
    const bool hasLines = slip && !slip->IsFiscal() && !file.Entries.empty();
    if (!hasLines) return AccountStatement_Print(file, print); // on fiscal paper it has a line for each already
    Head(*slip, file.Head.Customer);
    Sums sums;
    ListLines(*slip, file, print.Movements, sums);
    return Foot(*slip, sums, print);
}

bool AccountPayment_PrintReceipt(const AccountFile& file, const PaymentReceipt& receipt) {
    auto slip = Slip::On(receipt.Printer);
    if (!slip) return false;
    CCustomerCursor customer;
    customer.Read(receipt.Customer);
    const Stringx name =
        slip->IsFiscal() ? Text(customer.Record.FullName) : Stringx("(|i)|t", {receipt.Customer, customer.Name});
    NameLine(*slip, name, {DoubleWidth, FiscalStyle::LargeTitle});
    CustomerLines(*slip, customer.Record);
    const DateTime7 now = Time_GetSystem();
    slip->Line("|2#/|2#/|4#|16_|2#:|2#", "|2#/|2#/|4#|35_|2#:|2#",
               {now.Day, now.Month, +now.Year, now.Hour, now.Minute}, {DoubleWidth, FiscalStyle::Name});
    slip->Rule();
    ForEach(file, receipt.Paid, [&](const AccountMovement& movement, std::string_view) {
        // A statement gets no line of its own, since AccountRows::ToSettle puts its bills beside
        // it in the list.
        if (!IsOfBill(movement.Kind) && movement.Kind != MovementKind::Deposit) return;
        const Stringx document = NameOf<CDocumentCursor>(movement.DocumentType);
        slip->Line("|s |15a |6L |10E", "|s |13a |6L |10E",
                   {DateOf(movement), document, +movement.Reference, -movement.Amount});
    });
    slip->Rule();
    slip->Right(Stringx("|t", {NameOf<CPaymentCursor>(receipt.Payment)}), Wide);
    // What the payment changed: from -30.00 to -10.00 is 20.00. The same difference goes to
    // PrintBooked at the end.
    slip->Right(Money_Text(receipt.After - receipt.Before), Strong);
    slip->Rule();
    slip->Pair(Dict_Text({Diz_Msg, "Previus state"}), Money_Text(receipt.Before));
    slip->Line("|t", {Dict_Text({Diz_Msg, "Actual state"})});
    slip->Right(Money_Text(receipt.After), Large);
    return slip->PrintBooked(receipt.After - receipt.Before);
}

// Takes the pieces of the paper blocks but filters nothing: movements that IsOnPaper would drop
// are here too, and spent money counts in the total. Each piece ends its own lines, because the
// screen counts line ends to know its pages.
std::string AccountStatement_Text(const AccountFile& file, const MovementIds& wanted) {
    const MovementIds ids = wanted.empty() ? file.AllIds() : wanted;
    std::string written;
    const auto add = [&](const Stringx& lines) { written += lines.View(); };
    const Stringx rule("|42C|n", {'_'});
    const std::set<uint16_t> gathered = GatheredIn(file, ids);
    int32_t total = 0;
    ForEach(file, ids, [&](const AccountMovement& movement, std::string_view text) {
        add({"|s|s |11A|n",
             {DateOf(movement), DocumentOf(movement).value_or("").View(), NameOf<CWaiterCursor>(movement.Operator)}});
        written += text;
        if (movement.Kind == MovementKind::Deposit)
            written += DepositLines(movement);
        else if (movement.Kind == MovementKind::Statement)
            add(StatementLine(movement) + rule.View());
        else
            add(rule + Stringx("|42S|2n", {Money_Text(-movement.Amount, 9)}).View());
        add(EmployeeLine(movement));
        // A statement that is shown with one of its bills isn't counted, as the bills already
        // bring its amount.
        if (movement.Kind != MovementKind::Statement || !gathered.contains(movement.StatementNumber))
            total += movement.Amount;
    });
    add(rule + Stringx("|42S|n", {Money_Text(-total, 9)}).View());
    return written;
}
