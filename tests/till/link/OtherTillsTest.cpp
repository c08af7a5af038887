// A till that starts among others on the shop's network.
#include "till/Till.h"

#include "FakeTill.h"
#include "core/net/TcpStream.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "net/scan/PosScan.h"
#include "platform/BoardTraits.h"
#include "platform/Registry.h"
#include "zones/Screens.h"

namespace {

constexpr size_t OtherKind = 1;

void GiveRole(TillFolder& folder, bool isServer) {
    folder.Run([&](Till& till) {
        till.Do([&] {
            Registry_Write("Comm\\PosLink", "Port", std::to_string(TcpListener(OwnHost(0)).Port()));
            Registry_Write("Comm\\PosLink", "ServicePort", "0");
            SetupEdit setup;
            setup->Networked = 1;
            setup->Server = isServer;
            setup->PosNumber = 3;
        });
    });
}

TEST(OtherTills, ASecondServerIsToldOf) {
    TillFolder folder;
    GiveRole(folder, true);
    const FakeTill server(OtherKind, {.IsLinked = 1, .IsServer = 1, .PosId = 1});
    folder.Run([](Till& till) {
        EXPECT_TRUE(till.Shows("another server"));
        till.Answer(true);
    });
}

TEST(OtherTills, AClientWhoseNumberIsTakenWorksAloneAndIsFoundSo) {
    TillFolder folder;
    GiveRole(folder, false);
    const FakeTill twin(OtherKind, {.IsLinked = 1, .IsClient = 1, .PosId = 3});
    FakeTill::GivePort(TillKind_OfBoard(Board_GetType()));
    folder.Run([](Till& till) {
        const auto ask = [] {
            const size_t kind = TillKind_OfBoard(Board_GetType());
            return _CPosNetScan({9, 9}).QueryAddress(FakeTill::Host(kind), 5000).value().Description;
        };
        EXPECT_TRUE(till.Shows("Another till has this number"));
        EXPECT_STREQ(ask().Name, "BOOT in PROGRESS");
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::Start);
        EXPECT_TRUE(!Till_Linked() && ask().PosId == 3 && !ask().IsLinked);
    });
}

} // namespace
