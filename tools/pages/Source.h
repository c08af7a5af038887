// The text form of everything on the flash disk, one statement a line:
//     key Sale  330,33,783,345  icon=point_of_sale text="Cash in / out"
// An indented line goes on with the statement above it. A "#" that stands alone begins a remark.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct Origin {
    std::string File;
    int Line = 0;
};

// Tells the fault with file and line; the tools go on, so that one run finds them all.
void Complain(const Origin&, const std::string& what);
int Complaints();

struct Statement {
    Origin At;
    std::string Kind = {};               // the first word
    std::vector<std::string> Words = {}; // what follows, without the settings
    std::vector<std::pair<std::string, std::string>> Settings = {};

    const std::string* Find(std::string_view setting) const;
    std::string Get(std::string_view setting, std::string_view otherwise = {}) const;
    std::string Word(size_t at) const { return at < Words.size() ? Words[at] : std::string(); }
};

std::vector<Statement> Source_Read(const std::filesystem::path&);

// Parts between separators; a backslash before the separator makes it a letter like any other.
std::vector<std::string> Split(std::string_view text, char separator);
std::optional<int> NumberIn(std::string_view text); // decimal, 0x..., or a letter in quotes: '7'
std::string TerminalText(const std::string&, const char* codePage = "CP1252"); // a byte each; empty: not its letters
