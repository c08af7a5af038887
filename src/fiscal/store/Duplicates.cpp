/*
 * Finds a signed sale in the live fiscal file and writes its rows once more as a document of the
 * kind Duplicate. Search reads the file line by line and gathers the sale's rows, its print count,
 * its last change of payments and the next duplicate number. NF525_RegisterDuplicate then alters
 * the head and leaves numbering and signing to DocumentStore, under one lock from search to write,
 * so that no two copies get the same count.
 */
#include "fiscal/store/Duplicates.h"

#include "core/DateTime.h"
#include "data/records/Waiters.h"
#include "fiscal/store/DocumentStore.h"

namespace {

using enum FiscalColumn;

struct Original {
    std::vector<FiscalRow> Rows; // without the foot
    uint32_t Prints = 0;         // so far, duplicates included
    // One series for all duplicates in the file, whichever sale they belong to.
    uint32_t NextDuplicate = 1;
    std::vector<FiscalRow> Repaid;
};

uint32_t NumberIn(const FiscalRow& row, FiscalColumn column) {
    return static_cast<uint32_t>(Csv_Number(row[column].View()));
}

bool IsOf(const FiscalRow& head, const SoldDocument& document) {
    return NumberIn(head, DocumentId) == document.Type && NumberIn(head, Progressive) == document.Number &&
           NumberIn(head, PosUid) == document.Terminal;
}

// Into points to the list that takes the rows of the current document, and is null while the rows
// don't matter.
class Search {
public:
    explicit Search(const SoldDocument& document) : Wanted(document) {}

    bool Take(const std::string& line) { // false: the row can't be read
        const bool isHead = line.starts_with("H;");
        // Rows of other documents are passed over without being parsed; only heads always are.
        if (!isHead && !Into) return true;
        FiscalRow row;
        if (!row.Parse(line)) return false;
        if (isHead) Enter(row);
        // Ends the document before the push below, so the foot is not kept.
        if (row[RowLetter] == "F") Into = nullptr;
        if (Into) Into->push_back(std::move(row));
        return true;
    }

    Original Found;

private:
    void Enter(const FiscalRow& head) {
        const auto kind = static_cast<FiscalKind>(head[OperationType][0]);
        const bool isDuplicate = kind == FiscalKind::Duplicate, isSale = kind == FiscalKind::Sale;
        const bool isOurs = IsOf(head, Wanted);
        if (isDuplicate) Found.NextDuplicate = NumberIn(head, DuplicateUid) + 1;
        // Later documents overwrite earlier ones, so the last print counts: after a sale with 1
        // and a duplicate with 2, the next copy gets 3.
        if (isOurs && (isSale || isDuplicate)) Found.Prints = NumberIn(head, PrintingCounter);
        Into = isOurs && isSale ? &Found.Rows : nullptr;
        if (Into) Found.Rows.clear(), Found.Repaid.clear(); // a till that was tried out and emptied begins with 1 again
        if (isOurs && kind == FiscalKind::PaymentChange) {
            Into = &Found.Repaid;
            // Only the latest change of payments is kept.
            Into->clear();
        }
    }

    const SoldDocument Wanted;
    std::vector<FiscalRow>* Into = nullptr;
};

std::optional<Original> Find(const SoldDocument& document) {
    CsvLines lines(FiscalDocuments_File());
    Search search(document);
    std::string line;
    // Stays Broken if the file can't be opened, so that nothing is found.
    CsvLines::Result result = CsvLines::Broken;
    while (lines.IsOpen() && (result = lines.Next(line)) == CsvLines::Line)
        if (!search.Take(line)) return {};
    // The search must reach the end of the file, as duplicates and payment changes stand behind
    // the sale.
    if (result != CsvLines::End || search.Found.Rows.empty()) return {};
    return std::move(search.Found);
}

} // namespace

std::optional<FiscalDuplicate> NF525_RegisterDuplicate(const SoldDocument& document, uint16_t waiter) {
    const Held held(FiscalDocuments.Guard);
    auto original = Find(document);
    if (!original) return {};
    FiscalDocument copy{std::move(original->Rows.front()), {}, true};
    // The first row was the head and has been moved out already.
    copy.Rows.assign(std::move_iterator(original->Rows.begin() + 1), std::move_iterator(original->Rows.end()));

    CWaiterCursor name;
    name.Read(waiter);
    FiscalRow& head = copy.Head;
    head[OperationType] = Stringx(static_cast<char>(FiscalKind::Duplicate));
    head[PrintingCounter].AssignUnsigned(original->Prints + 1);
    head[DuplicateOperator].AssignUnsigned(waiter);
    head[DuplicateOperatorName] = name.Name;
    head[DuplicateDateTime] = Stringx("20") + Date_NowStamp();
    head[DuplicateUid].AssignUnsigned(original->NextDuplicate);
    // Read before Write, which puts the copy's own signature in its place.
    const Stringx previous = FiscalDocuments.LastSignature(held);
    if (!FiscalDocuments.Write(held, copy)) return {};

    FiscalDuplicate duplicate{{head}, {Signature_ShortCode(previous), Signature_ShortCode(head[Signature])}};
    std::ranges::move(copy.Rows, std::back_inserter(duplicate.Rows));
    duplicate.Repaid = std::move(original->Repaid);
    return duplicate;
}
