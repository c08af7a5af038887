#include "gui/screen/ScreenLayout.h"

#include "core/Trace.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"

#include <list>

ScreenLayout CurrentLayout;

namespace {

constexpr size_t MostScreens = 300, LongestName = 29;

std::vector<Stringx> ScreenNames;

struct {
    std::optional<ScreenLayout> Layout;
    ScreenOrigin Place;
    std::unique_ptr<Surface> Area;
    Point AreaAt;
} Kept;

// Work goes to and fro between a few screens.
std::list<std::pair<uint16_t, CImage>> RecentGrounds; // the last one first

const CImage& GroundOf(uint16_t screen) {
    constexpr size_t mostKept = 4;
    const auto kept = std::ranges::find(RecentGrounds, screen, &std::pair<uint16_t, CImage>::first);
    if (kept != RecentGrounds.end())
        RecentGrounds.splice(RecentGrounds.begin(), RecentGrounds, kept);
    else
        RecentGrounds.emplace_front(screen, CImage(ScreenFile(screen, ".bmp")));
    if (RecentGrounds.size() > mostKept) RecentGrounds.pop_back();
    return RecentGrounds.front().second;
}

bool Damaged(const Path& path, const char* what) {
    Trace(TraceClass::Display, TraceLevel::Error, "ScreenLayout_Load", "%s: %s", {path, what});
    return false;
}

} // namespace

void ScreenList_Load() {
    ScreenNames.clear();
    RecentGrounds.clear();
    const auto file = File_Read(DataFolder(DataFolders::Images) + "\\LSTALLOC.txt");
    if (!file) return;
    std::vector<Stringx> words =
        Stringx(std::string_view(reinterpret_cast<const char*>(file->data()), file->size())).SplitAny(" \t\r\n");
    std::erase_if(words, [](const Stringx& word) { return word.IsEmpty(); });
    for (size_t i = 1; i < words.size() && ScreenNames.size() < MostScreens; i++) { // the first is a heading
        const std::string_view word = words[i].View();
        ScreenNames.emplace_back(word.substr(0, std::min(word.find(','), LongestName)));
    }
}

Path ScreenFile(uint16_t screen, const char* extension, const Path& folder) {
    if (screen >= ScreenNames.size()) return "";
    return (folder.IsEmpty() ? DataFolder(DataFolders::Images) : folder) + "\\" + ScreenNames[screen].View() +
           extension;
}

bool ScreenLayout_Load(uint16_t screen, ScreenLayout& layout) {
    layout = {};
    const Path path = ScreenFile(screen, ".bin");
    const auto file = path.IsEmpty() ? std::nullopt : File_Read(path);
    if (!file) return Damaged(path, "no such layout");
    if (file->size() < sizeof(LayoutHeader)) return Damaged(path, "cut off");
    std::copy_n(file->begin(), sizeof(LayoutHeader), RoomOf(layout.Header).begin());

    const Bytes zones = Bytes(*file).subspan(sizeof(LayoutHeader));
    const size_t named = layout.Header.Count;
    const size_t count = std::min({named, ScreenLayout::MostZones, zones.size() / sizeof(TouchZone)});
    if (count < named) Damaged(path, "names more zones than it has");
    layout.Zones.resize(count);
    std::copy_n(zones.begin(), count * sizeof(TouchZone), reinterpret_cast<uint8_t*>(layout.Zones.data()));
    return true;
}

void Screen_DrawBackground(int x, int y, int width, int height, uint16_t screen) {
    if (screen < ScreenNames.size())
        App.DrawImage(ClassCApp::ScreenLayer, GroundOf(screen), x, y, {0, 0, width - 1, height - 1});
}

void Screen_DrawById(uint16_t screen) {
    ScreenLayout layout;
    ScreenLayout_Load(screen, layout);
    const LayoutHeader& h = layout.Header;
    Screen_DrawBackground(h.X, h.Y, h.Width, h.Height, screen);
}

void Screen_DrawPart(uint16_t screen, Rect part) {
    App.DrawImage(ClassCApp::ScreenLayer, GroundOf(screen), part.X0, part.Y0, part);
}

TouchZone ScreenLayout_Zone(size_t index) {
    return index < CurrentLayout.Zones.size() ? CurrentLayout.Zones[index] : TouchZone{};
}

void ScreenLayout_EnableZone(size_t index, bool on) {
    if (index < CurrentLayout.Zones.size()) CurrentLayout.Zones[index].On = on;
}

void ScreenLayout_EnableZones(size_t first, size_t last, bool on) {
    if (first >= last || last >= ScreenLayout::MostZones) return;
    for (size_t i = first; i <= last; i++) ScreenLayout_EnableZone(i, on);
}

void ScreenLayout_EnableAll(bool on) {
    for (TouchZone& zone : CurrentLayout.Zones) zone.On = on;
}

uint8_t ScreenLayout_AddZone(bool on, Rect area, uint8_t code, uint8_t arg, uint16_t value) {
    const size_t index = CurrentLayout.Zones.size();
    if (index >= ScreenLayout::MostZones) return ScreenLayout::NoZone;
    TouchZone zone{};
    zone.On = on;
    zone.X0 = area.X0;
    zone.Y0 = area.Y0;
    zone.X1 = area.X1;
    zone.Y1 = area.Y1;
    zone.Code = code;
    zone.Arg = arg;
    zone.Value = value;
    CurrentLayout.Zones.push_back(zone);
    return static_cast<uint8_t>(index);
}

void ScreenLayout_Clear() {
    CurrentLayout = {};
    Origin = {};
}

void Screen_SetOrigin(int x, int y, int width, int height) { Origin = {x, y, width, height}; }
bool Screen_FillsDisplay() { return Origin.Y == 0 && Origin.Width == App.Width(); }
Point Screen_ToLayout(Point at) { return {at.X - Origin.X, at.Y - Origin.Y}; }

bool Screen_PointInLayout(Point at) { // one pixel further than the layout's size
    return Rect{Origin.X, Origin.Y, Origin.X + Origin.Width, Origin.Y + Origin.Height}.Holds(at);
}

void ScreenLayout_Save(bool area, bool layout) {
    Kept.Area.reset();
    if (area) {
        Kept.AreaAt = {Origin.X, Origin.Y};
        Kept.Area = App.SaveArea(ClassCApp::ScreenLayer,
                                 {Origin.X, Origin.Y, Origin.X + Origin.Width - 1, Origin.Y + Origin.Height - 1});
    }
    if (layout) {
        Kept.Layout = CurrentLayout;
        Kept.Place = Origin;
    }
}

void ScreenLayout_Restore() {
    if (Kept.Layout) {
        CurrentLayout = std::move(*Kept.Layout);
        Origin = Kept.Place;
        Kept.Layout.reset();
    }
    if (Kept.Area) App.RestoreArea(*Kept.Area, WholeArea, ClassCApp::ScreenLayer, Kept.AreaAt);
    Kept.Area.reset();
}
