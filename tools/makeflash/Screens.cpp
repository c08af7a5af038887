/*
 * Makes two files from each page in flash/screens: a .bin with the touch zones and a .bmp with the
 * painted page, and also the list of screen names. Make_Screens reads the pages at once, while
 * zones and pictures are worked out in closures that share the page. Zones pass Zones_Check before
 * LayoutFile turns them into bytes.
 */
#include "Makers.h"

#include "gui/screen/ScreenLayout.h"
#include "pages/Zones.h"

#include <memory>

// The header carries the page's place, its size and the number of records; the records follow in
// the order of the zones. Numbers in the header are cut to 16 bits.
Buffer LayoutFile(const Page& page, const std::vector<Zone>& zones) {
    const LayoutHeader header{.X = static_cast<uint16_t>(page.Area.X0),
                              .Y = static_cast<uint16_t>(page.Area.Y0),
                              .Width = static_cast<uint16_t>(page.Area.Width()),
                              .Height = static_cast<uint16_t>(page.Area.Height()),
                              .Reserved = 0,
                              .Count = static_cast<uint16_t>(zones.size()),
                              .Flag = 0};
    Buffer file;
    Append(file, header);
    for (const Zone& zone : zones) {
        // The braces set everything to zero, so a field that isn't assigned below has a fixed
        // value in the file.
        TouchZone record{};
        record.On = zone.Enabled;
        record.X0 = zone.X0;
        record.Y0 = zone.Y0;
        record.X1 = zone.X1;
        record.Y1 = zone.Y1;
        record.Code = zone.Code;
        record.Arg = zone.Sub;
        record.Value = zone.Value;
        Append(file, record);
    }
    return file;
}

Canvas Page_Paint(const Page& page, const Painter& painter) {
    Canvas canvas(page.Area.Width(), page.Area.Height());
    const std::string ground = page.Head.Get("ground", "page");
    canvas.Fill({0, 0, canvas.Width() - 1, canvas.Height() - 1}, painter.Look.ColourOf(page.Head.At, ground));
    if (page.Area.Width() == 1024 && page.Area.Height() == 768) {
        // Rows 0 to 24, on full pages only. It comes before the elements, so one that lies there
        // covers the band.
        canvas.Fill({0, 0, 1023, 24}, painter.Look.ColourOf(page.Head.At, "black")); // the status band
    }
    // Later elements cover earlier ones, so their order on the page matters.
    for (const Element& element : page.Elements) painter.Paint(canvas, element);
    return canvas;
}

void Make_Screens(const Sources& from, FlashDisk& disk) {
    std::string list = "Screens\n";
    // The names come from the numbering, not from the files found in the folder below.
    for (const std::string& name : from.Numbers.Screens()) list += name + "\n";
    disk.Add("Img/LSTALLOC.txt", list, [list] { return Buffer(list.begin(), list.end()); });

    for (const auto& path : SourcesIn(from.Flash / "screens")) {
        // Both closures hold the page through the shared pointer, which keeps it alive after this
        // round of the loop without copying it.
        const auto page = std::make_shared<Page>(Page_Read(path, from.Flash / "parts"));
        const std::string file = "Img/" + page->Name(), text = SourceText(*page);
        disk.Add(file + ".bin", text, [=, &from] {
            const auto zones = Zones_Of(*page, from.Numbers, from.Paint.Look);
            Zones_Check(*page, zones, from.Numbers);
            return LayoutFile(*page, zones);
        });
        // A screen without a picture leaves what was there before it.
        if (page->Head.Get("ground") == "none") continue;
        disk.Add(file + ".bmp", text, [=, &from] {
            Canvas canvas = Page_Paint(*page, from.Paint);
            const Rect edge{0, 0, canvas.Width() - 1, canvas.Height() - 1};
            // Anything lower than the full 768 rows counts as a popup and gets an edge, drawn last
            // so that no element hides it.
            const bool isPopup = canvas.Height() < 768;
            if (isPopup) canvas.Frame(edge, from.Paint.Look.ColourOf(page->Head.At, "line"), 0);
            return canvas.Opaque(0);
        });
    }
}
