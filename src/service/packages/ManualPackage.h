// The user's manual comes as pictures of its pages, in packages for the storage card.
#pragma once

#include "core/Stringx.h"

constexpr const char* ManualPackages = "Q7R_MANUAL_*.qgz";

Path Manual_Folder();                       // on the storage card
Path Manual_PagePrefix(const Path& folder); // of its pictures in the till's language

bool Manual_IsInReach(); // it is there, or the till knows where to fetch it

bool ManualPackage_InstallFromUsb(const Path& pattern); // ends at the first one that fails

bool ManualPackage_NeedsUpdate();
bool ManualPackage_DownloadFtp(); // false: the manual that was there stays
