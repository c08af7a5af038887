/*
 * Cuts runs of records into blocks for sending, and reads the drawn menu pages from the import
 * folder.
 */
#include "handheld/download/DownloadList.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"

std::vector<Bytes> RecordRun::Blocks(size_t blockSize) const {
    // Rounded down to whole records: 528 with records of 102 gives 510, five records. The block
    // must hold at least one record, or the step would be 0.
    const size_t length = blockSize / RecordSize * RecordSize;
    std::vector<Bytes> blocks;
    for (size_t at = 0; at < Records.size(); at += length)
        blocks.push_back(Bytes(Records).subspan(at, std::min(length, Records.size() - at)));
    return blocks;
}

std::optional<std::vector<MenuBlock>> HxuMenu_ReadBlocks(size_t length) {
    constexpr size_t count = 77, pageSize = 532, skipped = 4;
    std::vector<MenuBlock> blocks;
    for (const FolderEntry& entry : Folder_Entries(Path("|t\\*.HZQ", {DataFolder(DataFolders::Import)}), Files)) {
        auto file = File_Read(entry.Full());
        if (!file) return {};
        // A short file is filled up with zeros, so that all pages can be cut out. Page 2 has its
        // data from 536 on; length may be at most 528.
        file->resize(count * pageSize);
        for (uint16_t n = 1; n <= count; ++n) {
            const auto first = file->begin() + (n - 1) * pageSize + skipped;
            blocks.push_back({n, {first, first + length}});
        }
    }
    return blocks;
}
