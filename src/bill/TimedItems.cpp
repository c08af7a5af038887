#include "bill/TimedItems.h"

#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/system/SystemData.h"

namespace {

// In whole quarters of an hour where the item says so.
int ChargedMinutes(const PluRecord& item, int minutes) {
    enum { QuartersDown = 1, QuartersUp = 2 };
    constexpr int quarter = 15;
    const int down = minutes - minutes % quarter;
    return item.TimerMode == QuartersDown ? down : item.TimerMode == QuartersUp ? down + quarter : minutes;
}

} // namespace

bool Track_StopTimer(TrackRow& row) {
    CPluCursor item;
    if (!row.Timed || !row.TimerRuns || !item.Read(row.Item)) return false;
    const int minutes = ChargedMinutes(item.Record, MinutesSince(row.StartTime, Time_NowHHMM(), true));
    row.Amount = RowAmount(int64_t{minutes} * item.Record.Prices[SystemData.PriceLevel]);
    row.Sequence = static_cast<uint32_t>(minutes / 60 * 100 + minutes % 60); // the timer has stopped
    return true;
}

void Track_StopTimers(TrackRecord& bill, bool onlyMarked) {
    bool stopped = false;
    for (TrackRow& row : Rows(bill)) stopped |= (row.Marked || !onlyMarked) && Track_StopTimer(row);
    if (stopped) Track_Recompute(bill);
}
