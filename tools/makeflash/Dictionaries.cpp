/*
 * Turns dictionary.txt into one dictionary for each language, and finds out which language a till
 * is using. Make_Dictionaries registers the files, and Dictionary writes them section by section,
 * measuring messages on the way. The chosen language is also written as Language.dic with the same
 * bytes as its own dictionary. Language_OfTerminal depends on this, because it recognises the
 * language by comparing the contents.
 */
#include "Makers.h"

struct DictionaryFile {
    const char* Language; // as in flash/captions
    const char* File;
};
constexpr DictionaryFile Files[] = {{"English", "English"}, {"French", "Française"}, {"Italian", "ITALIANO"}};

// Choosing a language on the till copies its dictionary. The pictures follow when the flash disk is made next.
std::string Language_OfTerminal(const std::filesystem::path& root) {
    const auto folder = root / "Flash Disk" / "Q7R" / "LANGUAGE";
    if (!std::filesystem::exists(folder / "Language.dic")) return "English";
    const Buffer chosen = FileBytes(folder / "Language.dic");
    // The first dictionary with equal bytes decides. If none is equal, or Language.dic isn't
    // there, the answer is English.
    for (const auto& [language, file] : Files) {
        const auto own = folder / (std::string(file) + ".dic");
        if (std::filesystem::exists(own) && FileBytes(own) == chosen) return language;
    }
    return "English";
}

static std::string TextIn(const std::string& language, const Statement& line) {
    // English is a setting of the line, French its first word and Italian its second.
    return language == "English" ? line.Get("english") : line.Word(language == "French" ? 0 : 1);
}

// Both lines of a message stand in a box of this width, in the till's largest letters.
static void CheckMessage(const Statement& line, const std::string& text, const Painter& painter) {
    constexpr int width = 672, size = 42;
    // An underscore parts the lines of a message, and "|t" takes no width: "Total_|tPaid" is
    // measured as "Total" and as "Paid".
    for (std::string part : Split(text, '_')) {
        for (size_t at; (at = part.find("|t")) != std::string::npos;) part.erase(at, 2);
        if (Text_Width(part, {painter.Look.Font("caption"), size}) > width)
            Complain(line.At, "\"" + part + "\" doesn't fit");
    }
}

static Buffer Dictionary(const std::vector<Statement>& lines, const std::string& language, const Painter& painter) {
    std::string file;
    // Holds from one section line to the next, so entries outside Diz_Msg are not measured.
    bool isMessage = false;
    for (const Statement& line : lines) {
        const std::string text = TextIn(language, line);
        // Sections are handled first, as the rule of two words is meant for entries alone.
        if (line.Kind == "section") {
            isMessage = line.Word(0) == "Diz_Msg";
            file += "[" + line.Word(0) + "]\r\n";
        } else if (line.Words.size() != 2) {
            // An entry with the wrong number of words is reported and left out. One whose text is
            // empty is left out without a complaint.
            Complain(line.At, "a French and an Italian text are expected");
        } else if (!text.empty()) {
            if (isMessage) CheckMessage(line, text, painter);
            file += TerminalText(line.Kind) + "\t" + TerminalText(text) + "\r\n";
        }
    }
    return {file.begin(), file.end()};
}

void Make_Dictionaries(const Sources& from, FlashDisk& disk) {
    // The makers share these lines instead of each holding a copy.
    const auto lines = std::make_shared<std::vector<Statement>>(Source_Read(from.Flash / "dictionary.txt"));
    std::string text;
    // The source covers all languages, so a change to any line makes every dictionary anew.
    for (const Statement& line : *lines) text += SourceText(line);
    for (const auto& [language, file] : Files) {
        const auto make = [=, &from, language = language] { return Dictionary(*lines, language, from.Paint); };
        disk.Add("LANGUAGE/" + std::string(file) + ".dic", text, make);
        if (language == from.Paint.Words.Chosen()) disk.Add("LANGUAGE/Language.dic", text, make);
    }
}
