#include "reports/form/ReportContext.h"

#include "core/DateTime.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "reports/booking/Deposits.h"
#include "reports/stats/ReportDay.h"

ReportContext::ReportContext(const CSetupList& list, ReportPeriod period, ReportKind kind)
    : List(list), Period(period), Kind(kind) {
    const DateText now = Date_NowText();
    const ReportDay begun = ReportDay_Read(list.Folder).value_or(ReportDay{now.Date, now.Time});
    Date = begun.Date;
    Time = begun.Time;
}

bool ReportContext::HasNewData() const {
    if (Period != ReportPeriod::Day || ReportDay_Read(List.Folder)) return true;
    return std::ranges::any_of(Deposits_Since(Period), [](const auto& paid) { return paid.second.Amount != 0; });
}

bool Period_HasNumber(ReportPeriod period) {
    return period == ReportPeriod::Day || (period != ReportPeriod::Shifts && Setup().Country == Region::France);
}

Stringx Period_Name(ReportPeriod period) {
    constexpr const char* names[] = {"Day     ", "Month   ", "Year    ", "Shifts  "};
    return Dict_Text({Dizionario, names[static_cast<int>(period)]});
}
