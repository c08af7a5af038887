// Does an archive hold what lies beside it? Each entry is compared with the file of its name in the archive's folder.
#pragma once

#include "core/Stringx.h"

bool File_VerifyFolderArchive(const Path&);
bool File_VerifyZipArchive(const Path&);
