#include "data/table/SyncChecksums.h"

#include "core/Checksum.h"

void SyncChecksums::Add(const TableInfo& table, uint16_t capacity, uint16_t n, uint16_t crc) {
    const auto first = static_cast<uint16_t>((n - 1) / table.SyncBlock * table.SyncBlock + 1);
    const auto last = static_cast<uint16_t>(std::min<int>(first + table.SyncBlock - 1, capacity));
    Records.push_back({n, crc, table.Type, first});
    if (Blocks.empty() || Blocks.back().Record != first) Blocks.push_back({first, 0, table.Type, last});
    Blocks.back().Crc = Crc16(BytesOf(crc), Blocks.back().Crc);
}
