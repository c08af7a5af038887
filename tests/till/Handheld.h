// A handheld terminal on the till's listener.
#pragma once

#include "FreePort.h"
#include "handheld/protocol/HxuFrame.h"
#include "handheld/protocol/HxuOrder.h"
#include "handheld/protocol/Sessions.h"
#include "till/Till.h"

enum : uint16_t {
    TableRequest = 0x2003,
    CloseBill = 0x2005,
    CallCourse = 0x2008,
    LeaveTable = 0x2084,
    MoveBill = 0x2085
};

// Plays a terminal that talks to the till over one connection. Listen has to come first, as it
// starts the till's side and gives the port for the constructor. Most calls go through Ask, which
// sends a frame, waits for the answer and keeps it in Last, where Open finds the bill.
class Handheld {
public:
    struct Frame {
        HxuFrameHeader Head;
        Buffer Payload;
    };

    static uint16_t Listen(Till& till) {
        const uint16_t port = FreePort();
        till.Do([&] { Handhelds_Start(2, port); });
        return port;
    }

    Handheld(uint16_t port, uint8_t node, uint8_t waiter)
        : Line(TcpStream::Connect("127.0.0.1", port, WaitMs)), Node(node), Waiter(waiter) {}

    void Send(uint16_t command, uint32_t parameter, Bytes payload = {}) {
        HxuFrameHeader head{};
        std::ranges::copy_n("099", 3, head.Version);
        head.Kind = Letter;
        head.Node = {Node};
        // The same number goes out until OrderId moves on, which is how a repeated order can be
        // told from a new one.
        head.LinkId = OrderId;
        head.Command = command;
        head.Parameter = parameter;
        Line.Write(HxuFrame_Make(head, payload));
        Line.Flush(WaitMs);
    }

    // The header comes first because its Length says how many bytes follow; with 0 nothing more is
    // read. The checksum covers both parts.
    Frame Receive() {
        Frame frame{};
        EXPECT_TRUE(Line.Read(RoomOf(frame.Head), WaitMs));
        frame.Payload.resize(frame.Head.Length);
        EXPECT_TRUE(frame.Payload.empty() || Line.Read(frame.Payload, WaitMs));
        EXPECT_EQ(frame.Head.Crc, HxuFrame_Crc(frame.Head, frame.Payload));
        return frame;
    }

    // The status of an ACK; -1: a NAK.
    int Ask(uint16_t command, uint16_t table, Bytes payload = {}) {
        // The table fills the low 16 bits, the kind of bill the next 8 and the waiter the top 8:
        // table 5, kind 0 and waiter 2 give 0x02000005.
        Send(command, table | Kind << 16 | Waiter << 24, payload);
        Last = Receive();
        return Last.Head.Command == HXU_CMD_ACK ? static_cast<int>(Last.Head.Parameter) : -1;
    }

    int Order(HxuOrder order, uint16_t command = HXU_CMD_ORDER, bool isRepeated = false) {
        // True counts as 1, so a new order gets the next number and a repeated one keeps the last.
        OrderId += !isRepeated;
        order.Waiter = Waiter;
        return Ask(command, order.Number, Packed(order));
    }

    // An answer to this stays on the line, and the next Receive would take it for its own.
    void Shout(HxuOrder order, uint16_t command = HXU_CMD_ORDER) { // and wait for no answer
        ++OrderId;
        order.Waiter = Waiter;
        Send(command, order.Number | Waiter << 24, Packed(order));
    }

    int Call(uint16_t table, bool isRepeated) { // of a terminal that numbers its calls, too
        OrderId += !isRepeated;
        return Ask(CallCourse, table);
    }

    // Asks again and again while the table is held. Any other status ends it, and so does a NAK.
    void AwaitFree(uint16_t table) { // it is at the kitchen's printer
        while (Ask(TableRequest, table) == static_cast<int>(HxuStatus::Held)) continue;
    }

    int Move(uint16_t from, uint16_t to) {
        // Packed, the fields take 7 bytes with no gap after Kind; otherwise a padding byte would
        // shift the three numbers.
        const struct [[gnu::packed]] {
            uint8_t Kind;
            uint16_t Waiter, From, To;
        } move{Kind, Waiter, from, to};
        return Ask(MoveBill, from, BytesOf(move));
    }

    HxuOrder Open(uint16_t table) {
        EXPECT_EQ(Ask(TableRequest, table), static_cast<int>(HxuStatus::BillFollows));
        HxuOrder order = HxuOrder_Expand(Last.Payload, HxuRowForm_Of(Letter)).value_or(HxuOrder{});
        // Remembers what stood on the bill when it was opened, so that Packed can send it along
        // with the changed quantities.
        for (int i = 0; i < order.RowCount; ++i) order.Row[i].Before = order.Row[i].Quantity;
        return order;
    }

    // The bill of a table that has ordered something
    HxuOrder Ordered(uint16_t table, RowType type, uint16_t index, uint16_t quantity = 1) {
        HxuOrder order{};
        order.Number = table;
        Add(order, type, index, quantity);
        EXPECT_EQ(Order(order), 0);
        AwaitFree(table);
        return Open(table);
    }

    // The whole table, or one item of it
    int Pay(uint16_t table, uint16_t onlyItem = 0) { return Pay(Open(table), onlyItem); }
    // The quantity sent is what remains on the table. With onlyItem 105, rows of item 105 go to 0
    // and the others keep theirs; without it all go to 0. The document row is added afterwards, or
    // the loop would clear its quantity too.
    int Pay(HxuOrder order, uint16_t onlyItem = 0) {
        constexpr uint16_t receipt = 1;
        for (HxuOrderRow& row : order.Row) row.Quantity = onlyItem && row.Index != onlyItem ? +row.Quantity : 0;
        Add(order, RowType::Document, receipt);
        return Order(order, CloseBill);
    }

    std::vector<Frame> Download(uint16_t command) {
        std::vector<Frame> blocks;
        Send(command, 0);
        // Each block is acknowledged with its own parameter before the next is read. The first
        // frame of another command ends the download and is not kept.
        for (Frame frame = Receive(); frame.Head.Command == HXU_CMD_TABLE_BLOCK; frame = Receive()) {
            blocks.push_back(frame);
            Send(HXU_CMD_ACK, frame.Head.Parameter);
        }
        return blocks;
    }

    static HxuOrderRow& Add(HxuOrder& order, RowType type, uint16_t index, uint16_t quantity = 1) {
        HxuOrderRow& row = order.Row[order.RowCount++] = {};
        row.Type = type, row.Index = index, row.Quantity = quantity, row.Novelty = 7;
        return row;
    }

    // The answer to the latest Ask. The next one overwrites it, so its payload has to be used
    // before that.
    Frame Last{};
    uint8_t Kind = 0;  // of its bills
    char Letter = 'C'; // its own kind

private:
    // A till sends no quantities from before, but terminals do.
    Buffer Packed(const HxuOrder& order) const {
        const HxuRowForm form = HxuRowForm_Of(Letter);
        const size_t rowSize = form == HxuRowForm::Long ? 24 : 21, beforeAt = offsetof(HxuOrderRow, Before);
        Buffer bytes = HxuOrder_Compact(order, form);
        for (int i = 0; i < order.RowCount; ++i) {
            // The earlier quantity is written into the finished bytes, low byte first: 300 becomes
            // 0x2C, 0x01. The row size must match the form that HxuOrder_Compact was given, or the
            // bytes land in another field.
            uint8_t* before = &bytes[sizeof(HxuOrderHeader) + i * rowSize + beforeAt];
            before[0] = order.Row[i].Before & 0xFF, before[1] = order.Row[i].Before >> 8;
        }
        return bytes;
    }

    static constexpr int WaitMs = 30'000;
    TcpStream Line;
    const uint8_t Node, Waiter;
    uint32_t OrderId = 0;
};
