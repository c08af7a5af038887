// Many changes to the main store that count together or not at all. Until they are kept, a power cut takes them back,
// with whatever else was changed in the store meanwhile.
#pragma once

#include "core/Stringx.h"
#include "core/sync/Sync.h"

class StoreUndo {
public:
    StoreUndo();
    ~StoreUndo(); // what was not kept is taken back
    StoreUndo(const StoreUndo&) = delete;
    StoreUndo& operator=(const StoreUndo&) = delete;
    explicit operator bool() const { return IsReady; } // false: there is another one, or no room for it on the disk

    // False: they are taken back. The file, if there is one, is written if and only if they are kept.
    bool Keep(const Path& file = "", std::string_view text = "");

    static bool FinishInterrupted(); // at start; true: the store is open as it was before the changes

private:
    const std::unique_lock<Lock> Only;
    const uint16_t SlotHead;
    bool IsReady = false;
};
