// Notes of steps that change several files, for the start after a power cut.
#pragma once

#include "core/file/File.h"
#include "core/file/FileSystem.h"

inline std::vector<Path> UnreadNotes; // that this start could not follow, and other damaged files that are missed

// One that can't be read is of another version, or damaged. Somebody must hear of what stays half done.
template<class R> bool StepNote_Load(const Path& path, R& note) {
    if (Record_Load(path, note)) return true;
    if (File_Exists(path) && File_SetAside(path)) UnreadNotes.push_back(path);
    return false;
}

// For good: one that came back after a power cut would tell of a step that is over.
inline bool StepNote_Drop(const Path& path) {
    return File_Delete(path) && TheDisk().FlushFolder(path.FolderPart().View()) == 0;
}
