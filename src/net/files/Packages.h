// Packages that go from till to till through the server: one till's programming, and the server's software.
#pragma once

#include <cstdint>

bool PosLink_SendClonePackage(uint32_t tills);    // the one that was built; bit n - 1: till n
bool PosLink_FetchClonePackage(uint32_t package); // into the import folder

// For a till with another version than its server's. True: it is installed, and the program is to start anew.
bool PosLink_AlignVersion();
