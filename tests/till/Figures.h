// What the signed books and the journal say of each document, a line for each.
#pragma once

#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/DocumentStore.h"
#include "journal/reader/Lookup.h"

#include <map>
#include <set>

struct Figures {
    char Kind = 0; // as it was signed
    uint32_t Type = 0, Number = 0, Till = 0, Waiter = 0, Customer = 0;
    int64_t Total = 0, Change = 0, Tip = 0;
    std::map<int64_t, std::pair<int64_t, int64_t>> Vat{}; // by rate: net, and the VAT
    std::map<std::string, int64_t> Payments{};

    // Documents are compared by this text alone, so both sources must fill the fields alike. The
    // maps are sorted, which makes the text independent of the order in which VAT and payment rows
    // came.
    std::string Text() const {
        std::ostringstream text;
        text << Kind << ' ' << Type << '/' << Number << " at " << Till << " by " << Waiter << " for " << Customer
             << ": " << Total;
        for (const auto& [rate, sums] : Vat) text << ", " << rate << " %: " << sums.first << " + " << sums.second;
        for (const auto& [payment, amount] : Payments) text << ", paid by " << payment << ": " << amount;
        text << ", change " << Change << ", tip " << Tip;
        return text.str();
    }
};

// Works a later change of payment into the sale with the same type, number and till. Amounts are
// added: a sale with 420 in cash, changed by -420 in cash and +420 by card, ends with the card
// alone.
inline void Figures_Repay(std::vector<Figures>& all, const Figures& change) {
    for (Figures& sale : all) {
        if (sale.Kind != 'd' || sale.Type != change.Type || sale.Number != change.Number || sale.Till != change.Till)
            continue;
        // A payment that comes to 0 has to go, or Text would still name it.
        for (const auto& [payment, amount] : change.Payments)
            if ((sale.Payments[payment] += amount) == 0) sale.Payments.erase(payment);
        // Change and tip are replaced, not added: the later document states them anew.
        sale.Change = change.Change;
        sale.Tip = change.Tip;
    }
}

// Reads the fiscal file row by row: H begins a document, the rows after it add their figures, and
// F ends it. Nothing is kept before its F row, so a document that breaks off is left out.
inline std::multiset<std::string> Figures_Signed() {
    using enum FiscalColumn;
    std::vector<Figures> all;
    CsvLines lines(FiscalDocuments_File());
    Figures now;
    FiscalRow row;
    for (std::string line; lines.Next(line) == CsvLines::Line;) {
        if (!row.Parse(line)) continue;
        const auto number = [&](FiscalColumn column) { return static_cast<uint32_t>(Csv_Number(row[column].View())); };
        const auto amount = [&](FiscalColumn column) { return Csv_Amount(row[column].View()); };
        const char letter = row[RowLetter][0];
        if (letter == 'H') {
            // Assigning the whole struct also empties the maps, so no VAT or payment of the
            // document before is carried over.
            now = {row[OperationType][0], number(DocumentId), number(Progressive),  number(PosUid),
                   number(Operator),      number(Customer),   amount(DocumentTotal)};
            // Kind 0 is not among the letters looked for at the F row, so a pre-bill is read but
            // dropped there.
            if (row[DocumentType] == "N") now.Kind = 0;
        }
        const bool stands = row[RowOperation][0] != 'v' && row[RowOperation][0] != 'q';
        const bool isCard = row[Description].View().starts_with("CARD #");
        if (letter == 'P' && stands)
            now.Payments[(isCard ? "card " : "") + std::to_string(number(ItemNumber))] += amount(RowTotal);
        if (letter == 'R') now.Change += amount(RowTotal);
        if (letter == 'Y') now.Tip += amount(RowTotal);
        if (letter == 'T' && number(TaxIndex)) now.Vat[amount(TaxRate)] = {amount(TaxNet), amount(TaxVat)};
        if (letter == 'F' && std::string_view("adr").find(now.Kind) != std::string_view::npos) all.push_back(now);
        // The sale must already be in the list, so this relies on the change standing after it in
        // the file.
        if (letter == 'F' && now.Kind == 'p') Figures_Repay(all, now);
    }
    std::multiset<std::string> texts;
    for (const Figures& document : all) texts.insert(document.Text());
    return texts;
}

// Builds the same texts from the journal. Keys and kinds have to follow Figures_Signed to the
// letter, such as "card " before the number of a card payment.
inline std::multiset<std::string> Figures_Journal() {
    std::multiset<std::string> all;
    for (const JournalDocEntry& entry : JournalList_Fill(Journal::Main, 100000)) {
        const TrackRecord& bill = entry.Bill;
        if (entry.Event == JournalEvent::SpecialBill) continue;
        // A cancellation is 'a' even if it has a reason; a reason alone makes 'r', and all else is
        // 'd'.
        Figures now{entry.Event == JournalEvent::Cancellation ? 'a'
                    : bill.ReasonIndex                        ? 'r'
                                                              : 'd',
                    bill.DocumentType,
                    bill.CloseStamp,
                    bill.EntryTerminal,
                    bill.CurrentOperator,
                    bill.Customer,
                    bill.RunningTotal,
                    bill.Change,
                    bill.VoucherExcess};
        // A code with neither net nor VAT is left out, since an entry with two zeros would still
        // be printed. The rates come from the present setup, not from the bill.
        for (int code = 0; code < 8; code++)
            if (bill.VatBase[code] || bill.VatAmount[code])
                now.Vat[Setup().VatRates[code]] = {bill.VatBase[code], bill.VatAmount[code]};
        for (const TrackRow& row : Rows(bill))
            if (Is(row, RowType::Payment))
                now.Payments[(Payment_IsCard(row) ? "card " : "") + std::to_string(row.Item)] += row.Amount;
        all.insert(now.Text());
    }
    return all;
}

inline void CompareFigures() {
    // Multisets are sorted, as set_difference needs, and keep duplicates: a document signed twice
    // but journalled once is left over once.
    const auto inBooks = Figures_Signed(), inJournal = Figures_Journal();
    std::vector<std::string> onlySigned, onlyJournal;
    std::ranges::set_difference(inBooks, inJournal, std::back_inserter(onlySigned));
    std::ranges::set_difference(inJournal, inBooks, std::back_inserter(onlyJournal));
    // The two lists cannot share a text, so they are equal only when both are empty. Comparing
    // them shows both sides in one failure.
    EXPECT_EQ(onlySigned, onlyJournal);
}
