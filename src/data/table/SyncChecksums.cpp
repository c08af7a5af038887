#include "data/table/SyncChecksums.h"

#include "core/Checksum.h"

SyncChecksums Synchronised;

void SyncChecksums::Take(const TableInfo& table, uint16_t capacity, std::span<const SyncChecksum> records) {
    const Held held(Guard);
    for (auto* list : {&Records, &Blocks})
        std::erase_if(*list, [&](const SyncChecksum& old) { return old.Table == table.Type; });

    std::map<uint16_t, uint16_t> blocks; // checksum by first record
    for (const SyncChecksum& record : records) {
        const auto first = static_cast<uint16_t>((record.Record - 1) / table.SyncBlock * table.SyncBlock + 1);
        Records.push_back({record.Record, record.Crc, table.Type, first});
        blocks[first] = Crc16(BytesOf(record.Crc), blocks[first]);
    }
    for (const auto& [first, crc] : blocks) {
        const auto last = static_cast<uint16_t>(std::min<int>(first + table.SyncBlock - 1, capacity));
        if (crc != 0) Blocks.push_back({first, crc, table.Type, last});
    }
    for (auto* list : {&Records, &Blocks})
        std::stable_sort(list->begin(), list->end(),
                         [](const SyncChecksum& a, const SyncChecksum& b) { return a.Table < b.Table; });
}
