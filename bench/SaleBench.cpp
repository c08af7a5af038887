// What the program does between the touch of an item key and the line on the screen, without the click that answers a
// touch.
#include "Shop.h"

#include "data/bill/TrackRecord.h"
#include "data/items/PluRecord.h"
#include "data/keys/KeypadLayout.h"
#include "gui/draw/Display.h"
#include "gui/draw/FontSet.h"
#include "gui/screen/EventRecord.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleCommands.h"

#include <benchmark/benchmark.h>

namespace {

// A sale without a touch screen: the event is filled by hand and the command run directly. TheSale
// keeps references to Event, Bill and Entry, so these are declared before it.
class SalesDesk : Shop {
public:
    explicit SalesDesk(int rows) {
        Fonts_CreateAll(0);
        App.StartDisplay(1024, 768, nullptr);
        Put<WaiterRecord>(1, "Anna", [](auto& waiter) { waiter.Manager = 1; });
        for (uint16_t n = 1; n <= 500; ++n)
            Put<PluRecord>(n, "Verre Sancerre", [](auto& item) { item.Prices[0] = 650; });
        Page.OriginX = 10;
        Page.OriginY = 35;
        Page.VisibleRows = 11;
        Page.RowHeight = 28;
        // The event points to the page in this object, which SaleView is placed by as well.
        Event.KeyLayerPanel = &Page;
        SaleView().Place(Page);
        Bill.CurrentOperator = 1;
        Track_New(Bill, Entry);
        // The rows come from the same touches that are timed later, so the bill is as a real sale
        // leaves it.
        for (int i = 0; i < rows; ++i) Touch();
    }
    ~SalesDesk() { App.StopDisplay(); }

    void Touch() {
        Event.Code = static_cast<uint8_t>(Command::Item);
        // Runs through the items 1 to 500 and starts again: 0 gives 1, 499 gives 500, and 500
        // gives 1.
        Event.KeyId = Next = Next % 500 + 1;
        SaleCommand_Run(TheSale);
    }

    TrackRecord Bill{};

private:
    KeypadLayoutRecord Page{};
    EventRecord Event;
    RegEntry Entry{};
    Sale TheSale{Event, Bill, Entry};
    uint16_t Next = 0;
};

void ItemKey(benchmark::State& state) {
    // One row fewer than asked, so that the timed touch adds the last: with 5, the bill goes from
    // 4 rows to 5.
    SalesDesk desk(static_cast<int>(state.range(0)) - 1);
    const TrackRecord before = desk.Bill;
    for (auto _ : state) {
        desk.Touch();
        state.PauseTiming();
        if (desk.Bill.RowCount != state.range(0)) state.SkipWithError("no line");
        // Without this the bill would grow with each pass. It is copied into the same object,
        // because the sale refers to it, and the copying isn't timed.
        desk.Bill = before;
        state.ResumeTiming();
    }
}
BENCHMARK(ItemKey)->Arg(5)->Arg(200)->Unit(benchmark::kMillisecond);

} // namespace
