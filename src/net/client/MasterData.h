// A client's master data follow its server's. The server counts its changes in a cycle number; a till that has
// another one has missed some, and fetches all.
#pragma once

#include "net/client/Pushes.h"

struct ChangeEntry;

void DBSync_Start();                                    // before the till logs on
bool DBSync_SendToServer(std::span<const ChangeEntry>); // false: it has not taken all
bool DBSync_SendSheet(std::span<const ChangeEntry>);    // false: it has taken nothing

void DBSync_HeardCycle(uint16_t); // the server's
void DBSync_FallBehind();         // what this till has isn't the server's
bool DBSync_IsBehind();
bool DBSync_Resynchronise();
bool DBSync_CatchUp(); // if it is behind; true: it has tried

PushHandlers MasterDataPushes();
