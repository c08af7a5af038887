// Record tables of the main store. Most are kept in memory; the program reads, walks and changes them through cursors:
//     CGroupCursor group;  if (group.Read(n)) Show(group.Name, group.Record.MaxPrice);
//     for (auto& group : Table<GroupRecord>()) ...
// Every step takes the table's lock for itself, so a walk sees what others change meanwhile.
#pragma once

#include "core/Checksum.h"
#include "core/Stringx.h"
#include "core/store/TableRecord.h"
#include "core/sync/Sync.h"
#include "data/table/SyncChecksums.h"
#include "data/table/TableTraits.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <optional>
#include <vector>

// The records of a table in memory.
template<class R> class TableCache {
public:
    Lock Guard;

    bool IsLoaded() const { return !Records.empty(); }
    uint16_t Capacity() const { return IsLoaded() ? static_cast<uint16_t>(Records.size() - 1) : 0; }
    const R* Find(uint16_t n) const { return n < Records.size() && Records[n] ? &*Records[n] : nullptr; }
    uint16_t After(uint16_t n) const; // the next number in use, 0 behind the last
    uint16_t Before(uint16_t n) const;
    template<class P> uint16_t FindIf(P wanted) const; // the first record that is wanted, 0: none

    void Reset(uint16_t capacity);
    void Put(uint16_t n, const R&);
    void Remove(uint16_t n);

    std::vector<uint16_t> Second; // in another order, perhaps only some; whoever needs it keeps it up to date

private:
    std::vector<std::optional<R>> Records; // by number; 0 stays empty
};

template<class R> inline constinit TableCache<R> TheTable{};
template<class R> Lock& TableLock() { return TheTable<R>.Guard; }

// Tables beside their copy in memory. Numbers beyond the table are refused.
uint16_t Table_Capacity(const TableInfo&);
bool Table_ReadRecord(const TableInfo&, uint16_t n, Room record, uint8_t store);
bool Table_WriteRecord(const TableInfo&, uint16_t n, Room record, uint8_t store);
bool Table_EraseRecord(const TableInfo&, uint16_t n, size_t length, uint8_t store);
void Table_ReadAll(const TableInfo&, size_t length, uint8_t store, const std::function<void(uint16_t n, Bytes)>& take);

template<class R> uint16_t Table_Capacity() { return Table_Capacity(TableTraits<R>); }
template<class R> bool Table_Read(uint16_t n, R& record, uint8_t store = MainStore) {
    return Table_ReadRecord(TableTraits<R>, n, RoomOf(record), store);
}
template<class R> bool Table_Write(uint16_t n, R& record, uint8_t store = MainStore) {
    return Table_WriteRecord(TableTraits<R>, n, RoomOf(record), store);
}
template<class R> bool Table_Erase(uint16_t n, uint8_t store = MainStore) {
    return Table_EraseRecord(TableTraits<R>, n, sizeof(R), store);
}

// A text in a record ends with its field or at a NUL.
std::string_view Record_Text(Bytes record, size_t at, size_t length);
template<size_t K> Stringx Text(const char (&field)[K]) { // without blanks around it
    Stringx text(Record_Text(BytesOf(field), 0, K));
    text.Trim();
    return text;
}

template<class R> class TableCursor {
public:
    using RecordType = R;

    explicit TableCursor(uint8_t store = MainStore) : Store(store) { Clear(); }

    bool Read(uint16_t n);
    bool First(int ordering = 0);
    bool Next(int ordering = 0);                    // false at the end: the last record stays
    bool Seek(uint16_t position, int ordering = 0); // from 1; beyond the end: the last one
    bool Write(uint16_t n = 0);                     // 0: under its own number. False: it is not on the disk
    bool Delete(uint16_t n = 0);                    // false: there was none
    bool FindFree(uint16_t from = 1);               // a new record under the first free number; it isn't written yet

    // For those who hold the table's lock
    bool Read(const Held&, uint16_t n);
    bool First(const Held&, int ordering = 0);
    bool Next(const Held&, int ordering = 0);
    bool Seek(const Held&, uint16_t position, int ordering = 0);
    bool Write(const Held&, uint16_t n = 0);
    bool Delete(const Held&, uint16_t n = 0);
    bool FindFree(const Held&, uint16_t from = 1);
    uint16_t LoadCache(const Held&);

    void Clear();         // number 0, a blank record, no name
    uint16_t LoadCache(); // the whole table into memory; gives the number of its records

    uint16_t Number = 0;
    R Record;
    Stringx Name;

private:
    static constexpr const TableInfo& Traits = TableTraits<R>;

    void Take(uint16_t n, const R& record, size_t nameLength);
    bool Step(uint16_t n);
    bool Locked(auto step);

    uint8_t Store;
    uint16_t Walked = 0; // the record that the walk stands on
    size_t Place = 0;    // and where it stands in the second order
};

// A walk. Its element is the cursor: that of the record, or the table's own class with what it adds.
template<class Cursor> class TableRange {
public:
    TableRange(int ordering, uint8_t store) : Current(store), Ordering(ordering) {}

    struct Iterator {
        TableRange* Range;
        bool IsThere;

        Cursor& operator*() const { return Range->Current; }
        void operator++() { IsThere = Range->Current.Next(Range->Ordering); }
        bool operator==(std::default_sentinel_t) const { return !IsThere; }
    };
    Iterator begin() { return {this, Current.First(Ordering)}; }
    std::default_sentinel_t end() const { return {}; }

private:
    Cursor Current;
    const int Ordering;
};

template<class T>
concept IsCursor = requires {
    typename T::RecordType;
};

template<class R> TableRange<TableCursor<R>> Table(int ordering = 0, uint8_t store = MainStore) {
    return {ordering, store};
}
template<IsCursor C> TableRange<C> Table(int ordering = 0, uint8_t store = MainStore) { return {ordering, store}; }

template<class R> uint16_t TableCache<R>::After(uint16_t n) const {
    for (size_t next = n + 1; next < Records.size(); next++)
        if (Records[next]) return static_cast<uint16_t>(next);
    return 0;
}

template<class R> uint16_t TableCache<R>::Before(uint16_t n) const {
    for (size_t before = std::min<size_t>(n, Records.size()); before-- > 1;)
        if (Records[before]) return static_cast<uint16_t>(before);
    return 0;
}

template<class R> template<class P> uint16_t TableCache<R>::FindIf(P wanted) const {
    uint16_t n = After(0);
    while (n != 0 && !wanted(*Records[n])) n = After(n);
    return n;
}

template<class R> void TableCache<R>::Reset(uint16_t capacity) {
    Records.clear();
    Records.resize(capacity + size_t(1));
    Second.clear();
}

template<class R> void TableCache<R>::Put(uint16_t n, const R& record) {
    if (n != 0 && n < Records.size()) Records[n] = record;
}

template<class R> void TableCache<R>::Remove(uint16_t n) {
    if (n < Records.size()) Records[n].reset();
    std::erase(Second, n);
}

template<class R> void TableCursor<R>::Clear() {
    Number = 0;
    TableRec_Blank(RoomOf(Record));
    Name = Stringx();
}

template<class R> void TableCursor<R>::Take(uint16_t n, const R& record, size_t nameLength) {
    Number = n;
    Record = record;
    Name = Record_Text(BytesOf(Record), Traits.NameAt, nameLength);
}

template<class R> bool TableCursor<R>::Read(const Held&, uint16_t n) {
    if (TheTable<R>.IsLoaded()) {
        if (const R* record = TheTable<R>.Find(n)) {
            Take(n, *record, Traits.NameLength);
            return true;
        }
    } else if (R record; Table_Read(n, record, Store)) {
        Take(n, record, Traits.NameLength);
        return true;
    }
    if (Traits.Missing.Number != MissingRecord::Before) Number = Traits.Missing.Number == MissingRecord::Asked ? n : 0;
    if (!Traits.Missing.KeepsRecord) TableRec_Blank(RoomOf(Record));
    if (Traits.Missing.Name) Name.Format(Traits.Missing.Name, {n});
    return false;
}

template<class R> bool TableCursor<R>::First(const Held& held, int ordering) { return Seek(held, 1, ordering); }

template<class R> bool TableCursor<R>::Next(const Held&, int ordering) {
    const TableCache<R>& table = TheTable<R>;
    if (ordering == 0) return Step(table.After(Walked));
    // Records may have come or gone since the last step.
    const std::vector<uint16_t>& order = table.Second;
    if (Walked != 0 && (Place >= order.size() || order[Place] != Walked))
        Place = std::find(order.begin(), order.end(), Walked) - order.begin();
    const size_t next = Walked == 0 ? 0 : Place + 1;
    if (next >= order.size()) return false;
    Place = next;
    return Step(order[next]);
}

template<class R> bool TableCursor<R>::Seek(const Held&, uint16_t position, int ordering) {
    const TableCache<R>& table = TheTable<R>;
    if (ordering != 0) {
        if (position == 0 || table.Second.empty()) return false;
        Place = std::min<size_t>(position, table.Second.size()) - 1;
        return Step(table.Second[Place]);
    }
    uint16_t n = 0;
    for (uint16_t next = table.After(0); next != 0 && position > 0; next = table.After(next), position--) n = next;
    return Step(n);
}

template<class R> bool TableCursor<R>::Step(uint16_t n) {
    const R* record = TheTable<R>.Find(n);
    if (!record) return false;
    Walked = n;
    Take(n, *record, Traits.WalkNameLength ? Traits.WalkNameLength : Traits.NameLength);
    if (Traits.WalkTrimsName) Name.Trim();
    return true;
}

template<class R> bool TableCursor<R>::Write(const Held&, uint16_t n) {
    if (n == 0) n = Number;
    if (!Table_Write(n, Record, Store)) return false;
    TheTable<R>.Put(n, Record);
    return true;
}

template<class R> bool TableCursor<R>::Delete(const Held&, uint16_t n) {
    if (n == 0) n = Number;
    TableCache<R>& table = TheTable<R>;
    if (table.IsLoaded() && !table.Find(n)) return false;
    if (!Table_Erase<R>(n, Store)) return false;
    table.Remove(n);
    if (table.IsLoaded()) Number = table.After(n) ? table.After(n) : table.Before(n);
    return true;
}

template<class R> bool TableCursor<R>::FindFree(const Held&, uint16_t from) {
    const TableCache<R>& table = TheTable<R>;
    uint16_t n = std::max<uint16_t>(from, 1);
    while (n <= table.Capacity() && table.Find(n)) n++;
    if (n > table.Capacity()) return false;
    Clear();
    Number = n;
    Record = R{};
    if (*Traits.NewName) {
        Name.Format(Traits.NewName, {n});
        Name.CopyToBuffer(reinterpret_cast<char*>(&Record) + Traits.NameAt, Traits.NameLength, '\0');
    }
    return true;
}

template<class R> bool TableCursor<R>::Locked(auto step) {
    const bool done = [&] {
        const Held held(TableLock<R>());
        return step(held);
    }();
    // A name that stands in another table; no two tables are locked at a time.
    if constexpr (requires { Record_OwnName(Record, Name); })
        if (done) Record_OwnName(Record, Name);
    return done;
}

template<class R> bool TableCursor<R>::Read(uint16_t n) {
    return Locked([&](const Held& held) { return Read(held, n); });
}
template<class R> bool TableCursor<R>::First(int ordering) {
    return Locked([&](const Held& held) { return First(held, ordering); });
}
template<class R> bool TableCursor<R>::Next(int ordering) {
    return Locked([&](const Held& held) { return Next(held, ordering); });
}
template<class R> bool TableCursor<R>::Seek(uint16_t position, int ordering) {
    return Locked([&](const Held& held) { return Seek(held, position, ordering); });
}
template<class R> bool TableCursor<R>::Write(uint16_t n) {
    const Held held(TableLock<R>());
    return Write(held, n);
}
template<class R> bool TableCursor<R>::Delete(uint16_t n) {
    const Held held(TableLock<R>());
    return Delete(held, n);
}
template<class R> bool TableCursor<R>::FindFree(uint16_t from) {
    const Held held(TableLock<R>());
    return FindFree(held, from);
}

template<class R> uint16_t TableCursor<R>::LoadCache() {
    const Held held(TableLock<R>());
    return LoadCache(held);
}

template<class R> uint16_t TableCursor<R>::LoadCache(const Held&) {
    TableCache<R>& table = TheTable<R>;
    table.Reset(Table_Capacity<R>());
    uint16_t count = 0;
    Table_ReadAll(Traits, sizeof(R), Store, [&](uint16_t n, Bytes bytes) {
        R record;
        std::copy(bytes.begin(), bytes.end(), RoomOf(record).begin());
        table.Put(n, record);
        count++;
    });
    return count;
}

// Of the records as they are now. Only tables with a SyncBlock have checksums.
template<class R> SyncChecksums Table_Checksums() {
    static_assert(TableTraits<R>.SyncBlock != 0);
    const Held held(TableLock<R>());
    const TableCache<R>& table = TheTable<R>;
    SyncChecksums checksums;
    for (uint16_t n = table.After(0); n != 0; n = table.After(n))
        checksums.Add(TableTraits<R>, table.Capacity(), n, table.Find(n)->Crc);
    std::erase_if(checksums.Blocks, [](const SyncChecksum& block) { return block.Crc == 0; });
    return checksums;
}
