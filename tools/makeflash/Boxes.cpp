/*
 * Makes the files of the message boxes. For each statement in boxes.txt a page is read and two
 * files are added to the disk: a binary layout with the places of the text and the buttons, and a
 * picture of the box. Both come from the same page, so a change there reaches the two together.
 */
#include "Makers.h"

#include "gui/screen/MsgBox.h"

#include <algorithm>

static BoxRect ZoneCalled(const Page& page, const char* name) {
    const auto found =
        std::find_if(page.Elements.begin(), page.Elements.end(), [&](auto& one) { return one.Name == name; });
    if (found == page.Elements.end()) return Complain(page.Head.At, std::string("has no ") + name), BoxRect{};
    const Rect& area = found->Place;
    return {static_cast<uint16_t>(area.X0), static_cast<uint16_t>(area.Y0), static_cast<uint16_t>(area.X1),
            static_cast<uint16_t>(area.Y1)};
}

// Only the first place in text= is used; without one, the complaint is followed by an empty
// rectangle.
static Buffer BoxLayout(const Page& page, const Painter& painter) {
    const auto text = Places_In(page.Head.Get("text"));
    if (!text) Complain(page.Head.At, "text= is no place");
    const Rect lines = text ? text->All[0] : Rect{};
    MsgBoxLayout layout{.X = static_cast<uint16_t>(page.Area.X0),
                        .Y = static_cast<uint16_t>(page.Area.Y0),
                        .TextLeft = static_cast<uint16_t>(lines.X0),
                        .FirstLine = static_cast<uint16_t>(lines.Y0),
                        .TextRight = static_cast<uint16_t>(lines.X1),
                        .TextBottom = static_cast<uint16_t>(lines.Y1),
                        .Yes = ZoneCalled(page, "Yes"),
                        .No = ZoneCalled(page, "No"),
                        .TextColour = painter.Look.ColourOf(page.Head.At, "sheet"),
                        .Reserved = {}};
    // Both iterators must point into layout itself, so this relies on BytesOf giving a view and
    // not a copy.
    return {BytesOf(layout).begin(), BytesOf(layout).end()};
}

static Canvas BoxPicture(const Page& page, const Statement& line, const Painter& painter) {
    constexpr int headHeight = 84, sign = 64;
    const int width = page.Area.Width(), height = page.Area.Height();
    const auto colour = [&](const std::string& name) { return painter.Look.ColourOf(line.At, name); };
    const int radius = painter.Look.Size("tile-radius");
    const std::string face = line.Get("face");
    Canvas canvas(width, height);
    // Each fill covers part of the one before: a frame 2 pixels wide, the face colour inside it,
    // and the page colour from row 2 + 84 = 86 down.
    canvas.Fill({0, 0, width - 1, height - 1}, colour("digit"), radius);
    canvas.Fill({2, 2, width - 3, height - 3}, colour(face), radius - 2);
    canvas.Fill({2, 2 + headHeight, width - 3, height - 3}, colour("page"), radius - 2);
    // The fill before rounds all four corners; this one squares the upper two, so that the head
    // ends in a straight edge.
    canvas.Fill({2, 2 + headHeight, width - 3, 2 + headHeight + radius}, colour("page"));
    if (!Icon_Exists(line.Get("icon"))) Complain(line.At, "no icon is called " + line.Get("icon"));
    // Centred in the head, the icon starts at row 2 + (84 - 64) / 2 = 12.
    Icon_Draw(canvas.Pen(), (width - sign) / 2, 2 + (headHeight - sign) / 2, line.Get("icon"), sign,
              colour(face == "warn" ? "inkt" : "white"));
    for (const Element& element : page.Elements) painter.Paint(canvas, element);
    return canvas;
}

void Make_Boxes(const Sources& from, FlashDisk& disk) {
    for (const Statement& line : Source_Read(from.Flash / "boxes.txt")) {
        const auto page =
            std::make_shared<Page>(Page_Read(from.Flash / "boxes" / (line.Word(0) + ".txt"), from.Flash / "parts"));
        const std::string file = "Icone/Msg/" + line.Kind + "_MsgBkg", text = SourceText(line) + SourceText(*page);
        // Both functions hold their own copies of page and line but only a reference to from,
        // which must outlive them.
        disk.Add(file + ".bin", text, [=, &from] { return BoxLayout(*page, from.Paint); });
        disk.Add(file + ".bmp", text, [=, &from] {
            return BoxPicture(*page, line, from.Paint).Transparent(from.Paint.Look.ColourOf(line.At, "black"));
        });
    }
}
