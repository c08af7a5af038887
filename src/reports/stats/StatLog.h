// The statistics lie in many files. What one step changes in them goes first into a log, all of it with one flush, and
// is written again from there when a power cut came in between.
#pragma once

#include "core/Stringx.h"
#include "core/store/WriteLog.h"
#include "core/sync/Sync.h"
#include "platform/DiskFile.h"
#include "reports/stats/StatKinds.h"

#include <list>

inline Lock StatLock; // of all statistics files; under it no other lock is taken but those of the system data

class StatStep {
public:
    class File {
    public:
        File(const Path&, uint32_t least);

        template<class R> R ReadRecord(uint32_t at) const {
            R record{};
            Read(RoomOf(record), at);
            return record;
        }
        template<class R> void WriteRecord(uint32_t at, const R& record) { Write(at, BytesOf(record)); }
        void Write(uint32_t at, Bytes); // when the step is committed; once for each place
        uint32_t Length() const { return static_cast<uint32_t>(Opened.Size()); }

    private:
        friend class StatStep;
        void Read(Room, uint32_t at) const; // behind its end are zeros
        bool Put(const std::vector<StoreWrite>&) const;
        void Restore() const;

        const Path Name;
        const uint32_t Least;
        const OpenedFile Opened;
        const int64_t LengthBefore;
        mutable bool IsUnread = false; // what was added to nothing must not replace what is there
        std::vector<StoreWrite> Old, New;
    };

    // Made when it is missing, and as long as that at least.
    File& In(const Path&, uint32_t least = 0);

    bool Commit(const Held&); // false: all files are as they were

private:
    std::list<File> Files;
};

struct StatCounter {
    StatStep::File& In;
    uint32_t At;

    StatRecord Read() const { return In.ReadRecord<StatRecord>(At); }
    void Write(const StatRecord& record) const { In.WriteRecord(At, record); }
};
StatCounter StatCounter_In(StatStep&, const Path& folder, const StatPlace&);

bool StatLog_Open(const Held&, bool again = false); // and does what was interrupted
bool StatLog_Empty(const Held&);                    // all is in the files: they may be changed in other ways
