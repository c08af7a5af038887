// A terminal loads all its data. A block that it doesn't confirm ends the download without another word.
#pragma once

#include "handheld/protocol/FrameLink.h"

constexpr size_t SmallBlock = 528;

constexpr bool IsBlockConfirmed(const HxuFrameHeader& answer, uint32_t sent) {
    return answer.Command == HXU_CMD_ACK && (answer.Value == 0 || answer.Value == sent);
}

struct TableWishes {
    bool Menus, LargeBlocks;
};
bool HxuDownload_SendTables(_CHxuFrameLink&, TableWishes);
