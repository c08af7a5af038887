/*
 * Keeps today's macros, menus and reports in a list by time and hands each out when its time has
 * come. Alarms_TakeDue makes the list anew when the date is no longer Day, then marks the earliest
 * open alarm of the wanted kinds as done and returns it. Alarms_Replace renews one kind and leaves
 * the others alone. IsDone prevents a second time within the list; for reports, a file carries
 * that across a restart.
 */
#include "data/system/Alarms.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/system/SetupRecord.h"

#include <utility>

namespace {

std::vector<Alarm> Today; // by time
uint32_t Day = 0;         // of that list, yymmdd

// Reports are made once a day, whatever restarts there are: a file keeps the day of the last one.
Path DoneFile(const Alarm& alarm) {
    const int kind = static_cast<int>(alarm.Kind);
    return Path("|t\\Alarm_|i_|i_|4#.don", {DataFolder(DataFolders::Database), kind, alarm.Value, alarm.Time});
}

// The file holds the day as Day has it, so one from an earlier day, or none, means not done.
bool WasDoneToday(const Alarm& alarm) {
    const auto day = File_Read(DoneFile(alarm));
    return day && std::ranges::equal(*day, BytesOf(Day));
}

// The weekday's number is the bit's: 0x08 holds for weekday 3 alone.
bool IsOfToday(uint8_t weekdays) { return weekdays >> Date_TodayWeekDay() & 1; }

void AddMacros(std::vector<Alarm>& alarms) {
    const uint16_t count = Table_Capacity<MacroRecord>();
    MacroRecord macro;
    for (uint16_t n = 1; n <= count; n++) {
        if (Table_Read(n, macro) && macro.Timed && IsOfToday(macro.Weekdays))
            alarms.push_back({AlarmKind::Macro, n, macro.StartTime});
    }
}

void AddMenus(std::vector<Alarm>& alarms) {
    for (const auto& menu : Table<MenuRecord>()) {
        if (menu.Record.Enabled && menu.Record.Automatic && IsOfToday(menu.Record.Weekdays))
            alarms.push_back({AlarmKind::Menu, menu.Number, menu.Record.StartTime});
    }
}

void AddReports(std::vector<Alarm>& alarms) {
    const SetupRecord& setup = Setup();
    if (setup.AutoBackupReport) alarms.push_back({AlarmKind::Report, ReportAlarm::Backup, 0});
    if (setup.JournalKind != JournalType::Timed) return;
    int before = -1;
    for (const int time :
         {+setup.JournalExportTime1, +setup.JournalExportTime2, +setup.JournalExportTime3, +setup.JournalExportTime4}) {
        // Times must rise from field to field. Of 1200, 1800, 1500 and 1800 the first two count;
        // starting from -1 lets midnight, 0, through.
        if (time == NoExportTime || time <= before) continue;
        alarms.push_back({AlarmKind::Report, ReportAlarm::ZRun, static_cast<uint16_t>(time)});
        before = time;
    }
}

std::vector<Alarm> AlarmsOf(AlarmKind kind) {
    std::vector<Alarm> alarms;
    switch (kind) {
    case AlarmKind::Macro: AddMacros(alarms); break;
    case AlarmKind::Menu: AddMenus(alarms); break;
    case AlarmKind::Report: AddReports(alarms); break;
    }
    std::ranges::stable_sort(alarms, {}, &Alarm::Time);
    return alarms;
}

bool HasCome(const Alarm& alarm) { return alarm.Time <= Time_NowHHMM(); }

void Put(AlarmKind kind, bool ofNewDay) {
    std::vector<Alarm> alarms = AlarmsOf(kind);
    const bool isReport = kind == AlarmKind::Report;
    // On a new day a report that is past is done only if its file says so. Everything else that is
    // past counts as done at first.
    for (Alarm& alarm : alarms) alarm.IsDone = isReport && ofNewDay ? WasDoneToday(alarm) : HasCome(alarm);
    const auto next = std::ranges::find_if_not(alarms, HasCome);
    // The menu before the first future one is the one that should be in force. At 1300, with menus
    // at 0800, 1200 and 1800, the one of 1200 becomes due again.
    if (kind == AlarmKind::Menu && next != alarms.begin()) std::prev(next)->IsDone = false;

    std::erase_if(Today, [kind](const Alarm& alarm) { return alarm.Kind == kind; });
    Today.insert(Today.end(), alarms.begin(), alarms.end());
    std::ranges::stable_sort(Today, {}, &Alarm::Time);
}

void MarkDone(Alarm& alarm) {
    alarm.IsDone = true;
    if (alarm.Kind == AlarmKind::Report) File_Replace(DoneFile(alarm), BytesOf(Day));
}

// What fell due before the till was switched on is still done if it is a report; else only the latest menu is.
void BeginDay() {
    // Day is 0 until the first call, which tells a start from a midnight passed while running. It
    // must be set before Put, as WasDoneToday compares the files with it.
    const bool wasOn = std::exchange(Day, Date_TodayYYMMDD()) != 0;
    for (const AlarmKind kind : {AlarmKind::Macro, AlarmKind::Menu, AlarmKind::Report}) Put(kind, true);
    for (Alarm& alarm : Today) // or a macro of midnight would be over before its day is known
        if (wasOn && alarm.Kind == AlarmKind::Macro && alarm.Time == Time_NowHHMM()) alarm.IsDone = false;
}

} // namespace

void Alarms_Replace(AlarmKind kind) { Put(kind, false); }

std::optional<Alarm> Alarms_TakeDue(uint16_t kinds) {
    if (Day != Date_TodayYYMMDD()) BeginDay();
    const auto due = std::ranges::find_if(Today, [kinds](const Alarm& alarm) {
        return static_cast<uint16_t>(alarm.Kind) & kinds && !alarm.IsDone && HasCome(alarm);
    });
    if (due == Today.end()) return {};
    MarkDone(*due);
    return *due;
}

void Alarms_ProcessDue() {
    for (Alarm& alarm : Today)
        if (alarm.Kind == AlarmKind::Report && alarm.Value == ReportAlarm::ZRun && !alarm.IsDone && HasCome(alarm))
            MarkDone(alarm);
}
