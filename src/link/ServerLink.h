// The till's link to its server. What must not happen twice is asked with AskOnce.
// On the server's own till the answer comes from this very program: never ask while you hold a lock.
#pragma once

#include "core/sync/Sync.h"
#include "link/protocol/Codec.h"

#include <deque>
#include <thread>

// Who a request is for, when that isn't this till itself.
struct Envelope {
    uint16_t Terminal = 0, Subcode = 0;
    std::optional<NodeId> Node{}; // of a handheld
};

class ServerLink {
public:
    // What the server says by itself is handled on the thread that connects, while that serves or waits for an answer.
    using Dispatcher = void (*)(const LinkFrame&);
    bool Connect(const NetAddress&, const NodeId& own, Dispatcher);
    void Close();
    bool IsConnected();

    void Start(bool (*logOn)()); // one attempt; from now on this till works with its server
    void Stop();
    bool IsStarted() const { return LogOnOnce != nullptr; }
    bool LogOn();           // one attempt
    void Serve(int ms = 0); // handles what the server has said, and waits so long for the first of it

    // Nothing: no connection, no answer in the row's time, or the server could not read the request. From any thread.
    template<class C>
    std::optional<Net::Reply<C>> Ask(const typename C::Question& question = {}, const typename C::Data& data = {},
                                     const Envelope& envelope = {}) {
        const auto answer = Exchange(Net::FrameOf<C>(question, data), envelope, C::AnswerCode, C::WaitMs);
        return answer ? Net::ReplyOf<C>(*answer) : std::nullopt;
    }
    template<class C> bool Accepts(const typename C::Question& question = {}, const typename C::Data& data = {}) {
        const auto reply = Ask<C>(question, data);
        return reply && reply->Answer.IsAccepted();
    }
    // Without waiting for an answer. False: no connection.
    template<class C>
    bool Send(const typename C::Question& question = {}, const typename C::Data& data = {},
              const Envelope& envelope = {}) {
        return Send(Net::FrameOf<C>(question, data), envelope);
    }

    std::optional<LinkFrame> Exchange(LinkFrame, const Envelope&, uint16_t answerCode, int ms);
    bool Send(LinkFrame, const Envelope& = {});

    bool IsBehindAnswer(); // the push that is handled now, of a request whose asker hasn't come to his answer yet

    NodeId Node();
    std::atomic<uint16_t> Cycle = 0; // goes into every frame

private:
    struct Waiting {
        uint16_t AnswerCode, Tag;
        uint32_t Param1;
        bool HasEnded = false;
        uint64_t PushesBefore = 0; // that came before its answer, since the start
        std::optional<LinkFrame> Answer{};
    };

    bool Answers();
    bool Put(const Held&, LinkFrame&, const Envelope&);
    void Receive(const Held&);
    bool HandToAsker(const Held&, const LinkFrame&);
    void EndAll(const Held&);
    bool DispatchOne(const Waiting*);
    void Pause(int ms);

    std::atomic<bool (*)()> LogOnOnce = nullptr;
    Lock Guard; // never held while a frame is handled or waited for
    _CPosLink Link;
    NodeId Own{};
    Dispatcher Dispatch = nullptr;
    std::thread::id Serving;
    std::vector<Waiting*> Askers; // a pushed job can ask while another request waits
    std::deque<LinkFrame> Pushes;
    uint64_t PushesTaken = 0;
    uint32_t LastHeard = 0, LastPing = 0;
    bool MayWaitThere = false; // something was sent, and nothing heard since
};

ServerLink& Server();

bool Till_AsksServer(); // for its bills: every client does, and the server's own till while that runs
