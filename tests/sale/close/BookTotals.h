// What each of the books says was sold.
#pragma once

#include "books/BookCheck.h"
#include "fiscal/Nf525.h"
#include "fiscal/crypto/NfCrypto.h"
#include "journal/reader/BillReader.h"
#include "journal/store/Maintenance.h"
#include "reports/Books.h"
#include "sale/close/ClosingShop.h"

#include <gtest/gtest.h>

namespace BookTotals {

constexpr int ReceiptPort = 3;

struct Sums {
    int Bills = 0;
    int64_t Total = 0;
    bool operator==(const Sums&) const = default;
};

inline std::ostream& operator<<(std::ostream& out, const Sums& sums) {
    return out << sums.Bills << " bills, " << sums.Total;
}

inline const BookSums& Audited(const Path& path = Nf525_Path(NfFolder::Live, "Fiscal.csv"), bool isSetAside = false) {
    static std::map<std::string, BookCheck> auditors; // one a key: they remember what they have verified
    const std::string key(NfCrypto_GetPublicKeyPem160().View());
    BookCheck& check = auditors.try_emplace(key, key).first->second;
    const auto bytes = File_Read(path);
    const std::string_view file(reinterpret_cast<const char*>(bytes->data()), bytes->size());
    const auto faults = check.Faults(isSetAside ? WithoutTornEnd(file) : file);
    EXPECT_TRUE(faults.empty()) << faults.front();
    return check.Sums();
}

// A kill can tear a document, and the file is then set aside.
inline Sums Signed() {
    Sums all;
    const auto add = [&](const BookSums& sums) { all = {all.Bills + sums.Documents, all.Total + sums.Total}; };
    add(Audited());
    for (const FolderEntry& older : Folder_Entries(Nf525_Path(NfFolder::NextArchive, "Fiscal_*.csv"), Look::Files))
        add(Audited(older.Full(), true));
    return all;
}

// What was sold and what was paid: how amounts came about is not kept.
inline std::string RowsOf(const TrackRecord& bill) {
    std::string text;
    for (const TrackRow& row : Rows(bill))
        text += std::string(Stringx("|i x |i |E, ", {row.Quantity, row.Item, int32_t(row.Amount)}).View());
    return text;
}

inline Sums Journalled(std::vector<std::string>* bills = nullptr) {
    Sums sums;
    Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t n, std::span<const JournalRecord> records) {
        const JournalDocEntry entry = Journal_ReadRecords(records, n);
        ++sums.Bills;
        sums.Total += entry.Bill.ReasonIndex ? -entry.Bill.RunningTotal : entry.Bill.RunningTotal; // refunds have one
        if (bills) bills->push_back(RowsOf(entry.Bill));
        return Walk::Go;
    });
    return sums;
}

inline Path StatFolder() { return CSetupList::Of(false).Folder; }

// Less what was given back, as money or a slip, and tips
inline int64_t Paid() {
    const StatFile file(StatFolder(), StatKind::Payment), waiters(StatFolder(), StatKind::Waiter);
    int64_t paid = 0;
    for (const StatRow& row : file.Rows(0))
        paid += row.Key == Stat_Entries(StatKind::Payment) ? -row.Amount() - row.Quantity() : row.Amount();
    return paid - waiters.Row(ClosingShop::Anna, 0).Amount(static_cast<int>(WaiterItem::Tips));
}

inline Sums Counted() {
    const StatFile file(StatFolder(), StatKind::ClosedBills);
    Sums sums;
    for (const StatRow& row : file.Rows(0)) {
        if (row.Key > ClosedAtCounter) continue; // what wasn't paid, once more
        sums.Bills += row.Quantity(0);
        sums.Total += row.Amount(0);
    }
    return sums;
}

// "Total EUR       15,80", on each receipt
inline Sums Printed() {
    Sums sums;
    for (const std::string& sheet : PaperShop::Paper(ReceiptPort).Sheets()) {
        const size_t total = sheet.find("Total EUR");
        if (total == std::string::npos) continue;
        std::string digits = sheet.substr(total + 9, sheet.find('\n', total) - total - 9);
        std::erase_if(digits, [](char c) { return c == ' ' || c == ',' || c == '\r'; });
        ++sums.Bills;
        sums.Total += std::stoll(digits);
    }
    return sums;
}

} // namespace BookTotals
