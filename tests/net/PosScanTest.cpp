/*
 * Sends scans and settings as device frames to fake tills and checks who answers, with what
 * description, and which addresses end up in the registry. The fixture gives the till families
 * their ports before a test makes its tills.
 */
#include "net/scan/PosScan.h"

#include "FakeTill.h"
#include "TestRoot.h"
#include "core/net/Adapter.h"

#include <gtest/gtest.h>

namespace {

// Must differ from the ids of the tills, since a scan does not report a till that has the id of
// the asker.
constexpr DeviceId Asker{9, 9, 9, 9, 9, 9};

struct PosScanTest : testing::Test {
    PosScanTest() { // nobody hears the tills of other tests on this machine
        for (size_t kind = 0; kind < std::size(TillFamilies); kind++) FakeTill::GivePort(kind);
    }
    TestRoot Root;
};

TEST_F(PosScanTest, TillsOfSeveralKindsAreFoundByRoleAndNumber) {
    const FakeTill server(0, {.IsLinked = 1, .IsServer = 1, .PosId = 1}),
        client(3, {.IsLinked = 1, .IsClient = 1, .PosId = 7});
    _CPosNetScan scan(Asker);
    EXPECT_EQ(scan.Search(300).size(), 2u);
    const auto seventh = scan.FindByPosId(7, 300);
    ASSERT_TRUE(seventh);
    EXPECT_EQ(seventh->Kind, 3u);
    EXPECT_EQ(+seventh->Port, 9503);
    EXPECT_EQ(seventh->Id, client.Id);
    EXPECT_EQ(scan.FindServer(300).value().Id, server.Id);
    EXPECT_FALSE(scan.FindByPosId(2, 100));
    EXPECT_EQ(scan.QueryAddress(FakeTill::Host(3), 5000).value().Id, client.Id);
}

TEST_F(PosScanTest, ATillDoesNotFindItself) {
    const FakeTill till(0, PosDescription_AtBoot());
    // The second scan, under another id, proves that the till was there to be heard and that the
    // first left it out because of its id.
    EXPECT_TRUE(_CPosNetScan(till.Id).Search(200).empty());
    const auto seen = _CPosNetScan(Asker).Search(300);
    ASSERT_EQ(seen.size(), 1u);
    EXPECT_STREQ(seen[0].Description.Name, "BOOT in PROGRESS");
    EXPECT_STREQ(seen[0].Description.Version, "4.03.33");
}

TEST_F(PosScanTest, AddressesAreTakenOnlyWhenTheyAreWholeAndMeantForThisTill) {
    const FakeTill till(0, {});
    const PosAddresses sent{0, {10, 0, 0, 200}, {255, 0, 0, 0}, {10, 0, 0, 1}, {{1, 1, 1, 1}, {8, 8, 8, 8}}};
    _CUdpDevLink link(Asker);
    const auto send = [&](const DeviceId& to, DeviceCommand command, Bytes payload, int ms) {
        return link.Transact(TillFamilies[0], EveryHost(0), to, command, payload, ms).has_value();
    };
    // Sent to every device, cut to 20 bytes or under another command, the addresses go unanswered.
    // Silence is expected here, so 100 ms will do; the sound frame below may take up to 5000 ms.
    EXPECT_FALSE(send(EveryDevice, DeviceCommand::Settings, BytesOf(sent), 100));
    EXPECT_FALSE(send(till.Id, DeviceCommand::Settings, BytesOf(sent).first(20), 100));
    EXPECT_FALSE(send(till.Id, DeviceCommand::Information, BytesOf(sent), 100));
    // Has to come before the sound frame, which fills the same entries.
    EXPECT_FALSE(Net_ReadTcpIpRegistry());
    EXPECT_TRUE(send(till.Id, DeviceCommand::Settings, BytesOf(sent), 5000));
    EXPECT_EQ(Net_ReadTcpIpRegistry().value().Ip, "10.0.0.200");
    EXPECT_EQ(Net_ReadTcpIpRegistry().value().Dns[1], "8.8.8.8");
}

} // namespace
