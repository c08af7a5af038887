// A sale is begun only while the disk has room to end it, with all others that are open.
#pragma once

#include "core/file/DataFolders.h"
#include "platform/Volumes.h"

#include <atomic>

inline std::atomic<uint64_t> SpareRoom{16'000'000}; // bytes; a test can ask for more than there is

inline bool SpareRoom_IsLeft() { return Volumes_FreeAt(DataFolder(DataFolders::Tracks).View()) >= SpareRoom; }
