// How the bill on a till's screen relates to the one on its server.
#pragma once

#include "bill/BillDesk.h"
#include "bill/NewOnBill.h"
#include "data/bill/TrackRecord.h"
#include "link/ServerLink.h"
#include "platform/Thread.h"
#include "sale/table/StoredBill.h"

uint32_t Bill_StoredChecksum(BillKey); // as this till has heard of it; 0: there is none
std::optional<BillKey> Bill_FindMoved(const TrackRecord&);
bool Bill_HasArrived(const TrackRecord& sent, const TrackRecord& stored);

Envelope TakeOrderNumber(); // for each order that is sent, also again

// Asked after a log-on.
bool PosLink_WasOrdered(uint16_t order, const Envelope& = {});

// Without an answer in time the link is given up: then nothing that was sent can take effect any later.
template<class C>
std::optional<Net::Reply<C>> AskOrHangUp(const typename C::Question& question, const typename C::Data& data = {},
                                         const Envelope& envelope = {}) {
    const uint32_t since = Ticks_Now();
    auto reply = Server().Ask<C>(question, data, envelope);
    if (!reply && Ticks_Now() - since >= uint32_t{C::WaitMs}) Server().Close();
    return reply;
}
