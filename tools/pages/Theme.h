// The look of everything that is drawn: flash/theme.txt holds colours, sizes and fonts under their names.
#pragma once

#include "Source.h"
#include "core/Types.h"

#include <map>

class Theme {
public:
    explicit Theme(const std::filesystem::path& flash);

    bool HasColour(const std::string& name) const { return Colours.contains(name); }
    Colour ColourOf(const Origin&, const std::string& name) const; // a name or "#RRGGBB"
    int Size(const std::string& name) const;
    const std::string& Font(const std::string& name) const; // "Roboto Condensed, Bold"

    const std::map<std::string, Colour>& AllColours() const { return Colours; }
    const std::map<std::string, int>& AllSizes() const { return Sizes; }

private:
    Origin File;
    std::map<std::string, Colour> Colours;
    std::map<std::string, int> Sizes;
    std::map<std::string, std::string> Fonts;
};
