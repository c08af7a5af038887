// Each till has its own copy of the master data. What is changed on one of them travels as an update: blocks, each a
// change entry and the record. Chains of the slot map follow their owner as entries, since their places differ.
#pragma once

#include "data/table/MasterEdit.h"

#include <map>

struct DBSyncroBase {
    static std::vector<Buffer>
        BuildUpdates(std::span<const ChangeEntry>); // of the records as they are now; a frame each
    static bool ReceiveUpdate(Bytes); // false: a block was damaged or not stored. Nothing of it is sent on
    static bool IsReceiving();        // on this thread

    // Changes that the caller sends on by himself.
    static void Quietly(const std::function<void()>& changes);
};

struct [[gnu::packed]] RecordChecksum {
    uint16_t Record;
    TableType Table;
    uint16_t Block, Crc;
    auto operator<=>(const RecordChecksum&) const = default;
};
static_assert(sizeof(RecordChecksum) == 8);
std::vector<RecordChecksum> DBSync_OwnChecksums();

// All records as updates, and what others have to be told when many were changed without a word.
using AllUpdates = std::map<std::pair<TableType, uint16_t>, std::vector<Buffer>>;
AllUpdates DBSync_AllUpdates();
std::vector<ChangeEntry> DBSync_ChangesSince(const AllUpdates& before);
