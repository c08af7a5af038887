// checkbooks FOLDER: tells what is wrong with the signed documents of the till that keeps its files there, and what
// they add up to.
#include "books/BookCheck.h"

#include <cstdio>
#include <fstream>
#include <iterator>
#include <optional>

static std::optional<std::string> TextOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (file) return std::string(std::istreambuf_iterator<char>(file), {});
    fprintf(stderr, "can't read %s\n", path.c_str());
    return {};
}

int main(int count, char** arguments) {
    if (count != 2) {
        fputs("usage: checkbooks FOLDER\n", stderr);
        return 2;
    }
    const std::string till = arguments[1];
    const auto key = TextOf(till + "/host/auditor.pem");
    const auto documents = TextOf(till + "/Flash Disk/Q7R/Nf525/NFData/Fiscal.csv");
    if (!key || !documents) return 2;
    BookCheck check(*key);
    const auto faults = check.Faults(*documents);
    for (const std::string& fault : faults) puts(fault.c_str());
    const BookSums& sums = check.Sums();
    printf("%d documents, total %.2f\n", sums.Documents, static_cast<double>(sums.Total) / 100);
    for (const auto& [rate, total] : sums.TotalByRate)
        printf("%5.2f %%: %.2f, VAT %.2f\n", rate / 100.0, total / 100.0, sums.VatByRate.at(rate) / 100.0);
    return faults.empty() ? 0 : 1;
}
