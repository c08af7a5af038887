#include "bill/TimedItems.h"

#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/system/SystemData.h"

namespace {

int MinutesRun(int start) {
    constexpr int tillsDiffer = -5;                                   // or a clock was put right just now
    const uint32_t today = Date_TodayYYMMDD(), yesterday = today - 1; // day 0 is the last of the month before
    const int now = Time_NowHHMM(), minutes = Date_DiffMinutes(today, start, today, now);
    return minutes < tillsDiffer ? Date_DiffMinutes(yesterday, start, today, now) : std::max(minutes, 0);
}

// In whole quarters of an hour where the item says so.
int ChargedMinutes(const PluRecord& item, int minutes) {
    enum { QuartersDown = 1, QuartersUp = 2 };
    constexpr int quarter = 15;
    const int down = minutes - minutes % quarter;
    return item.TimerMode == QuartersDown ? down : item.TimerMode == QuartersUp ? down + quarter : minutes;
}

} // namespace

int64_t Track_PriceOfTime(TrackRow& row, int32_t perMinute) {
    if (!row.Shared) row.UnitPrice = perMinute;
    return row.TimerRuns ? 0 : int64_t{perMinute} * (row.Sequence / 100 * 60 + row.Sequence % 100);
}

bool Track_StopTimer(TrackRow& row) {
    CPluCursor item;
    if (!row.Timed || !row.TimerRuns || !item.Read(row.Item)) return false;
    const int minutes = ChargedMinutes(item.Record, MinutesRun(row.StartTime));
    const bool isOfOtherList = !row.Shared && row.UnitPrice;
    const int32_t perMinute = isOfOtherList ? +row.UnitPrice : item.Record.Prices[SystemData.PriceLevel];
    row.Amount = RowAmount(int64_t{minutes} * perMinute);
    row.Sequence = static_cast<uint32_t>(minutes / 60 * 100 + minutes % 60); // the timer has stopped
    return true;
}

void Track_StopTimers(TrackRecord& bill, bool onlyMarked) {
    bool stopped = false;
    for (TrackRow& row : Rows(bill)) stopped |= (row.Marked || !onlyMarked) && Track_StopTimer(row);
    if (stopped) Track_Recompute(bill);
}
