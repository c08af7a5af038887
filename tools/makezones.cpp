// Writes zones/*.h: names for all that the sources of the flash disk number, so that no screen counts zones.
// Needs no library, so that the till can be compiled before anything is drawn.
#include "pages/Zones.h"

#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

// A header that stays the same keeps its time, and nothing is compiled anew.
static void WriteIfNew(const fs::path& path, const std::string& text) {
    // A file that is not there yet reads as empty text, and so differs from what is to be written.
    std::ostringstream old;
    old << std::ifstream(path).rdbuf();
    if (old.str() != text) std::ofstream(path) << text;
}

static std::string Begin(const std::string& source) {
    return "// Made from flash/" + source + ".\n#pragma once\n\n#include <cstdint>\n\n";
}

// A hyphen is dropped and makes the next letter a capital, as the start of the word does:
// "dark-grey" becomes "DarkGrey".
static std::string CamelCase(const std::string& words) {
    std::string name;
    bool capital = true;
    for (const char letter : words) {
        if (letter != '-') name += capital ? static_cast<char>(toupper(letter)) : letter;
        capital = letter == '-';
    }
    return name;
}

// The enum stands in a struct, so its names need that struct's name in front, yet turn into
// integers without a cast. A number too big for the type stops the compiler, as 256 would with
// uint8_t.
static std::string EnumOfNames(const std::string& name, const char* type, const std::string& members) {
    return "struct " + name + " {\n    enum : " + type + " {\n" + members + "    };\n};\n";
}

static std::string Member(const std::string& name, int number) {
    return "        " + name + " = " + std::to_string(number) + ",\n";
}

// A grid is named by its first and its last zone.
static std::string ZoneNames(const Page& page) {
    std::string members;
    // Counts as Zones_Of does, nameless elements left out, so a number here is the index of the
    // zone there. A grid of 12 cells called Key after two zones gives Key = 2, KeyLast = 13 and
    // Count = 14.
    int number = 0;
    for (const Element& element : page.Elements) {
        if (element.Name.empty()) continue;
        if (element.Cell == 0) members += Member(element.Name, number);
        if (element.Cells > 1 && element.Cell == element.Cells - 1) members += Member(element.Name + "Last", number);
        number++;
    }
    return members + Member("Count", number);
}

static void WritePages(const fs::path& flash, const fs::path& out, const char* folder, const char* suffix, bool check) {
    const Names names(flash);
    const Theme theme(flash);
    for (const auto& entry : fs::directory_iterator(flash / folder)) {
        if (entry.path().extension() != ".txt") continue;
        const Page page = Page_Read(entry.path(), flash / "parts");
        const std::string name = entry.path().stem().string();
        if (page.Name() != name) Complain(page.Head.At, "the file is called " + name);
        if (check) {
            if (names.Screen(name) < 0) Complain(page.Head.At, "screens.txt has no " + name);
            // The zones point into page.Elements, so page has to outlive them unchanged.
            Zones_Check(page, Zones_Of(page, names, theme), names);
        }
        WriteIfNew(out / (name + suffix + ".h"), Begin(std::string(folder) + "/" + name + ".txt") +
                                                     EnumOfNames(name + suffix, "uint8_t", ZoneNames(page)));
    }
}

static void WriteNumbers(const fs::path& flash, const fs::path& out) {
    const Names names(flash);
    std::string screens, codes;
    // The index is the number of the screen, so the gaps marked "-" are passed over but still
    // counted.
    for (size_t i = 0; i < names.Screens().size(); i++) {
        if (names.Screens()[i] != "-") screens += Member(names.Screens()[i], static_cast<int>(i));
    }
    for (const auto& [name, code] : names.Codes()) codes += Member(name, code);
    WriteIfNew(out / "Screens.h", Begin("screens.txt") + EnumOfNames("Screens", "uint16_t", screens));
    WriteIfNew(out / "Codes.h", Begin("codes.txt") + EnumOfNames("ZoneCode", "uint8_t", codes));
}

static void WriteTheme(const fs::path& flash, const fs::path& out) {
    const Theme theme(flash);
    std::ostringstream text;
    text << Begin("theme.txt") << "namespace Theme {\n";
    for (const auto& [name, colour] : theme.AllColours()) {
        // Leading zeros fall away without changing the value: 0x00FF00 is written as 0xFF00.
        // std::dec has to come back, or the sizes below would be written in hex.
        text << "constexpr uint32_t " << CamelCase(name) << " = 0x" << std::hex << std::uppercase << colour << std::dec
             << ";\n";
    }
    for (const auto& [name, size] : theme.AllSizes()) {
        // The ending keeps a size apart from a colour of the same name.
        text << "constexpr int " << CamelCase(name) << "Size = " << size << ";\n";
    }
    text << "} // namespace Theme\n";
    WriteIfNew(out / "Theme.h", text.str());
}

int main(int count, char** arguments) {
    if (count != 3) {
        fprintf(stderr, "makezones FLASH FOLDER: writes the names of everything in FLASH as headers into FOLDER\n");
        return 2;
    }
    const fs::path flash = arguments[1], out = arguments[2];
    // Has to come before the writing, since ofstream makes no folders; a folder that is there
    // already is no failure.
    fs::create_directories(out);
    WriteNumbers(flash, out);
    WriteTheme(flash, out);
    WritePages(flash, out, "screens", "Zones", true);
    WritePages(flash, out, "keypads", "Keys", false);
    // Complaints stop nothing on the way, so the headers are written even then, and the exit code
    // tells the caller.
    return Complaints() ? 1 : 0;
}
