/*
 * Checks when a change of the operator's key is reported, and in which form. A simulated board
 * stands behind the reader, and SetOverride plays the key being put on or taken away. Reader,
 * setup and system data are shared by the process and are put back at the end.
 */
#include "gui/input/OperatorKey.h"

#include "core/board/SimulatedBoard.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

#include "TestRoot.h"

#include <gtest/gtest.h>

TEST(OperatorKey, ChangesAreToldOnce) {
    const TestRoot root;
    SimulatedBoard board;
    CIButton reader(board);
    App_SetKeyReader(&reader);
    Setup_Use({});
    // Forgets what earlier tests have reported.
    OperatorKey_Reset();
    Stringx id;
    // Without the login flag no key is needed, so Check agrees.
    EXPECT_EQ(OperatorKey_Poll(&id), KeyChange::NotWatched);
    EXPECT_TRUE(OperatorKey_Check());

    SystemData.KeyLoginFlag = true;
    EXPECT_EQ(OperatorKey_Poll(&id), KeyChange::None);
    EXPECT_FALSE(OperatorKey_Check());
    reader.SetOverride(KeyId{0x2A45F1, 1});
    EXPECT_EQ(OperatorKey_Poll(&id), KeyChange::Changed);
    // Both parts of the key are written with six hex digits; PollFull below gives eight to each.
    EXPECT_EQ(id, "0000012A45F1");
    EXPECT_EQ(OperatorKey_Poll(), KeyChange::None);
    // The full form still reports a change that Poll has told already, and doesn't make Poll tell
    // it twice.
    EXPECT_EQ(OperatorKey_PollFull(&id), KeyChange::Changed);
    EXPECT_EQ(id, "00000001002A45F1");
    EXPECT_EQ(OperatorKey_Poll(), KeyChange::None);
    reader.SetOverride(std::optional<KeyId>());
    // Taking the key away is a change as well.
    EXPECT_EQ(OperatorKey_Poll(&id), KeyChange::Changed);
    EXPECT_EQ(id, "00000000000");

    SetupRecord typed{};
    // With manual logon a new key is ignored, even though the flag is still set.
    typed.LogonMode = Logon::Manual;
    Setup_Use(typed);
    reader.SetOverride(KeyId{1, 1});
    EXPECT_EQ(OperatorKey_Poll(), KeyChange::None);
    EXPECT_TRUE(OperatorKey_Check());
    Setup_Use({});
    SystemData = {};
    // The reader is a local object and must not stay registered.
    App_SetKeyReader(nullptr);
}
