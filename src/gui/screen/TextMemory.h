// Texts that were typed before, to be offered again. They lie in a file, one a line, the oldest first.
#pragma once

#include "core/Stringx.h"

#include <vector>

class TextMemory {
public:
    explicit TextMemory(const Path&);
    ~TextMemory(); // writes what has changed
    TextMemory(const TextMemory&) = delete;
    TextMemory& operator=(const TextMemory&) = delete;

    void Add(const Stringx&); // also: it was typed once more
    void Remove(const Stringx&);
    std::vector<Stringx> Completions(const Stringx& begun) const; // five at most, by name

private:
    const Path File;
    std::vector<Stringx> Texts;
    bool Changed = false;
};
