// A command is described once, as a row: its code, what the header's two numbers mean, what follows, and the same of
// its answer. Packing and all checks of what comes in follow from that.
#pragma once

#include "link/protocol/CommandCodes.h"
#include "link/protocol/Frame.h"

#include <cstring>
#include <string>

struct StoredTrack;
struct TrackRecord;

namespace Net {

// As the first number of an answer, and as commands of their own.
enum Result : uint16_t { End = PLK_EOT, Accepted = PLK_ACK, Refused = PLK_NAK };

constexpr int BillKinds = 7; // the eighth only holds what belongs to a bill of another kind

// The shapes of data. A record stands for exactly itself.
struct None {};
template<class R> using Maybe = std::optional<R>;
template<class R, size_t Most> struct Many : std::vector<R> {
    using std::vector<R>::vector;
    Many(std::vector<R> records) : std::vector<R>(std::move(records)) {}
    Many(std::span<const R> records) : std::vector<R>(records.begin(), records.end()) {}
};
template<size_t Most> using Block = Many<uint8_t, Most>;
template<size_t Most> using Letters = Many<char, Most>;
template<class R, class More> struct Then { // a record, and more behind it
    R First;
    More Rest;
};

struct Verdict {
    uint32_t Result = 0, Value = 0;

    static Verdict Of(bool accepted, uint32_t value = 0) { return {accepted ? Accepted : Refused, value}; }
    bool IsAccepted() const { return Result == Accepted; }
};

constexpr uint16_t NoAnswer = 0;

// Question and Answer lie over the header's two numbers. Fields named Kind and ToKind are kinds of bills.
template<uint16_t OwnCode, uint16_t AnsweredBy = OwnCode, int Seconds = 25> struct NetCommand {
    static constexpr uint16_t Code = OwnCode, AnswerCode = AnsweredBy;
    static constexpr int WaitMs = Seconds * 1000;
    using Question = None;
    using Data = None;
    using Answer = Verdict;
    using AnswerData = None;
};
template<uint16_t Code> using Notice = NetCommand<Code, NoAnswer>;

template<class C> struct Request {
    PosLinkHeader Head;
    typename C::Question Question;
    typename C::Data Data;
};
template<class C> struct Reply {
    typename C::Answer Answer{};
    typename C::AnswerData Data{};
};

template<class R> void Pack(Buffer& to, const R& record) {
    static_assert(std::has_unique_object_representations_v<R> || alignof(R) == 1);
    to.insert(to.end(), BytesOf(record).begin(), BytesOf(record).end());
}
inline void Pack(Buffer&, None) {}
template<class R> void Pack(Buffer& to, const Maybe<R>& record) {
    if (record) Pack(to, *record);
}
template<class R, size_t Most> void Pack(Buffer& to, const Many<R, Most>& records) {
    for (const R& record : records) Pack(to, record);
}
template<size_t Most> void Pack(Buffer& to, const Block<Most>& bytes) {
    to.insert(to.end(), bytes.begin(), bytes.end());
}
template<class R, class More> void Pack(Buffer& to, const Then<R, More>& both) {
    Pack(to, both.First);
    Pack(to, both.Rest);
}

// False: the bytes are not what the row says.
template<class R> bool Unpack(Bytes from, R& record) {
    if (from.size() != sizeof(R)) return false;
    std::ranges::copy(from, RoomOf(record).begin());
    return true;
}
bool Unpack(Bytes, TrackRecord&); // also without what only a till's memory holds; its counts must fit its tables
bool Unpack(Bytes, StoredTrack&);
inline bool Unpack(Bytes, None&) { return true; }
template<class R> bool Unpack(Bytes from, Maybe<R>& record) { return from.empty() || Unpack(from, record.emplace()); }
template<class R, size_t Most> bool Unpack(Bytes from, Many<R, Most>& records) {
    if (from.size() % sizeof(R) != 0 || from.size() / sizeof(R) > Most) return false;
    records.resize(from.size() / sizeof(R));
    std::ranges::copy(from, reinterpret_cast<uint8_t*>(records.data()));
    return true;
}
template<class R, class More> bool Unpack(Bytes from, Then<R, More>& both) {
    return from.size() >= sizeof(R) && Unpack(from.first(sizeof(R)), both.First) &&
           Unpack(from.subspan(sizeof(R)), both.Rest);
}

// The next record of several; false: there is no sound one.
template<class R> bool TakeFrom(Bytes& from, R& record) {
    if (from.size() < sizeof(R) || !Unpack(from.first(sizeof(R)), record)) return false;
    from = from.subspan(sizeof(R));
    return true;
}

template<class P> void PutParams(PosLinkHeader& head, P params) {
    uint32_t both[2] = {};
    static_assert(sizeof(P) <= sizeof both);
    __builtin_clear_padding(&params);
    if constexpr (!std::is_empty_v<P>) std::memcpy(both, &params, sizeof params);
    head.Param1 = both[0];
    head.Param2 = both[1];
}

template<class P> P ParamsOf(const PosLinkHeader& head) {
    const uint32_t both[2] = {head.Param1, head.Param2};
    P params{};
    if constexpr (!std::is_empty_v<P>) std::memcpy(static_cast<void*>(&params), both, sizeof params);
    return params;
}

template<class P> bool HasKnownKinds(const P& params) {
    bool known = true;
    if constexpr (requires { params.Kind; }) known = params.Kind < BillKinds;
    if constexpr (requires { params.ToKind; }) known = known && params.ToKind < BillKinds;
    return known;
}

template<class P, class D> LinkFrame MakeFrame(uint16_t command, const P& params, const D& data) {
    LinkFrame frame;
    frame.Head.Command = command;
    PutParams(frame.Head, params);
    Pack(frame.Data, data);
    return frame;
}

template<class C> LinkFrame FrameOf(const typename C::Question& question = {}, const typename C::Data& data = {}) {
    return MakeFrame(C::Code, question, data);
}
template<class C> LinkFrame AnswerOf(const Reply<C>& reply) {
    return MakeFrame(C::AnswerCode, reply.Answer, reply.Data);
}

// Nothing: the frame is not what its row says.
template<class C> std::optional<Request<C>> RequestOf(const LinkFrame& frame) {
    std::optional<Request<C>> request(Request<C>{frame.Head, ParamsOf<typename C::Question>(frame.Head), {}});
    if (!HasKnownKinds(request->Question) || !Unpack(frame.Data, request->Data)) request.reset();
    return request;
}
template<class C> std::optional<Reply<C>> ReplyOf(const LinkFrame& frame) {
    std::optional<Reply<C>> reply(Reply<C>{ParamsOf<typename C::Answer>(frame.Head), {}});
    if (!Unpack(frame.Data, reply->Data)) reply.reset();
    return reply;
}

} // namespace Net
