// The till's own packages, ".qgz": a table of all entries, then their data, in one gzip stream.
#pragma once

#include "core/archive/Archive.h"
#include "core/archive/GzStream.h"

class FolderArchive final : public Archive {
public:
    enum Packing : uint8_t { Best = 9, Good = 6, Quick = 2, Quickest = 1, None = 0 };

    explicit FolderArchive(Packing packing = Best) : Level(packing) {}
    ~FolderArchive() override { Close(); }

private:
    bool Create(const Path&) override;
    bool BeginTable() override;
    bool BeginEntry(const Entry&) override { return true; }
    bool Put(Bytes bytes) override { return Out.Write(bytes); }
    bool EndEntry() override { return true; }
    bool Finish() override { return Out.Close() || Fail(NotFinished); }

    bool ReadTable(const Path&, std::vector<Entry>&) override;
    bool Enter(size_t n) override;
    bool Get(Room) override;
    bool Leave(size_t n) override;
    void Drop() override;

    bool Rewind();

    Packing Level;
    GzWriter Out;
    GzReader In;
    Path Name;
    uint64_t Place = 0, End = 0; // in the data behind the table
};
