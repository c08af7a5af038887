/*
 * Keeps each card's operations in a file of its own: a head with code and holder, then records of
 * 128 bytes. Appending fills the slots in turn and, once all are taken, overwrites the oldest, so
 * loading has to bring the slots back into order of time. The till's folder is written first and
 * decides the result; the whole file is then repeated on the storage card.
 */
#include "core/Checksum.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/cards/CardFiles.h"
#include "data/records/Cards.h"
#include "data/store/DatabaseBackup.h"

#include <cstring>

namespace {

constexpr size_t MostRecords = 30; // then the oldest makes room

struct [[gnu::packed]] LogHead {
    uint8_t Unused0[3];
    char Code[31];
    uint16_t Holder;
    uint8_t Unused36[474];
    uint16_t Crc;
};
static_assert(sizeof(LogHead) == 512 && alignof(LogHead) == 1);

Path LogFile(const Path& folder, uint16_t card) { return Stringx("|s\\|5#_CardLog.bin", {folder, card}); }

std::vector<CardLogRecord> RecordsOf(const Buffer& file) {
    // An incomplete record at the end is dropped: 812 bytes give (812 - 512) / 128 = 2 records.
    std::vector<CardLogRecord> records(file.size() < sizeof(LogHead) ? 0 : (file.size() - sizeof(LogHead)) / 128);
    if (!records.empty()) memcpy(records.data(), file.data() + sizeof(LogHead), records.size() * sizeof records[0]);
    return records;
}

Buffer NewLog(uint16_t number) {
    CCardCursor card;
    card.Read(number);
    LogHead head{};
    memcpy(head.Code, card.Record.Code, sizeof head.Code);
    head.Holder = card.Record.Holder;
    head.Crc = Record_Crc(head);
    return {BytesOf(head).begin(), BytesOf(head).end()};
}

// The date fills the upper 20 bits and the time the lower 12, so 240131 at 2359 stays below 240201
// at 0.
uint32_t AgeOf(const CardLogRecord& record) { return record.Date << 12 | record.Time; }
bool IsOlder(const CardLogRecord& a, const CardLogRecord& b) { return AgeOf(a) < AgeOf(b); }
bool IsSame(const CardLogRecord& a, const CardLogRecord& b) { return memcmp(&a, &b, sizeof a) == 0; }

} // namespace

Path CardFolder() { return DataRoot() + "\\dati\\Cards"; }
Path CardBackupFolder() { return "\\Storage Card\\Q7RBACKUP\\CardsBkp"; }

std::vector<CardLogRecord> CardLog_Load(uint16_t card) { return CardLog_Load(card, CardFolder()); }

std::vector<CardLogRecord> CardLog_Load(uint16_t card, const Path& folder) {
    const auto file = File_Read(LogFile(folder, card));
    if (!file) return {};
    std::vector<CardLogRecord> records = RecordsOf(*file);
    std::ranges::rotate(records, std::ranges::is_sorted_until(records, IsOlder)); // the last ones took the oldest slots
    // Stable, as operations of one minute compare equal and must keep the order that the rotation
    // gave them.
    std::stable_sort(records.begin(), records.end(), IsOlder);
    return records;
}

bool CardLog_Append(uint16_t card, const CardLogRecord& entry) {
    const auto stored = File_Read(LogFile(CardFolder(), card));
    Buffer file = stored ? *stored : NewLog(card);
    const std::vector<CardLogRecord> records = RecordsOf(file);
    // Again after a power cut. An older one that is the same was loaded and spent within a minute.
    if (const auto log = CardLog_Load(card); !log.empty() && IsSame(log.back(), entry)) return true;
    size_t slot = records.size();
    if (slot >= MostRecords) slot = std::min_element(records.begin(), records.end(), IsOlder) - records.begin();
    // Grows only for a new slot: slot 3 needs 512 + 4 * 128 = 1024 bytes. An overwritten slot
    // leaves the length alone.
    file.resize(std::max(file.size(), sizeof(LogHead) + (slot + 1) * sizeof entry));
    memcpy(file.data() + sizeof(LogHead) + slot * sizeof entry, &entry, sizeof entry);
    if (!File_Replace(LogFile(CardFolder(), card), file)) return false;
    // A failure here doesn't change the result.
    if (StorageCard_IsUsable()) File_Replace(LogFile(CardBackupFolder(), card), file);
    return true;
}

bool CardLog_Delete(uint16_t card) {
    if (StorageCard_IsUsable()) File_Delete(LogFile(CardBackupFolder(), card));
    const Path file = LogFile(CardFolder(), card);
    // A log that isn't there counts as deleted.
    return !File_Exists(file) || File_Delete(file);
}
