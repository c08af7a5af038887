/*
 * Turns the named elements of a page into zones and checks that these can be used. Zones_Of goes
 * through the elements in order and has ZoneOf work out each one: place first, then the numbers
 * from Names, then colours, which PutColour writes over fields already filled. Zones_Check reads
 * the finished list together with the places in the elements. Each zone points to its element, so
 * the page has to stay alive and unchanged meanwhile.
 */
#include "Zones.h"

#include <algorithm>
#include <array>

// What only holds numbers, or the place of a button that the program makes itself, must not take touches.
static bool TakesTouches(const Element& element) {
    constexpr std::array made{"button", "toggle", "area", "par", "box"};
    // The word "off", from the source or put in by Page_Read, switches an element off whatever its
    // kind.
    if (std::find(element.Words.begin(), element.Words.end(), "off") != element.Words.end()) return false;
    return std::find(made.begin(), made.end(), element.Kind) == made.end();
}

// Colours lie in the fields of a zone in a form that differs from screen to screen: "xy0=LH:white".
// The form says where red, green and blue stand in the two numbers, high byte first.
struct ColourForm {
    const char *Name, *First, *Second;
};
constexpr ColourForm Forms[] = {{"HL", "-R", "GB"}, {"LH", "GB", "-R"}, {"H8", "RG", "-B"}, {"L8", "-B", "RG"}};

static uint16_t BytesOfColour(const char* letters, Colour colour) {
    // A "-" gives a zero byte. For the form LH and the colour 0x123456 the letters GB make 0x3456
    // and -R makes 0x0012.
    const auto byte = [&](char letter) {
        switch (letter) {
        case 'R': return colour >> 16 & 0xFF;
        case 'G': return colour >> 8 & 0xFF;
        case 'B': return colour & 0xFF;
        default: return Colour{0};
        }
    };
    return static_cast<uint16_t>(byte(letters[0]) << 8 | byte(letters[1]));
}

template<class A, class B>
static void PutColour(const Element& from, const char* setting, const Theme& theme, A& a, B& b) {
    const std::string* text = from.Find(setting);
    if (!text) return;
    const auto parts = Split(*text, ':');
    for (const ColourForm& form : Forms) {
        if (parts.size() != 2 || parts[0] != form.Name) continue;
        const Colour colour = theme.ColourOf(from.At, parts[1]);
        // With "sv" and "cv" the first field is one byte, so HL and L8 fit there: the byte cut off
        // is zero.
        a = static_cast<A>(BytesOfColour(form.First, colour));
        b = static_cast<B>(BytesOfColour(form.Second, colour));
        return;
    }
    Complain(from.At, *text + " is not FORM:COLOUR with one of the forms HL, LH, H8, L8");
}

static Zone ZoneOf(const Element& from, const Page& page, const Names& names, const Theme& theme) {
    Rect place = from.Place;
    if (!from.HasSize) place.X1 = place.Y1 = 0;
    // A box keeps width and height where others keep the far corner; that is why only its near
    // corner is moved below.
    if (from.Kind == "box") place = {place.X0, place.Y0, place.Width(), place.Height()};
    const bool enabled = TakesTouches(from);
    if (!enabled) { // the program draws there, and counts from the corner of the screen
        place.X0 += page.Area.X0;
        place.Y0 += page.Area.Y0;
        // On a page whose corner is 100,50 a box at 10,20 of 30x40 becomes 110,70,30,40.
        if (from.HasSize && from.Kind != "box") {
            place.X1 += page.Area.X0;
            place.Y1 += page.Area.Y0;
        }
    }
    const auto number = [&](const char* setting, int otherwise) {
        return static_cast<uint16_t>(names.Number(from, setting, otherwise));
    };
    // A letter key sends what stands on it, a Greek or Russian one as shops with such letters store it.
    std::string letter;
    // The first code page that knows the letter wins.
    for (const char* codePage : {"CP1252", "CP1253", "CP1251"})
        if (from.Kind == "letter" && letter.empty()) letter = TerminalText(from.Get("text"), codePage);
    if (from.Kind == "letter" && letter.size() != 1) Complain(from.At, from.Get("text") + " is no letter of the till");
    // A setting in the source wins over what was worked out above. Value falls back on "picture",
    // and Sub on the byte of the letter, made unsigned so that é gives 233.
    Zone zone{.From = &from,
              .Enabled = enabled,
              .X0 = number("x0", place.X0),
              .Y0 = number("y0", place.Y0),
              .X1 = number("x1", place.X1),
              .Y1 = number("y1", place.Y1),
              .Code = static_cast<uint8_t>(number("code", 0)),
              .Sub = static_cast<uint8_t>(number("sub", letter.empty() ? 0 : static_cast<uint8_t>(letter[0]))),
              .Value = number("value", names.Number(from, "picture"))};
    PutColour(from, "xy0", theme, zone.X0, zone.Y0);
    PutColour(from, "xy1", theme, zone.X1, zone.Y1);
    // This and the next line both write Value; when both settings are given, "cv" stays.
    PutColour(from, "sv", theme, zone.Sub, zone.Value);
    PutColour(from, "cv", theme, zone.Code, zone.Value);
    return zone;
}

std::vector<Zone> Zones_Of(const Page& page, const Names& names, const Theme& theme) {
    std::vector<Zone> zones;
    for (const Element& element : page.Elements) {
        if (element.Name.empty()) continue;
        // The setting moves nothing, it only states the place expected: zone=5 on the fourth named
        // element, whose index is 3, is complained of.
        const int place = names.Number(element, "zone", static_cast<int>(zones.size()));
        if (place != static_cast<int>(zones.size())) {
            Complain(element.At, element.Name + " is zone " + std::to_string(zones.size()) +
                                     ", but the till looks for it at " + std::to_string(place));
        }
        zones.push_back(ZoneOf(element, page, names, theme));
    }
    return zones;
}

static bool Covers(const Rect& above, const Rect& below) {
    // Edges may be shared, so two equal places cover each other.
    return above.X0 <= below.X0 && above.Y0 <= below.Y0 && above.X1 >= below.X1 && above.Y1 >= below.Y1;
}

void Zones_Check(const Page& page, const std::vector<Zone>& zones, const Names& names) {
    constexpr size_t mostZones = 200;
    if (zones.size() > mostZones) Complain(page.Head.At, "has more than 200 zones");

    bool hasWayOut = page.Head.Find("exit");
    for (const Zone& zone : zones) {
        if (!zone.Enabled) continue;
        const Element& from = *zone.From;
        // Measured on the element, since the fields of the zone can hold colours. Places count
        // from the corner of the page and take in their last dot, so X1 may be at most Width() -
        // 1.
        if (!from.HasSize || from.Place.X0 < 0 || from.Place.Y0 < 0 || from.Place.X1 >= page.Area.Width() ||
            from.Place.Y1 >= page.Area.Height()) {
            Complain(from.At, from.Name + " does not lie on the page");
        }
        for (const Zone& earlier : zones) {
            if (&earlier == &zone) break;
            if (earlier.Enabled && Covers(earlier.From->Place, from.Place)) {
                Complain(from.At,
                         from.Name + " can't be touched: " + earlier.From->Name + " lies over it and comes first");
                break;
            }
        }
        // codes.txt has to name Leave, Confirm and Back, or at() throws.
        for (const char* way : {"Leave", "Confirm", "Back"}) hasWayOut |= names.Codes().at(way) == zone.Code;
    }
    if (!hasWayOut) Complain(page.Head.At, "has no way out");
}
