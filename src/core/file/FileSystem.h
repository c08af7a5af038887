// Files and folders as wholes: File_ for one, Files_ for all that match a pattern, Folder_, Volume_. Most leave the
// reason of a failure in ErrorLog(). To list, count or choose entries: Folder_Entries.
#pragma once

#include "core/file/File.h"
#include "core/file/Folder.h"

#include <optional>
#include <string>

bool Folder_Exists(const Path&);

bool File_MoveNew(const Path& source, const Path& target); // never onto another file
bool File_SetAside(const Path&); // a damaged one, under a name of its own, for whoever can still read it
bool Folder_Move(const Path& source, const Path& target);
bool Folder_Create(const Path&);     // also when it is there
bool Folder_Remove(const Path&);     // an empty one
bool Folder_CreatePath(const Path&); // with all folders above it

// These go on with the other files when one fails, and answer false then.
bool Folder_Delete(const Path&);
bool Folder_Copy(const Path& source, const Path& target);     // makes the target
bool Folder_CopyInto(const Path& source, const Path& target); // both must exist
int Files_Delete(const Path& pattern);                        // how many
int Files_DeleteAll(const Path& pattern);                     // how many could not be deleted
bool Folder_Empty(const Path&);

bool Folder_MayGo(const Path&);             // may the whole tree go?
void Folder_Protect(const Stringx& folder); // a top-level folder that may not

bool File_CopyAndVerify(const Path& target, const Path& source);       // an older target stands until the copy is good
std::vector<Path> Files_Copy(const Path& folder, const Path& pattern); // gives those that failed
bool File_AppendFiles(const Path& target, const std::vector<Path>& sources); // all of them or none

// Files named with a number go to folders by its hundreds: 4217 to "0042". Gives how many were copied.
int Files_SortByNumber(const Path& root, const Path& folder, const Stringx& suffix, size_t digits, bool move);

bool File_IsNewer(const Path&, const Path& than); // also false: one of them is missing
bool File_Compare(const Path&, const Path&, uint64_t fromA = 0, uint64_t fromB = 0);
bool Folder_Compare(const Path&, const Path&); // file by file in the order of names, whatever these are

std::optional<std::string> File_Sha1(const Path&); // 40 lower-case digits
bool File_VerifySha1(const Path& digestFile, const Path&);

bool File_Wipe(const Path&);                                                  // overwritten before it is deleted
bool Folder_WipeExcept(const Path& folder, const std::vector<Stringx>& keep); // patterns of capital paths

uint64_t Folder_Size(const Path&);
Stringx Files_First(const Path& pattern); // in small letters; empty: none
Stringx Files_Last(const Path& pattern);

enum class VolumeKind { FlashDisk, StorageCard, UsbDisk };
std::optional<uint64_t> Volume_FreeBytes(VolumeKind); // bytes; nothing: it isn't there
std::optional<int> Volume_FreePercent(VolumeKind);
