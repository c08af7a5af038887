// Files and folders as wholes. The FS_ functions leave the reason of a failure in ErrorLog().
// To list, count or choose entries: Folder_Entries.
#pragma once

#include "core/file/Folder.h"

#include <optional>
#include <string>

bool FS_FileExists(const Path&);
bool FS_FolderExists(const Path&);

bool FS_DeleteFile(const Path&);
bool FS_CopyFile(const Path& source, const Path& target, bool failIfExists); // whole or not at all
bool FS_MoveFile(const Path& source, const Path& target);                    // never onto another file
bool FS_SetAside(const Path&); // a damaged one, under a name of its own, for whoever can still read it
bool FS_MoveFolder(const Path& source, const Path& target);
bool FS_CreateFolder(const Path&);       // also when it is there
bool FS_RemoveFolder(const Path&);       // an empty one
bool FileSystem_CreatePath(const Path&); // with all folders above it

// These go on with the other files when one fails, and answer false then.
bool FS_DeleteTree(const Path&);
bool FS_CopyTree(const Path& source, const Path& target);     // makes the target
bool FS_CopyTreeInto(const Path& source, const Path& target); // both must exist
int FS_DeleteFiles(const Path& pattern);                      // how many
int FileSystem_DeleteMatching(const Path& pattern);           // how many could not be deleted
bool FileSystem_EmptyFolder(const Path&);

bool FS_CanDelete(const Path&);             // may the whole tree go?
void FS_ProtectName(const Stringx& folder); // a top-level folder that may not

bool FileSystem_CopyAndVerify(const Path& target, const Path& source); // an older target stands until the copy is good
std::vector<Path> FileSystem_CopyMatching(const Path& folder, const Path& pattern); // gives those that failed
bool FileSystem_AppendFiles(const Path& target, const std::vector<Path>& sources);  // all of them or none

// Files named with a number go to folders by its hundreds: 4217 to "0042". Gives how many were copied.
int FileSystem_FileIntoNumberedFolders(const Path& root, const Path& folder, const Stringx& suffix, size_t digits,
                                       bool move);

bool FileSystem_CompareFiles(const Path&, const Path&, uint64_t fromA = 0, uint64_t fromB = 0);
bool FileSystem_CompareTrees(const Path&, const Path&); // file by file in the order of names, whatever these are

std::optional<std::string> FileSystem_FileSha1(const Path&); // 40 lower-case digits
bool FileSystem_VerifySha1(const Path& digestFile, const Path&);

bool FileSystem_WipeFile(const Path&); // overwritten before it is deleted
bool FileSystem_WipeTreeExcept(const Path& folder, const std::vector<Stringx>& keep); // patterns of capital paths

uint64_t FileSystem_TreeSize(const Path&);
Stringx FileSystem_FirstByName(const Path& pattern); // in small letters; empty: none
Stringx FileSystem_LastByName(const Path& pattern);

enum class VolumeKind { FlashDisk, StorageCard, UsbDisk };
std::optional<uint64_t> FileSystem_VolumeFreeSpace(VolumeKind); // bytes; nothing: it isn't there
std::optional<int> FileSystem_VolumeFreePercent(VolumeKind);
