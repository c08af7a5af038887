// What the server says without being asked. Each kind has a function here, which gets it as its row describes it.
#pragma once

#include "gui/Hooks.h"
#include "link/protocol/Codec.h"
#include "link/protocol/LogOnBlock.h"

void PosLink_Dispatch(const LinkFrame&);

void Pushes_Begin();                               // a new connection
std::optional<OpenBillList> Pushes_TakeBillList(); // once all open bills have come
void Pushes_Note(TickResult);
TickResult Pushes_TakeResult(); // what the screens must draw anew

struct PushHandler {
    uint16_t Code;
    void (*Take)(const LinkFrame&);
};

template<class C> C PushRowOf(void (*)(Net::Request<C>&));

template<auto Function> constexpr PushHandler OnPush() {
    using C = decltype(PushRowOf(Function));
    return {C::Code, [](const LinkFrame& frame) {
                if (auto push = Net::RequestOf<C>(frame)) Function(*push);
            }};
}

using PushHandlers = std::span<const PushHandler>;
PushHandlers BillPushes();
PushHandlers DocumentPushes();
PushHandlers JournalPushes();
