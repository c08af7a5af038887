/*
 * Stores key pages and keeps a sorted list in memory of what tells them apart. A layout number is
 * mapped to a run of store pages, which are read and written together and checked by name and
 * checksum. Writes and clears in the main store update the list, so searches need no disk access.
 * Keypad_LoadSummaries has to fill it at start, and SummaryLock guards it.
 */
#include "data/keys/KeypadLayout.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"
#include "data/system/SetupRecord.h"

#include <algorithm>

static_assert(sizeof(KeypadLayoutRecord) == KeypadPages * PageData);

namespace {

Lock SummaryLock;
std::vector<KeypadSummary> Summaries;

// Takes the lock itself, so callers must not hold it.
void Forget(uint16_t n) {
    const Held held(SummaryLock);
    std::erase_if(Summaries, [n](const KeypadSummary& page) { return page.Number == n; });
}

void Remember(uint16_t n, const KeypadLayoutRecord& page) {
    Forget(n);
    const Held held(SummaryLock);
    // Inserting at the lower bound keeps the list sorted by number, which the binary search in
    // Keypad_FindFreePage relies on.
    const auto at = std::ranges::lower_bound(Summaries, n, {}, &KeypadSummary::Number);
    Summaries.insert(at, {.Number = n,
                          .Kind = page.Kind,
                          .IsGenerated = page.InUse != 0,
                          .Menu = page.Menu,
                          .Group = page.GroupNo,
                          .Owner = page.DeptNo,
                          .Sequence = page.PageSeq,
                          .WaiterMenus = page.WaiterMenus,
                          .Base = page.PictureNo});
}

// The first page of a layout, 0: there is no such number.
uint16_t PageOf(uint16_t n) {
    const TablePair table = Setup().Tables.Pairs[KeypadPair];
    // Layouts count from 1 and take nine store pages each: with First 100, layout 3 begins at 100
    // + 2 * 9 = 118.
    return n == 0 || n > table.Capacity ? 0 : static_cast<uint16_t>(table.First + (n - 1) * KeypadPages);
}

bool WritePages(uint16_t n, Bytes record, uint8_t store) {
    const uint16_t first = PageOf(n);
    StoreBatch batch;
    bool done = first != 0;
    for (uint16_t i = 0; done && i < KeypadPages; i++)
        done = PageStore_Write(store, first + i, 0, record.subspan(i * PageData, PageData));
    // Commit stands first so that it is called even when a write has failed; the other way round
    // it would be skipped.
    return batch.Commit() && done;
}

} // namespace

// On false the record may be partly or wholly overwritten, so its content must not be used.
bool Keypad_Read(KeypadLayoutRecord& record, uint16_t n, uint8_t store) {
    const uint16_t first = PageOf(n);
    bool done = first != 0;
    for (uint16_t i = 0; done && i < KeypadPages; i++)
        done = PageStore_Read(store, first + i, 0, RoomOf(record).subspan(i * PageData, PageData));
    return done && record.Name[0] != '\0' && record.Crc == Record_Crc(record);
}

bool Keypad_Write(KeypadLayoutRecord& record, uint16_t n, uint8_t store) {
    // Changes the caller's record. Its name must not be empty, or Keypad_Read will take the page
    // for a missing one.
    record.Crc = Record_Crc(record);
    if (!WritePages(n, BytesOf(record), store)) return false;
    if (store == MainStore) Remember(n, record);
    return true;
}

bool Keypad_Clear(uint16_t n, uint8_t store) {
    KeypadLayoutRecord nothing{};
    nothing.Crc = 0xFFFF; // never right over zeros
    if (!WritePages(n, BytesOf(nothing), store)) return false;
    if (store == MainStore) Forget(n);
    return true;
}

bool Keypad_CreateMissing() {
    bool done = true;
    for (uint16_t n = 1; n < FirstGeneratedPage; n++) {
        KeypadLayoutRecord page;
        if (Keypad_Read(page, n)) continue;
        // A template that can't be loaded is passed over and doesn't count as a failure.
        if (!Record_Load({"|s\\|3#\\|3#_Layer.bin", {DataFolder(DataFolders::Layer), n, n}}, page)) continue;
        // A room template that names itself as its base layout is a model, not a page to show.
        const bool isGroundOfRooms = page.Kind == PageKind::Rooms && page.PictureNo == n;
        const bool isModel = isGroundOfRooms || page.Kind == PageKind::Waiters; // for pages that the owner makes
        if (!isModel) done &= Keypad_Write(page, n);
    }
    return done;
}

void Keypad_LoadSummaries() {
    {
        // Held in a block of its own, because Remember takes the lock again below.
        const Held held(SummaryLock);
        Summaries.clear();
    }
    KeypadLayoutRecord page;
    for (uint16_t n = 1; n <= Setup().Tables.Pairs[KeypadPair].Capacity; n++)
        if (Keypad_Read(page, n)) Remember(n, page);
}

std::vector<KeypadSummary> Keypad_Summaries() {
    const Held held(SummaryLock);
    // A copy, so callers can write pages while they go through it.
    return Summaries;
}

uint16_t Keypad_FindFreePage(uint16_t above) {
    const Held held(SummaryLock);
    const int last = Setup().Tables.Pairs[KeypadPair].Capacity;
    // An int can't wrap round at the highest number. A damaged page counts as free, as it has no
    // summary. The number isn't reserved: it stays free until a page is written there.
    for (int n = above + 1; n <= last; n++)
        if (!std::ranges::binary_search(Summaries, n, {}, &KeypadSummary::Number)) return static_cast<uint16_t>(n);
    return 0;
}
