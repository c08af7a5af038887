/*
 * Goes through a till's fiscal folder and gathers faults and sums into one TillBooks. Each archive
 * is unpacked and checked, and what its documents add up to is remembered under the signature of
 * its last closing. The list of closings is then followed as one chain, and each closing takes out
 * the sum that belongs to it, so the archives must come first. Documents outside the archives make
 * up the open amount.
 */
#include "books/TillBooks.h"

#include <minizip/unzip.h>
#include <sys/mman.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <unistd.h>
#include <utility>

namespace {

using ZipFiles = std::map<std::string, std::string>;

std::string FileContent(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Maps the names of the entries to their contents. A file that can't be opened as a zip gives an
// empty map, reading ends at the first entry that can't be opened, and an entry without bytes gets
// no key.
ZipFiles Unzipped(const std::filesystem::path& path) {
    ZipFiles files;
    const std::unique_ptr<void, decltype(&unzClose)> zip(unzOpen64(path.c_str()), unzClose);
    for (int at = zip ? unzGoToFirstFile(zip.get()) : UNZ_ERRNO; at == UNZ_OK; at = unzGoToNextFile(zip.get())) {
        char name[256] = {}, block[4096];
        unzGetCurrentFileInfo64(zip.get(), nullptr, name, sizeof name - 1, nullptr, 0, nullptr, 0);
        if (unzOpenCurrentFile(zip.get()) != UNZ_OK) break;
        for (int count; (count = unzReadCurrentFile(zip.get(), block, sizeof block)) > 0;)
            files[name].append(block, static_cast<size_t>(count));
        unzCloseCurrentFile(zip.get());
    }
    return files;
}

ZipFiles UnzippedBytes(const std::string& bytes) { // without a disk, which may be full
    const int memory = memfd_create("archive", MFD_CLOEXEC);
    const std::string path = "/proc/self/fd/" + std::to_string(memory);
    // The temporary stream is closed at the end of this statement, so all bytes are written before
    // Unzipped opens the path. The descriptor must stay open until then, as it keeps the memory
    // file alive.
    std::ofstream(path, std::ios::binary) << bytes;
    ZipFiles files = Unzipped(path);
    close(memory);
    return files;
}

// Text after the last separator is dropped: "a;b;" gives a and b, but "a;b" only a. A last line
// without its end is left out the same way.
std::vector<std::string> Pieces(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + separator.size()))
        pieces.emplace_back(text.substr(0, end));
    return pieces;
}

int64_t Hundredths(std::string amount) {
    std::erase_if(amount, [](char c) { return c == ',' || c == '.'; });
    return std::atoll(amount.c_str());
}

// A closing of "GrandTotal.csv": its head, and a row for each rate. Columns count from 0.
struct SignedClosing {
    enum {
        Signature = 1,
        Period = 3,
        Number = 4,
        Total = 7,
        Stamp = 13,
        Grand = 14,
        Rate = 17,
        RateVat = 19,
        RateTotal = 20,
        Width = 29
    };

    std::vector<std::string> Head;
    std::vector<std::vector<std::string>> Rates;

    // The period picks the letter and the columns alike: 1 means M, the number in column 5, the
    // sum in column 8 and a rate's total in column 23. Clamping keeps other values within the
    // three periods.
    int Slot() const { return std::clamp(std::atoi(Head[Period].c_str()), 0, 2); }
    char Letter() const { return "JMA"[Slot()]; }
    long Count() const { return std::atol(Head[Number + Slot()].c_str()); }
    int64_t Sum() const { return Hundredths(Head[Total + Slot()]); }
    std::string Name() const { return Letter() + std::to_string(Count()); }

    // Rates with a total of 0 or less are left out, and a rate of 0 gets VAT 0 whatever its column
    // says. Amounts are written as 64-bit numbers here, not as 32-bit ones like in a document's
    // text.
    std::string Text(const std::string& previous) const {
        const auto word = [](int64_t amount) { return std::to_string(static_cast<uint64_t>(amount)); };
        std::string text;
        for (const auto& rate : Rates) {
            const int64_t total = Hundredths(rate[RateTotal + 3 * Slot()]);
            if (total > 0)
                text += word(total) + word(Hundredths(rate[Rate]) ? Hundredths(rate[RateVat + 3 * Slot()]) : 0);
        }
        return (text.empty() ? "000" : text) + word(Sum()) + Head[Stamp] + std::to_string(Count()) + Letter() +
               (previous[0] == ' ' ? 'O' : 'N') + previous;
    }
};

// T lines belong to the H line before them, and those before the first H are ignored. Resizing to
// Width keeps the fixed column numbers valid when a line is short.
std::vector<SignedClosing> ClosingsOf(const std::string& file) {
    std::vector<SignedClosing> closings;
    for (const std::string& line : Pieces(file, "\r\n")) {
        auto fields = Pieces(line, ";");
        fields.resize(SignedClosing::Width);
        if (fields[0] == "H") closings.push_back({fields, {}});
        if (fields[0] == "T" && !closings.empty()) closings.back().Rates.push_back(fields);
    }
    return closings;
}

class Auditor {
public:
    Auditor(TillBooks& books, std::string_view pem) : Books(books), Documents(pem), RowKey(pem, "SHA1") {}

    // Sums() covers only the file just checked, so it is added to the sums of the whole till. The
    // file's own total is returned for comparison with a closing.
    int64_t TakeDocuments(const std::string& where, std::string_view file) {
        for (const std::string& fault : Documents.Faults(file)) Report(where, fault);
        const BookSums& sums = Documents.Sums();
        Books.Sold.Documents += sums.Documents;
        Books.Sold.Total += sums.Total;
        for (const auto& [rate, total] : sums.TotalByRate) Books.Sold.TotalByRate[rate] += total;
        for (const auto& [rate, vat] : sums.VatByRate) Books.Sold.VatByRate[rate] += vat;
        return sums.Total;
    }

    // The underscore keeps out Fiscal.csv itself, which TakeArchive counts on its own. Files with
    // other names add 0.
    int64_t TakeSetAside(const std::string& name, std::string_view file) {
        return name.starts_with("Fiscal_") && name.ends_with(".csv") ? TakeDocuments(name, WithoutTornEnd(file)) : 0;
    }

    // The outer zip holds the inner one under the archive's own name, and beside it the signature
    // over the inner one's bytes. If that doesn't fit, or there is no closing, the documents are
    // neither checked nor counted.
    void TakeArchive(const std::filesystem::path& path) {
        const std::string name = path.filename();
        ZipFiles outer = Unzipped(path);
        ZipFiles files = UnzippedBytes(outer[name]);
        Books.Archives++;
        if (!PublicKey(files["Quendal_PublicKey_224.pem"], "SHA224")
                 .Accepts(outer[name], outer[path.stem().string() + ".sig"]))
            return Report(name, "the signature is not right");
        const std::vector<SignedClosing> closings = ClosingsOf(files["GrandTotal.csv"]);
        if (closings.empty()) return Report(name, "it holds no closing");
        int64_t sold = TakeDocuments(name, files["Fiscal.csv"]);
        for (const auto& [inner, content] : files) sold += TakeSetAside(inner, content);
        if (!Archived.emplace(closings.back().Head[SignedClosing::Signature], sold).second)
            Report(name, "its closing has another archive");
    }

    // The oldest archives may have been taken away, but none in between.
    void TakeClosings(const std::string& file) {
        std::string previous(57, ' ');
        std::map<char, long> numbers;
        bool needsArchive = false;
        for (const SignedClosing& closing : ClosingsOf(file)) {
            const std::string where = "closing " + closing.Name(), &signature = closing.Head[SignedClosing::Signature];
            const bool isDay = closing.Letter() == 'J';
            if (!RowKey.Accepts(closing.Text(previous), signature)) Report(where, "the signature is not right");
            // Numbers are followed for each period apart, though the signatures form one chain.
            // The first closing of a period may have any number, a later one must be one higher.
            const long before = std::exchange(numbers[closing.Letter()], closing.Count());
            if (before != 0 && closing.Count() != before + 1)
                Report(where, "it follows number " + std::to_string(before));
            if (isDay) Books.Closed += closing.Sum();
            Books.Closings[closing.Letter()]++;
            // Taking the sum out leaves behind only archives that no closing claims, which are
            // reported after the loop. A missing archive is accepted until the first closing that
            // has one.
            const auto archive = Archived.extract(signature);
            if (!archive && needsArchive) Report(where, "its archive is missing");
            // A day's archive must add up to its closing, but that of a month or year to 0.
            if (archive && archive.mapped() != (isDay ? closing.Sum() : 0))
                Report(where, "its documents have another total");
            needsArchive |= !archive.empty();
            previous = signature;
        }
        if (!Archived.empty()) Report("GrandTotal.csv", "the closing of an archive is missing");
    }

private:
    void Report(const std::string& where, const std::string& what) { Books.Faults.push_back(where + ": " + what); }

    TillBooks& Books;
    BookCheck Documents;
    PublicKey RowKey;
    std::map<std::string, int64_t> Archived; // what the documents add up to, by the signature of their closing
};

} // namespace

TillBooks::TillBooks(const std::filesystem::path& fiscalFolder, std::string_view rowKeyPem) {
    Auditor auditor(*this, rowKeyPem);
    // With an error code, a missing folder gives an empty walk instead of an exception.
    std::error_code noStore;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(fiscalFolder / "NFArchiveStore", noStore))
        if (entry.path().filename().string().starts_with("ArchiveFiscal_") && entry.path().extension() == ".zip")
            auditor.TakeArchive(entry.path());
    auditor.TakeClosings(FileContent(fiscalFolder / "NFData/GrandTotal.csv"));
    Open = auditor.TakeDocuments("Fiscal.csv", FileContent(fiscalFolder / "NFData/Fiscal.csv"));
    for (const auto& entry : std::filesystem::directory_iterator(fiscalFolder / "NFArchiveFiscal", noStore))
        if (entry.is_regular_file()) Open += auditor.TakeSetAside(entry.path().filename(), FileContent(entry.path()));
}
