// What this till is to the others of the shop. A till alone is a server without clients.
#pragma once

#include "data/system/SetupRecord.h"

inline bool Till_Linked() { return Setup().Networked; }                      // has a server to ask, perhaps its own
inline bool Till_IsClient() { return Setup().Networked && !Setup().Server; } // keeps no shop files of its own
inline bool Till_IsServer() { return Setup().Networked && Setup().Server; }
inline bool Till_IsAlone() { return !Setup().Networked || (Setup().Server && Setup().OwnNumberAddress); }
