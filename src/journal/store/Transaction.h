// One transaction of a journal, from its first record to its closing. Others wait while it lives.
#pragma once

#include "journal/store/JournalFile.h"

#include <deque>
#include <new>

class JournalTransaction {
public:
    explicit JournalTransaction(Journal journal) : Own(std::in_place, JournalLock), Guard(*Own), To(journal) {}
    JournalTransaction(const Held& held, Journal journal) : Guard(held), To(journal) {}
    // At the end of a copy, with the number that the journal would give it.
    JournalTransaction(const Held& held, Journal journal, const Path& copy) : Guard(held), To(journal), Copy(copy) {}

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
    std::optional<Held> Own;
    const Held& Guard;
    const Journal To;
    const std::optional<Path> Copy;
    std::deque<std::array<uint8_t, sizeof(JournalRecord)>> Records;
    uint32_t Before = 0;
};
