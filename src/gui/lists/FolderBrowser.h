// Walking through folders to find a file.
#pragma once

#include "core/file/Folder.h"

class FolderBrowser {
public:
    // patterns: of the files that are shown, with ";" between them
    FolderBrowser(const Path& source, const Stringx& patterns) : Patterns(patterns) { Start(source); }

    void Start(const Path& source); // another top folder: there is no way above it
    void Enter(const FolderEntry&);
    bool Parent(); // false: this is the top

    std::vector<FolderEntry> Rows() const; // folders by name, then the files of each pattern
    const Path& Folder() const { return Current; }
    int Depth() const { return Below; }

    Stringx Patterns;

private:
    Path Current;
    int Below = 0;
};
