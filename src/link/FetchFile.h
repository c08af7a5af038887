// Files that the server puts together when it is asked for them.
#pragma once

#include "core/Stringx.h"
#include "link/protocol/SessionCommands.h"

struct FetchedFile {
    Net::FileStatus Status; // Last: all of it has come
    uint16_t Holder = 0;    // the till that has it in use
};
FetchedFile PosLink_FetchFile(const Path& target, Net::FileKind, uint32_t value);
FetchedFile PosLink_FetchDuplicate(const Path& target, const Net::DuplicateKey&); // which the server signs
Buffer PosLink_FetchData(Net::FileKind, uint32_t value); // needs no room on the disk; empty: it has not come
