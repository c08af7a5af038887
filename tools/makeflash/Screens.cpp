#include "Makers.h"

#include "pages/Zones.h"

#include <memory>

static void Put16(Buffer& to, int number) {
    to.push_back(static_cast<uint8_t>(number));
    to.push_back(static_cast<uint8_t>(number >> 8));
}

static Buffer LayoutFile(const Page& page, const std::vector<Zone>& zones) {
    Buffer file;
    for (const int number : {page.Area.X0, page.Area.Y0, page.Area.Width(), page.Area.Height()}) Put16(file, number);
    file.push_back(0);
    Put16(file, static_cast<int>(zones.size()));
    for (const Zone& zone : zones) {
        file.push_back(zone.Enabled);
        for (const int number : {zone.X0, zone.Y0, zone.X1, zone.Y1}) Put16(file, number);
        file.push_back(zone.Code);
        file.push_back(zone.Sub);
        Put16(file, zone.Value);
    }
    return file;
}

Canvas Page_Paint(const Page& page, const Painter& painter) {
    Canvas canvas(page.Area.Width(), page.Area.Height());
    const std::string ground = page.Head.Get("ground", "page");
    canvas.Fill({0, 0, canvas.Width() - 1, canvas.Height() - 1}, painter.Look.ColourOf(page.Head.At, ground));
    if (page.Area.Width() == 1024 && page.Area.Height() == 768) {
        canvas.Fill({0, 0, 1023, 24}, painter.Look.ColourOf(page.Head.At, "black")); // the status band
    }
    for (const Element& element : page.Elements) painter.Paint(canvas, element);
    return canvas;
}

void Make_Screens(const Sources& from, FlashDisk& disk) {
    std::string list = "Screens\n";
    for (const std::string& name : from.Numbers.Screens()) list += name + "\n";
    disk.Add("Img/LSTALLOC.txt", list, [list] { return Buffer(list.begin(), list.end()); });

    for (const auto& path : SourcesIn(from.Flash / "screens")) {
        const auto page = std::make_shared<Page>(Page_Read(path, from.Flash / "parts"));
        const std::string file = "Img/" + page->Name(), text = SourceText(*page);
        disk.Add(file + ".bin", text, [=, &from] {
            const auto zones = Zones_Of(*page, from.Numbers, from.Paint.Look);
            Zones_Check(*page, zones, from.Numbers);
            return LayoutFile(*page, zones);
        });
        // A screen without a picture leaves what was there before it.
        if (page->Head.Get("ground") == "none") continue;
        disk.Add(file + ".bmp", text, [=, &from] { return Page_Paint(*page, from.Paint).Opaque(0); });
    }
}
