/*
 * Keeps one record per document in a flat file of fixed-size records, told apart by document
 * number, type and terminal. Reading and writing load the whole file, and a write replaces it with
 * the complete list, so nothing is held between calls. The public functions take the lock before
 * they touch the file; the helpers rely on that.
 */
#include "fiscal/store/JustificatifFile.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"

#include <cstring>

namespace {

Lock JustificatifLock; // the server writes for its clients

Path JustificatifFile() { return DataFolder(DataFolders::Database) + "\\Justificativo.dat"; }

std::vector<JustificativoRecord> JustifiedDocuments() {
    // A missing or unreadable file counts as an empty list, and the division leaves out a partial
    // record at the end.
    const Buffer bytes = File_Read(JustificatifFile()).value_or(Buffer());
    std::vector<JustificativoRecord> records(bytes.size() / sizeof(JustificativoRecord));
    if (!records.empty()) std::memcpy(records.data(), bytes.data(), records.size() * sizeof(JustificativoRecord));
    // Records with a wrong checksum are passed over here, so the next write also drops them from
    // the file.
    std::erase_if(records, [](const JustificativoRecord& record) { return record.Crc != Record_Crc(record); });
    return records;
}

bool IsSameDocument(const JustificativoRecord& a, const JustificativoRecord& b) {
    return a.DocumentNumber == b.DocumentNumber && a.DocumentType == b.DocumentType && a.Terminal == b.Terminal;
}

} // namespace

bool Justificativo_ReadRecord(JustificativoRecord& record) {
    const Held held(JustificatifLock);
    for (const JustificativoRecord& stored : JustifiedDocuments()) {
        if (!IsSameDocument(stored, record)) continue;
        record = stored;
        return true;
    }
    return false;
}

bool Justificativo_WriteRecord(JustificativoRecord record) {
    const Held held(JustificatifLock);
    std::vector<JustificativoRecord> records = JustifiedDocuments();
    // Removing the old record first keeps one for each document.
    std::erase_if(records, [&](const JustificativoRecord& stored) { return IsSameDocument(stored, record); });
    record.Crc = Record_Crc(record);
    records.push_back(record);
    Buffer bytes;
    for (const JustificativoRecord& each : records)
        bytes.insert(bytes.end(), BytesOf(each).begin(), BytesOf(each).end());
    return File_Replace(JustificatifFile(), bytes);
}

void Justificativo_Clear() {
    const Held held(JustificatifLock);
    File_Delete(JustificatifFile());
}
