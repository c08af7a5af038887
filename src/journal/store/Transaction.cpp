/*
 * Commits a transaction: numbers it, puts an opening record before the collected ones and the
 * closing behind them, seals each and appends them all as one block.
 */
#include "journal/store/Transaction.h"
#include "core/DateTime.h"

bool JournalTransaction::Commit(JournalClosing closing) {
    if (Records.empty()) return true;
    const auto number = Journal_NextNumber(Guard, To);
    if (!number) return false;

    JournalOpening opening{};
    opening.Number = closing.Number = *number;
    opening.Date = Date_TodayYYMMDD();
    opening.Time = static_cast<uint32_t>(Time_NowHHMMSS());
    // Three collected records give a Count of 4, though five are written. Number and Count have to
    // be in place before SealInner.
    closing.Count = static_cast<uint16_t>(Records.size() + 1);
    closing.SealInner();

    std::vector<JournalRecord> all{std::bit_cast<JournalRecord>(opening)};
    for (const auto& record : Records) all.push_back(std::bit_cast<JournalRecord>(record));
    all.push_back(std::bit_cast<JournalRecord>(closing));
    for (JournalRecord& record : all) Journal_Seal(record);
    const Bytes bytes = ArrayBytes(all);
    // Taken before the append, so the opening record gets the number Place() + 1.
    Before = JournalView(Copy.value_or(Journal_Path(To))).Count();
    if (!(Copy ? File_Append(*Copy, bytes) : Journal_Append(Guard, To, bytes))) return false;
    Records.clear();
    return true;
}
