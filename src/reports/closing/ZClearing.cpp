#include "reports/closing/ZClearing.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/TrackIndex.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/StepNote.h"
#include "data/bill/BillNumbers.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Justificatifs.h"
#include "data/records/TrackSetups.h"
#include "data/system/Role.h"
#include "fiscal/files/GenericData.h"
#include "journal/store/Maintenance.h"
#include "print/fiscal/FiscalJobs.h"
#include "reports/Hooks.h"
#include "reports/archive/ReportArchive.h"
#include "reports/archive/XmlExport.h"
#include "reports/booking/Deposits.h"
#include "reports/stats/StatUpkeep.h"

namespace {

Path RunFile() { return DataFolder(DataFolders::Reports) + "\\ZReport.run"; }

bool Reach(ZRun& run, ZRun::Step next) {
    run.Next = next;
    return ZRun_Remember(run);
}

// A full card or disk doesn't keep the period open: the fiscal archive holds its documents.
void File(const ZRun& run) {
    if (!run.IsFiled) return;
    const Path image = run.HasImage ? Report_ImageFile(run.Operator) : Path();
    if (!Report_BackupToStorageCard({run.Number, run.Date, run.Period}, Report_ScreenFile(), image))
        SystemData_SetDbModified(true); // then a backup is tried behind the closing, and tells what is wrong
    if (!Till_IsClient() && Report_XmlExportEnabled()) Report_WriteXmlFile(run.Operator, run.Number, run.Period);
}

bool ResetDay() {
    const int32_t deposits = Deposits_Cash();
    const bool isAnyDivided = Track_AnySplitPartOpen(true); // its parts would go together with those of another table
    SystemData.CounterSales = 0;
    return SystemData_ClearDayFields() && SystemData_Change([=](SystemDataRecord& data) {
               data.DrawerCashTotal = -deposits; // they come in again with the bills
               data.DayClosed = 1;
               if (!isAnyDivided) data.SplitSerial = 1;
           });
}

bool Clear(const ZRun& run) {
    const CSetupList list = CSetupList::Of(run.Training);
    const bool isDay = run.Period == ReportPeriod::Day;
    if (!Report_ClearStatistics(list, run.Period, run.ReportedAt)) return false;
    if (run.Training) return true;
    // What a server's till counts as its own is in the shop's report, too. It may be a client again one day.
    const CSetupList own = CSetupList::Of(false, StatSite::Till);
    if (Till_IsServer() && !Report_ClearStatistics(own, run.Period, run.ReportedAt)) return false;
    if (!Deposits_EndPeriod(run.Period)) return false;
    if (Till_IsClient()) { // its counters follow those of its server
        if (run.Period != ReportPeriod::Shifts && !NF525_WriteOutOfWork(run.Period)) return false;
    } else if (!SystemData_SetCounter32(run.Number, run.Period)) {
        return false;
    }
    return !isDay || ResetDay();
}

// One that can't be exported stays, and goes with the next closing.
ZCleared EndJournal(const ZRun& run, bool wasInterrupted) {
    using namespace JournalExported;
    if (!run.EndsJournal) return ZCleared::Done;
    if (!run.Training) Justificatif_ClearRecords();
    if (wasInterrupted && Journal_IsEmpty(run.Export.Store)) return ZCleared::Done; // it has begun anew already
    const uint8_t status = Journal_ExportPeriod(run.Export);
    if (status == NoCopy || status == NoXml) return ZCleared::JournalStays;
    return status & NotCopiedOut ? ZCleared::JournalNotCopied : ZCleared::Done;
}

// The next bill takes the number behind the highest one that is open.
uint16_t HighestOpenBill(int kind) {
    constexpr uint16_t OfEachTill = 1000;
    uint16_t highest = 0;
    for (const TrackSummary& bill : TrackIndex_CollectKinds(static_cast<uint8_t>(1 << kind))) {
        const uint16_t number = bill.Number;
        if (kind == HotelKind && number / OfEachTill == Setup().PosNumber)
            highest = std::max<uint16_t>(highest, number % OfEachTill);
        if (kind != HotelKind && number <= LastTable) highest = std::max(highest, number);
    }
    return highest;
}

void BeginDay() {
    constexpr uint8_t ByZReport = 1;
    for (const auto& track : Table<TrackSetupRecord>()) {
        const int kind = track.Number - 1;
        if (kind < TrackKinds && track.Record.AutoTrackId && track.Record.TrackIdReset == ByZReport)
            SystemData_SetNumber(kind, HighestOpenBill(kind));
    }
    DrawerTextLabel_ClearFreeLabels();        // the exported journal has named them
    if (!Till_Linked()) Stock().EmptyDaily(); // a server has told its tills already
    if (Till_IsClient()) ClientDayEnded();
    Files_Delete(DataFolder(DataFolders::Reports) + "\\*.tmp");
    Chrono_DeleteKind(AllChronoKinds);
    Documents_ResetCounters(CounterReset::ProbeOnly);
}

} // namespace

bool ZRun_IsFiscal(ReportPeriod period, bool training) {
    return !training && period != ReportPeriod::Shifts && !Till_IsClient();
}

ZRun ZRun_Plan(const ZOrder& order, uint32_t number) {
    ZRun run{};
    run.Period = order.Period;
    run.Training = order.Training;
    run.Operator = order.Operator;
    run.Number = number;
    run.Date = Date_TodayYYMMDD();
    run.EndsJournal = order.Journal && order.Period == ReportPeriod::Day && Setup().JournalKind != JournalType::None;
    if (!run.EndsJournal) return run;
    const uint32_t counted = Till_IsClient() ? number - 1 : number;
    run.Export = order.Training ? Journal_PlanExport(Journal::Training, 0) : Journal_PlanExport(Journal::Main, counted);
    return run;
}

bool ZRun_Remember(ZRun& run) { return Record_Save(RunFile(), run); }

void ZRun_Forget() { StepNote_Drop(RunFile()); }

std::optional<ZRun> ZRun_Interrupted() {
    ZRun run;
    return StepNote_Load(RunFile(), run) ? std::optional(run) : std::nullopt;
}

ZCleared Report_ClearAfterZ(ZRun& run, bool wasInterrupted) {
    if (run.Next == ZRun::Step::Filing) {
        File(run);
        if (!Reach(run, ZRun::Step::Clearing)) return ZCleared::Failed;
    }
    // What was deleted must stay so, before the next step says that it is.
    if (run.Next == ZRun::Step::Clearing &&
        !(Clear(run) && TheDisk().FlushVolume(CSetupList::Of(run.Training).Folder.View()) >= 0 &&
          Reach(run, ZRun::Step::Journal)))
        return ZCleared::Failed;
    ZCleared journal = ZCleared::Done;
    if (run.Next == ZRun::Step::Journal) {
        journal = EndJournal(run, wasInterrupted);
        if (!Reach(run, ZRun::Step::Rest)) return ZCleared::Failed;
    }
    if (run.Period == ReportPeriod::Day && !run.Training) BeginDay();
    ZRun_Forget();
    return journal;
}
