#include "handheld/download/FastStream.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/system/SystemData.h"
#include "handheld/download/MasterLists.h"
#include "handheld/download/TableDownload.h"

#include <map>

namespace {

Lock BaseGuard; // a file that is open counts as missing

Path BaseFile() { return Path("|s\\|s", {DataFolder(DataFolders::Database), "RadioFastDataStream.bin"}); }

Buffer StreamOf(const HxuDownloadLists& lists) {
    Buffer stream;
    for (const RecordRun& run : lists) stream.insert(stream.end(), run.Records.begin(), run.Records.end());
    return stream;
}

using RecordKey = std::array<uint8_t, 3>; // list and number, as each record begins

// An item may stand there twice.
std::map<RecordKey, std::vector<Buffer>> RecordsOf(Bytes stream) {
    constexpr size_t sizes[] = {102, 64, 34, 30, 37, 33, 29, 0, 28, 32, 9}; // by list
    std::map<RecordKey, std::vector<Buffer>> records;
    while (!stream.empty() && stream[0] < std::size(sizes)) {
        const size_t size = sizes[stream[0]];
        if (size == 0 || size > stream.size()) break;
        records[{stream[0], stream[1], stream[2]}].emplace_back(stream.begin(), stream.begin() + size);
        stream = stream.subspan(size);
    }
    return records;
}

Buffer ReadBase() {
    const Held held(BaseGuard);
    return File_Read(BaseFile()).value_or(Buffer());
}

} // namespace

void FastStream_Prepare() {
    const Held held(BaseGuard);
    if (!File_Exists(BaseFile()) && File_Replace(BaseFile(), StreamOf(HxuDownload_BuildLists())))
        SystemData_Change([](SystemDataRecord& data) { data.FastStream = 1; });
}

std::vector<Buffer> FastStream_PrepareBlocks(size_t blockSize) {
    std::vector<Buffer> blocks;
    const auto add = [&](uint8_t kind, Bytes entry) {
        if (blocks.empty() || blocks.back().size() + 1 + entry.size() > blockSize) blocks.emplace_back();
        blocks.back().push_back(kind);
        blocks.back().insert(blocks.back().end(), entry.begin(), entry.end());
    };
    auto base = RecordsOf(ReadBase());
    const auto now = RecordsOf(StreamOf(HxuDownload_BuildLists()));
    for (const auto& [key, records] : base) {
        if (!now.contains(key)) add('D', key);
    }
    for (const auto& [key, records] : now) {
        if (base[key] == records) continue;
        for (const Buffer& record : records) add('U', record);
    }
    return blocks;
}

bool HxuFastDownload_Send(_CHxuFrameLink& link, char terminalKind) {
    constexpr HxuReceipt receipt{3, 50'000, IsBlockConfirmed};
    const std::vector<Buffer> blocks = FastStream_PrepareBlocks(terminalKind == 'n' ? SmallBlock : 4096);
    auto left = static_cast<uint32_t>(blocks.size());
    for (const Buffer& block : blocks) {
        if (!link.Deliver(HXU_CMD_TABLE_BLOCK, left--, block, receipt)) return false;
    }
    return link.SendFrame(HXU_CMD_ACK, 0);
}
