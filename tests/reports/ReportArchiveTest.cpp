/*
 * Fills the archive on the till past its limit of day reports and checks that a month's report
 * stored before them is still listed.
 */
#include "reports/archive/ReportArchive.h"
#include "Shop.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

// Nobody has printed it when the till closed the month by itself.
TEST(ReportArchive, AMonthsReportOutlastsThirtyDays) {
    Shop shop;
    const Path text("\\Flash Disk\\report.txt");
    ASSERT_TRUE(File_Replace(text, {}));
    // It shares number 1 and date 261201 with the first day's report, so the period has to tell
    // them apart.
    EXPECT_TRUE(Report_BackupToStorageCard({1, 261201, ReportPeriod::Month}, text, {}));
    for (uint32_t day = 1; day <= 31; day++)
        EXPECT_TRUE(Report_BackupToStorageCard({day, 261200 + day, ReportPeriod::Day}, text, {}));
    const std::vector<ArchiveName> reports = ReportArchive_List(ArchiveSite::Till);
    EXPECT_EQ(reports.size(), 31u) << "the first day's has made room";
    EXPECT_EQ(reports.back().Period, ReportPeriod::Month);
}
