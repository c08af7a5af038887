#include "Eventually.h"
#include "FreePort.h"
#include "core/net/FrameReader.h"
#include "core/net/TcpAccess.h"

#include <gtest/gtest.h>

#include <numeric>
#include <thread>

namespace {

constexpr int Long = 20'000; // ms; a test that gets there has failed
const NetAddress AnyPort{{127, 0, 0, 1}, 0};

Bytes BytesOfText(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }
std::string Text(Bytes bytes) { return {bytes.begin(), bytes.end()}; }

struct Pair {
    TcpListener Listener{AnyPort};
    TcpStream Near = TcpStream::Connect(Listener.Port() ? NetAddress{{127, 0, 0, 1}, Listener.Port()} : AnyPort, Long);
    TcpStream Far = Listener.Accept();
};

TEST(TcpStream, LinesAndCountedBytesFromOneStream) {
    Pair pair;
    pair.Near.Write("220 ready\r\n\nabcdef");
    std::string line;
    ASSERT_TRUE(pair.Far.Line(line, Long));
    EXPECT_EQ(line, "220 ready");
    ASSERT_TRUE(pair.Far.Line(line, Long));
    EXPECT_EQ(line, "");
    EXPECT_FALSE(pair.Far.Line(line, 0));
    char part[4];
    ASSERT_TRUE(pair.Far.Read(RoomOf(part), Long));
    EXPECT_EQ(std::string(part, 4), "abcd");
    EXPECT_FALSE(pair.Far.Read(RoomOf(part), 0));
    EXPECT_EQ(Text(pair.Far.Arrived()), "ef");
    EXPECT_EQ(pair.Far.Count(), 0u);
}

TEST(TcpStream, WhatWasSentBeforeTheEndIsStillRead) {
    Pair pair;
    pair.Near.Write("last words");
    pair.Near.Close();
    ASSERT_TRUE(Eventually([&] { return pair.Far.HasEnded(); }));
    EXPECT_TRUE(pair.Far.IsOpen());
    EXPECT_EQ(Text(pair.Far.Arrived()), "last words");
    EXPECT_FALSE(pair.Far.IsOpen());
}

TEST(TcpStream, WritingNeverWaitsForASlowPeer) {
    Pair pair;
    Buffer much(8 << 20);
    for (size_t i = 0; i < much.size(); i++) much[i] = static_cast<uint8_t>(i * 31 >> 3);
    pair.Near.Write(much);
    EXPECT_FALSE(pair.Near.Flush(0));

    Buffer got;
    ASSERT_TRUE(Eventually([&] {
        const Bytes part = pair.Far.Arrived();
        got.insert(got.end(), part.begin(), part.end());
        return pair.Near.Flush(0) && got.size() == much.size();
    }));
    EXPECT_EQ(got, much);
}

TEST(TcpStream, NobodyListens) {
    const uint16_t port = FreePort();
    EXPECT_FALSE(TcpStream::Connect({{127, 0, 0, 1}, port}, Long).IsOpen());
    EXPECT_FALSE(TcpStream::Connect("127.0.0.1", port, Long).IsOpen());
}

struct [[gnu::packed]] TestHeader {
    static constexpr size_t MostData = 100;
    char Mark;
    uint16_t Length;
    uint8_t Sum; // of the data
    bool LooksSound() const { return Mark == '{'; }
    size_t DataLength() const { return Length; }
    bool IsSound(Bytes data) const { return std::accumulate(data.begin(), data.end(), uint8_t(0)) == Sum; }
};

TEST(TcpFrames, ComeWholeAndSurviveGarbage) {
    const std::string good("{\3\0\6\1\2\3", 7), empty("{\0\0\0", 4);
    const std::string sent =
        "{{ noise" + good + std::string("{\377\377", 3) + empty + std::string("{\1\0\7\1", 5) + good;
    FrameReader<TestHeader> reader;
    std::vector<std::string> frames;
    for (const char letter : sent) { // however the network cuts it
        reader.Take(BytesOf(letter));
        while (const auto frame = reader.Next()) frames.push_back(Text(frame->Data));
    }
    EXPECT_EQ(frames, (std::vector<std::string>{"\1\2\3", "", "\1\2\3"}));
}

TEST(Socket, StatesAndTheirErrors) {
    _CSocket socket, other;
    EXPECT_FALSE(socket.Close());
    EXPECT_EQ(socket.LastError, SocketNotCreated);
    EXPECT_FALSE(socket.Listen());
    ASSERT_TRUE(socket.Create(SocketType::Tcp, AnyPort));
    EXPECT_FALSE(socket.Create(SocketType::Tcp));
    ASSERT_TRUE(socket.Listen());
    EXPECT_FALSE(socket.Send(BytesOfText("x")));
    EXPECT_EQ(socket.LastError, SocketWrongState);
    EXPECT_FALSE(socket.Accept(other, 0));
    EXPECT_EQ(socket.LastError, SocketNoCaller);

    _CSocket samePort;
    EXPECT_FALSE(samePort.Create(SocketType::Tcp, socket.GetBoundAddress()));
    EXPECT_EQ(samePort.LastError, SocketBindFailed);
}

struct SocketPair {
    _CSocket Listener, Near, Far;
    SocketPair() {
        EXPECT_TRUE(Listener.Create(SocketType::Tcp) && Listener.Listen());
        EXPECT_TRUE(Near.Create(SocketType::Tcp));
        EXPECT_TRUE(Near.Connect({{127, 0, 0, 1}, Listener.GetBoundAddress().Port}, Long));
        EXPECT_TRUE(Listener.Accept(Far, Long));
    }
};

TEST(Socket, OneThreadReadsWhileAnotherSends) {
    SocketPair pair;
    constexpr int messages = 2000;
    std::thread echo([&] {
        for (uint32_t n; pair.Far.Receive(RoomOf(n));) pair.Far.Send(BytesOf(n));
    });
    std::thread sender([&] {
        for (uint32_t n = 0; n < messages; n++) ASSERT_TRUE(pair.Near.Send(BytesOf(n)));
    });
    for (uint32_t n = 0, got = 0; n < messages; n++) {
        ASSERT_TRUE(pair.Near.Receive(RoomOf(got)));
        ASSERT_EQ(got, n);
    }
    sender.join();
    pair.Near.Close(); // ends the other side's wait
    echo.join();
    EXPECT_FALSE(pair.Far.IsValidConnection());
    EXPECT_EQ(pair.Far.BytesAvailable(), 0u);
    EXPECT_EQ(pair.Far.LastError, SocketWrongState);
}

struct KeptLines : _CLogChannel {
    bool OpenTarget(const Path&, bool) override { return true; }
    void Close() override {}
    bool Write(const char*, std::string_view line) override {
        Text += line;
        return true;
    }
    std::string Text;
};

TEST(Socket, TheTraceTellsWhoIsConnected) {
    KeptLines lines;
    lines.Open("", false);
    Tracing.Server = &lines;
    Tracing.Classes[static_cast<int>(TraceClass::Socket)] = true;
    Tracing.Levels = static_cast<uint8_t>(TraceLevel::Info);
    SocketPair pair;
    const int near = pair.Near.GetBoundAddress().Port, listener = pair.Listener.GetBoundAddress().Port;
    Tracing = {};
    const Stringx calling("SOCK_CLIENT    Remote IP=  127.0.0.1:|l,  Binded On Port = |l || "
                          "OUTGOING CONNECTION = Connected\r\n",
                          {listener, near});
    const Stringx called("SOCK_ACCEPT    on Port |l , Binded On Port = |l, RemoteIP  127.0.0.1:|l  || "
                         "INCOMING CONNECTION ACCEPTED\r\n",
                         {listener, listener, near});
    EXPECT_NE(lines.Text.find(calling.View()), std::string::npos) << lines.Text;
    EXPECT_NE(lines.Text.find(called.View()), std::string::npos) << lines.Text;
}

TEST(Socket, AnotherThreadMayCloseWhatIsBeingRead) {
    SocketPair pair;
    std::thread reader([&] {
        char byte;
        EXPECT_FALSE(pair.Near.Receive(RoomOf(byte)));
    });
    pair.Far.Close();
    pair.Near.Close();
    reader.join();
}

TEST(Socket, WhoHasGoneIsNotWaitedForThoughHisWordsAreStillUnread) {
    SocketPair pair;
    EXPECT_TRUE(pair.Near.SetOption(SocketOption::SendSeconds, 3600));
    EXPECT_TRUE(pair.Far.Send(BytesOfText("two questions")));
    pair.Far.Close();
    EXPECT_TRUE(Eventually([&] { return !pair.Near.Send(BytesOfText("an answer")); }));
}

TEST(Socket, Datagrams) {
    _CSocket a, b;
    ASSERT_TRUE(a.Create(SocketType::Udp, AnyPort) && a.Connect({}, 0));
    ASSERT_TRUE(b.Create(SocketType::Udp, AnyPort) && b.Connect({}, 0));
    EXPECT_FALSE(a.WaitForData(0));
    ASSERT_TRUE(b.SendTo(BytesOfText("hi"), a.GetBoundAddress())); // a stray one
    ASSERT_TRUE(b.SendTo(BytesOfText("hello"), a.GetBoundAddress()));
    ASSERT_TRUE(a.WaitForData(Long));
    char text[5];
    NetAddress from;
    ASSERT_TRUE(a.ReceiveFrom(RoomOf(text), from));
    EXPECT_EQ(std::string(text, 5), "hello");
    EXPECT_EQ(from.Port, b.GetBoundAddress().Port);
}

TEST(TcpAccess, AConnectionFromCallToGoodbye) {
    const uint16_t port = FreePort();
    _CTcpAccess server, client;
    ASSERT_TRUE(server.Start({.Connections = 1, .Address = {{}, port}, .Server = true}));
    ASSERT_TRUE(client.Start({.ConnectMs = Long, .Address = {{127, 0, 0, 1}, port}}));
    ASSERT_TRUE(Eventually([&] { return server.WaitAnyEvent(); }));
    ASSERT_EQ(server.PeekEvent(TcpEvent::Connected), 0u);
    EXPECT_FALSE(server.PopEvent(TcpEvent::Connected));

    ASSERT_TRUE(client.Send(BytesOfText("order"), 0));
    ASSERT_TRUE(server.WaitForBytes(5, Long, 0));
    EXPECT_EQ(server.PeekEvent(TcpEvent::Data), 0u);
    client.Stop(); // switched off right after the order
    ASSERT_TRUE(Eventually([&] { return server.BytesAvailable(0) == 5; }));
    EXPECT_EQ(server.PeekEvent(TcpEvent::Disconnected), std::nullopt);
    char text[5];
    ASSERT_TRUE(server.Receive(RoomOf(text), 0));
    ASSERT_TRUE(Eventually([&] { return server.PeekEvent(TcpEvent::Disconnected) == 0u; }));

    ASSERT_TRUE(client.Start({.ConnectMs = Long, .Address = {{127, 0, 0, 1}, port}}));
    EXPECT_EQ(server.PeekEvent(TcpEvent::Connected), std::nullopt) << "the only place isn't free yet";
    server.PopEvent(TcpEvent::Disconnected);
    EXPECT_TRUE(Eventually([&] { return server.PeekEvent(TcpEvent::Connected) == 0u; }));
    EXPECT_FALSE(server.Send(BytesOfText("x"), 7));
}

TEST(TcpAccess, SharedPorts) {
    EXPECT_FALSE(TcpAccess_Open(2, FreePort(), 2)) << "nobody is bound to it";
    std::optional<_CLinkStream> first(2), second(2);
    EXPECT_EQ(second->Connection(), 1u);
    EXPECT_FALSE(second->IsConnected());
    const uint16_t port = FreePort();
    ASSERT_TRUE(TcpAccess_Open(2, port, 2));
    EXPECT_FALSE(TcpAccess_Open(2, FreePort(), 2));

    _CTcpAccess a, b;
    ASSERT_TRUE(a.Start({.ConnectMs = Long, .Address = {{127, 0, 0, 1}, port}}));
    ASSERT_TRUE(b.Start({.ConnectMs = Long, .Address = {{127, 0, 0, 1}, port}}));
    ASSERT_TRUE(Eventually([&] { return first->Table()->PeekEvent(TcpEvent::Connected) && second->IsConnected(); }));
    EXPECT_FALSE(second->PopEvent(TcpEvent::Connected)) << "the oldest one is about the first";
    EXPECT_TRUE(first->PopEvent(TcpEvent::Connected));
    EXPECT_TRUE(second->PopEvent(TcpEvent::Connected));

    first.reset();
    first.emplace(2);
    EXPECT_EQ(first->Connection(), 0u) << "a number that nobody holds";
    EXPECT_TRUE(TcpAccess_Close(2));
    EXPECT_EQ(second->GetConnectionCount(), 2u);
    EXPECT_FALSE(second->Send(BytesOfText("x")));

    std::deque<_CTcpAccessRef> others;
    for (int key = 10; key < 19; key++) EXPECT_TRUE(others.emplace_back(key).IsBound());
    EXPECT_FALSE(_CTcpAccessRef(99).IsBound());
}

} // namespace
