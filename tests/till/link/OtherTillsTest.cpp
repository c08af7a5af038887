// A till that starts among others on the shop's network.
#include "till/Technician.h"

#include "FakeTill.h"
#include "FreePort.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/ScreenLayout.h"
#include "link/ServerWait.h"
#include "net/scan/PosScan.h"
#include "platform/BoardTraits.h"
#include "platform/Registry.h"
#include "zones/PosRoleZones.h"
#include "zones/Screens.h"

namespace {

// Both fake tills take this kind, while the till under test is asked under the kind of its own
// board.
constexpr size_t OtherKind = 1;

// The role is saved in a run of its own, so the next Run on the same folder starts with it. The
// number is 3 in both roles, and the tests below build on that.
void GiveRole(TillFolder& folder, bool isServer) {
    folder.Run([&](Till& till) {
        till.Do([&] {
            Registry_Write("Comm\\PosLink", "Server", "127.0.0.1"); // where nobody listens
            Registry_Write("Comm\\PosLink", "Port", std::to_string(FreePort()));
            Registry_Write("Comm\\PosLink", "ServicePort", "0");
            SetupEdit setup;
            setup->Networked = 1;
            setup->Server = isServer;
            setup->PosNumber = 3;
            EXPECT_TRUE(setup.Save());
        });
    });
}

TEST(OtherTills, ASecondServerIsToldOf) {
    TillFolder folder;
    GiveRole(folder, true);
    // It stands before the till starts, so it is there to be found. Its number is 1 and the till's
    // is 3, so the clash is over the role and not the number.
    const FakeTill server(OtherKind, {.IsLinked = 1, .IsServer = 1, .PosId = 1});
    folder.Run([](Till& till) {
        EXPECT_TRUE(till.Shows("another server"));
        till.Answer(true);
    });
}

TEST(OtherTills, AClientWhoseNumberIsTakenWorksAloneAndIsFoundSo) {
    TillFolder folder;
    GiveRole(folder, false);
    // Number 3 is the one that GiveRole has saved.
    const FakeTill twin(OtherKind, {.IsLinked = 1, .IsClient = 1, .PosId = 3});
    FakeTill::GivePort(TillKind_OfBoard(Board_GetType()));
    folder.Run([](Till& till) {
        // Asks this till over the network how it describes itself. Without an answer value()
        // throws, and the test fails.
        const auto ask = [] {
            const size_t kind = TillKind_OfBoard(Board_GetType());
            return _CPosNetScan({9, 9}).QueryAddress(FakeTill::Host(kind), 5000).value().Description;
        };
        EXPECT_TRUE(till.Shows("Another till has this number"));
        EXPECT_STREQ(ask().Name, "BOOT in PROGRESS");
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::Start);
        // The number is still 3 after the answer; what the till gives up is its link.
        EXPECT_TRUE(!Till_Linked() && ask().PosId == 3 && !ask().IsLinked);
    });
}

TEST(PosRole, CanBeChangedWhereTheServerNeverAnswers) {
    TillFolder folder;
    GiveRole(folder, false);
    Registry_Write("Comm\\PosLink", "Node", "02-00-00-00-00-03"); // it looks for no other tills on this computer
    folder.Run([](Till& till) {
        WaitFor(till, "Waiting For Server");
        // Port 0 lets the system choose a free one, and deaf.Port() tells which it was.
        const TcpListener deaf(OwnHost(0)); // takes the connection, and that is all
        till.Do([&] {
            ServerWaitTouchableMs = 0;
            Registry_Write("Comm\\PosLink", "Port", std::to_string(deaf.Port()));
        });
        // A listener turns readable once a connection is pending, so from here on the till has
        // called the server. A touch posted earlier could come before the wait that it is meant
        // for.
        ASSERT_TRUE(Socket_Wait(deaf.Handle(), SocketReady::ToRead, 20'000));
        App.Touches.Post({512, 384, TouchPhase::Press}); // the till's own thread is waiting for an answer
        till.Type("1234\r");
        till.TouchButton(PosRoleZones::Alone);
        till.Do([] { // the program ends: nobody answers any more
            const TouchZone back = ScreenLayout_Zone(PosRoleZones::Exit);
            App.Touches.Post({static_cast<int16_t>(back.X0 + 9), static_cast<int16_t>(back.Y0 + 9), TouchPhase::Press});
        });
        AwaitFile(RestartOrder);
    });
    // The second run shows that the new role was saved: signing on leads to the sales screen with
    // no server about.
    folder.Run([](Till& till) {
        till.Type("1234\r");
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

} // namespace
