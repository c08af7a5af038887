// Notes of steps that change several files, for the start after a power cut.
#pragma once

#include "core/file/File.h"
#include "core/file/FileSystem.h"

inline std::vector<Path> UnreadNotes; // that this start could not follow

// One that can't be read is of another version, or damaged. What it tells of stays half done: somebody must hear of it.
template<class R> bool StepNote_Load(const Path& path, R& note) {
    if (Record_Load(path, note)) return true;
    if (File_Exists(path) && File_SetAside(path)) UnreadNotes.push_back(path);
    return false;
}
