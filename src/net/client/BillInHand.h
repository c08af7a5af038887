// How the bill on a till's screen relates to the one on its server.
#pragma once

#include "bill/BillDesk.h"
#include "data/bill/TrackRecord.h"
#include "link/ServerLink.h"
#include "platform/Thread.h"
#include "sale/table/StoredBill.h"

uint32_t Bill_Checksum(const TrackRecord&); // of what was ordered and paid; never 0
uint32_t Bill_StoredChecksum(BillKey);      // as this till has heard of it; 0: there is none
std::optional<BillKey> Bill_FindMoved(const TrackRecord&);
bool Bill_HasRowsOf(const TrackRecord& sent, const TrackRecord& stored);
bool Bill_HasArrived(const TrackRecord& sent, const TrackRecord& stored);

// False: something was taken back or handed out since, which no row tells.
bool Bill_HasSameLog(const TrackHeader&, const TrackHeader&);

// Of what was taken back; the known bill tells of the rest. False: there is nothing new.
bool Bill_KeepNewVoids(TrackRecord& own, const TrackHeader& known);

// What is new on the bill since it was as known goes onto the stored one, but for what an earlier try has brought
// there: it may be paid by now. False: there is no room, and the bill is as it was.
bool Bill_PutOnto(TrackRecord& bill, const TrackRecord& known, const std::optional<TrackRecord>& stored,
                  const TrackRecord* arrived);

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
