// A terminal loads only what differs from the data that the till had when it first served one.
#pragma once

#include "handheld/protocol/FrameLink.h"

void FastStream_Prepare(); // keeps the data as they are now, unless earlier ones are kept

std::vector<Buffer> FastStream_PrepareBlocks(size_t blockSize); // first what is gone, then what is new or changed
bool HxuFastDownload_Send(_CHxuFrameLink&, char terminalKind);
