// Does an archive hold what lies beside it? Each entry is compared with the file of its name in the archive's folder.
#pragma once

#include "core/Stringx.h"

bool FileSystem_VerifyFolderArchive(const Path&);
bool FileSystem_VerifyZipArchive(const Path&);
