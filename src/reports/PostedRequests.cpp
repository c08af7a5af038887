#include "reports/PostedRequests.h"

#include "bill/EqualSplit.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/Staged.h"
#include "data/keys/Commands.h"
#include "data/system/Alarms.h"
#include "data/system/BusinessDay.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/GenericData.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "journal/Journal.h"
#include "link/Requests.h"
#include "reports/Hooks.h"
#include "reports/ReportMessages.h"
#include "reports/archive/AfterZ.h"
#include "reports/archive/ReportMail.h"
#include "reports/closing/ZClosing.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatLog.h"

namespace {

constexpr uint16_t AllAlarms = 0xFFFF;

void Post(EventRecord& event, Command command) {
    Screen_Post(event, SameScreen, static_cast<uint8_t>(command), 0, static_cast<uint16_t>(event.Value), 0);
}

// Nobody is there to take a paper or to answer a question.
bool CloseUnattended(ReportPeriod period) {
    constexpr int NoticeSeconds = 10;
    if (Track_AnySplitPartOpen()) return false; // guests are paying their shares
    ReportContext run(CSetupList::Of(false), period, ReportKind::Closing);
    if (!run.HasNewData() && NF525_ReadOutOfWork()) return false;
    if (!ZClosing::IsInTurn(period)) return false;
    std::string email;
    {
        ZClosing closing({.Operator = 0, .Period = period, .Prints = false});
        run.Operator = closing.Operator();
        const WaitBox wait(ReportSays::Executing, {Word("Report  ")});
        if (closing.Print() != ZResult::Done) return false;
        if (closing.Close() != ZResult::Done) return false;
        email = closing.TakeMail();
    }
    Report_SendClosingEmail(std::move(email), false); // a closing that has to wait is tried every minute
    Report_ExportAfterZ(run.Operator, period, false, NoticeSeconds);
    if (Report_AutoJournalExportIsOn()) Report_AutoJournalExport(NoticeSeconds);
    return true;
}

void CloseDay() {
    CloseUnattended(ReportPeriod::Day);
    Alarms_ProcessDue();
}

// The other tills begin their numbers anew when they log on again. No sale may be between its number and the books, and
// one that came to them just now still belongs to the old year.
bool BeginFiscalYear() {
    const auto begins = [] {
        return !SalesWait() && NF525_FiscalYearChange() == YearChange::Due && NF525_BeginFiscalYear();
    };
    if (!Till_IsServer()) return begins();
    const bool isDone = PosLink_SetZReportState(true) && begins();
    if (isDone) PosLink_SetLogonGate(false);
    PosLink_SetLogonGate(true);
    PosLink_SetZReportState(false);
    return isDone;
}

// Between two days it can be closed. While one is open, once is enough: the last waiter who signs off would leave the
// notice there, and behind it nothing closes by itself.
bool IsYearToBeTold() {
    static uint32_t toldOn = 0;
    if (BusinessDay_InLateHours()) return false; // the last evening's guests are still there
    const uint32_t today = Date_TodayYYMMDD();
    return std::exchange(toldOn, today) != today || NF525_ReadOutOfWork();
}

// The figures stay: on a till without a server they are the shop's.
void Report_BackupFolder() {
    const WaitBox wait(ReportSays::Executing, {Word("Report Backup")});
    SalesWait();
    const Path reports = DataFolder(DataFolders::Reports);
    const Held held(StatLock);
    if (!Statistics_Rest(held)) return;
    if (auto copy = Staged::Copy(reports + "\\CliTrueReport", reports + "\\CliBackUpReport")) copy->Install();
}

} // namespace

void Report_HandlePostedRequest(EventRecord& event) {
    if (event.KeyId == AllAlarms) {
        for (const AlarmKind kind : {AlarmKind::Macro, AlarmKind::Menu, AlarmKind::Report}) Alarms_Replace(kind);
        return;
    }
    switch (static_cast<AlarmKind>(event.KeyId)) {
    case AlarmKind::Macro: return Post(event, Command::Macro);
    case AlarmKind::Menu: return Post(event, Command::MenuSet);
    case AlarmKind::Report: return event.Value == ReportAlarm::Backup ? Report_BackupFolder() : CloseDay();
    }
}

std::optional<ReportPeriod> Report_DueClosing() {
    const bool isDayDue = ZReport_DailyDue();
    if ((!isDayDue && !ZReport_MonthlyDue()) || Track_AnySplitPartOpen()) return {};
    return isDayDue ? ReportPeriod::Day : ReportPeriod::Month;
}

void Report_CloseWhenDue() {
    if (Till_IsClient() || SystemData_Get().Nf525State != FiscalFault::None) return;
    const bool isMonthDue = ZReport_MonthlyDue();
    const bool day = (ZReport_DailyDue() || isMonthDue) && CloseUnattended(ReportPeriod::Day);
    const bool month = isMonthDue && CloseUnattended(ReportPeriod::Month);
    if (!day && !month) return;
    SystemData_Change([month](auto& data) { data.AutoZNotice = month ? ZNotice::Month : ZNotice::Day; });
}

void Report_ChangeFiscalYear(bool tells) {
    if (Till_IsClient() || SystemData_Get().Nf525State != FiscalFault::None) return;
    const YearChange change = NF525_FiscalYearChange();
    if (change == YearChange::NeedsYearlyZ && tells && IsYearToBeTold()) Tell(ReportSays::NeedsYearlyZ);
    if (change != YearChange::Due || !BeginFiscalYear() || !tells) return;
    Tell(ReportSays::CountersReset);
    Tell(ReportSays::Succeeded, {Word("Document")});
}

bool Report_ResetAfterServerZ(uint8_t kind, uint16_t waiter) {
    // The journal lists what is still open, so it comes before the purge.
    Journal_WriteOpenBills(waiter, static_cast<uint8_t>(1u << kind), Journal::Main);
    StatBatch erased;
    erased.Add(StatOf(waiter, WaiterItem::TracksErased), 1, 0);
    erased.Commit(CSetupList::Of(false), Setup().PosNumber);
    const bool purged = Track_PurgeKind(waiter, kind);
    if (kind < TrackKinds) SystemData_SetNumber(kind, 0);
    Stock().Reload();
    return purged;
}
