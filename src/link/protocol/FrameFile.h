// Frames that wait on the disk until a till hears them.
#pragma once

#include "core/file/File.h"
#include "link/protocol/Frame.h"

#include <vector>

std::vector<LinkFrame> Frames_Read(const Path&);
bool Frames_Keep(const Path&, const std::vector<LinkFrame>&); // in place of the others; none: there is no file
