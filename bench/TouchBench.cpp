// From a touch to the pixels that answer it: 16 ms at most.
#include "TestRoot.h"
#include "gui/draw/Display.h"
#include "gui/screen/EventRecord.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/Gridx.h"

#include <benchmark/benchmark.h>

namespace {

// Posts one press and polls once, so the time of both is part of what the loops measure.
bool Touched(EventRecord& event, int x, int y) {
    App.Touches.Post({static_cast<int16_t>(x), static_cast<int16_t>(y), TouchPhase::Press});
    return Event_Poll(event);
}

// The touches alternate between x = 50, inside the first box (0 to 92), and x = 150, inside the
// second (100 to 192), so no button is touched twice running.
void Touch_Button(benchmark::State& state) {
    App.StartDisplay(1024, 768, nullptr);
    CButtonBar bar(2);
    bar.Add({.Id = 0, .Box = {0, 0, 92, 63}, .Caption = "Cash"});
    bar.Add({.Id = 1, .Box = {100, 0, 192, 63}, .Caption = "Card"});
    EventRecord event;
    int next = 0;
    for (auto _ : state) {
        if (!Touched(event, 50 + 100 * next, 30) || !bar.Select(event.KeyId)) state.SkipWithError("not touched");
        next = 1 - next;
    }
    App.StopDisplay();
}
BENCHMARK(Touch_Button)->Unit(benchmark::kMillisecond);

// Filling 1000 rows and the first drawing stay outside the measured loop. The touches are 22
// pixels apart: y = 82 for row 1, 522 for row 21, then 60 for row 0. As row stays below
// VisibleRows, no touch is meant for a row further down.
void Touch_GridOf22Rows(benchmark::State& state) {
    App.StartDisplay(1024, 768, nullptr);
    Gridx grid(4);
    grid.AddColumn("", CellType::Number);
    grid.AddColumn("Item", CellType::Text);
    grid.AddColumn("Quantity", CellType::Number);
    grid.AddColumn("Amount", CellType::Amount);
    grid.VisibleRows = 22;
    grid.SetTextColour(0xCCDEFF);
    grid.SetBackColour(0x22427B);
    grid.SelectedInk = 0x332100;
    grid.SelectedBack = 0xDDBD84;
    for (int i = 0; i < 1000; i++) grid.SetRow(i, {i, "Grilled vegetables", i % 7, i * 350});
    grid.Create({10, 50});
    grid.Draw();
    EventRecord event;
    int row = 0;
    for (auto _ : state) {
        row = (row + 1) % 22;
        if (!Touched(event, 100, 60 + 22 * row)) state.SkipWithError("not touched");
        grid.SelectRow();
        grid.Draw();
    }
    App.StopDisplay();
}
BENCHMARK(Touch_GridOf22Rows)->Unit(benchmark::kMillisecond);

} // namespace
