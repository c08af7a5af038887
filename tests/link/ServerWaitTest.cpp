#include "link/ServerWait.h"

#include "gui/screen/Messages.h"
#include "link/ServerLink.h"

#include <gtest/gtest.h>

TEST(ServerWait, OnlyALostLinkIsWaitedFor) {
    static TickResult tick;
    BackgroundTick.Call = [] { return tick; };
    AnswerMessage = [](const Msg&, const Stringx&) { return true; };
    Server().Start([] { return true; });
    const struct {
        TickResult Tick, Expected;
    } cases[] = {
        {TickResult::Nothing, TickResult::Nothing},
        {TickResult::BillsChanged, TickResult::BillsChanged},
        {TickResult::LinkLost, TickResult::ServerIsBack},
    };
    for (const auto& c : cases) {
        tick = c.Tick;
        EXPECT_EQ(ClientLink_WaitForServer(), c.Expected);
    }
    Server().Stop();
    AnswerMessage = nullptr;
    BackgroundTick.Call = nullptr;
}
