// The master data as handhelds load them: lists of records of one size each.
#pragma once

#include "core/Stringx.h"

#include <vector>

enum class ListId : uint8_t {
    Items = 0,
    Groups = 1,
    Waiters = 2,
    Payments = 3,
    Modifiers = 4,
    Condiments = 5,
    Cooks = 6,
    Documents = 8,
    Discounts = 9,
    ItemListEntries = 10,
    MenuBlocks = 11,
    Settings = 12,
};

struct [[gnu::packed]] ListHead {
    ListId List;
    uint16_t Number;
    uint8_t IsPresent;
};

// Records that stand one behind the other. A list may consist of several such runs; each begins a new block.
struct RecordRun {
    ListId List;
    size_t RecordSize;
    Buffer Records;

    template<class R> static RecordRun Of(ListId list, const std::vector<R>& records) {
        const auto* first = reinterpret_cast<const uint8_t*>(records.data());
        return {list, sizeof(R), {first, first + records.size() * sizeof(R)}};
    }
    std::vector<Bytes> Blocks(size_t blockSize) const; // of whole records
};
using HxuDownloadLists = std::vector<RecordRun>; // in the order in which they are sent

template<class R> void ChainRecords(std::vector<R>& records) {
    for (size_t i = 1; i < records.size(); ++i) {
        records[i - 1].Next = records[i].Number;
        records[i].Previous = records[i - 1].Number;
    }
}

// The records of a table up to a number that are wanted, each in the form that the function fills.
template<class R, class Cursor> std::vector<R> Collect(uint16_t last, auto fill) {
    std::vector<R> records;
    Cursor cursor;
    for (uint16_t n = 1; n <= last; ++n) {
        R record{};
        record.Number = n;
        if (cursor.Read(n) && fill(record, cursor)) records.push_back(record);
    }
    return records;
}

template<size_t K> void PutName(char (&field)[K], Stringx name) {
    name.Trim();
    name.View().copy(field, K);
}

// The pages of group buttons that were drawn for the terminals: the blocks of all files, numbered in each from 1.
struct MenuBlock {
    uint16_t Number;
    Buffer Data;
};
std::optional<std::vector<MenuBlock>> HxuMenu_ReadBlocks(size_t length); // nothing: a file can't be read
