// The one way to change a record of the master data. Beside the record itself it sees to the audit trail, to what must
// be made anew, and to the other tills.
//
//     MasterEdit<PaymentRecord>::Store(n, edited);
//
// Who changes many records keeps a MasterBatch meanwhile.
#pragma once

#include "data/records/CsvLines.h"
#include "data/records/Marks.h"
#include "data/system/Audit.h"
#include "data/system/Role.h"

template<class R> struct MasterEdit {
    static bool Store(uint16_t n, const R& next); // false: it is not on the disk
    static bool Erase(uint16_t n);                // false: there was none, or it is still there
};

// As it goes to the other tills, which ask for the record itself.
struct [[gnu::packed]] ChangeEntry {
    uint16_t Record;
    TableType Table;
    char Operation;
    uint8_t Unused5;
    uint16_t Length;
};
static_assert(sizeof(ChangeEntry) == 8 && alignof(ChangeEntry) == 1);
inline Hook<void, std::span<const ChangeEntry>> SendUpdate; // called on linked tills only

inline Hook<void> GroupsChanged;    // handhelds show them as buttons
inline Hook<void> MenuListsChanged; // items have changed: what knows the menus by their parts is out of date
void Record_FreeOwned(const struct PluRecord&); // its chains and levels, once the item is gone

// While one lives, this thread's changes are sent, and their tables put in order, only when the last one ends.
class MasterBatch {
public:
    MasterBatch();
    ~MasterBatch();
    MasterBatch(const MasterBatch&) = delete;
    MasterBatch& operator=(const MasterBatch&) = delete;
};

namespace Master {
enum class Moment { Before, After, Erased };

void AuditRecord(const TableInfo&, Moment, const Stringx& line);
void Mark(const ChangeMarks&);
void OutdatePages(const PluRecord& stored, const PluRecord& next); // of the groups that show the item
void Changed(const TableInfo&, uint16_t n, size_t length);         // length 0: erased

template<class R> void AuditRecord(Moment moment, uint16_t n) {
    if constexpr (TableTraits<R>.FirstAuditCode != 0) {
        TableCursor<R> cursor;
        if (!Till_IsClient() && cursor.Read(n)) // a client's server does it
            AuditRecord(TableTraits<R>, moment, Record_CsvLine(n, cursor.Record));
    }
}
} // namespace Master

template<class R> bool MasterEdit<R>::Store(uint16_t n, const R& next) {
    Master::AuditRecord<R>(Master::Moment::Before, n);
    TableCursor<R> cursor;
    const R stored = cursor.Read(n) ? cursor.Record : R{};
    const ChangeMarks marks = MarksOf(stored, next);
    Master::Mark(marks); // first: after a power cut a mark too many does no harm
    if constexpr (std::is_same_v<R, PluRecord>) Master::OutdatePages(stored, next);
    cursor.Record = next;
    if constexpr (requires { cursor.Record.RenderedMenus; })
        if (marks.RenderedMenus) cursor.Record.RenderedMenus = 0;
    if (!cursor.Write(n)) return false;
    Master::Changed(TableTraits<R>, n, sizeof(R));
    Master::AuditRecord<R>(Master::Moment::After, n);
    return true;
}

template<class R> bool MasterEdit<R>::Erase(uint16_t n) {
    TableCursor<R> cursor;
    if (!cursor.Read(n)) return false;
    const R stored = cursor.Record;
    Master::AuditRecord<R>(Master::Moment::Erased, n);
    Master::Mark(MarksOf(stored, R{}));
    if constexpr (std::is_same_v<R, PluRecord>) Master::OutdatePages(stored, R{});
    if (!cursor.Delete(n)) return false;
    if constexpr (requires { Record_FreeOwned(stored); }) Record_FreeOwned(stored);
    Master::Changed(TableTraits<R>, n, 0);
    return true;
}
