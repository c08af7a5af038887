// An older server keeps no notes of what is left of a table: it would take a part that is paid for the whole bill.
#pragma once

#include "net/client/Pushes.h"

void PlainServer_Probe(); // at a log-on; it is known when the next request has been answered
bool Server_IsPlain();

PushHandlers ProbePushes();
