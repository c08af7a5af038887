// Numbers that the sources call by name: screens, key pages, the codes that a touch sends, the commands of keys.
#pragma once

#include "Source.h"

#include <map>

class Names {
public:
    explicit Names(const std::filesystem::path& flash);

    // A number, a letter in quotes, or a name; complains when it is none of them. "command" and "page" have names of
    // their own, all others are codes or screens.
    int Number(const Statement&, std::string_view setting, int otherwise = 0) const;

    const std::vector<std::string>& Screens() const { return ScreenNames; } // by number, "-" where there is none
    const std::map<std::string, int>& Codes() const { return CodeNumbers; }
    int Screen(const std::string& name) const;               // -1: no such screen
    int Page(const std::string& name) const;                 // -1: no such page
    const Statement* Command(const std::string& name) const; // its usual icon and text

private:
    std::vector<std::string> ScreenNames;
    std::map<std::string, int> CodeNumbers, PageNumbers;
    std::vector<Statement> Commands;
};
