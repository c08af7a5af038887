// Remote assistance: support sees the screen and touches it, as long as the settings allow that.
#pragma once

#include "core/Stringx.h"

bool RemoteView_Enable(bool on, const Stringx& name = ""); // whether it runs now; no name: the till's
bool RemoteView_IsRunning();
bool RemoteView_StartStored(); // at start, with the name of the settings
int RemoteView_Port();
bool RemoteView_ConnectTo(const std::string& host, int port);
