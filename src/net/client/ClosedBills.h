// Bills of a till that has a server: that signs and books them.
#pragma once

#include "bill/BillDesk.h"

#include <vector>

struct ChronoDocument;
struct ChronoRecord;

bool PosLink_SettleAt(const TrackRecord&, uint8_t terminal = 0); // a paid part, printed at that till; 0: this one
void PosLink_SignPayments(TrackRecord&); // of an open bill: what is new on it lies in this till's drawer
bool PosLink_StoreTrack(TrackRecord);    // all its seats are paid: the kitchen gets it, and then it is gone

// The histories of bills lie with the server.
bool PosLink_SendChronology(BillKey, std::span<const ChronoRecord>);
std::vector<ChronoRecord> PosLink_GetChronology(BillKey);
std::vector<ChronoRecord> PosLink_GetChronology(const ChronoDocument&);
bool PosLink_ReopenChronology(const ChronoDocument&, BillKey);
