/*
 * Reads theme.txt into three tables, for colours, sizes and fonts, and looks names up in them. A
 * name that is missing is complained of and still answered with a value, so that the caller can go
 * on.
 */
#include "Theme.h"

#include <charconv>

static std::optional<Colour> ColourIn(std::string_view text) {
    Colour colour = 0;
    // The length is checked before the six digits are read by position; "#12AB34" gives 0x12AB34.
    if (text.size() != 7 || text[0] != '#') return {};
    const auto [end, fault] = std::from_chars(text.data() + 1, text.data() + 7, colour, 16);
    if (fault != std::errc() || end != text.data() + 7) return {};
    return colour;
}

Theme::Theme(const std::filesystem::path& flash) : File{(flash / "theme.txt").string(), 1} {
    for (const Statement& line : Source_Read(flash / "theme.txt")) {
        const std::string name = line.Word(0), value = line.Word(1);
        if (line.Kind == "colour" && ColourIn(value)) {
            // A name given again takes the later value.
            Colours[name] = *ColourIn(value);
        } else if (line.Kind == "size" && NumberIn(value)) {
            Sizes[name] = *NumberIn(value);
        } else if (line.Kind == "font" && !value.empty()) {
            Fonts[name] = value;
        } else {
            Complain(line.At, "neither \"colour NAME #RRGGBB\" nor \"size NAME NUMBER\" nor \"font NAME FACE\"");
        }
    }
}

Colour Theme::ColourOf(const Origin& at, const std::string& name) const {
    // A colour written out is tried first and needs no line in the theme.
    if (const auto colour = ColourIn(name)) return *colour;
    if (const auto found = Colours.find(name); found != Colours.end()) return found->second;
    Complain(at, "no colour is called " + name);
    return 0;
}

int Theme::Size(const std::string& name) const {
    if (const auto found = Sizes.find(name); found != Sizes.end()) return found->second;
    Complain(File, "no size is called " + name);
    return 1;
}

const std::string& Theme::Font(const std::string& name) const {
    if (const auto found = Fonts.find(name); found != Fonts.end()) return found->second;
    Complain(File, "no font is called " + name);
    // Static, because a reference to it is returned.
    static const std::string none = "Roboto";
    return none;
}
