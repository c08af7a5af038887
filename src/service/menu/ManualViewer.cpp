#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "gui/draw/Display.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonSet.h"
#include "service/ServiceMessages.h"
#include "service/menu/Viewers.h"
#include "service/packages/ManualPackage.h"
#include "zones/ManualZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

constexpr Msg Downloading{101, "Downloading new Q7R User-Manual"}, NoManual{103, "Manual not present", 171};

// Each button's value is its zone.
enum Key : uint8_t { Earlier = 1, Later, Back, GoToPage, LeftTop, LeftBottom, RightTop, RightBottom };
constexpr ButtonPlace Keys[] = {{Earlier, Earlier},
                                {Later, Later},
                                {Back, Back, ButtonPlace::Area},
                                {GoToPage, GoToPage, ButtonPlace::Area},
                                {LeftTop, LeftTop, ButtonPlace::Area},
                                {LeftBottom, LeftBottom, ButtonPlace::Area},
                                {RightTop, RightTop, ButtonPlace::Area},
                                {RightBottom, RightBottom, ButtonPlace::Area}};
constexpr uint64_t Bit(Key key) { return 1u << (key - Earlier); }

class ManualViewer : public Screen {
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Turn(EventRecord& event) override {
        if (OperatorKey_Poll() == KeyChange::Changed) Screen_GoTo(event, Screens::Start);
    }

    CImage Picture(const char* half, int page) const { return CImage(Path("|s|s_|3#.jpg", {Prefix, half, page})); }
    void Clear() const;
    void ShowSpread(int left);
    void Zoom(Key);

    Path Prefix;
    int PageCount = 0, Left = 1;
    bool IsZoomed = false;
    TouchZone Spread{}; // the corners of the two pages
    std::optional<ButtonSet> Buttons;
};

void ManualViewer::Enter(EventRecord& event) {
    const bool isHelp = event.ScreenParam == FunctionHelp;
    if (!isHelp && ManualPackage_NeedsUpdate()) WhileShowing(Downloading, "", ManualPackage_DownloadFtp);
    Prefix = Manual_PagePrefix(isHelp ? DataFolder(DataFolders::Documents) + "\\HelpFnz" : Manual_Folder());
    PageCount = static_cast<int>(Folder_Entries(Prefix + "_*.jpg", Files).size());
    event.ScreenParam = 0;
    if (PageCount == 0) {
        Tell(NoManual);
        return Screen_GoTo(event, Screens::Start);
    }
    Spread = ScreenLayout_Zone(ManualZones::Pages);
    Buttons.emplace(Keys);
    Buttons->Show(Bit(Back));
    ShowSpread(1);
}

void ManualViewer::Clear() const {
    App.FillRect(ClassCApp::ScreenLayer, {Spread.X0, Spread.Y0, 2 * Spread.X1 - Spread.X0 - 1, Spread.Value},
                 Theme::Page);
}

// The last page of an odd number has none beside it.
void ManualViewer::ShowSpread(int left) {
    const CImage leftPage = Picture("", left), rightPage = Picture("", left + 1);
    if (!leftPage || (!rightPage && left < PageCount)) return;
    Clear();
    App.DrawImage(ClassCApp::ScreenLayer, leftPage, Spread.X0, Spread.Y0);
    App.DrawImage(ClassCApp::ScreenLayer, rightPage, Spread.X1, Spread.Y1);
    App.Line(ClassCApp::ScreenLayer, {Spread.X1, Spread.Y1}, {Spread.X1, Spread.Value}, 0);
    Left = left;
    IsZoomed = false;

    uint64_t shown = Bit(Back) | Bit(LeftTop) | Bit(LeftBottom) | Bit(RightTop) | Bit(RightBottom);
    if (Left > 1) shown |= Bit(Earlier);
    if (Left + 1 < PageCount) shown |= Bit(Later);
    if (PageCount > 2) shown |= Bit(GoToPage);
    Buttons->Show(shown);
}

void ManualViewer::Zoom(Key key) {
    if (IsZoomed) return ShowSpread(Left);
    const CImage half = Picture(key == LeftTop || key == RightTop ? "UP" : "DN", key < RightTop ? Left : Left + 1);
    IsZoomed = App.DrawImage(ClassCApp::ScreenLayer, half, Spread.X0, Spread.Y0);
}

void ManualViewer::On(EventRecord& event) {
    if (event.Code != EventCode::Button) return;
    switch (const auto key = static_cast<Key>(event.KeyId)) {
    case Earlier: return ShowSpread(Left - 2);
    case Later: return ShowSpread(Left + 2);
    case Back: return Screen_GoTo(event, Screens::Start);
    case GoToPage:
        if (const auto page = AskNumber("Page", 1, PageCount)) ShowSpread(*page % 2 ? *page : *page - 1);
        return;
    default: return Zoom(key);
    }
}

} // namespace

void HelpScreen_Run(EventRecord& event) { ManualViewer().Run(event); }
