// The folder of finished archives.
#pragma once

#include "core/Stringx.h"

bool NF525_HasArchives(); // or snapshots

// Those that wait for no upload go into a folder of their own, once there are so many. False: it can't be made.
constexpr size_t MostLooseArchives = 999;
bool NF525_TidyArchiveStore(size_t limit);

enum class StoreExport : uint8_t { Done = 0, Failed = 3, NothingThere = 5, NoRoom = 12, IsThere = 13, NoDisk = 14 };
StoreExport NF525_ExportArchiveStore(uint16_t user); // onto the USB disk; what is there is deleted on the till
