// Puts a backup of the shop's data from the storage card back in place.
#pragma once

// Lets a person choose one while the till is starting. False: nothing was restored.
enum class RestoreUntil { Chosen, MarkerRemoved }; // the service marker on a USB disk
bool DatabaseRestore_RunAtStart(RestoreUntil);
