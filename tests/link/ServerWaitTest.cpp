/*
 * Checks what the user and the caller learn when there is no server. Message boxes and the
 * background tick are replaced through global hooks, which are put back at the end because they
 * outlive the test.
 */
#include "link/ServerWait.h"

#include "gui/screen/Messages.h"
#include "link/ServerLink.h"
#include "link/protocol/BillCommands.h"

#include <gtest/gtest.h>

TEST(ServerLink, WhoAsksInVainHearsThatTheServerIsGone) {
    std::string said;
    AnswerMessage = [&](const Msg&, const Stringx& text) {
        said = text.View();
        return true;
    };
    Server().Start([] { return true; });
    EXPECT_FALSE(Server().Ask<Net::WasOrdered>({1}));
    Tell(Says::Failure, {"Order"});
    // The failed Ask just before is what adds "(no server)" to the message.
    EXPECT_EQ(said, "Order (no server)_failure");
    Server().Stop();
    AnswerMessage = nullptr;
}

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
        // Just LinkLost makes the call wait, and it then reports ServerIsBack; the other results
        // come back unchanged.
        tick = c.Tick;
        EXPECT_EQ(ClientLink_WaitForServer(), c.Expected);
    }
    Server().Stop();
    AnswerMessage = nullptr;
    BackgroundTick.Call = nullptr;
}
