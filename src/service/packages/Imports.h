// Data that were prepared elsewhere come in: as archives, as import files, as another till's clone.
#pragma once

#include "core/Stringx.h"
#include "data/store/Hooks.h"

// Their pictures and texts are in place afterwards, their import files wait in the import folder. Archives that lay
// there are used up. False: none was unpacked.
bool Import_FromArchives(const Path& pattern);
void Import_WaitingArchives(); // those in the import folder

enum class Imported { Data, Nothing, Failed, Upgrade }; // Nothing: also when it was only a reset or the settings

Imported Import_PendingFiles(bool dropsPagePictures, KeyPagesOf = KeyPagesOf::Import);
Imported Import_AtStart(bool withPackages, KeyPagesOf = KeyPagesOf::Import); // tells of a failure and of an upgrade

bool Clone_FromUsbAtStart(); // offers the clone package of a USB disk; true: this till is its twin now

void UsbDisk_WaitUntilRemoved(int box, const char* text);
bool Language_UseFile(); // that of the settings, from the next start on
bool Language_ImportFromArchive(const Path&);
