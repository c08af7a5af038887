// Checksums of records, by which the tills of a shop find out where their tables differ.
#pragma once

#include "core/sync/Sync.h"
#include "data/table/TableTraits.h"

#include <vector>

struct SyncChecksum {
    uint16_t Record; // of a block: its first one
    uint16_t Crc;
    TableType Table = TableType::None;
    uint16_t Block = 0; // of a record: the first one of its block; of a block: its last one
    bool operator==(const SyncChecksum&) const = default;
};

struct SyncChecksums {
    Lock Guard;
    std::vector<SyncChecksum> Records, Blocks; // both by table, then record

    // The checksums of a whole table, by number, in place of its old ones.
    void Take(const TableInfo&, uint16_t capacity, std::span<const SyncChecksum> records);
};
extern SyncChecksums Synchronised;
