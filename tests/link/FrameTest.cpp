/*
 * Pins down the frames that tills and server exchange: the bytes of the header, the bits of the
 * parameters and the checks on a request. The first test sends through a real loopback connection
 * and reads the raw bytes at the other end; the others build frames in memory with FrameOf and
 * read them back or take them apart with RequestOf.
 */
#include "link/Wire.h"

#include "core/Checksum.h"
#include "data/bill/TrackRecord.h"

using namespace Net;

TEST(LinkFrames, HeaderToTheByte) {
    TcpListener listener(Loopback(0));
    TcpStream raw = TcpStream::Connect(Loopback(listener.Port()), WireMs);
    Wire wire;
    wire.Accept(listener);
    wire.SendFrame({{.Terminal = 3,
                     .Subcode = 266,
                     .Node = {1, 2, 3, 4, 5, 6},
                     .Cycle = 9,
                     .Tag = 0x1234,
                     .Command = 257,
                     .Param1 = 0x0A0B0C0D,
                     .Param2 = 21},
                    {0xEE, 0xFF}});

    // Numbers go low byte first: subcode 266 is 10, 1 and the tag 0x1234 is 34 12. The 2 behind
    // the tag is the length of the data. The CRC covers these 37 bytes and not the data.
    Buffer expected{'{', '|', '}',  3,    0, 10, 1, 0, 0, 1, 2,  3,  4,  5,  6,  9, 0, 1, 0,
                    0,   0,   0x34, 0x12, 2, 0,  0, 0, 1, 1, 13, 12, 11, 10, 21, 0, 0, 0};
    const uint16_t crc = Crc16(expected);
    expected.insert(expected.end(), {static_cast<uint8_t>(crc), static_cast<uint8_t>(crc >> 8), 0xEE, 0xFF});
    Buffer sent(expected.size());
    ASSERT_TRUE(raw.Read(sent, WireMs));
    EXPECT_EQ(sent, expected);

    // Garbage, a damaged header and an empty frame go by; what came before the end still counts.
    Buffer damaged = expected;
    damaged[30] ^= 1;
    PosLinkHeader empty;
    empty.Crc = empty.Checksum();
    // A false start, then a full mark with no header behind it: the reader has to find the next
    // mark among bytes it may already have taken for a header.
    raw.Write("{|{|}x");
    raw.Write(damaged);
    raw.Write(BytesOf(empty));
    raw.Write(expected);
    raw.Close();
    const LinkFrame frame = wire.Next();
    EXPECT_EQ(+frame.Head.Param1, 0x0A0B0C0Du);
    EXPECT_EQ(frame.Data, (Buffer{0xEE, 0xFF}));
    // A frame with command 0 is what Next() gives once the line has ended.
    EXPECT_EQ(+wire.Next().Head.Command, 0);
}

TEST(LinkFrames, FieldsLieWhereOtherTillsLookForThem) {
    // The expected values are written out because they are the format itself. In OpenBill 0x1005
    // fills the low half of Param1 and 2 the high half; Param2 holds 7, then 1 from bit 16 and 'G'
    // (0x47) in the top byte.
    const struct {
        LinkFrame Frame;
        uint32_t Param1, Param2;
    } cases[] = {
        {FrameOf<OpenBill>({0x1005, 2, 7, 1, 'G'}), 0x00021005, 0x47010007},
        {FrameOf<SaveBill>({5, 2, 7, 0, 1}), 0x00020005, 0x00020007},
        {FrameOf<PrepareTransfer>({5, 6, 1, 1, 2, 7}), 0x00060005, 0x00070281},
        {FrameOf<MoveRows>({5, 6, 1, 2, 1, 7}), 0x00060005, 0x00070121},
        {FrameOf<EraseBills>({5, 7}), 5, 7},
        {FrameOf<LinkTables>({1, 7, 3}), 0x00070001, 3},
        {FrameOf<StopCourseTimer>({5, 2}), 5, 2},
        {FrameOf<CloseAtRoute>({5, 1, 3, 7, 4, 1, 0, 1, 1}), 0x03010005, 0x19040007},
        {FrameOf<DocumentNumbered>({7, 5, 9, 1, 2}), 0x00050007, 0x02800009},
        {FrameOf<ClaimDocument>({2, 3, 500}), 0x00030002, 500},
        {FrameOf<WaiterClock>({ClockStep::In, 7}), '1', 7},
        {FrameOf<WaiterPayments>({2, 3, 4, 5}), 0x00030002, 0x00050004},
        {FrameOf<SetPaid>({1, 3, 1, 2, 500}), 0x00028301, 500},
        {FrameOf<AccountCompact>({4, 9}), 4, 9},
        {FrameOf<FileTransfer>({FileKind::Dump, 2, 9}), 0x00020003, 9},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(+c.Frame.Head.Param1, c.Param1) << +c.Frame.Head.Command;
        EXPECT_EQ(+c.Frame.Head.Param2, c.Param2) << +c.Frame.Head.Command;
    }
}

TEST(LinkFrames, WhatDoesNotFitItsRowIsRefused) {
    TrackRecord bill{};
    const LinkFrame good = FrameOf<SaveBill>({5, 0, 7, 0, 0}, bill);
    // Changes a fresh copy of the good frame each time, so a refusal comes from that one change.
    // The unchanged frame is tried first to prove it.
    const auto passes = [&](auto change) {
        LinkFrame frame = good;
        change(frame);
        return RequestOf<SaveBill>(frame).has_value();
    };
    EXPECT_TRUE(passes([](LinkFrame&) {}));
    EXPECT_TRUE(passes([](LinkFrame& f) { f.Data.clear(); }));
    EXPECT_TRUE(passes([](LinkFrame& f) { f.Data.resize(sizeof(StoredTrack)); }));
    EXPECT_FALSE(passes([](LinkFrame& f) { f.Data.resize(9000); }));
    EXPECT_FALSE(passes([](LinkFrame& f) { f.Data.resize(100); }));
    EXPECT_FALSE(passes([](LinkFrame& f) { f.Data[4] = 211; }));   // rows
    EXPECT_FALSE(passes([](LinkFrame& f) { f.Data[35] = 0x90; })); // kind
    // Puts 9 into the upper half of Param1, where the good frame has 0.
    EXPECT_FALSE(passes([](LinkFrame& f) { f.Head.Param1 = 0x00090005; }));
    EXPECT_FALSE(RequestOf<LinkTables>({{}, {1, 0, 2}}));
    EXPECT_FALSE(RequestOf<CardCodeInUse>({{}, Buffer(32, 'A')}));
}
