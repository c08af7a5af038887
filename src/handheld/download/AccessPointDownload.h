// The serial access point keeps the data for its terminals, in records of its own.
#pragma once

#include "handheld/protocol/FrameLink.h"

bool HxuApDownload_Send(_CHxuFrameLink&); // false: it has not got all of them
