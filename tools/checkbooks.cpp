// checkbooks FOLDER: tells what is wrong with the signed documents, closings and archives of the till that keeps its
// files there, what they add up to, and what it didn't look at.
#include "books/TillBooks.h"

#include <cstdio>
#include <fstream>
#include <iterator>
#include <optional>

// An empty result means that the file couldn't be opened; an empty file gives an empty text
// instead.
static std::optional<std::string> TextOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (file) return std::string(std::istreambuf_iterator<char>(file), {});
    fprintf(stderr, "can't read %s\n", path.c_str());
    return {};
}

// Returns 0 without faults, 1 with faults, and 2 if the argument is missing or the key or
// Fiscal.csv can't be opened.
int main(int count, char** arguments) {
    if (count != 2) {
        fputs("usage: checkbooks FOLDER\n", stderr);
        return 2;
    }
    const std::string till = arguments[1];
    const auto key = TextOf(till + "/host/auditor.pem");
    const std::string folder = till + "/Flash Disk/Q7R/Nf525";
    // Fiscal.csv is read here only to learn whether it opens, since TillBooks would take a missing
    // file for an empty one. Without a key the second file isn't tried.
    if (!key || !TextOf(folder + "/NFData/Fiscal.csv")) return 2;
    const TillBooks books(folder, *key);
    for (const std::string& fault : books.Faults) puts(fault.c_str());
    const BookSums& sums = books.Sold;
    if (!books.Closings.empty())
        printf("%d archives; all closed days %.2f, the open day %.2f\n", books.Archives, books.Closed / 100.0,
               books.Open / 100.0);
    printf("%d documents, total %.2f\n", sums.Documents, static_cast<double>(sums.Total) / 100);
    // Looking up the VAT with at() can't throw, because both maps are filled with the same rates.
    // A rate is in hundredths of a percent: 1000 prints as 10.00 %.
    for (const auto& [rate, total] : sums.TotalByRate)
        printf("%5.2f %%: %.2f, VAT %.2f\n", rate / 100.0, total / 100.0, sums.VatByRate.at(rate) / 100.0);
    puts(books.Faults.empty() ? "No fault in the signatures, their chains, the numbers and the sums of what is here."
                              : "There are faults.");
    puts(
        "Not looked at: what is gone from the end of a file or with the oldest archives, whether a ticket's number\n"
        "comes again on another day, the audit trail, the tax counters, the perpetual totals, and whether journal and\n"
        "statistics say the same.");
    return books.Faults.empty() ? 0 : 1;
}
