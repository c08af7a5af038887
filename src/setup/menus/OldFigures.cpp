/*
 * Looks up the month's row for a record's number in the statistics and shows a warning if it is
 * not empty.
 */
#include "setup/menus/OldFigures.h"

#include "data/system/SystemData.h"
#include "gui/screen/Messages.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"

void OldFigures_Tell(StatKind kind, uint16_t newRecord) {
    constexpr Msg hasFigures{14, "Has the amounts of an erased one_until the month is closed"};
    const StatFile counted(CSetupList::Of(false).Folder, kind);
    if (!counted.Row(newRecord, static_cast<int>(ReportPeriod::Month)).IsEmpty()) Tell(hasFigures);
}
