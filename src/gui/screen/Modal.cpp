#include "gui/screen/Modal.h"

#include "gui/draw/Display.h"
#include "gui/widgets/WindowRegistry.h"

namespace {

constexpr int PaceMs = 11;

} // namespace

TickResult BackgroundTurn() { return BackgroundTick(); }

void Pace() {
    if (App.WaitEvents(PaceMs) == ClassCApp::Ending) App.FatalQuit();
}

Modal::Modal(Rect area, int shade, bool keepLayout)
    : Layout(CurrentLayout), Place(Origin), WindowsWereHit(Window_EnableHits(true)) {
    if (shade) {
        Below.SaveAndShade(area, shade);
    } else {
        Below.Save(area);
    }
    if (!keepLayout) ScreenLayout_Clear();
    Touch_Flush();
}

Modal::~Modal() {
    Below.Restore();
    CurrentLayout = std::move(Layout);
    Origin = Place;
    Window_EnableHits(WindowsWereHit);
    Touch_Flush();
}
