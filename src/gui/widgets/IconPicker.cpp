#include "gui/widgets/IconPicker.h"

#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "core/file/UsbDisk.h"
#include "gui/draw/Display.h"
#include "gui/draw/IconFile.h"
#include "gui/lists/Pages.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Modal.h"
#include "gui/widgets/Button.h"
#include "gui/widgets/ZoneText.h"
#include "platform/Thread.h"
#include "zones/Codes.h"
#include "zones/IconPickerZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

using Zones = IconPickerZones;
constexpr uint32_t Slots = Zones::SlotLast - Zones::Slot + 1;
constexpr int LongestFilter = 30;

class IconPicker : public Popup<std::optional<size_t>> {
public:
    explicit IconPicker(std::span<const Path> pictures);

private:
    void On(EventRecord&) override;
    void Filter(const Stringx&);
    void DrawPage();
    void DrawSlot(int slot, int item) const;

    const std::span<const Path> Pictures;
    std::vector<size_t> Shown;
    CellPages Page{Slots, 0};
    const CImage Frame{Icon_File(81)};
    CButton Search;
};

IconPicker::IconPicker(std::span<const Path> pictures) : Pictures(pictures) {
    Screen_LoadLayout(Event, Screens::IconPicker);
    Search.Create({Zones::Search, ScreenLayout_Zone(Zones::Search).Area()});
    Search.Show();
    Filter("");
}

void IconPicker::Filter(const Stringx& typed) {
    Shown = IconPicker_Filter(Pictures, typed);
    Page = {Slots, static_cast<uint32_t>(Shown.size())};
    DrawPage();
}

void IconPicker::DrawPage() {
    Page.Draw([&](int slot, int item) { DrawSlot(slot, item); });
    ScreenLayout_EnableZone(Zones::Previous, Page.HasUp());
    ScreenLayout_EnableZone(Zones::Next, Page.HasDown());
}

void IconPicker::DrawSlot(int slot, int item) const {
    constexpr int margin = 5;
    const Rect box = ScreenLayout_Zone(Zones::Slot + slot).Area();
    ScreenLayout_EnableZone(Zones::Slot + slot, item >= 0);
    App.DrawImage(ClassCApp::ScreenLayer, Frame, box.X0, box.Y0);
    const Path file = item >= 0 ? Pictures[Shown[item]] : Path("");
    const bool isPhoto = file.Right(4).IsSame(".jpg"); // which has no see-through colour
    CTextField label = ZoneText(Zones::Name + slot, Zones::NameInks, Packing::LowHigh);
    label.Weight = 700;
    label.SetText(isPhoto ? file.FileTitle() : Stringx(" ")); // the till's own pictures bear numbers only
    if (item < 0) return;
    Picture_DrawFitted(CImage(file, isPhoto ? PictureKey::None : PictureKey::Corner),
                       {box.X0 + margin, box.Y0 + margin, box.X1 - margin, box.Y1 - margin}, Theme::Panel);
}

void IconPicker::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back: return Close(std::nullopt);
    case ZoneCode::Choose: return Close(Shown[Page.First + event.ZoneIndex - Zones::Slot]);
    case ZoneCode::PageUp: Page.Up(); return DrawPage();
    case ZoneCode::PageDown: Page.Down(); return DrawPage();
    case ZoneCode::Button:
        if (const auto typed = AskText("", "", LongestFilter)) Filter(*typed);
    }
}

} // namespace

std::optional<size_t> IconPicker_Run(std::span<const Path> pictures) { return IconPicker(pictures).Run(); }

std::vector<size_t> IconPicker_Filter(std::span<const Path> pictures, const Stringx& typed) {
    Stringx pattern = Stringx("*") + typed.View() + "*";
    pattern.MakeUpper();
    std::vector<size_t> kept;
    for (size_t i = 0; i < pictures.size(); i++) {
        Stringx name = pictures[i].FileName();
        name.MakeUpper();
        if (name.MatchWildcard(pattern.CStr())) kept.push_back(i);
    }
    return kept;
}

Rect Picture_Fit(Point size, Rect box) {
    const double scale = std::min({1.0, double(box.Width()) / size.X, double(box.Height()) / size.Y});
    const int width = std::max(int(size.X * scale), 1), height = std::max(int(size.Y * scale), 1);
    const Point at{box.X0 + (box.Width() - width) / 2, box.Y0 + (box.Height() - height) / 2};
    return {at.X, at.Y, at.X + width - 1, at.Y + height - 1};
}

void Picture_DrawFitted(const CImage& image, Rect box, Colour ground) {
    if (!image) return;
    Surface picture(image.Width(), image.Height());
    picture.Fill(WholeArea, ground);
    image->DrawTransparent(picture, {0, 0});
    App.StretchFromSurface(picture, WholeArea, ClassCApp::ScreenLayer,
                           Picture_Fit({image.Width(), image.Height()}, box));
}

const std::vector<Path>& UsbPictures::Now() {
    constexpr uint32_t everyMs = 1000;
    if (LastLook && Ticks_Now() - *LastLook <= everyMs) return Files;
    LastLook = Ticks_Now();
    const std::optional<Path> disk = UsbDisk::Find();
    if (!disk) Files.clear();
    if (disk && Files.empty())
        for (const FolderEntry& file : Folder_Entries(*disk + Folder.View() + "*.jpg", Look::Files))
            Files.push_back(file.Full());
    return Files;
}
