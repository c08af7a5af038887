/*
 * Reads, repairs and signs text files whose lines end in CR LF. CsvLines goes through a file from
 * the front in blocks, while Csv_LastLine and Csv_CutTornLine read just its end through Tail, so a
 * long file costs them little. Chain_Sign and Chain_Verify both build their input with Chained, so
 * what is verified has the same bytes in the same order as what was signed.
 */
#include "fiscal/rows/SignedCsv.h"
#include "fiscal/crypto/NfCrypto.h"

#include <charconv>

namespace {

constexpr std::string_view LineEnd = "\r\n";

std::string Chained(std::string text, const Stringx& previous) {
    text += Chain_Flag(previous);
    return text.append(previous.View());
}

// The end of the file, from the line end before its last whole line on; all of a short one.
std::optional<std::string> Tail(_CFile& file, uint64_t size) {
    // Reads 4096 bytes from the end, then four times as much, until two line ends are in the text
    // or the file is used up. With 10000 bytes and a last line of 5000, the second round asks for
    // 16384 and gets all 10000.
    for (uint64_t length = 4096;; length *= 4) {
        length = std::min(length, size);
        std::string text(length, '\0');
        const Room room(reinterpret_cast<uint8_t*>(text.data()), text.size());
        if (!file.Seek(static_cast<int64_t>(size - length)) || !file.ReadExact(room)) return {};
        const size_t last = text.rfind(LineEnd);
        // At last == 0 the search from last - 1 would wrap round and find the same line end again,
        // hence the test before it.
        if (length == size ||
            (last != std::string::npos && last > 0 && text.rfind(LineEnd, last - 1) != std::string::npos))
            return text;
    }
}

} // namespace

CsvLines::CsvLines(const Path& path) { File.Open(path, ReadOnly | ShareAll); }

bool CsvLines::Fill() {
    // The lines already given out go, the begun one stays at the front, and the next block is put
    // behind it. At must go back to 0 along with this.
    Text.erase(0, At);
    At = 0;
    const size_t held = Text.size();
    Text.resize(held + 65536);
    uint32_t count = 0;
    const bool read = File.Read({reinterpret_cast<uint8_t*>(&Text[held]), Text.size() - held}, count);
    Text.resize(held + count);
    return read && count > 0;
}

CsvLines::Result CsvLines::Next(std::string& line) {
    size_t end;
    // After each Fill the search starts again at the begin of the line, so a CR and LF split
    // between two blocks are still found.
    while ((end = Text.find(LineEnd, At)) == std::string::npos) {
        if (!Fill()) return At == Text.size() ? End : Broken;
    }
    line = Text.substr(At, end - At);
    At = end + LineEnd.size();
    return Line;
}

std::optional<std::string> Csv_LastLine(const Path& path) {
    _CFile file;
    uint64_t size;
    if (!file.Open(path, ReadOnly | ShareAll) || !file.GetSize(size)) return {};
    auto text = Tail(file, size);
    if (!text || !text->ends_with(LineEnd)) return {};
    text->resize(text->size() - LineEnd.size());
    // Tail gives up looking for a second line end only when it has the whole file, so none here
    // means that the file has a single line.
    const size_t before = text->rfind(LineEnd);
    return before == std::string::npos ? text : text->substr(before + LineEnd.size());
}

bool Csv_CutTornLine(const Path& path) {
    _CFile file;
    uint64_t size;
    if (!file.Open(path, ReadOnly | ShareAll) || !file.GetSize(size)) return false;
    const auto text = Tail(file, size);
    if (!text) return false;
    if (text->empty() || text->ends_with(LineEnd)) return true;
    const size_t end = text->rfind(LineEnd);
    // Counted from the start of the tail: of 10000 bytes with a tail of 4096 and its last line end
    // at 4000, 4002 are kept, and the cut is at 10000 - 4096 + 4002 = 9906. Without a line end the
    // file becomes empty.
    const size_t kept = end == std::string::npos ? 0 : end + LineEnd.size();
    return Csv_CutAt(path, size - text->size() + kept);
}

bool Csv_CutAt(const Path& path, uint64_t size) {
    _CFile file;
    return file.Open(path, ShareAll) && TheDisk().Cut(file.GetHandle(), static_cast<int64_t>(size)) == 0 &&
           file.Flush();
}

int64_t Csv_Number(std::string_view field) {
    int64_t number = 0;
    const auto end = std::from_chars(field.data(), field.data() + field.size(), number);
    // The whole field must be digits with at most a leading minus: "12a" gives 0, and so does a
    // number too large for 64 bits.
    return end.ptr == field.data() + field.size() && !field.empty() ? number : 0;
}

int64_t Csv_Amount(std::string_view field) {
    std::string digits(field);
    std::erase_if(digits, [](char c) { return c == ',' || c == '.'; });
    // At most one sign may have been dropped: "12,50" gives 1250, but "1.234,50" loses two and
    // gives 0.
    return digits.size() + 1 < field.size() ? 0 : Csv_Number(digits);
}

Stringx Chain_Sign(std::string text, const Stringx& previous) {
    return NfCrypto_SignBuffer(Chained(std::move(text), previous));
}

bool Chain_Verify(std::string text, const Stringx& previous, const Stringx& signature) {
    return NfCrypto_VerifyBuffer(Chained(std::move(text), previous), signature.View());
}

std::string Csv_Plain(std::string_view field, bool isLast) {
    std::string text(field);
    // A stray line end or ";" would shift the fields behind it when the row is read back. The last
    // field may keep its ";", as reading ends it at the last character of the line.
    std::replace_if(
        text.begin(), text.end(), [isLast](char c) { return c == '\r' || c == '\n' || (c == ';' && !isLast); }, ' ');
    return text;
}
