/*
 * Checks two things the till does for reports without a waiter pressing a key: a posted clock
 * event is turned into the command it stands for, and the tables of a day the server has closed
 * are cleared. Both change state in place, the first in the event, the second in the shop's files
 * and counters.
 */
#include "reports/PostedRequests.h"
#include "Shop.h"
#include "bill/TrackStore.h"
#include "core/file/FileSystem.h"
#include "data/keys/Commands.h"
#include "data/system/Alarms.h"
#include "gui/screen/EventRecord.h"
#include "reports/stats/SetupList.h"

#include <gtest/gtest.h>

TEST(PostedRequests, MacrosAndMenusByTheClockBecomeTheirKeys) {
    Shop shop;
    const std::pair<AlarmKind, Command> cases[] = {{AlarmKind::Macro, Command::Macro},
                                                   {AlarmKind::Menu, Command::MenuSet}};
    for (const auto& [kind, command] : cases) {
        EventRecord event;
        event.KeyId = static_cast<uint16_t>(kind);
        // Value holds the number of the macro or menu and must end up in KeyId, which carried the
        // alarm's kind until then.
        event.Value = 7;
        Report_HandlePostedRequest(event);
        EXPECT_EQ(event.PendingCode, static_cast<uint8_t>(command));
        EXPECT_EQ(event.KeyId, 7);
    }
}

TEST(PostedRequests, AfterTheServersDayItsTablesAreGone) {
    Shop shop;
    TrackIndex_Startup();
    TrackRecord bill{};
    for (const uint8_t kind : {0, 1}) {
        Track_UpdateIndex(kind, 5, bill);
        ASSERT_TRUE(Track_Save(kind, 5, bill));
        SystemData_SetNumber(kind, 5);
    }
    shop.Settings([](SetupRecord& settings) { settings.Networked = 1; });
    // Kind 0 must keep its bill and its number 5, while kind 1 loses both.
    EXPECT_TRUE(Report_ResetAfterServerZ(1, 1));
    EXPECT_TRUE(Track_Exists(0, 5));
    EXPECT_FALSE(Track_Exists(1, 5));
    EXPECT_EQ(SystemData_GetNumber(0), 5);
    EXPECT_EQ(SystemData_GetNumber(1), 0);
    EXPECT_FALSE(Folder_Exists(CSetupList::Of(false, StatSite::Shop).Folder))
        << "they would count once more when this till works alone";
}
