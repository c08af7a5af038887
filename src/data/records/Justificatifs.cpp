#include "data/records/Justificatifs.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"

#include <cstring>

namespace {

Lock JustificatifLock; // the server writes for its clients

Path JustificatifFile() { return DataFolder(DataFolders::Database) + "\\Justificativo.dat"; }

std::vector<JustificatifRecord> JustifiedDocuments() {
    const Buffer bytes = File_Read(JustificatifFile()).value_or(Buffer());
    std::vector<JustificatifRecord> records(bytes.size() / sizeof(JustificatifRecord));
    if (!records.empty()) std::memcpy(records.data(), bytes.data(), records.size() * sizeof(JustificatifRecord));
    std::erase_if(records, [](const JustificatifRecord& record) { return record.Crc != Record_Crc(record); });
    return records;
}

bool IsSameDocument(const JustificatifRecord& a, const JustificatifRecord& b) {
    return a.DocumentNumber == b.DocumentNumber && a.DocumentType == b.DocumentType && a.Terminal == b.Terminal;
}

} // namespace

bool Justificatif_ReadRecord(JustificatifRecord& record) {
    const Held held(JustificatifLock);
    for (const JustificatifRecord& stored : JustifiedDocuments()) {
        if (!IsSameDocument(stored, record)) continue;
        record = stored;
        return true;
    }
    return false;
}

bool Justificatif_WriteRecord(JustificatifRecord record) {
    const Held held(JustificatifLock);
    std::vector<JustificatifRecord> records = JustifiedDocuments();
    std::erase_if(records, [&](const JustificatifRecord& stored) { return IsSameDocument(stored, record); });
    record.Crc = Record_Crc(record);
    records.push_back(record);
    Buffer bytes;
    for (const JustificatifRecord& each : records)
        bytes.insert(bytes.end(), BytesOf(each).begin(), BytesOf(each).end());
    return File_Replace(JustificatifFile(), bytes);
}

void Justificatif_ClearRecords() {
    const Held held(JustificatifLock);
    File_Delete(JustificatifFile());
}
