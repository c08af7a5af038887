/*
 * Cuts text sources into statements and offers the small readers that work on their values.
 * Source_Read goes line by line; TakeLine takes words from NextWord and sorts them into Kind,
 * Settings and Words. Complain writes a fault and counts it, so a tool can run to its end and then
 * ask Complaints() whether it went well.
 */
#include "Source.h"

#include <atomic>
#include <charconv>
#include <cstdio>
#include <fstream>
#include <map>

#include <iconv.h>

static std::atomic<int> Faults;

void Complain(const Origin& at, const std::string& what) {
    Faults++;
    fprintf(stderr, "%s:%d: error: %s\n", at.File.c_str(), at.Line, what.c_str());
}

int Complaints() { return Faults; }

const std::string* Statement::Find(std::string_view setting) const {
    // The first of several settings with one name wins.
    for (const auto& [name, value] : Settings) {
        if (name == setting) return &value;
    }
    return nullptr;
}

std::string Statement::Get(std::string_view setting, std::string_view otherwise) const {
    const std::string* value = Find(setting);
    // A setting that is there but empty gives empty text, not otherwise.
    return value ? *value : std::string(otherwise);
}

// One word from "at" on; quotes hold blanks together, behind a backslash they are letters. Empty at the end of the
// line.
static std::string NextWord(std::string_view line, size_t& at) {
    while (at < line.size() && (line[at] == ' ' || line[at] == '\t')) at++;
    std::string word;
    for (bool quoted = false; at < line.size(); at++) {
        // Only a backslash before a quote is taken away here; others stay in the word, so that
        // Split still finds the one before its separator.
        if (line[at] == '\\' && at + 1 < line.size() && line[at + 1] == '"') {
            word += line[++at];
        } else if (line[at] == '"') {
            quoted = !quoted;
        } else if (!quoted && (line[at] == ' ' || line[at] == '\t')) {
            break;
        } else {
            word += line[at];
        }
    }
    return word;
}

static bool IsSettingName(std::string_view name) {
    if (name.empty() || name[0] < 'a' || name[0] > 'z') return false;
    return name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-") == std::string_view::npos;
}

static void TakeLine(Statement& to, std::string_view line) {
    for (size_t at = 0;;) {
        const std::string word = NextWord(line, at);
        // Only a "#" on its own ends the line, so a colour such as #12AB34 stays a word.
        if (word == "#" || (word.empty() && at >= line.size())) return;
        const size_t equals = word.find('=');
        // On a line that goes on, Kind is filled already, so its first word can be a setting.
        if (to.Kind.empty()) {
            to.Kind = word;
        } else if (equals != std::string::npos && IsSettingName(word.substr(0, equals))) {
            // The first "=" divides, so text=a=b has the value a=b.
            to.Settings.emplace_back(word.substr(0, equals), word.substr(equals + 1));
        } else {
            to.Words.push_back(word);
        }
    }
}

std::vector<Statement> Source_Read(const std::filesystem::path& path) {
    std::vector<Statement> statements;
    std::ifstream file(path);
    if (!file) Complain({path.string()}, "cannot be read");
    std::string line;
    for (int number = 1; std::getline(file, line); number++) {
        if (number == 1 && line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3); // an editor of Windows puts it there
        if (line.ends_with('\r')) line.pop_back();
        Statement next{.At = {path.string(), number}};
        // A blank, not a tab, makes a line go on. next then keeps an empty Kind and is dropped,
        // just as for empty lines and remarks.
        const bool goesOn = !line.empty() && line[0] == ' ' && !statements.empty();
        TakeLine(goesOn ? statements.back() : next, line);
        if (!next.Kind.empty()) statements.push_back(std::move(next));
    }
    return statements;
}

std::vector<std::string> Split(std::string_view text, char separator) {
    // There is one part to start with, so empty text gives one empty part, and "a|b\|c" cut at "|"
    // gives "a" and "b|c".
    std::vector<std::string> parts(1);
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\\' && i + 1 < text.size() && text[i + 1] == separator) {
            parts.back() += text[++i];
        } else if (text[i] == separator) {
            parts.emplace_back();
        } else {
            parts.back() += text[i];
        }
    }
    return parts;
}

std::string TerminalText(const std::string& text, const char* codePage) {
    struct Converter {
        explicit Converter(const char* page) : Open(iconv_open(page, "UTF-8")) {}
        ~Converter() { iconv_close(Open); }
        const iconv_t Open;
    };
    // Kept per thread, since a converter must not be used by two at once, and opened once for each
    // code page.
    static thread_local std::map<std::string, Converter> converters;
    const Converter& converter = converters.try_emplace(codePage, codePage).first->second;
    // Enough room for code pages of one byte a letter, as UTF-8 needs at least that. "é" comes in
    // as two bytes and goes out as one; the room left over is cut off below.
    std::string result(text.size(), '\0');
    char *from = const_cast<char*>(text.data()), *to = result.data();
    size_t left = text.size(), room = result.size();
    if (iconv(converter.Open, &from, &left, &to, &room) == static_cast<size_t>(-1)) return {};
    result.resize(result.size() - room);
    return result;
}

std::optional<int> NumberIn(std::string_view text) {
    if (text.size() == 3 && text.front() == '\'' && text.back() == '\'') return static_cast<unsigned char>(text[1]);
    const bool isHex = text.starts_with("0x");
    if (isHex) text.remove_prefix(2);
    int number = 0;
    const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number, isHex ? 16 : 10);
    // The whole text has to be the number, so "12a" is refused, as is a number too big for int.
    if (fault != std::errc() || end != text.data() + text.size()) return {};
    return number;
}
