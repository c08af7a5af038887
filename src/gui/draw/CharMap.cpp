#include "gui/draw/CharMap.h"

#include "core/file/File.h"
#include "platform/TakeLine.h"

#include <array>
#include <charconv>

namespace {

// Where code page 1252 differs from the character's own number; 0 stands for itself.
constexpr char16_t From80To9F[32] = {0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                     0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0,      0x017D, 0,
                                     0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                     0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178};

constexpr CharTable Western() {
    CharTable table{};
    for (size_t i = 0; i < table.size(); i++) table[i] = static_cast<char16_t>(i);
    for (size_t i = 0; i < std::size(From80To9F); i++)
        if (From80To9F[i]) table[0x80 + i] = From80To9F[i];
    return table;
}

std::array<CharTable, CharMapCount> Tables{Western(), Western(), Western(), Western(), Western(), Western()};

// Takes "0x41" off the front of the line.
bool TakeHex(std::string_view& line, unsigned& value) {
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    if (!line.starts_with("0x") && !line.starts_with("0X")) return false;
    const auto [end, error] = std::from_chars(line.data() + 2, line.data() + line.size(), value, 16);
    if (error != std::errc()) return false;
    line.remove_prefix(static_cast<size_t>(end - line.data()));
    return true;
}

} // namespace

const CharTable& CharMap(int table) { return Tables[static_cast<size_t>(table) < Tables.size() ? table : 0]; }

bool CharMap_Read(std::string_view text, CharTable& table) {
    while (!text.empty()) {
        std::string_view line = TakeLine(text);
        if (line.find_first_not_of(" \t\r") == line.npos) continue;
        unsigned code, character;
        if (!TakeHex(line, code) || !TakeHex(line, character) || code >= table.size()) return false;
        table[code] = static_cast<char16_t>(character);
    }
    return true;
}

bool CharMap_Load(const Path& path, int table) {
    const auto file = File_Read(path);
    if (!file || static_cast<size_t>(table) >= Tables.size()) return false;
    return CharMap_Read({reinterpret_cast<const char*>(file->data()), file->size()}, Tables[table]);
}
