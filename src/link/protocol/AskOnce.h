// Money, and other things that must not happen twice though their answer can be lost. Such a request has a number. The
// server knows the last one of each till again, and then only repeats its answer.
#pragma once

#include "link/protocol/Codec.h"

// Nothing: it has not happened, and whoever asked for it may ask anew. Its data must not be optional.
std::optional<LinkFrame> ExchangeOnce(LinkFrame, uint16_t answerCode, int ms);

template<class C>
std::optional<Net::Reply<C>> AskOnce(const typename C::Question& question, const typename C::Data& data) {
    const auto answer = ExchangeOnce(Net::FrameOf<C>(question, data), C::AnswerCode, C::WaitMs);
    return answer ? Net::ReplyOf<C>(*answer) : std::nullopt;
}
template<class C> bool AcceptsOnce(const typename C::Question& question, const typename C::Data& data) {
    const auto reply = AskOnce<C>(question, data);
    return reply && reply->Answer.IsAccepted();
}

// Money that this till books for itself, too, once its server has it. Its books bear the mark, by which the next start
// knows whether the power went before.
uint32_t AskedOnce_Mark();
void AskedOnce_Booked();
bool AskedOnce_IsWaiting(); // somebody, for an answer

// Of this till's orders, which bear numbers of their own: see Net::WasOrdered.
uint16_t& LastOrder();
inline uint16_t NextOrder() { return static_cast<uint16_t>(LastOrder() % UINT16_MAX + 1); }

constexpr uint32_t UnheardMoney = 0x10090000; // on the status bar, until the next such request

// What the power has cut off from its answer, or from this till's own books, when it has happened at the server. At a
// log-on, until it is booked.
std::optional<LinkFrame> AskedOnce_Unheard();
