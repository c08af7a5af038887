#include "service/diag/DiagPage.h"

#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "gui/draw/Display.h"
#include "service/Interval.h"

namespace {

constexpr Point PictureSize{800, 480};
constexpr Rect BackOnPicture{700, 385, 790, 475};
constexpr int FlashMs = 50;

// Until step says that it is over, or the time is.
bool Loop(int ms, const std::function<bool()>& step) {
    const Interval time(static_cast<uint32_t>(ms));
    return RunModal([&]() -> std::optional<bool> {
        if (step()) return true;
        if (ms != Forever && time.HasPassed()) return false;
        return {};
    });
}

} // namespace

CDiagPage::CDiagPage(int fontSize) : ZonePage({App.Width(), App.Height()}, {Face::Arial, fontSize}) { Repaint(); }

CDiagPage::CDiagPage(const char* picture) : CDiagPage() {
    PictureCorner = {(Width() - PictureSize.X) / 2, (Height() - PictureSize.Y) / 2};
    SetPicture(CImage(DataRoot() + "\\Cfg\\" + picture), PictureCorner);
    AddSpot(BackOnPicture, [this] { Leave(); });
    Repaint();
}

void CDiagPage::Publish() { App.RestoreArea(Canvas, WholeArea, ClassCApp::ScreenLayer, {}); }

void CDiagPage::Answer(const DiagZone& zone) {
    if (zone.Beeps) Buzzer_Click();
    if (zone.Flashes && !zone.Latches) Flash(zone.Place, FlashMs);
}

void CDiagPage::AddBack(int frame) {
    AddZone({{Width() - 90, Height() - 50, Width() - 10, Height() - 10}, "BACK", [this] { Leave(); }, frame});
}

Rect CDiagPage::OnPicture(Rect part) const {
    const auto [x, y] = PictureCorner;
    return {part.X0 + x, part.Y0 + y, part.X1 + x, part.Y1 + y};
}

void CDiagPage::AddSpot(Rect spot, std::function<void()> pressed) {
    AddZone({.Place = OnPicture(spot), .Pressed = std::move(pressed), .Frame = 0});
}

void CDiagPage::Run(const std::function<void()>& eachTurn) {
    DrawZones();
    Loop(Forever, [&] {
        Point at;
        const TouchPhase phase = Touch_Read(at);
        HandlePointer(at, phase);
        if (eachTurn) eachTurn();
        App.Keys.Clear();
        return IsLeft;
    });
    IsLeft = false;
}

bool CDiagPage::WaitTouch(int ms) {
    Touch_Flush();
    return Loop(ms, [] {
        App.Keys.Clear();
        Point at;
        return Touch_Read(at) == TouchPhase::Press;
    });
}

bool CDiagPage::WaitUntil(int ms, int everyMs, const std::function<bool()>& isDone) {
    Interval look(static_cast<uint32_t>(everyMs));
    return isDone() || Loop(ms, [&] {
               Touch_Flush();
               App.Keys.Clear();
               return look.IsDue() && isDone();
           });
}

void CDiagPage::Pause(int ms) {
    WaitUntil(ms, ms, [] { return false; });
}

// On a copy of the page, which stays as it is. The boxes stand below the text, side by side.
size_t CDiagPage::Choose(const Stringx& text, int y, Colour ink, std::vector<DiagZone> boxes) {
    constexpr int room = 220, gap = 300;
    CDiagPage over;
    y = std::min(y, Height() - room);
    Canvas.Blit(over.Canvas, {0, 0, Width() - 1, y - 1}, {});
    const int top = over.PrintCentred(text, y, ink);

    int x = Width() + gap;
    for (const DiagZone& box : boxes) x -= box.Place.Width() + gap;
    x /= 2;
    size_t chosen = 0;
    for (size_t i = 0; i < boxes.size(); i++) {
        DiagZone& box = boxes[i];
        box.Place = {x, top, x + box.Place.X1, top + box.Place.Y1};
        box.Frame = 4;
        box.Pressed = [&, i] { chosen = i, over.Leave(); };
        x = box.Place.X1 + gap;
        over.AddZone(box);
    }
    over.Run();
    return chosen;
}

void CDiagPage::ShowNotice(const Stringx& text, int y) {
    Choose(text, y, DiagColour::Bad,
           {{.Place = {0, 0, 224, 50}, .Text = "Touch here to terminate", .Fill = Theme::Bad}});
}

bool CDiagPage::AskYesNo(const Stringx& text, int y, Colour ink) {
    constexpr Rect size{0, 0, 200, 100};
    return Choose(text, y, ink,
                  {{.Place = size, .Text = "Yes", .Fill = Theme::Ok},
                   {.Place = size, .Text = "No", .Fill = Theme::Bad}}) == 0;
}

bool DiagConfirm_FullScreen(const Stringx& question) { return CDiagPage().AskYesNo(question, 100); }
