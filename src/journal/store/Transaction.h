// One transaction of a journal, from its first record to its closing. Others wait while it lives.
#pragma once

#include "journal/store/JournalFile.h"

#include <deque>
#include <new>

class JournalTransaction {
public:
    explicit JournalTransaction(Journal journal) : To(journal) {}

    // A record of zeros, to be filled before Commit.
    template<class R> R& Add() {
        static_assert(AreJournalRecords<R>);
        return *new (Records.emplace_back().data()) R{};
    }
    template<class R> R& Add(JournalKind kind) {
        R& record = Add<R>();
        record.Kind = kind;
        return record;
    }
    size_t Count() const { return Records.size(); }

    // Appends it with its number, its count and all checksums. False: nothing of it is in the journal.
    // Without a record there is nothing to write.
    bool Commit(JournalClosing);
    uint32_t Place() const { return Before; } // records that the journal held before it

private:
    const Held Guard{JournalLock};
    const Journal To;
    std::deque<std::array<uint8_t, sizeof(JournalRecord)>> Records;
    uint32_t Before = 0;
};
