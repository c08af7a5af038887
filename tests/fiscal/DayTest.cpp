// A day of sales, checked by an auditor's program that knows nothing of the till.
#include "Repeats.h"
#include "books/BookCheck.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/rows/TaxCounters.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

// Sells the given number of bills and keeps the text of the live fiscal file. Total is the sum the
// file must come to: sales less cancellations. A FiscalShop has to exist first, since the sales
// need its records and fiscal files.
class Day {
public:
    explicit Day(int sales) {
        for (uint32_t number = 1; number <= static_cast<uint32_t>(sales); ++number) SellOne(number);
        const auto bytes = File_Read(Nf525_Path(NfFolder::Live, "Fiscal.csv"));
        File.assign(bytes->begin(), bytes->end());
    }
    std::string File;
    int64_t Total = 0;

private:
    // Both ends are included, so Any(5) == 0 happens once in six times and Any(30) == 0 once in
    // 31.
    int Any(int most) { return std::uniform_int_distribution(0, most)(Random); }

    std::vector<TrackRow> SomeRows() {
        std::vector<TrackRow> rows;
        // Counts down to 0, which gives one to seven items and never an empty bill.
        for (int i = Any(6); i >= 0; --i) {
            rows.push_back(Item(static_cast<uint16_t>(1 + Any(8)), static_cast<uint16_t>(1 + Any(3))));
            if (Any(5) == 0) rows.push_back(Row(RowType::PercentDiscount, 7, 0, static_cast<uint16_t>(Any(5000))));
            if (Any(5) == 0) rows.push_back(Row(RowType::FixedSurcharge, 2, static_cast<uint32_t>(Any(99))));
        }
        return rows;
    }

    // An ASSERT that fails here ends this sale only; the constructor goes on with the next one.
    void SellOne(uint32_t number) {
        TrackRecord bill = ClosedBill({}, number);
        SetRows(bill, SomeRows());
        Track_Recompute(bill);
        bill.Covers = static_cast<uint8_t>(1 + Any(5));
        if (Any(9) == 0) {
            bill.DocumentType = FiscalShop::InvoiceForm;
            bill.Customer = 7;
        }
        // The payment needs the total from the first Track_Recompute and is never below it, only
        // up to 2000 above. The second one then takes the payment row into account.
        TrackRow payment = Row(RowType::Payment, BillShop::Cash, static_cast<uint32_t>(bill.RunningTotal + Any(2000)));
        InsertRows(bill, bill.RowCount, {&payment, 1});
        Track_Recompute(bill);
        ASSERT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
        Total += bill.RunningTotal;
        // A value other than 0 ends the expression, so the order is registered about once in 31
        // sales. Neither it nor the cash out below changes Total.
        EXPECT_TRUE(Any(30) || NF525_RegisterDocument(bill, FiscalKind::KitchenOrder));
        EXPECT_TRUE(Any(30) || NF525_SignDocument({"", 1, 100, "Cash out", 0, -500, 1}));
        if (Any(30) == 0) {
            ASSERT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Cancellation));
            Total -= bill.RunningTotal;
        }
    }

    // The fixed seed makes the same day on each run with the same library. As a member it is ready
    // before the constructor's body starts selling.
    std::mt19937 Random{42};
};

std::vector<std::string> RowsOf(const std::string& file) {
    std::vector<std::string> rows;
    for (size_t at = 0, end; (end = file.find("\r\n", at)) != std::string::npos; at = end + 2)
        rows.push_back(file.substr(at, end + 2 - at));
    return rows;
}

std::string Joined(const std::vector<std::string>& rows) {
    std::string file;
    for (const std::string& row : rows) file += row;
    return file;
}

// Works with the public key alone, as someone outside the till would.
BookCheck Auditor() { return BookCheck(NfCrypto_GetPublicKeyPem160().View()); }

// Table, printed, operator, covers, item, quantity, tax index among equal rates, kind of row, owner, customer, payment
bool OnlyDescribes(const std::string& file, size_t at) {
    static const std::set<long> columns{5, 11, 20, 21, 22, 25, 26, 27, 31, 34, 37, 38, 48, 58};
    const size_t row = file.rfind("\r\n", at) + 2;
    // Columns count from 1 by the semicolons before the byte, so four of them mean column 5. A
    // semicolon itself belongs to the column it ends.
    return columns.contains(1 + std::count(&file[row], &file[at], ';'));
}

// Anywhere in the day: a byte is changed, a row taken out, two rows change places.
void ExpectTamperingShows(BookCheck& check, const std::string& day) {
    PublicKey archiveKey(NfCrypto_GetPublicKeyPem224().View(), "SHA224");
    const Stringx seal = NfCrypto_SignFile(Nf525_Path(NfFolder::Live, "Fiscal.csv"));
    // The seal must fit the untouched day first, or its refusals below would prove nothing.
    ASSERT_TRUE(archiveKey.Accepts(day, seal.View()));
    const std::vector<std::string> rows = RowsOf(day);
    std::mt19937 random(7);
    for (int round = Repeats(5, 200); round > 0; --round) {
        std::string changed = day;
        const size_t at = random() % day.size(), row = random() % rows.size();
        changed[at] ^= 1;
        // The row check may miss a byte only in the descriptive columns. The seal over the whole
        // file has to refuse each change.
        EXPECT_TRUE(!check.Faults(changed).empty() || OnlyDescribes(day, at)) << at;
        EXPECT_FALSE(archiveKey.Accepts(changed, seal.View())) << at;
        auto fewer = rows, swapped = rows;
        fewer.erase(fewer.begin() + static_cast<long>(row));
        EXPECT_FALSE(check.Faults(Joined(fewer)).empty()) << row;
        // The step from the row is between 1 and one less than the number of rows, so a row never
        // changes places with itself: of 10 rows, row 9 with step 1 meets row 0.
        std::swap(swapped[row], swapped[(row + 1 + random() % (rows.size() - 1)) % rows.size()]);
        EXPECT_FALSE(check.Faults(Joined(swapped)).empty()) << row;
    }
}

} // namespace

TEST(FiscalDay, StandsAnAudit) {
    const FiscalShop shop;
    const Day day(2000);
    BookCheck check = Auditor();
    const auto faults = check.Faults(day.File);
    // The message is only built on failure, so faults[0] is not touched when the list is empty.
    EXPECT_TRUE(faults.empty()) << faults.size() << ", " << faults[0];
    EXPECT_EQ(check.Sums().Total, day.Total);
    TaxCounterRecord taxes;
    EXPECT_EQ(TaxCounter_Read(taxes), CounterCheck::Sound);
    // Slots are filled from the front, so the first free one ends the list. A rate that the
    // auditor has not met makes at() throw, which fails the test.
    for (size_t slot = 0; slot < std::size(taxes.Rate) && taxes.Rate[slot] != TaxCounterRecord::Free; ++slot) {
        EXPECT_EQ(check.Sums().TotalByRate.at(taxes.Rate[slot]), taxes.Total[slot]);
        EXPECT_EQ(check.Sums().VatByRate.at(taxes.Rate[slot]), taxes.Vat[slot]);
    }
    ExpectTamperingShows(check, day.File);
}

TEST(FiscalDay, ShowsEveryRowThatWasMoved) {
    const FiscalShop shop;
    const Day day(20);
    BookCheck check = Auditor();
    const std::vector<std::string> rows = RowsOf(day.File);
    // A small day lets each row have its turn. The last one counts too: its removal must show, and
    // it changes places with the first.
    for (size_t i = 0; i < rows.size(); ++i) {
        auto fewer = rows, swapped = rows;
        fewer.erase(fewer.begin() + static_cast<long>(i));
        EXPECT_FALSE(check.Faults(Joined(fewer)).empty()) << i;
        std::swap(swapped[i], swapped[(i + 1) % rows.size()]);
        EXPECT_FALSE(check.Faults(Joined(swapped)).empty()) << i;
    }
}

// Money, taxes, numbers and dates are seen at once. What only describes them is covered by the signature of the whole
// file that goes into the archive.
TEST(FiscalDay, ShowsEveryByteThatWasChanged) {
    const FiscalShop shop;
    const Day day(4);
    BookCheck check = Auditor();
    PublicKey archiveKey(NfCrypto_GetPublicKeyPem224().View(), "SHA224");
    const Stringx seal = NfCrypto_SignFile(Nf525_Path(NfFolder::Live, "Fiscal.csv"));
    EXPECT_TRUE(archiveKey.Accepts(day.File, seal.View()));
    std::string file = day.File;
    for (size_t i = 0; i < file.size(); ++i) {
        file[i] ^= 1;
        if (check.Faults(file).empty()) {
            EXPECT_TRUE(OnlyDescribes(day.File, i)) << i;
            EXPECT_FALSE(archiveKey.Accepts(file, seal.View())) << i;
        }
        // The bit is turned back, so just one byte is wrong at a time.
        file[i] ^= 1;
    }
}
