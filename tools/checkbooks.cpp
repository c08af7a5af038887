// checkbooks FISCAL.CSV KEY.PEM: tells what is wrong with the till's signed documents, and what they add up to.
#include "books/BookCheck.h"

#include <cstdio>
#include <fstream>
#include <iterator>

static std::string TextOf(const char* path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

int main(int count, char** arguments) {
    if (count != 3) {
        fputs("usage: checkbooks FISCAL.CSV KEY.PEM\n", stderr);
        return 2;
    }
    BookCheck check(TextOf(arguments[2]));
    const auto faults = check.Faults(TextOf(arguments[1]));
    for (const std::string& fault : faults) puts(fault.c_str());
    const BookSums& sums = check.Sums();
    printf("%d documents, total %.2f\n", sums.Documents, static_cast<double>(sums.Total) / 100);
    for (const auto& [rate, total] : sums.TotalByRate)
        printf("%5.2f %%: %.2f, VAT %.2f\n", rate / 100.0, total / 100.0, sums.VatByRate.at(rate) / 100.0);
    return faults.empty() ? 0 : 1;
}
