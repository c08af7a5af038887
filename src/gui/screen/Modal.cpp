/*
 * Runs the turns that every modal loop shares and keeps the screen below intact while something
 * lies over it. A Modal's constructor and destructor mirror each other, so Modals must close in
 * the reverse order of opening.
 */
#include "gui/screen/Modal.h"

#include "gui/draw/Display.h"
#include "gui/screen/News.h"
#include "gui/widgets/WindowRegistry.h"

#include <algorithm>

namespace {

constexpr int PaceMs = 11;
TickResult Unheard = TickResult::Nothing;
int OpenModals = 0;

} // namespace

TickResult BackgroundTurn() {
    const TickResult tick = BackgroundTick();
    // The highest result is kept, so a quiet turn does not wipe out news that came while a box ran
    // its own loop. Background_News hands it out once.
    Unheard = std::max(Unheard, tick);
    if (OpenModals) StatusBar.Refresh();
    return tick;
}

TickResult Background_News() {
    BackgroundTurn();
    return std::exchange(Unheard, TickResult::Nothing);
}

void Pace() {
    if (App.WaitEvents(PaceMs) == ClassCApp::Ending) App.FatalQuit();
}

Modal::Modal(Rect area, int shade, bool keepsTouches)
    : Layout(CurrentLayout), Place(Origin), KeepsTouches(keepsTouches) {
    // Saved before shading, so that the restored picture is not dimmed.
    Below.Save(area);
    if (shade) App.ShadeArea(ClassCApp::ScreenLayer, area == WholeArea ? StatusBar.Below() : area, true, shade);
    if (!KeepsTouches) {
        ScreenLayout_Clear();
        CoveredBefore = Window_CoverAll();
    }
    WindowsWereHit = Window_EnableHits(true);
    OpenModals++;
    Touch_ChangeScreen();
    Touch_Flush();
}

Modal::~Modal() {
    OpenModals--;
    Below.Restore();
    StatusBar.Redraw(); // it may be older there than what it last showed
    CurrentLayout = std::move(Layout);
    Origin = Place;
    if (!KeepsTouches) Window_Uncover(CoveredBefore);
    Window_EnableHits(WindowsWereHit);
    Touch_ChangeScreen();
    Touch_Flush();
}
