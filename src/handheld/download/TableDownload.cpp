/*
 * Sends a terminal all lists and, if it wishes, the menu pages, block after block as each is
 * confirmed, and closes with an ACK once all have been delivered.
 */
#include "handheld/download/TableDownload.h"

#include "handheld/download/FastStream.h"
#include "handheld/download/MasterLists.h"

#include <map>

namespace {

bool SendLists(_CHxuFrameLink& link, size_t blockSize) {
    constexpr HxuReceipt receipt{3, 25'000, IsBlockConfirmed};
    std::map<ListId, int> sent;
    const HxuDownloadLists lists = HxuDownload_BuildLists();
    // Noted before the first block goes out, so that a download that breaks off midway is covered
    // too.
    FastStream_NoteLoaded(lists);
    for (const RecordRun& run : lists) {
        for (const Bytes block : run.Blocks(blockSize)) {
            // The count goes on over all runs of a list: the first block of waiters is 2001, the
            // second 2002.
            const auto number = static_cast<uint16_t>(static_cast<int>(run.List) * 1000 + ++sent[run.List]);
            if (!link.Deliver(HXU_CMD_TABLE_BLOCK, number, block, receipt)) return false;
        }
    }
    return true;
}

bool SendMenus(_CHxuFrameLink& link) {
    // Any ACK confirms a page, whatever its value; the pages all go out with number 0.
    constexpr HxuReceipt receipt{3, 5000,
                                 [](const HxuFrameHeader& answer, uint32_t) { return answer.Command == HXU_CMD_ACK; }};
    const auto blocks = HxuMenu_ReadBlocks(512);
    return blocks && std::ranges::all_of(*blocks, [&](MenuBlock block) {
               // A head of list, number and 0 makes 515 bytes of the 512.
               block.Data.insert(block.Data.begin(),
                                 {static_cast<uint8_t>(ListId::MenuBlocks), static_cast<uint8_t>(block.Number), 0});
               return link.Deliver(HXU_CMD_TABLE_BLOCK, 0, block.Data, receipt);
           });
}

} // namespace

bool HxuDownload_SendTables(_CHxuFrameLink& link, TableWishes wishes) {
    constexpr size_t largeBlock = 6144;
    return SendLists(link, wishes.LargeBlocks ? largeBlock : SmallBlock) && (!wishes.Menus || SendMenus(link)) &&
           link.SendFrame(HXU_CMD_ACK, 0);
}
