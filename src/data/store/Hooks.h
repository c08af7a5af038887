// What the keeping of the store, and the folders that bring packages, ask of those above them.
#pragma once

#include "core/Hook.h"

#include <cstdint>

inline Hook<bool> CardIsForeign;      // the storage card that was put in holds another till's data
inline Hook<void> MainStoreFormatted; // the open bills name records that are gone
inline Hook<bool> ResetOperatingData; // all but master data and settings, as on a new till
inline Hook<bool> ServiceDiskIsIn;

// These show their own boxes. After an upgrade the program is to end.
inline Hook<bool> InstallPackage;         // the upgrade that lies in the import folder; true: installed
inline Hook<bool, uint16_t> FetchUpgrade; // asks the support server for one, in this operator's name, and installs it
// The archives and files of the import folder; true: master data came in. Key pages only fit the pictures that came
// along with them.
enum class KeyPagesOf { Import, ThisTill };
inline Hook<bool, KeyPagesOf> ApplyImport;
inline Hook<bool> FollowNewData; // the handhelds, and a client, which fetches it; true: it has tried
