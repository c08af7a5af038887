// Software comes in a zip file that holds the package and the maker's signature of it, both under the zip's own name.
#pragma once

#include "core/Stringx.h"

bool Package_HasSignature(const Path& package); // a right one, in the ".sig" file beside it

// True: the package lies in the folder. The zip is gone in any case, and nothing else that it held is unpacked.
bool Upgrade_VerifySignedPackage(const Path& folder, const Path& zip);
