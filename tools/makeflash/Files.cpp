/*
 * Makes the remaining files of the flash disk: the folder configuration, status bar, log windows,
 * backgrounds and handheld palette, and copies the fonts and a schema. Make_Files reads the source
 * lists at once and registers a maker for each file, which runs when the disk is written. Makers
 * therefore hold copies of their lines or share a page, and refer to the Sources, which must still
 * exist then. Small functions above it each build the bytes of one kind of file.
 */
#include "Makers.h"

#include "core/file/DataFolders.h"
#include "gui/screen/LogWindowFile.h"
#include "gui/screen/StatusBarFile.h"

#include <algorithm>

static Buffer Config(const std::vector<Statement>& folders) {
    const std::string root = "\\Flash Disk\\Q7R";
    // The record starts as zeros, and the copies below add no closing zero themselves. A path must
    // be shorter than its field to stay closed.
    ConfigRecord config{};
    std::ranges::copy(root, config.Root);
    for (const Statement& line : folders) {
        // The kind of a line is the folder's number. Text that is no number becomes -1 and fails
        // the same test as a number out of range.
        const int number = NumberIn(line.Kind).value_or(-1);
        if (number < 0 || number >= static_cast<int>(DataFolders::Count)) {
            Complain(line.At, "there is no such folder");
        } else {
            std::ranges::copy(root + "\\" + line.Word(0), config.Folders[number]);
        }
    }
    Buffer file;
    Append(file, config);
    return file;
}

static Buffer StatusBarItems(const std::vector<Statement>& items) {
    Buffer file;
    // The items are written in the order of their lines, with no count before them. A setting that
    // is missing is written as 0.
    for (const Statement& line : items) {
        const auto number = [&](const char* setting) { return NumberIn(line.Get(setting, "0")).value_or(0); };
        Append(file, StatusBarFileItem{.Kind = static_cast<uint8_t>(NumberIn(line.Kind).value_or(0)),
                                       .Width = static_cast<uint16_t>(number("width")),
                                       .Colour = static_cast<uint8_t>(number("colour")),
                                       .Picture = static_cast<uint16_t>(number("picture"))});
    }
    return file;
}

static Buffer LogLayout(const Statement& line, const Theme& theme) {
    const auto number = [](const std::string& text) { return static_cast<uint16_t>(NumberIn(text).value_or(0)); };
    // Both settings hold two numbers with a comma, such as "40,60": front gives 40 for X and back
    // gives 60 for Y.
    const auto window = Split(line.Get("window"), ','), first = Split(line.Get("line"), ',');
    Buffer file;
    Append(file, LogWindowLayout{.X = number(window.front()),
                                 .Y = number(window.back()),
                                 .LineX = number(first.front()),
                                 .LineY = number(first.back()),
                                 .VisibleRows = static_cast<uint8_t>(number(line.Get("rows"))),
                                 .RowHeight = number(line.Get("height")),
                                 .Ground = theme.ColourOf(line.At, line.Get("ground")),
                                 .Ink = theme.ColourOf(line.At, line.Get("ink")),
                                 .Font = static_cast<uint8_t>(number(line.Get("font"))),
                                 .Width = number(line.Get("width"))});
    return file;
}

// Each background gets a picture, and a layout as well if there is something to find on it by
// name.
static void AddBackgrounds(const Sources& from, FlashDisk& disk) {
    for (const auto& path : SourcesIn(from.Flash / "backgrounds")) {
        const auto page = std::make_shared<Page>(Page_Read(path, from.Flash / "parts"));
        disk.Add(page->Name() + ".bmp", SourceText(*page),
                 [=, &from] { return Page_Paint(*page, from.Paint).Opaque(0); });
        // Pages without a named element have no layout. That includes a page with no elements at
        // all, since all_of is true for an empty list.
        if (std::ranges::all_of(page->Elements, &std::string::empty, &Element::Name)) continue;
        disk.Add(page->Name() + ".bin", SourceText(*page),
                 [=, &from] { return LayoutFile(*page, Zones_Of(*page, from.Numbers, from.Paint.Look)); });
    }
}

// The colours of the handhelds' screens: evenly spread, with a step more of green.
static Buffer HandheldPalette() {
    constexpr uint32_t steps = 6, greens = 7;
    Buffer file;
    // The file begins with the number of colours, 6 * 7 * 6 = 252.
    Append(file, steps * greens * steps);
    // Blue changes fastest and red slowest. For i = 50 red is 50 / 42 = 1 step (51), green is 50 /
    // 6 % 7 = 1 step (42) and blue is 50 % 6 = 2 steps (102), which gives 0x332A66. The last one,
    // 251, is white.
    for (uint32_t i = 0; i < steps * greens * steps; i++)
        Append(file,
               Colour{i / (steps * greens) * 51 << 16 | i / steps % greens * 255 / (greens - 1) << 8 | i % steps * 51});
    return file;
}

void Make_Files(const Sources& from, FlashDisk& disk) {
    const auto text = [](const std::vector<Statement>& lines) {
        std::string all;
        for (const Statement& line : lines) all += SourceText(line);
        return all;
    };
    const auto folders = Source_Read(from.Flash / "folders.txt"), items = Source_Read(from.Flash / "statusbar.txt");
    // The same lines serve twice: the folders are created on the disk, and config.cfg tells their
    // full paths.
    for (const Statement& line : folders) disk.AddFolder(line.Word(0));
    disk.Add("Cfg/config.cfg", text(folders), [=] { return Config(folders); });
    disk.Add("Img/StatusBar.bin", text(items), [=] { return StatusBarItems(items); });
    // Each line describes one log window, and its kind is the name of the file.
    for (const Statement& line : Source_Read(from.Flash / "logwindow.txt"))
        disk.Add("Icone/" + line.Kind + ".bin", SourceText(line),
                 [=, &from] { return LogLayout(line, from.Paint.Look); });
    AddBackgrounds(from, disk);
    // The palette has no source text, so it is made anew when the common files or the language
    // change, or when it is gone from the disk.
    disk.Add("Doc/PIKO/pikopalette.pal", "", HandheldPalette);

    for (const auto& font : std::filesystem::directory_iterator(from.Flash / "fonts")) {
        // Copy reads the font right away, so a file that can't be read is reported before anything
        // is written.
        disk.Copy("Fonts/" + font.path().filename().string(), font.path());
    }
    disk.Copy("Cfg/EJ/q7rej.xsd", from.Flash / "schemas/q7rej.xsd");
    // PDF documents ask for a font with even columns by this name.
    disk.Copy("Fonts/DroidSansMono.ttf", "/usr/share/fonts/truetype/hack/Hack-Regular.ttf");
}
