// Checksums of records, by which the tills of a shop find out where their tables differ.
#pragma once

#include "data/table/TableTraits.h"

#include <vector>

struct SyncChecksum {
    uint16_t Record; // of a block: its first one
    uint16_t Crc;
    TableType Table = TableType::None;
    uint16_t Block = 0; // of a record: the first one of its block; of a block: its last one
    bool operator==(const SyncChecksum&) const = default;
};

// Those of one table: Table_Checksums gives them.
struct SyncChecksums {
    std::vector<SyncChecksum> Records, Blocks; // by number

    void Add(const TableInfo&, uint16_t capacity, uint16_t n, uint16_t crc); // the next record
};
