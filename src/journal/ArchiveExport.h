// What closed journals leave on the till goes to the USB disk: archives, texts and signed packages.
#pragma once

#include "journal/Journal.h"

enum class ArchiveExport { Done, NoDisk, NoRoom, NothingThere, Failed };

ArchiveExport Journal_ExportArchives(Journal); // anything but Done: all is still on the till
