// The web services of the back office. The registry's key "Cloud" tells its Host, Port and AuthKey; without a host
// nothing is asked. Each call waits for the answer, and any thread may make one.
#pragma once

#include <optional>
#include <string>

std::optional<bool> Cloud_CheckForAnag(); // do new master data wait for this shop?

// True: granted. Whoever was granted one gives it back, and tells how it went.
bool Cloud_LockSync();
void Cloud_UnlockSync(bool hasSucceeded);
bool Cloud_LockEjExport();
void Cloud_UnlockEjExport(bool hasSucceeded);

std::optional<std::string> Cloud_GetPublicIp();
