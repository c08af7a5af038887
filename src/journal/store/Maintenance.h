// Journals as a whole, and marks on documents that are written already.
#pragma once

#include "journal/store/JournalFile.h"

#include <functional>

bool Journal_CreateFile(Journal); // a new, empty one in place of the old
bool Journal_IsEmpty(Journal);
bool Journal_IsNearlyFull(const Path&); // it goes on growing all the same

struct JournalsFull {
    bool Main = false, Training = false;
};
inline JournalsFull JournalIsNearlyFull; // those in use
void Journal_CheckFull();                // after the settings were changed

// Changes a record in its place. False: there is no such record, it is damaged, or change refused it.
template<class R, class F> bool Journal_Edit(Journal journal, uint32_t n, F change) {
    const Held held(JournalLock);
    if (!Journal_NextNumber(held, journal)) return false; // it mends a record that a power cut has torn
    const auto stored = JournalView(Journal_Path(journal)).Read(n);
    if (!stored || !Journal_IsWhole(*stored)) return false;
    R record = As<R>(*stored);
    if (!change(record)) return false;
    if constexpr (std::is_same_v<R, JournalClosing>) record.SealInner();
    JournalRecord next = std::bit_cast<JournalRecord>(record);
    Journal_Seal(next);
    return Journal_Rewrite(held, journal, n, next);
}

constexpr uint8_t MovedBill = 255; // in place of a reason: the bill went on as another document

bool Journal_MarkDocument(Journal, uint32_t heading, bool mark);
bool Journal_MarkDocumentCancelled(Journal, uint32_t closing, uint8_t reason);
bool Journal_SetDocumentFlag(Journal, uint32_t closing, bool printed);

// The records behind an opening record, up to the closing one; nothing when no transaction begins there.
std::vector<JournalRecord> Journal_ReadTransaction(Journal, uint32_t opening);

enum class Walk { Go, Stop };
enum class Direction { Forward, Backward }; // backward: the newest first

// Shows each whole transaction: the number of its opening record, and all its records. False: the journal can't be
// read.
using JournalVisitor = std::function<Walk(uint32_t opening, std::span<const JournalRecord>)>;
bool Journal_Walk(Journal, Direction, const JournalVisitor&);
bool Journal_Walk(const Held&, const Path&, Direction, const JournalVisitor&); // the same with a closed one

// Only what is whole. False: the rest of the journal is lost, or one of the files can't be used.
bool Journal_RepairCopy(const Path& target, const Path& source);
std::optional<size_t> Journal_Resync(Bytes damaged); // bytes before the next whole opening record
