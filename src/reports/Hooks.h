// What closings ask of the folders above them.
#pragma once

#include "core/Hook.h"

inline Hook<bool> SalesWait;        // books the closed bills that are on their way; true: one of them has to wait
inline Hook<bool> ClientDayEnded;   // at the client itself, while its server's day goes on
inline Hook<bool> SendToBackOffice; // the master data; false also while that is switched off
