// The folders of the fiscal core as wholes.
#pragma once

#include "fiscal/Nf525.h"

Path Nf525_Folder(NfFolder);
Path Nf525_Beside(const char* name); // a scratch folder or a file, beside those
Path Nf525_CardStore();              // copies of the archives on the storage card

// A folder to work in: empty at first, gone in the end.
class ScratchFolder {
public:
    explicit ScratchFolder(const char* name);
    ~ScratchFolder();
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;

    Path operator/(const Stringx& file) const { return Folder + "\\" + file.View(); }
    const Path Folder;
};
