/*
 * Holds the highest number seen for each till and document id, and carries the list as a text file
 * with a checksum or as packed bytes. Take and Merge both go through Raise, so neither can lower a
 * number, whereas Read and Deserialise replace the list. Write and Read must build the checksum
 * over the same text, line by line in the order of the file.
 */
#include "fiscal/store/Progressives.h"

#include "core/Checksum.h"

namespace {

constexpr const char* Header = "(1)PosUid;(2)Document Uid;(3)Progressive;\n";

// Serialise and Deserialise share this layout without padding; YearNumbers.cpp also stores it on
// disk, so a change makes existing lists unreadable.
struct [[gnu::packed]] SentEntry {
    uint8_t Terminal;
    uint16_t Document;
    uint32_t Progressive;
};
static_assert(sizeof(SentEntry) == 7);

uint16_t Chained(uint16_t crc, const std::string& line) {
    return Crc16({reinterpret_cast<const uint8_t*>(line.data()), line.size()}, crc);
}

} // namespace

bool DocumentProgressives::Read(const Path& path) {
    Numbers.clear();
    const auto bytes = File_Read(path);
    if (!bytes) return false;
    std::string text(bytes->begin(), bytes->end());
    // Write computes the checksum without line ends, so carriage returns must not get into it
    // here.
    std::erase(text, '\r');
    uint16_t crc = 0;
    std::map<Key, uint32_t> read;
    // This skips the heading. Without any line break, npos + 1 wraps round to 0, the next search
    // fails too, and the file counts as damaged.
    for (size_t at = text.find('\n') + 1, end; (end = text.find('\n', at)) != std::string::npos; at = end + 1) {
        const std::string line = text.substr(at, end - at);
        const auto fields = Stringx(line).Split(';', false);
        if (fields.size() != 3) return false;
        const Key key{static_cast<uint8_t>(fields[0].ToInt64()), static_cast<uint16_t>(fields[1].ToInt64())};
        const auto number = static_cast<uint32_t>(fields[2].ToInt64());
        // Terminal 0 is reserved for the checksum. The numbers are taken over only when it
        // matches, so a file that was cut off before this line leaves the list empty.
        if (key.Terminal == 0) { // the last line
            if (number == crc) Numbers = std::move(read);
            return number == crc;
        }
        crc = Chained(crc, line);
        read.emplace(key, number);
    }
    return false;
}

bool DocumentProgressives::Write(const Path& path) const {
    std::string text = Header;
    uint16_t crc = 0;
    for (const auto& [key, number] : Numbers) {
        // Terminal 2, document 5 and number 130 give "2;5;130;", and the checksum runs on from
        // line to line.
        const std::string line(Stringx("|i;|i;|l;", {key.Terminal, key.Document, number}).View());
        crc = Chained(crc, line);
        text += line + '\n';
    }
    text += "0;0;" + std::to_string(crc) + ";\n";
    _CFile file;
    return file.OpenAlways(path, ShareAll | Truncate) &&
           file.Write({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

uint32_t DocumentProgressives::Get(Key key) const {
    const auto found = Numbers.find(key);
    return found == Numbers.end() ? 0 : found->second;
}

void DocumentProgressives::Take(const DocumentLines& document) {
    // Kinds without a tax sign leave the numbers as they are.
    if (DocumentKind_Of(document.Kind()).TaxSign == 0) return;
    const FiscalFields head = document.Fields();
    const Key key{static_cast<uint8_t>(Csv_Number(head[FiscalColumn::PosUid])),
                  static_cast<uint16_t>(Csv_Number(head[FiscalColumn::DocumentId]))};
    Raise(key, static_cast<uint32_t>(Csv_Number(head[FiscalColumn::Progressive])));
}

std::vector<DocumentProgressives::Raised> DocumentProgressives::FindRaised(const DocumentProgressives& other) const {
    std::vector<Raised> raised;
    for (const auto& [key, number] : Numbers) {
        const auto further = other.Numbers.find(key);
        // With 12 here and 15 there, the result has 12 as old and 15 as new. A key that only the
        // other list has is not reported.
        if (further != other.Numbers.end() && further->second > number)
            raised.push_back({key, number, further->second});
    }
    return raised;
}

bool DocumentProgressives::Merge(const DocumentProgressives& other) {
    // The copy is needed to tell a change; a key that is new here counts as one even if its number
    // is 0.
    const auto before = Numbers;
    for (const auto& [key, number] : other.Numbers) Raise(key, number);
    return Numbers != before;
}

// A cancelled document is an older one: its number takes nothing back.
void DocumentProgressives::Raise(Key key, uint32_t number) {
    // A key that is not there yet starts at 0. With 130 stored, 118 changes nothing and 131 is
    // taken.
    uint32_t& mine = Numbers[key];
    mine = std::max(mine, number);
}

Buffer DocumentProgressives::Serialise() const {
    Buffer buffer;
    for (const auto& [key, number] : Numbers) {
        const SentEntry entry{key.Terminal, key.Document, number};
        const Bytes bytes = BytesOf(entry);
        buffer.insert(buffer.end(), bytes.begin(), bytes.end());
    }
    return buffer;
}

bool DocumentProgressives::Deserialise(Bytes bytes) {
    // A wrong length is refused before the list is cleared; no bytes at all give an empty list and
    // true.
    if (bytes.size() % sizeof(SentEntry) != 0) return false;
    Numbers.clear();
    for (; !bytes.empty(); bytes = bytes.subspan(sizeof(SentEntry))) {
        SentEntry entry;
        std::copy_n(bytes.begin(), sizeof entry, RoomOf(entry).begin());
        // The plus makes a copy, because a reference can't be bound to a packed field.
        Numbers.emplace(Key{entry.Terminal, entry.Document}, +entry.Progressive);
    }
    return true;
}
