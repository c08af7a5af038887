// From the report menu over the choice of sections and of the period to the report itself; and the old ones.
#pragma once

#include "data/records/Waiters.h"
#include "gui/screen/WatchedScreen.h"
#include "reports/form/ReportContext.h"

// Who stands at these screens, and what he has chosen so far.
struct ReportOperator : CWaiterCursor {
    enum Level { NoReports, OwnReport, XReports, ZReports };

    bool IsSupervisor() const { return Record.Manager || Record.XZReportMode == ZReports; }
    CSetupList Statistics() const { return CSetupList::Of(Record.Training); }

    uint8_t Section(int slot) const { return Record.ReportMask >> 2 * slot & 3; }
    void SetSection(int slot, bool on);

    ReportKind Kind = ReportKind::Reading;
    ReportPeriod Period = ReportPeriod::Day;
};
inline ReportOperator TheReportOperator;

// Behind the menu. Whoever gets here in another way is sent there first.
class ReportScreen : public WatchedScreen {
protected:
    virtual void Open(EventRecord&) = 0;
    void Enter(EventRecord&) final;
    void Turn(EventRecord&) override;

    ReportOperator& Operator = TheReportOperator;
};

void ReportMenu_Screen(EventRecord&);
void ReportSections_Screen(EventRecord&);
void ReportPeriod_Screen(EventRecord&);
void XZReport_Screen(EventRecord&);
void WaiterPaymReport_Screen(EventRecord&);
void ReportArchive_Screen(EventRecord&);
void ReportViewer_Screen(EventRecord&);
