// The journals on the disk. A power cut leaves a transaction whole or none of it; what it tore is cut off when the
// journal is next used.
#pragma once

#include "core/file/File.h"
#include "core/sync/Sync.h"
#include "journal/Journal.h"
#include "journal/JournalRecords.h"

inline Lock JournalLock; // of both journals; taken after a bill's lock, before the audit trail's

Path Journal_Path(Journal);

bool Journal_IsWhole(const JournalRecord&); // its checksum fits
void Journal_Seal(JournalRecord&);

template<class R> R As(const JournalRecord& record) {
    static_assert(AreJournalRecords<R>);
    return std::bit_cast<R>(record);
}

// Records are numbered from 1.
class JournalView {
public:
    explicit JournalView(const Path&);

    uint32_t Count() const { return Records; }
    bool HasFailed() const { return Failed; } // the disk gave less than the journal holds
    bool Read(uint32_t first, std::span<JournalRecord>);
    std::optional<JournalRecord> Read(uint32_t n);

    // The next whole transaction on the way: its opening record first, its closing record last. The number becomes that
    // of its last record, or of its first. Nothing: there is none.
    std::vector<JournalRecord> TransactionBefore(uint32_t& last);
    std::vector<JournalRecord> TransactionFrom(uint32_t& first);

private:
    _CFile File;
    uint32_t Records = 0;
    bool Failed = false;
};

void Journal_LookAnew(const Held&, Journal); // its file may be another one now
bool Journal_Create(const Held&, Journal);   // empties it
std::optional<uint32_t> Journal_NextNumber(const Held&,
                                           Journal);          // of a transaction; nothing: the journal can't be used
bool Journal_Append(const Held&, Journal, Bytes transaction); // with that number
bool Journal_Rewrite(const Held&, Journal, uint32_t n, const JournalRecord&);
