#include "handheld/HandheldMenuFile.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "data/records/Groups.h"
#include "gui/draw/BitmapFile.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/ScreenLayout.h"

namespace {

constexpr int Layer = 1;
constexpr uint8_t Buttons = 12, Columns = 3, ButtonWidth = 59, ButtonHeight = 56;

struct [[gnu::packed]] ButtonZone {
    uint8_t On, X1, Y1, X2, Y2, Kind, Number, Unused[2];
};

struct [[gnu::packed]] MenuPage {
    char Number[4];
    union [[gnu::packed]] {
        uint8_t Pixels[512];
        struct [[gnu::packed]] { // of the first page
            uint8_t Version, Unused5[2], Width, Height, Bits, LastPage, ZoneCount, Unused12[2];
            ButtonZone Zones[Buttons];
        };
    };
    uint8_t Spare[16];
};
static_assert(sizeof(MenuPage) == 532);

Path PageFile(std::string_view name) { return DataFolder(DataFolders::Documents) + "\\PIKO\\" + name; }
Path IconFile(int number) { return PageFile(Stringx("G_icon|3#.bmp", {number}).View()); }

void Append(Buffer& file, MenuPage page) {
    Stringx("|4#", {file.size() / sizeof page + 1}).CopyTo(page.Number);
    file.insert(file.end(), BytesOf(page).begin(), BytesOf(page).end());
}

MenuPage HeadPage(size_t width, size_t height, size_t lastPage) {
    MenuPage head{};
    head.Version = 1;
    head.Width = static_cast<uint8_t>(width);
    head.Height = static_cast<uint8_t>(height);
    head.Bits = 8;
    head.LastPage = static_cast<uint8_t>(lastPage);
    head.ZoneCount = Buttons;
    for (uint8_t i = 0; i < Buttons; i++) {
        const uint8_t x = i % Columns * ButtonWidth, y = i / Columns * ButtonHeight;
        head.Zones[i] = {1, x, y, uint8_t(x + ButtonWidth - 1), uint8_t(y + ButtonHeight - 1), 1, uint8_t(i + 1), {}};
    }
    return head;
}

bool HxuMenu_RenderPage(const Path& picture) {
    const Buffer layout = File_Read(PageFile("PikoMenuLayer.bin")).value_or(Buffer());
    const CImage ground(PageFile("PikoMenuLayer.bmp"));
    LayoutHeader header{};
    if (layout.size() < sizeof header || !ground) return false;
    memcpy(&header, layout.data(), sizeof header);
    if (layout.size() < sizeof header + header.Count * sizeof(TouchZone)) return false;
    App.DrawImage(Layer, ground, 0, 0);
    for (uint16_t i = 0; i < header.Count; i++) {
        TouchZone zone{};
        memcpy(&zone, &layout[sizeof header + i * sizeof zone], sizeof zone);
        if (CGroupCursor group; group.Read(i + 1)) HxuMenu_DrawButton(Layer, zone.Area(), zone.Value, group.Record);
    }
    const Path palette = PageFile("pikopalette.pal");
    return App.SaveAreaToFile(Layer, {0, 0, header.Width - 1, header.Height - 1}, picture, PictureFormat::Bmp8, 100,
                              &palette);
}

} // namespace

std::vector<Path> HxuMenu_Icons() {
    std::vector<Path> icons;
    for (const FolderEntry& file : Folder_Entries(PageFile("G_icon*.bmp"), Files)) icons.push_back(file.Full());
    return icons;
}

void HxuMenu_DrawButton(int layer, Rect area, int captionY, const GroupRecord& group) {
    CImage icon;
    if (icon.Load(IconFile(group.HandheldPicture)) || icon.Load(IconFile(0)))
        App.DrawImage(layer, icon, area.X0, area.Y0);
    App.DrawImageTransparent(layer, CImage(PageFile("base.bmp"), PictureKey::Corner), area.X0, area.Y0);
    constexpr int largest = 13;
    const Rect box{area.X0, captionY, area.X1, area.Y1};
    const Stringx name = Text(group.Name);
    const int size = FitSize(name.View(), Face::ArialNarrow, 400, box.Width(), box.Height(), largest);
    DrawInBox(layer, box, name.View(), {{Face::ArialNarrow, size}, 0xFFFFFF, NoColour, 'C', 'C'}, Breaks::Never);
}

std::optional<Buffer> HxuMenu_WritePages(Bytes picture) {
    BmpHeader header;
    MenuPage page{};
    if (picture.size() < sizeof header) return {};
    memcpy(&header, picture.data(), sizeof header);
    const auto width = static_cast<size_t>(header.Width),
               height = static_cast<size_t>(std::abs(int64_t{header.Height}));
    const size_t stride = (width + 3) / 4 * 4;
    if (width == 0 || width > sizeof page.Pixels || picture.size() < header.DataAt + stride * height) return {};

    Buffer file;
    Append(file, HeadPage(width, height, width * height / sizeof page.Pixels + 2));
    size_t fill = 0;
    for (size_t y = 0; y < height; y++) {
        const size_t row = header.Height > 0 ? height - 1 - y : y;
        for (const uint8_t pixel : picture.subspan(header.DataAt + row * stride, width)) {
            page.Pixels[fill++] = pixel;
            if (fill < sizeof page.Pixels) continue;
            Append(file, page);
            fill = 0;
        }
    }
    Append(file, page); // also when nothing is new on it: the handhelds count it
    return file;
}

bool HxuMenu_BuildFile() {
    const Path picture = PageFile("PikoBkg.bmp");
    const auto drawn = HxuMenu_RenderPage(picture) ? File_Read(picture) : std::nullopt;
    File_Delete(picture);
    const auto pages = drawn ? HxuMenu_WritePages(*drawn) : std::nullopt;
    return pages && File_Replace(DataFolder(DataFolders::Import) + "\\HXU_PIKO.HZQ", *pages);
}
