// The pictures that the till's screens have in common, by number.
#pragma once

#include "core/file/DataFolders.h"

inline Path Icon_File(int number) { return {"|t\\|3#_Icona.bmp", {DataFolder(DataFolders::Icons), number}}; }
