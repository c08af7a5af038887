// Whatever arrives at the server's port, the shop goes on and its books stay right.
#include "till/link/Staff.h"

#include "data/table/TableTraits.h"
#include "link/Requests.h"
#include "link/Wire.h"
#include "till/Technician.h"

#include <random>

namespace {

using namespace Staff;

// The loops below start at FirstRequest + 1, so they send 257 to 360, which is 104 codes.
constexpr uint16_t FirstRequest = 256, LastRequest = 360;

struct Stranger : Wire {
    explicit Stranger(const LinkedTills& shop) { Attach(TcpStream::Connect(Loopback(shop.ServerPort()), WireMs)); }

    // Frames in front of the wanted one are read and dropped, so a later call can't find them. A
    // frame with command zero ends the search.
    bool Hears(uint16_t command) {
        for (LinkFrame frame; (frame = Next()).Head.Command;)
            if (frame.Head.Command == command) return true;
        return false;
    }
    // TCP keeps the order, so an answer to this ping means that the server has read past all that
    // was said before on this connection.
    bool IsServed() {
        Say(Net::Ping::Code, 0);
        return Hears(Net::Ping::AnswerCode);
    }
    // A failed ASSERT leaves this method only: the link is then not enabled, but the calling test
    // runs on.
    void LogOnAsTill(uint8_t number) {
        SendFrame({{.Node = {2, 0, 0, 0, 0, number}, .Command = Net::LogOn::Code, .Param1 = number}, {}});
        ASSERT_TRUE(Hears(Net::LogOn::Code));
        Say(Net::EnableLink::Code, 0);
    }
};

// The generator comes by reference and has a fixed seed in each test, so successive calls differ
// while a failing run can be repeated.
Buffer Noise(std::mt19937& random, size_t length) {
    Buffer bytes(length);
    std::ranges::generate(bytes, [&] { return static_cast<uint8_t>(random()); });
    return bytes;
}

void BeginService(LinkedTills& shop) {
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
}

// The caller must have opened Table4 at the client. One Noisette is all the books may hold, so
// anything that a stranger had booked would show here.
void EndService(LinkedTills& shop) {
    shop.Client.Do([](Till& till) {
        Pay(till);
        EXPECT_FALSE(till.HasBox());
    });
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({Noisette}); });
}

TEST(HostileFrames, NobodyGetsAnythingDoneWithoutLoggingOn) {
    LinkedTills shop;
    BeginService(shop);
    std::mt19937 random(1);
    // The first header announces 5000 bytes that don't follow. The second claims 4,294,967,280:
    // adding just 20 bytes of header to that in 32 bits would wrap round to 4.
    PosLinkHeader promise{.Length = 5000, .Command = Net::SaveBill::Code}, giant{.Length = 0xFFFFFFF0};
    // The checksums come last, over the finished fields, so that it is the length that gets tested
    // and not a wrong sum.
    promise.Crc = promise.Checksum();
    giant.Crc = giant.Checksum();
    const Buffer noise = Noise(random, 100'000);
    // Holding the streams here keeps all four connections open and unfinished while the others are
    // served.
    std::vector<TcpStream> stalled;
    for (const Bytes bytes : {Bytes(noise), BytesOf(promise), BytesOf(promise).first(20), BytesOf(giant)}) {
        stalled.push_back(TcpStream::Connect(Loopback(shop.ServerPort()), WireMs));
        stalled.back().Write(bytes);
    }
    Stranger stranger(shop);
    // Each code goes out with zero, with a table that has a bill, and with 0xFF: 312 frames, whose
    // answers are only read past by IsServed.
    for (uint16_t command = FirstRequest + 1; command <= LastRequest; command++)
        for (const uint32_t value : {0u, Table4, 0xFFu}) stranger.Say(command, 0, value, 1);
    EXPECT_TRUE(stranger.IsServed());

    Stranger impostor(shop);
    constexpr uint8_t ownTill = 1;
    impostor.Say(Net::LogOn::Code, 0, ownTill);
    EXPECT_EQ(+impostor.Next().Head.Param1, Net::Refused);
    // The 18 bytes of the name are followed by four more, so 22 are sent while the parameter gives
    // 18.
    const std::string_view file = "\\host\\registry.txt";
    Buffer upload(file.begin(), file.end());
    upload.resize(file.size() + sizeof(uint32_t));
    impostor.Say(Net::PutFile::Code, 0, 0x10001, file.size(), upload);
    // A log-on is refused in Param1 of its answer, this request by the command itself.
    EXPECT_EQ(+impostor.Next().Head.Command, Net::Refused);
    shop.Client.Do([](Till& till) { OpenTable(till, Table4); });
    EndService(shop);
}

TEST(HostileFrames, ANewTillGetsInWhenSomebodyAtTheServerAgrees) {
    LinkedTills shop;
    Stranger stranger(shop);
    // An answer to the log-on isn't enough: it also comes with a refusal, and only one that
    // carries data lets the till in.
    const auto isLetIn = [&](uint8_t number, uint8_t adapter) {
        stranger.SendFrame({{.Node = {2, 0, 0, 0, 0, adapter}, .Command = Net::LogOn::Code, .Param1 = number}, {}});
        for (LinkFrame frame; (frame = stranger.Next()).Head.Command;)
            if (frame.Head.Command == Net::LogOn::Code) return !frame.Data.empty();
        return false;
    };
    // The question is raised by a log-on that was turned away, so isLetIn has to come first.
    const auto answer = [&](const char* question, bool yes) {
        shop.Server.Do([=](Till& till) {
            WaitFor(till, question);
            till.Answer(yes);
            EXPECT_FALSE(till.HasBox());
        });
    };
    EXPECT_FALSE(isLetIn(7, 7));
    answer("New POS 7", true);
    EXPECT_TRUE(isLetIn(7, 7));
    EXPECT_FALSE(isLetIn(2, 8)) << "the client has another adapter";
    answer("New POS 2", false);
    EXPECT_FALSE(isLetIn(2, 8));
    shop.Server.Do([](Till& till) { EXPECT_FALSE(till.HasBox()) << "it is asked once"; });
}

TEST(HostileFrames, ATillThatTalksNonsenseHarmsNoOther) {
    LinkedTills shop;
    BeginService(shop);
    shop.Client.Do([](Till& till) { OpenTable(till, Table4); });
    std::mt19937 random(2);
    Stranger till(shop);
    till.LogOnAsTill(9);
    constexpr uint16_t ofNewerTills = 2000, tag = 7;
    till.Say(ofNewerTills, tag);
    EXPECT_TRUE(till.Hears(Net::Refused)) << "it would wait";
    // The two record sizes get noise past a plain check of the length, and 70,000 is more than 16
    // bits can count.
    constexpr size_t lengths[] = {1, 2, 7, 8, 16, 36, 64, 300, sizeof(StoredTrack), sizeof(TrackRecord), 70'000};
    for (uint16_t command = FirstRequest + 1; command <= LastRequest && !HasFailure(); command++) {
        SCOPED_TRACE(command);
        if (command == Net::EraseBills::Code || command == Net::LogonGate::Code || command == Net::ZReportState::Code ||
            command == Net::ClearAfterZ::Code)
            continue; // these mean what they say, whatever comes along
        for (const size_t length : lengths) {
            // About half of the requests name the table that the client has open, so that they
            // meet a real bill.
            const uint32_t first = random() % 2 ? Table4 : static_cast<uint32_t>(random());
            till.Say(command, 0, first, static_cast<uint32_t>(random()), Noise(random, length));
        }
        ASSERT_TRUE(till.IsServed());
    }
    till.Close();
    EndService(shop);
}

TEST(HostileFrames, WhatATillHeldEndsWithItsConnection) {
    static constexpr auto table = static_cast<uint16_t>(TableType::Waiters);
    LinkedTills shop;
    Stranger till(shop);
    till.LogOnAsTill(9);
    till.SendFrame(Net::FrameOf<Net::ClaimDataTable>({table}, {}));
    till.SendFrame(Net::FrameOf<Net::OpenBill>({Table4, 0, 3, 0, 'G'}, {}));
    // The ping makes sure that the claim and the open bill have been dealt with before the client
    // asks who holds the table.
    ASSERT_TRUE(till.IsServed());
    shop.Client.Until([] { return PosLink_ClaimDataTable(table) == 9u; });
    till.SendFrame(Net::FrameOf<Net::ZReportState>({1}, {}));
    ASSERT_TRUE(till.IsServed());
    till.Close();
    shop.Client.Until([] { return PosLink_ClaimDataTable(table) == Net::ClaimDataTable::Granted; });
    // Table4 was open at the lost till and its Z report state was set, yet an order there must go
    // through.
    BeginService(shop);
}

} // namespace
