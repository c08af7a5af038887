/*
 * Brings a client's books and stock into line with its server. A period reset clears the
 * statistics, exports the journal and then moves the period's counter. Open bills are erased by
 * the server if this till asks one, else here. Stock levels, whether pushed or fetched, go through
 * one function that saves them together.
 */
#include "net/client/PeriodEnd.h"

#include "bill/TrackIndex.h"
#include "bill/stock/StockControl.h"
#include "data/records/DrawerLabels.h"
#include "data/system/Role.h"
#include "fiscal/files/GenericData.h"
#include "journal/export/PeriodExport.h"
#include "link/ServerLink.h"
#include "link/protocol/BookCommands.h"
#include "platform/Trouble.h"
#include "print/fiscal/FiscalJobs.h"
#include "reports/booking/Deposits.h"
#include "reports/closing/EraseBills.h"
#include "reports/stats/StatUpkeep.h"

// The number comes last: a till that is switched off before that does it all again at its next log-on.
void PosClient_ResetReports(ReportPeriod period, bool training, std::optional<uint32_t> number) {
    if (!Till_IsClient()) return;
    const CSetupList list = CSetupList::Of(training);
    if (!list.Folder.IsEmpty()) Report_ClearStatistics(list, period);
    if (period == ReportPeriod::Day && !training) {
        SystemData_ClearDayFields();
        SystemData_AddDrawerCash(-Deposits_Cash()); // it comes in again with the bills
        SystemData.CounterSales = 0;
        Documents_ResetCounters(CounterReset::ProbeOnly);
        DrawerTextLabel_ClearFreeLabels();
    }
    if (!training) Deposits_EndPeriod(period);
    if (!training && period != ReportPeriod::Shifts) NF525_WriteOutOfWork(period);
    if (Setup().JournalKind != JournalType::None && period == ReportPeriod::Day) {
        const Journal journal = training ? Journal::Training : Journal::Main;
        // Planned with the counter of the period that ends, so it has to come before the counter
        // moves. Training has none and passes 0.
        Journal_ExportPeriod(Journal_PlanExport(journal, training ? 0 : SystemData_GetCounter32(period)));
        Journal_DropExports(journal);
    }
    if (number)
        SystemData_SetCounter32(*number, period);
    else if (!training)
        SystemData_StepCounter32(period);
}

bool OpenBills_EraseKinds(uint8_t kinds, uint16_t waiter) {
    if (Till_AsksServer()) {
        const auto reply = Server().Ask<Net::EraseBills>({kinds, waiter});
        // No answer is as much a failure as a refusal; only a full disk leaves its reason in
        // LastTrouble.
        const bool isRefused = reply && reply->Answer.Value == Net::EraseBills::OperatorIsBusy;
        if (isRefused && reply->Answer.IsDiskFull) LastTrouble = Trouble::DiskFull;
        return reply && !isRefused;
    }
    bool areErased = true;
    // A kind that can't be erased doesn't keep the next ones from being tried, but the result
    // stays false. Kinds 5, binary 101, stands for 0 and 2.
    for (uint8_t kind = 0; kind <= CompanionKind; kind++)
        if (kinds >> kind & 1) areErased &= OpenBills_Erase(kind, waiter);
    Stock().Reload(); // without what the bills held
    return areErased;
}

void Stock_TakeLevels(std::span<const StockEntry> entries) {
    if (!Till_IsClient() || entries.empty()) return;
    for (const StockEntry& entry : entries) Stock().FollowServer(entry);
    Stock().Save();
    SystemData_NextSequence();
}

// An empty list is an answer, too, and changes nothing.
bool PosLink_GetStockList() {
    const auto reply = Server().Ask<Net::GetStockList>();
    if (reply) Stock_TakeLevels(reply->Data);
    return reply.has_value();
}
