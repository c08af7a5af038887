// A journal as a text: its documents as they were printed, each under a number.
#pragma once

#include "core/Stringx.h"

std::string JournalDump_Text(const Path& journal);
