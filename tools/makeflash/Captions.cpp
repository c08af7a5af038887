/*
 * Reads the captions of all languages at once and looks up English texts in them. The constructor
 * fills one map for each file in the captions folder, and In searches the map of the language
 * asked for. A missing language or text is reported through Complain, and work goes on so that one
 * run can find more faults.
 */
#include "Captions.h"

#include <algorithm>

Captions::Captions(const std::filesystem::path& flash, const std::string& language)
    : Language(language), Names{"English"} {
    for (const auto& entry : std::filesystem::directory_iterator(flash / "captions")) {
        const std::string name = entry.path().stem().string();
        Names.push_back(name);
        for (const Statement& line : Source_Read(entry.path())) Words[name][line.Kind] = line.Word(0);
    }
    // A folder is listed in no certain order, so the names are sorted.
    std::sort(Names.begin(), Names.end());
    if (std::find(Names.begin(), Names.end(), language) == Names.end()) {
        Complain({(flash / "captions").string()}, "no captions in " + language);
    }
}

// Figures and signs are the same everywhere.
static bool IsWord(const std::string& text) {
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    // Two letters side by side make a word: "OK" must be translated, "7" and "A4" stay as they
    // are.
    return std::adjacent_find(text.begin(), text.end(), [&](char a, char b) { return isLetter(a) && isLetter(b); }) !=
           text.end();
}

const std::string& Captions::In(const std::string& language, const std::string& english, const Origin& at) const {
    // The result may be the caller's own string, so that string must live as long as the reference
    // is used.
    if (language == "English" || !IsWord(english)) return english;
    const auto& words = Words.at(language);
    if (const auto found = words.find(english); found != words.end()) return found->second;
    Complain(at, language + ".txt has no words for \"" + english + "\"");
    return english;
}
