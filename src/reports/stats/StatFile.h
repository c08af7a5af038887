// One statistics file, read once. A file that isn't there counts nothing.
#pragma once

#include "reports/stats/StatKinds.h"

#include <span>
#include <vector>

class StatBatch;

struct StatRow { // views into the StatFile
    uint16_t Key;
    std::span<const StatRecord> Records;
    int Slot;

    int32_t Quantity(int record = 0) const { return Records[record].Quantity[Slot]; }
    int32_t Amount(int record = 0) const { return Records[record].Amount[Slot]; }
    StatSum Sum(int record = 0) const { return {Quantity(record), Amount(record)}; }
    StatSum Sum(WaiterItem item) const { return Sum(static_cast<int>(item)); }
    bool IsEmpty() const;
};

class StatFile {
public:
    StatFile(const Path& folder, StatKind, uint16_t waiter = 0);

    void Add(const StatBatch&); // what isn't booked yet

    std::vector<StatRow> Rows(int slot) const&; // entries that have counted something in the slot
    StatRow Row(uint16_t key, int slot) const&; // also when it is empty; what doesn't exist is
    void Rows(int) && = delete;                 // they would look into a file that is gone
    void Row(uint16_t, int) && = delete;

private:
    std::span<const StatRecord> Entry(uint16_t key) const;

    const StatKind Kind;
    const uint16_t Waiter; // whose file it is
    std::vector<StatRecord> Records;
};
