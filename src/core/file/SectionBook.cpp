#include "core/file/SectionBook.h"

#include "core/file/File.h"
#include "platform/TakeLine.h"

Stringx TextSection::Value(const char* key) const {
    Stringx wanted = key;
    wanted.MakeUpper();
    for (const auto& [name, value] : Pairs) {
        if (name == wanted) return value;
    }
    return "";
}

// Runs of blanks become one, control characters and bytes above 128 go.
static std::string CleanLine(std::string_view line) {
    Stringx clean = line;
    clean.CollapseBlanks(true);
    return std::string(clean.View());
}

static Stringx Upper(std::string_view text) {
    Stringx upper = text;
    upper.MakeUpper();
    return upper;
}

std::optional<std::vector<TextSection>> SectionBook_Load(const Path& path) {
    const auto bytes = File_Read(path);
    if (!bytes) return std::nullopt;

    std::vector<TextSection> book;
    std::string end; // of the section being read
    std::string_view rest(reinterpret_cast<const char*>(bytes->data()), bytes->size());
    while (!rest.empty()) {
        const std::string line = CleanLine(TakeLine(rest));
        if (end.empty()) {
            if (line.size() <= 2 || line[0] != '$') continue;
            Stringx name = Upper(std::string_view(line).substr(1));
            name.Trim();
            end = "$END " + std::string(name.View());
            book.push_back({name, {}});
        } else if (line == end) {
            end.clear();
        } else if (const size_t equals = line.find('='); equals != std::string::npos) {
            book.back().Pairs.emplace_back(Upper(line.substr(0, equals)), Stringx(line.substr(equals + 1)));
        }
    }
    if (!end.empty()) return std::nullopt;
    return book;
}
