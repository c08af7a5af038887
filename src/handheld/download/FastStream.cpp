/*
 * Keeps a base copy of the record stream and a growing set of keys that have differed from it, and
 * sends a terminal the present state of just those. FastStream_Prepare writes the base once. A
 * full download notes its differences through FastStream_NoteLoaded, a fast one through
 * FastStream_PrepareBlocks; both come to NoteChanges, which reads and writes the files under
 * BaseGuard.
 */
#include "handheld/download/FastStream.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/system/SystemData.h"
#include "handheld/download/MasterLists.h"
#include "handheld/download/TableDownload.h"

#include <map>
#include <set>

namespace {

Lock BaseGuard; // a file that is open counts as missing

Path BaseFile() { return Path("|s\\|s", {DataFolder(DataFolders::Database), "RadioFastDataStream.bin"}); }
Path ChangedFile() { return BaseFile() + ".keys"; }

Buffer StreamOf(const HxuDownloadLists& lists) {
    Buffer stream;
    for (const RecordRun& run : lists) stream.insert(stream.end(), run.Records.begin(), run.Records.end());
    return stream;
}

using RecordKey = std::array<uint8_t, 3>; // list and number, as each record begins

using RecordsByKey = std::map<RecordKey, std::vector<Buffer>>; // an item may stand there twice

RecordsByKey RecordsOf(Bytes stream) {
    constexpr size_t sizes[] = {102, 64, 34, 30, 37, 33, 29, 0, 28, 32, 9}; // by list
    RecordsByKey records;
    // The settings have no size here and end the loop; they stand last in the lists, so the other
    // records have been read by then. The size 0 belongs to 7, a number that no list has.
    while (!stream.empty() && stream[0] < std::size(sizes)) {
        const size_t size = sizes[stream[0]];
        if (size == 0 || size > stream.size()) break;
        records[{stream[0], stream[1], stream[2]}].emplace_back(stream.begin(), stream.begin() + size);
        stream = stream.subspan(size);
    }
    return records;
}

// What differs from the base now, or did when any terminal loaded its data: that one may still have it so.
std::set<RecordKey> NoteChanges(const RecordsByKey& now) {
    const Held held(BaseGuard);
    std::set<RecordKey> changed;
    const Buffer noted = File_Read(ChangedFile()).value_or(Buffer());
    for (size_t at = 0; at + sizeof(RecordKey) <= noted.size(); at += sizeof(RecordKey))
        changed.insert({noted[at], noted[at + 1], noted[at + 2]});

    RecordsByKey base = RecordsOf(File_Read(BaseFile()).value_or(Buffer()));
    for (const auto& [key, records] : now) {
        // What is extracted leaves the base, so what remains after the loop is gone from the
        // lists. Neighbours change too: item 7 put between 5 and 9 alters the links of both, and
        // three item keys are noted.
        const auto before = base.extract(key);
        if (!before || before.mapped() != records) changed.insert(key);
    }
    for (const auto& [key, records] : base) changed.insert(key);

    Buffer keys;
    for (const RecordKey& key : changed) keys.insert(keys.end(), key.begin(), key.end());
    if (keys != noted) File_Replace(ChangedFile(), keys);
    return changed;
}

} // namespace

void FastStream_Prepare() {
    const Held held(BaseGuard);
    // The flag is set only once the base has been written.
    if (!File_Exists(BaseFile()) && File_Replace(BaseFile(), StreamOf(HxuDownload_BuildLists())))
        SystemData_Change([](SystemDataRecord& data) { data.FastStream = 1; });
}

void FastStream_NoteLoaded(const HxuDownloadLists& lists) { NoteChanges(RecordsOf(StreamOf(lists))); }

std::vector<Buffer> FastStream_PrepareBlocks(size_t blockSize) {
    std::vector<Buffer> blocks;
    const auto add = [&](uint8_t kind, Bytes entry) {
        // The kind byte counts as well: an item takes 103 bytes, so five fit into 528.
        if (blocks.empty() || blocks.back().size() + 1 + entry.size() > blockSize) blocks.emplace_back();
        blocks.back().push_back(kind);
        blocks.back().insert(blocks.back().end(), entry.begin(), entry.end());
    };
    const RecordsByKey now = RecordsOf(StreamOf(HxuDownload_BuildLists()));
    const std::set<RecordKey> changed = NoteChanges(now);
    for (const RecordKey& key : changed) {
        // A key that came after the base and went again is also told as gone, for a terminal may
        // have loaded it in between.
        if (!now.contains(key)) add('D', key);
    }
    for (const auto& [key, records] : now) {
        if (!changed.contains(key)) continue;
        for (const Buffer& record : records) add('U', record);
    }
    return blocks;
}

bool HxuFastDownload_Send(_CHxuFrameLink& link, char terminalKind) {
    constexpr HxuReceipt receipt{3, 50'000, IsBlockConfirmed};
    const std::vector<Buffer> blocks = FastStream_PrepareBlocks(terminalKind == 'n' ? SmallBlock : 4096);
    // Counts down, so the last block bears number 1. Without changes only the closing ACK goes
    // out.
    auto left = static_cast<uint32_t>(blocks.size());
    for (const Buffer& block : blocks) {
        if (!link.Deliver(HXU_CMD_TABLE_BLOCK, left--, block, receipt)) return false;
    }
    return link.SendFrame(HXU_CMD_ACK, 0);
}
