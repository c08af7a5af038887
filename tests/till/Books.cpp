/*
 * Gathers what a day of sales has left behind: totals from the fiscal file, the journal and the
 * payment statistics, and the sheets written to the three printer files. Books_Of first waits
 * until the document queue is empty, because a bill still in it may be missing from some of them.
 * It then reads the stores within one Do, and the paper last. ExpectTotals compares the three
 * kinds of figures with the totals that a test expects.
 */
#include "till/Books.h"

#include "core/file/File.h"
#include "fiscal/store/DocumentStore.h"
#include "journal/reader/Lookup.h"
#include "paper/PaperStrip.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "sale/close/DocumentQueue.h"

#include <numeric>

namespace {

std::vector<std::string> SheetsOf(const char* printer) {
    const auto bytes = File_Read(Path("\\host\\devices\\|t", {printer})).value_or(Buffer());
    return PaperStrip(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size())).Sheets();
}

} // namespace

Books Books_Of(Till& till) {
    bool isDone = false;
    while (!isDone) till.Do([&] { isDone = TrackQueue_IsEmpty(); });
    Books books;
    till.Do([&] {
        FiscalDocuments_Walk([&](const DocumentLines& document) {
            const bool isPreBill = document.Fields()[FiscalColumn::DocumentType] == "N";
            if (document.Kind() == FiscalKind::Sale && !isPreBill)
                books.Signed.push_back(
                    static_cast<int32_t>(Csv_Amount(document.Fields()[FiscalColumn::DocumentTotal])));
            return true;
        });
        // The journal's list starts with the newest entry, so each one is put in front to get the
        // order in which the bills were closed, as in Signed.
        for (const JournalDocEntry& entry : JournalList_Fill(Journal::Main, 1000))
            if (entry.Event != JournalEvent::SpecialBill) // erased, not closed
                books.Journal.insert(books.Journal.begin(), entry.Bill.RunningTotal);
        const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
        // The row for change counts against the others: 1000 taken and 580 given back make 420
        // paid.
        for (const StatRow& row : payments.Rows(0))
            books.Paid += row.Key == Stat_Entries(StatKind::Payment) ? -row.Amount() : row.Amount();
    });
    books.Receipts = SheetsOf("receipt.prn");
    books.Kitchen = SheetsOf("kitchen.prn");
    books.Bar = SheetsOf("bar.prn");
    return books;
}

void Books::ExpectTotals(const std::vector<int32_t>& totals) const {
    EXPECT_EQ(Signed, totals);
    EXPECT_EQ(Journal, totals);
    EXPECT_EQ(Paid, std::accumulate(totals.begin(), totals.end(), 0));
}
