// A terminal loads only what differs from the data that the till had when it first served one.
#pragma once

#include "handheld/download/DownloadList.h"
#include "handheld/protocol/FrameLink.h"

void FastStream_Prepare(); // keeps the data as they are now, unless earlier ones are kept

void FastStream_NoteLoaded(const HxuDownloadLists&);            // a terminal gets these whole
std::vector<Buffer> FastStream_PrepareBlocks(size_t blockSize); // first what is gone, then what is new or changed
bool HxuFastDownload_Send(_CHxuFrameLink&, char terminalKind);
