/*
 * Makes the parts of the popup menus: a bitmap for each line of popups.txt and, where the line has
 * text=, a .cfg file beside it that tells where and how the text is written. Make_Popups derives
 * both from the same line, but the picture gets a copy without the first word, while the settings
 * read the line unchanged.
 */
#include "Makers.h"

// One number a line; the reader takes a line end as it is.
static Buffer Settings(const Statement& line, const Painter& painter) {
    const auto places = Places_In(line.Get("text"));
    // A bare point is not enough, as the width and height are written too. Without an area the
    // file comes out empty, after a complaint.
    if (!places || !places->HaveSize) return Complain(line.At, "text= is no area"), Buffer{};
    constexpr int impact = 3;
    const Rect& text = places->All[0];
    const std::string values[] = {std::to_string(impact),
                                  line.Get("size"),
                                  std::to_string(painter.Look.ColourOf(line.At, "white")),
                                  std::to_string(text.X0),
                                  std::to_string(text.Y0),
                                  std::to_string(text.Width()),
                                  std::to_string(text.Height()),
                                  "L"};
    std::string file;
    int key = 1;
    // The key is the position in the list, from 1 on, so a value put in between would renumber
    // those behind it.
    for (const std::string& value : values) file += std::to_string(key++) + "=" + value + "\n";
    return {file.begin(), file.end()};
}

static Buffer PartPicture(const Statement& line, const Painter& painter) {
    const Point size = SizeIn(line);
    const auto colour = [&](const std::string& name) { return painter.Look.ColourOf(line.At, name); };
    Canvas canvas(size.X, size.Y);
    canvas.Fill({0, 0, size.X - 1, size.Y - 1}, colour(line.Get("face")));
    // A single row of pixels at the lower edge, painted over the face.
    canvas.Fill({0, size.Y - 1, size.X - 1, size.Y - 1}, colour("page"));
    if (const std::string icon = line.Get("icon"); !icon.empty()) {
        // The icon is at most 28 high, less in a lower part: a part of 100x40 has it at 36, 6.
        const int side = std::min(size.Y, 28);
        Icon_Draw(canvas.Pen(), (size.X - side) / 2, (size.Y - side) / 2, icon, side, colour("white"));
    }
    return canvas.Opaque(colour("black"));
}

void Make_Popups(const Sources& from, FlashDisk& disk) {
    for (const Statement& line : Source_Read(from.Flash / "popups.txt")) {
        const std::string file = "Icone/PopupMenu/" + line.Kind + "/" + line.Word(0), text = SourceText(line);
        Statement picture = line;
        // The first word names the file; once it is gone, SizeIn finds the size in its place.
        picture.Words.erase(picture.Words.begin());
        disk.Add(file + ".bmp", text, [=, &from] { return PartPicture(picture, from.Paint); });
        if (line.Find("text")) disk.Add(file + ".cfg", text, [=, &from] { return Settings(line, from.Paint); });
    }
}
