/*
 * Makes a window file and a picture for each keyboard in keyboards.txt. Both come from the same
 * page, so the keys that are seen and the zones that are touched agree. WindowFile writes a
 * header, then one record for each zone, then a KeyboardText. Make_Keyboards registers the pair
 * once for each language named in the line, and the disk runs the makers later.
 */
#include "Makers.h"

#include "gui/widgets/WindowRegistry.h"
#include "pages/Zones.h"

// Where the typed text stands in the window, and what may be typed.
struct [[gnu::packed]] KeyboardText {
    uint16_t Left, Top, Right, Bottom;
    uint8_t Longest, LowestLetter, HighestLetter;
};
// Four numbers of two bytes and three of one make 11. Without packing the struct would take 12,
// and the file would no longer fit.
static_assert(sizeof(KeyboardText) == 11);

constexpr uint16_t CentredOnScreen = 65535;

static WindowHeader HeaderOf(const Page& page, const Painter& painter) {
    const Rect& area = page.Area;
    const auto colour = [&](const char* setting) {
        return painter.Look.ColourOf(page.Head.At, page.Head.Get(setting));
    };
    WindowHeader header{};
    header.Type = 'K';
    header.X0 = static_cast<uint16_t>(area.X0);
    header.Y0 = static_cast<uint16_t>(area.Y0);
    // X1 is normally the left edge plus the width, such as 100 + 300 = 400. A centred window has
    // no left edge yet, so X1 is the width alone, and the same goes for Y1.
    header.X1 = static_cast<uint16_t>(area.Width() + (header.X0 == CentredOnScreen ? 0 : area.X0));
    header.Y1 = static_cast<uint16_t>(area.Height() + (header.Y0 == CentredOnScreen ? 0 : area.Y0));
    // The room is fixed, and WindowFile complains when the page has more zones than this.
    header.ZoneRoom = 60;
    header.Back = colour("ground");
    header.Ink = colour("ink");
    header.Font = static_cast<uint8_t>(NumberIn(page.Head.Get("font")).value_or(0));
    header.Visible = header.Modal = 1;
    return header;
}

static KeyboardText TextOf(const Page& page) {
    const auto places = Places_In(page.Head.Get("text"));
    if (!places) Complain(page.Head.At, "text= is no place");
    const Rect box = places ? places->All[0] : Rect{};
    // The page called Letters takes up to 99 characters from the space upwards. Any other takes up
    // to 20, and digits alone.
    const bool hasLetters = page.Name() == "Letters";
    return {static_cast<uint16_t>(box.X0),
            static_cast<uint16_t>(box.Y0),
            static_cast<uint16_t>(box.X1),
            static_cast<uint16_t>(box.Y1),
            static_cast<uint8_t>(hasLetters ? 99 : 20),
            static_cast<uint8_t>(hasLetters ? ' ' : '0'),
            static_cast<uint8_t>(hasLetters ? 255 : '9')};
}

static Buffer WindowFile(const Page& page, const Sources& from) {
    WindowHeader header = HeaderOf(page, from.Paint);
    // The zones are gathered apart because the header stands before them in the file but gets its
    // count while they are made.
    Buffer zones;
    for (const Zone& zone : Zones_Of(page, from.Numbers, from.Paint.Look)) {
        WindowZone record{};
        record.On = 1;
        // A key from 10 to 19 is written as 9 to 20.
        record.X0 = static_cast<uint16_t>(zone.X0 - 1); // the edges of a window's zone can't be touched
        record.Y0 = static_cast<uint16_t>(zone.Y0 - 1);
        record.X1 = static_cast<uint16_t>(zone.X1 + 1);
        record.Y1 = static_cast<uint16_t>(zone.Y1 + 1);
        record.Arg = zone.Sub;
        record.Value = zone.Value;
        Append(zones, record);
        header.ZoneCount++;
    }
    if (header.ZoneCount > header.ZoneRoom) Complain(page.Head.At, "has too many keys");
    Buffer file;
    Append(file, header);
    file.insert(file.end(), zones.begin(), zones.end());
    // This follows the last zone directly, so where it begins depends on ZoneCount and not on
    // ZoneRoom.
    Append(file, TextOf(page));
    return file;
}

void Make_Keyboards(const Sources& from, FlashDisk& disk) {
    for (const Statement& line : Source_Read(from.Flash / "keyboards.txt")) {
        // The page is read once for each line and shared by the makers of all its languages.
        const auto page = std::make_shared<Page>(
            Page_Read(from.Flash / "keyboards" / (line.Word(0) + ".txt"), from.Flash / "parts", &line));
        // The files of the languages differ just in their path, as page and painter are the same
        // for all.
        for (const std::string& language : Split(line.Get("languages"), ',')) {
            const std::string file = "Icone/Keyb/" + language + "/Keyboard_" + line.Kind, text = SourceText(*page);
            disk.Add(file + ".bin", text, [=, &from] { return WindowFile(*page, from); });
            disk.Add(file + ".bmp", text, [=, &from] {
                // The elements are painted on an empty canvas, without a ground. The gaps between
                // the keys thus come out pure white, while smoothed edges are mixed with black.
                Canvas canvas(page->Area.Width(), page->Area.Height());
                for (const Element& element : page->Elements) from.Paint.Paint(canvas, element);
                return canvas.Transparent(from.Paint.Look.ColourOf(line.At, "black"));
            });
        }
    }
}
