// What a handheld can ask of the till. Each service answers by itself; a request that is damaged gets no answer.
#pragma once

#include "handheld/protocol/HxuRequest.h"

void HxuTableRequest_Serve(const HxuRequest&);         // the bill of a table, which is then the terminal's
void HxuTableRequest_ServeReserved(const HxuRequest&); // also of one that is reserved
void HxuTable_Leave(const HxuRequest&);
void HxuOrder_Serve(const HxuRequest&);
void HxuBill_Close(const HxuRequest&); // all of it, or some rows
void HxuBill_ServeOtherTills();        // any till may have to print or sign what a handheld has closed

void HxuTrackList_Send(const HxuRequest&);
void HxuTrack_Move(const HxuRequest&);
void HxuCourse_ReleaseNext(const HxuRequest&);
void HxuStockList_Send(const HxuRequest&);
void HxuServerData_Relay(const HxuRequest&);   // a pre-bill for the terminal's own printer
void HxuServerUpdate_Relay(const HxuRequest&); // the code of a waiter
