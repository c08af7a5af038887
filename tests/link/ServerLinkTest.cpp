/*
 * Plays the server for a ServerLink over loopback and checks how it matches answers to requests
 * while other frames arrive. The link asks on the test's thread and a second thread answers
 * through Peer, in an order chosen by the test. Answers are matched by tag, and frames that are no
 * answer go to the push callback, which records them in Pushed.
 */
#include "link/Wire.h"

#include "link/ServerLink.h"

#include <future>

using namespace Net;

namespace {

struct AskingTill : testing::Test {
    void SetUp() override {
        Pushed.clear();
        OnPush = nullptr;
        ASSERT_TRUE(Link.Connect(Loopback(Listener.Port()), {}, [](const LinkFrame& frame) {
            // The callback captures nothing, so what it touches is static and SetUp has to clear
            // it. OnPush is emptied before it is called, so a push that arrives during the job
            // does not start it again.
            Pushed.push_back(frame.Head.Command);
            if (OnPush) std::exchange(OnPush, nullptr)();
        }));
        Peer.Accept(Listener);
        Link.Send<EnableLink>(); // so that no request has tag 0
        Link.Send<EnableLink>();
        Peer.Next();
        Peer.Next();
    }

    // What the till hears when the server does this with its request.
    std::optional<uint32_t> Heard(std::function<void(uint16_t tag)> server) {
        // Ask blocks, so the server's part needs its own thread. The future waits for that thread
        // when it is destroyed, so the lambda's references outlive their use.
        const auto serving = std::async(std::launch::async, [&] { server(Peer.Next().Head.Tag); });
        const auto reply = Link.Ask<NextCounter>();
        return reply ? std::optional(reply->Answer.Value) : std::nullopt;
    }

    static inline std::vector<uint16_t> Pushed;
    static inline std::function<void()> OnPush;
    TcpListener Listener{Loopback(0)};
    ServerLink Link;
    Wire Peer;
};

} // namespace

TEST_F(AskingTill, PushesBeforeTheAnswerComeFirstAndLaterOnesWait) {
    EXPECT_EQ(Heard([&](uint16_t tag) {
                  Peer.Say(4096, 0);
                  Peer.Say(4113, 0, 0, 0, Buffer(100));
                  Peer.Say(337, tag, 7);
                  Peer.Say(4119, 0);
              }),
              7u);
    EXPECT_EQ(Pushed, (std::vector<uint16_t>{4096, 4113}));
    Link.Serve(WireMs);
    EXPECT_EQ(Pushed.back(), 4119);
}

TEST_F(AskingTill, TakesOnlyItsOwnAnswer) {
    EXPECT_EQ(Heard([&](uint16_t tag) {
                  // Tag 0 passes as an answer to whatever was asked, as the older server below
                  // shows, so tag - 1 must not be 0 here.
                  Peer.Say(337, static_cast<uint16_t>(tag - 1), 5); // of a request that was given up
                  Peer.Say(337, tag, 9);
              }),
              9u);
    EXPECT_EQ(Heard([&](uint16_t) { Peer.Say(337, 0, 4); }), 4u); // an older server
    EXPECT_EQ(Heard([&](uint16_t tag) { Peer.Say(Refused, tag); }), std::nullopt);
}

// By which a closing waits for the sales that are under way.
TEST_F(AskingTill, IsNotAnsweredByWhatKeepsTheLineAlive) {
    // After this pause Serve() sends a ping of its own. Its answer has the same code as the one
    // Ask waits for, and just the tag tells them apart.
    Thread_Sleep(2100);
    Link.Serve();
    const uint16_t alive = Peer.Next().Head.Tag;
    const auto serving = std::async(std::launch::async, [&] {
        const uint16_t asked = Peer.Next().Head.Tag;
        Peer.Say(Ping::AnswerCode, alive, Accepted);
        Peer.Say(Ping::AnswerCode, asked, Refused);
    });
    const auto reply = Link.Ask<Ping>();
    EXPECT_TRUE(reply && !reply->Answer.IsAccepted());
}

TEST_F(AskingTill, APushedJobMayAskWhileAnotherRequestWaits) {
    // The job asks from inside the wait for NextCounter. The outer answer arrives first, so the
    // inner wait has to keep it for the outer one instead of dropping it.
    OnPush = [&] { EXPECT_TRUE(Link.Accepts<ClaimNumber>({3})); };
    EXPECT_EQ(Heard([&](uint16_t tag) {
                  Peer.Say(4096, 0);
                  const uint16_t inner = Peer.Next().Head.Tag;
                  Peer.Say(337, tag, 7);
                  Peer.Say(349, inner, Accepted);
              }),
              7u);
}

TEST_F(AskingTill, AnAnswerBeforeTheEndCountsAndThenNobodyWaits) {
    EXPECT_EQ(Heard([&](uint16_t tag) {
                  Peer.Say(337, tag, 7);
                  Peer.Close();
              }),
              7u);
    EXPECT_FALSE(Link.Ask<NextCounter>());
    EXPECT_FALSE(Link.IsConnected());
}
