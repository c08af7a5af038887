/*
 * Reads the lists of the flash disk that give numbers to names, and turns what a setting says into
 * a number. Codes, pages and screens go through NumberedNames; commands are kept as whole
 * statements, so that their other settings can be asked for too. Nothing changes after the
 * constructor, so a pointer from Command() holds as long as the object.
 */
#include "Names.h"

#include <algorithm>

static std::map<std::string, int> NumberedNames(const std::filesystem::path& path) {
    std::map<std::string, int> numbers;
    for (const Statement& line : Source_Read(path)) {
        // The number is the first word of its line and so lies in Kind. A name given twice keeps
        // its first number.
        const auto number = NumberIn(line.Kind);
        if (!number || line.Words.empty()) {
            Complain(line.At, "a number and a name are expected");
        } else if (!numbers.emplace(line.Word(0), *number).second) {
            Complain(line.At, line.Word(0) + " has a number already");
        }
    }
    return numbers;
}

Names::Names(const std::filesystem::path& flash)
    : CodeNumbers(NumberedNames(flash / "codes.txt")), PageNumbers(NumberedNames(flash / "pages.txt")),
      Commands(Source_Read(flash / "commands.txt")) {
    for (const auto& [name, number] : NumberedNames(flash / "screens.txt")) {
        // Names come in alphabetical order, not by number, so the list grows when needed: number 3
        // in an empty list makes four places, 0 to 2 holding "-".
        if (static_cast<size_t>(number) >= ScreenNames.size()) ScreenNames.resize(number + 1, "-");
        ScreenNames[number] = name;
    }
}

int Names::Screen(const std::string& name) const {
    const auto found = std::find(ScreenNames.begin(), ScreenNames.end(), name);
    return found == ScreenNames.end() ? -1 : static_cast<int>(found - ScreenNames.begin());
}

int Names::Page(const std::string& name) const {
    const auto found = PageNumbers.find(name);
    return found == PageNumbers.end() ? -1 : found->second;
}

const Statement* Names::Command(const std::string& name) const {
    const auto found = std::find_if(Commands.begin(), Commands.end(), [&](auto& line) { return line.Word(0) == name; });
    return found == Commands.end() ? nullptr : &*found;
}

int Names::Number(const Statement& from, std::string_view setting, int otherwise) const {
    const std::string* text = from.Find(setting);
    // A missing setting gives otherwise in silence, an unknown name only after a complaint.
    if (!text) return otherwise;
    if (const auto number = NumberIn(*text)) return *number;
    if (setting == "page") {
        if (const int page = Page(*text); page >= 0) return page;
    }
    if (setting == "command") {
        // A command that is found ends the search; an unknown page or command is still looked for
        // among codes, then screens.
        if (const Statement* command = Command(*text)) return NumberIn(command->Kind).value_or(otherwise);
    }
    if (const auto code = CodeNumbers.find(*text); code != CodeNumbers.end()) return code->second;
    if (const int screen = Screen(*text); screen >= 0) return screen;
    Complain(from.At, "nothing is called " + *text);
    return otherwise;
}
