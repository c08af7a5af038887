// A standard zip file, for packages that other systems open or make.
#pragma once

#include "core/archive/Archive.h"

class ZipArchive final : public Archive {
public:
    ~ZipArchive() override { Close(); }

private:
    bool Create(const Path&) override;
    bool BeginTable() override { return true; }
    bool BeginEntry(const Entry&) override;
    bool Put(Bytes) override;
    bool EndEntry() override;
    bool Finish() override;

    bool ReadTable(const Path&, std::vector<Entry>&) override;
    bool Enter(size_t n) override;
    bool Get(Room) override;
    bool Leave(size_t n) override;
    void Drop() override;

    void* Out = nullptr; // handles of the zip library
    void* In = nullptr;
    Path Name;
    size_t Current = 0;
};
