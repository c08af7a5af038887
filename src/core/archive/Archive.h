// A file that holds files and empty folders with their places. Backups, packages and exports travel in one.
// It comes from outside as often as not: what would land beside the target folder is refused with the whole archive.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <stop_token>

class _CFile;

class Archive {
public:
    enum Code : uint8_t {
        NoFault = 1,
        CannotOpen = 3,
        NoHeader = 4,
        NotAnArchive = 5,
        NotOpen = 8,
        OpenForReading = 9,
        NoArgument = 10,
        OpenForWriting = 11,
        NoSuchEntry = 12,
        NotCommitted = 13,
        NameTooLong = 14,
        AlreadyOpen = 15,
        HeaderNotWritten = 16,
        TableNotWritten = 17,
        Stopped = 18,
        SourceChanged = 19, // or of no readable size
        SourceNotOpened = 20,
        SourceNotRead = 21,
        DataNotWritten = 22,
        NotFinished = 23,
        EntryNotOpened = 25,
        FolderNotMade = 26,
        TargetNotOpened = 27,
        Damaged = 28,
        BadTable = 30, // cut short, or an entry that leaves the target folder
        TargetNotWritten = 32,
        Differs = 33
    };
    struct Entry {
        bool IsFolder = false;
        uint64_t Size = 0;
        Stringx Name = {}, Folder = {}; // Folder: "A\B", empty for the archive's root
        Path Source = {};               // of what is written
    };

    virtual ~Archive() = default;
    Archive(const Archive&) = delete;
    Archive& operator=(const Archive&) = delete;

    bool Open(const Path&, bool overwrite = false); // reads what exists, unless it shall be overwritten; else writes
    bool Close();                                   // what was not committed is deleted

    bool AddPath(const Path& file, const Stringx& folder = "");
    bool AddFolderEntry(const Stringx& name, const Stringx& folder = ""); // an empty folder
    bool AddFolder(const Path& folder, const Stringx& base = "");         // with all below it
    bool Commit(const std::stop_token& stop = {});                        // all of it, or an older one still stands

    const std::vector<Entry>& Entries() const { return All; }
    bool Extract(const Path& target, const std::stop_token& stop = {});
    bool ExtractEntry(size_t n, const Path& target, bool withFolders); // quickest in order
    bool TestData();
    bool Verify(const std::stop_token& stop = {}); // against the files that this object has written

    bool TestFile(const Path&); // an existing archive, from end to end
    Code LastCode() const { return Last; }

    bool Tolerant = false; // a source that can't be read doesn't end the job; its bytes become 0xFF
    bool SomeFailed() const { return Failed; }

protected:
    Archive() = default;
    bool Fail(Code code) {
        Last = code;
        return false;
    }

    virtual bool Create(const Path&) = 0;
    virtual bool BeginTable() = 0; // All holds the entries
    virtual bool BeginEntry(const Entry&) = 0;
    virtual bool Put(Bytes) = 0;
    virtual bool EndEntry() = 0;
    virtual bool Finish() = 0; // all bytes are on the disk when it answers true

    virtual bool ReadTable(const Path&, std::vector<Entry>&) = 0;
    virtual bool Enter(size_t n) = 0; // the data of entry n come next
    virtual bool Get(Room) = 0;       // all of it, or the archive is damaged
    virtual bool Leave(size_t n) = 0; // checks what can be checked behind the data
    virtual void Drop() = 0;          // closes its files at once

private:
    enum class Mode : uint8_t { Idle, Writing, Reading };

    bool Ready(Mode);
    bool ReadSoundTable(const Path&);
    bool Add(Entry);
    bool WriteAll(const std::stop_token&);
    bool WriteFile(const Entry&, const std::stop_token&);
    bool ExtractTo(const Path& folder, size_t n, const std::stop_token&);
    template<class F> bool ReadEntry(size_t n, F piece);

    Mode State = Mode::Idle;
    Code Last = NoFault;
    bool Failed = false;
    Path File;
    std::vector<Entry> All, Written; // Written: what the last commit took from where
};
