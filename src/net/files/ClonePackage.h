// One till's programming in a package for the others: its master data, and the pictures that were asked for.
#pragma once

#include "data/store/ImportFile.h"

enum CloneOptions : uint8_t { CloneRooms = 1, CloneItemPictures = 2, CloneKeyPages = 4 };

constexpr const char* CloneTitle = "Q7RPosToPosClone";

bool ClonePackage_Write(const Path&, uint32_t tables, uint8_t options); // tables: a bit for each pair of the layout

Path ClonePackage_Built();                // in the export folder, with the package number 0
bool ClonePackage_Build(uint8_t options); // what the tills of one shop have in common

bool Clone_BuildPosToPosPackage(const Path&); // all there is, for a till that is to become like this one

Path ClonePackage_Received(); // in the import folder
bool Clone_ExtractPackage();  // its pictures are in place, its data wait for the import; the package is gone

// False, and told: another shop's cards would get what is on this shop's.
bool Import_KeepsMoney(const Path& image);
