#include "bill/TimedItems.h"

#include "bill/ItemPrices.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/system/SystemData.h"

namespace {

constexpr int DayNumbers = 127;

int NumberOfToday() { return 1 + Date_DayNumber(0, 0, 0) % DayNumbers; }

// Below 0 about midnight, when the clock of the till that started the timer is ahead.
int DaysSince(int number) {
    const int days = (NumberOfToday() - number + DayNumbers) % DayNumbers;
    return days > DayNumbers / 2 ? days - DayNumbers : days;
}

// One night a year is an hour longer, one shorter: the guest pays for the time that has passed.
int MinutesRun(const TrackRow& row) {
    constexpr int tillsDiffer = -5; // or a clock was put right just now
    const PackedClock now = Clock_ReadPacked();
    const int minutes = Time_NowMinutes() - (row.StartTime / 100 * 60 + row.StartTime % 100);
    const int days = row.StartDay ? DaysSince(row.StartDay) : minutes < tillsDiffer;
    uint8_t day = 0, month = 0, year = 0;
    Date_AddDays(now.Day, now.Month, now.Year, -days, &day, &month, &year);
    const uint32_t start = year * 10000u + month * 100u + day;
    return std::max(Date_DiffMinutes(start, row.StartTime, Date_TodayYYMMDD(), Time_NowHHMM()), 0);
}

// In whole quarters of an hour where the item says so.
int ChargedMinutes(const PluRecord& item, int minutes) {
    enum { QuartersDown = 1, QuartersUp = 2 };
    constexpr int quarter = 15;
    const int down = minutes - minutes % quarter;
    return item.TimerMode == QuartersDown ? down : item.TimerMode == QuartersUp ? down + quarter : minutes;
}

} // namespace

void Track_StartTimer(TrackRow& row) {
    row.Timed = 1;
    row.Quantity = 1;
    row.StartTime = static_cast<uint16_t>(Time_NowHHMM());
    row.StartDay = NumberOfToday() & DayNumbers;
    row.TimerRuns = 1;
}

int64_t Track_PriceOfTime(TrackRow& row, int32_t perMinute) {
    if (!row.Shared) row.UnitPrice = perMinute;
    return row.TimerRuns ? 0 : int64_t{perMinute} * (row.Sequence / 100 * 60 + row.Sequence % 100);
}

int32_t Track_PricePerMinute(std::span<const TrackRow> line, const PluRecord& item) {
    const TrackRow& row = line[0];
    const bool isOfOtherList = !row.Shared && !row.OfferReason && row.UnitPrice;
    return isOfOtherList ? +row.UnitPrice : +item.Prices[Line_PriceList(line, SystemData.PriceLevel)];
}

bool Track_StopTimer(std::span<TrackRow> line) {
    TrackRow& row = line[0];
    CPluCursor item;
    if (!row.Timed || !row.TimerRuns || !item.Read(row.Item)) return false;
    const int minutes = ChargedMinutes(item.Record, MinutesRun(row));
    const int32_t perMinute = Track_PricePerMinute(line, item.Record);
    if (!row.Shared) row.UnitPrice = perMinute; // the books may be written by a till with another price list
    row.Amount = RowAmount(int64_t{minutes} * perMinute);
    row.Sequence = static_cast<uint32_t>(minutes / 60 * 100 + minutes % 60); // the timer has stopped
    row.StartDay = 0;
    return true;
}

void Track_StopTimers(TrackRecord& bill, bool onlyMarked) {
    bool stopped = false;
    for (int i = 0; i < bill.RowCount; ++i)
        stopped |= (bill.Row[i].Marked || !onlyMarked) && Track_StopTimer(Rows(bill).subspan(i));
    if (stopped) Track_Recompute(bill);
}

TrackRecord Track_AsIfStopped(TrackRecord bill) {
    bill.NoChronology = 1; // nothing of it has happened
    Track_StopTimers(bill, false);
    return bill;
}
