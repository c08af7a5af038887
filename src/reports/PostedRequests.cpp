#include "reports/PostedRequests.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "data/keys/Commands.h"
#include "data/records/Waiters.h"
#include "data/system/Alarms.h"
#include "data/system/BusinessDay.h"
#include "data/system/Role.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "journal/Journal.h"
#include "reports/closing/ZClosing.h"
#include "reports/stats/ReportDay.h"
#include "reports/stats/StatBatch.h"
#include "sale/bill/TrackStore.h"
#include "sale/stock/StockControl.h"

namespace {

constexpr Msg Executing{19, "Executing |t_wait please.."};
constexpr uint16_t AllAlarms = 0xFFFF;

void Post(EventRecord& event, Command command) {
    Screen_Post(event, SameScreen, static_cast<uint8_t>(command), 0, static_cast<uint16_t>(event.Value), 0);
}

uint16_t FirstManager() {
    for (const auto& waiter : Table<WaiterRecord>()) {
        if (waiter.Record.Manager) return waiter.Number;
    }
    return 0;
}

bool Close(ReportPeriod period) {
    if (!ReportDay_Read(CSetupList::Of(false).Folder)) return false; // nothing was sold
    ZClosing closing({.Operator = FirstManager(), .Period = period});
    return closing.Print() == ZResult::Done && closing.Close() == ZResult::Done;
}

void CloseDay() {
    Close(ReportPeriod::Day);
    Alarms_ProcessDue();
}

void BackUp() {
    const WaitBox wait(Executing, {"Report Backup"});
    const Path reports = DataFolder(DataFolders::Reports);
    Report_BackupFolderAndReset(reports + "\\CliTrueReport", reports + "\\CliBackUpReport");
}

} // namespace

void Report_HandlePostedRequest(Sale& sale) {
    EventRecord& event = sale.Event;
    if (event.KeyId == AllAlarms) {
        for (const AlarmKind kind : {AlarmKind::Macro, AlarmKind::Menu, AlarmKind::Report}) Alarms_Replace(kind);
        return;
    }
    switch (static_cast<AlarmKind>(event.KeyId)) {
    case AlarmKind::Macro: return Post(event, Command::Macro);
    case AlarmKind::Menu: return Post(event, Command::MenuSet);
    case AlarmKind::Report: return event.Value == ReportAlarm::Backup ? BackUp() : CloseDay();
    }
}

void Report_CloseWhenDue() {
    if (!Setup().Server) return;
    const bool day = ZReport_DailyDue() && Close(ReportPeriod::Day);
    const bool month = ZReport_MonthlyDue() && Close(ReportPeriod::Month);
    if (!day && !month) return;
    SystemData_Change([month](auto& data) { data.AutoZNotice = month ? ZNotice::Month : ZNotice::Day; });
}

bool Report_ResetAfterServerZ(uint8_t kind, uint16_t waiter) {
    // The journal lists what is still open, so it comes before the purge.
    if (!Till_IsServer()) {
        Giornale_WriteOpenBills(waiter, Date_TodayYYMMDD(), static_cast<uint32_t>(Time_NowHHMM()),
                                static_cast<uint8_t>(1u << kind), Journal::Main);
        StatBatch erased;
        erased.Add(StatOf(waiter, WaiterItem::TracksErased), 1, 0);
        erased.Commit(CSetupList::Of(false, StatSite::Shop), Setup().PosNumber);
    }
    const bool purged = Track_PurgeKind(waiter, kind);
    if (kind < TrackKinds) SystemData_SetNumber(kind, 0);
    if (Till_IsClient()) Stock().Reload();
    return purged;
}
