// Which files a service tool may name. It has the till's volumes, never what lies beside them: the signing keys, the
// registry, the table of ports. Nothing that runs and nothing that is signed changes this way: software comes as a
// signed package, through the import folder.
#pragma once

#include "core/Stringx.h"

bool Tool_MayRead(const Path&); // a file, or the list of a folder
bool Tool_MayDelete(const Path&);
bool Tool_MayWrite(const Path&);
