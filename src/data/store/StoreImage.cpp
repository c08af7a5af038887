/*
 * Rebuilds the main store's file in memory with other table capacities and puts it in the old
 * one's place. A StoreImage first shuts the store through its gate, then reads the old file and
 * lays out empty pages. Put adds single records and Keep copies whole tables; Commit writes the
 * settings page, replaces the file and has the gate open it again. FlashInt_WriteResized is that
 * whole path for larger tables. The other functions trim the main store's file, compare tax rates,
 * or renew and drop the backup copy.
 */
#include "data/store/StoreImage.h"

#include "core/file/File.h"
#include "core/store/SlotMap.h"
#include "data/records/Tables.h"
#include "data/records/TaxRates.h"
#include "data/store/NewStore.h"
#include "data/system/SystemData.h"
#include "platform/Trouble.h"

namespace {

constexpr size_t SlotLength = 6, KeypadLength = KeypadPages * PageData;
constexpr uint16_t SlotsOfOthers = 2000; // lists and menus

// A length of 0 makes Capacities_Of give the pair no capacity, and Put refuse it.
size_t LengthOf(int pair) {
    return pair == KeypadPair ? KeypadLength : pair == SlotMapPair ? SlotLength : Table_RecordLength(pair);
}

// Counts the pages of a layout in which this pair alone has records, then takes off the fixed
// ones.
size_t PagesOf(const TableLayout& layout, int pair) {
    TableLayout alone{};
    alone.Pairs[pair] = {FixedPageCount, layout.Pairs[pair].Capacity};
    return TableLayout_PageCount(alone) - FixedPageCount;
}

Path SetAsideName(Path store) {
    store.ChangeExtension(".tmp");
    return store;
}

} // namespace

// Recursive, so a thread that owns one ShutStore passes again for a second one instead of waiting
// for itself.
static std::recursive_mutex OneOwner;

ShutStore::ShutStore() : Only(OneOwner) { PageStore_CloseMainLocked(); }

// The first call alone opens the store and gives up the mutex. A later one, such as the
// destructor's, does nothing and returns true, so the first result is the one that counts.
bool ShutStore::Open() {
    if (!std::exchange(IsShut, false)) return true;
    const bool isOpen = PageStore_Open(MainStore);
    Only.unlock();
    return isOpen;
}

bool ShutStore::OpenReplaced(uint16_t slotHead) {
    const Path file = PageStore_Path(MainStore);
    if (File_Exists(file + ".log")) File_Delete(file + ".log"); // left over when the old store couldn't be opened
    // Before the gate opens: whoever waits there must not look for a record where the old layout had it.
    SetupRecord settings;
    _CFile store;
    if (store.Open(file, ReadOnly | ShareAll) && store.Seek(SettingsPage * PageSize) &&
        store.ReadExact(RoomOf(settings)) && settings.Crc == Record_Crc(settings))
        Setup_Use(settings);
    store.Close();
    SystemData_SetCode(slotHead); // a head that a power cut leaves wrong is mended when the tables are loaded
    SystemData_SetDbModified(true);
    if (!Open() || !Setup_Load()) return false;
    Tables_Load();
    return true;
}

Capacities Capacities_Of(const TableLayout& layout) {
    Capacities capacities{};
    for (int pair = 0; pair < PairCount; pair++) capacities[pair] = LengthOf(pair) ? layout.Pairs[pair].Capacity : 0;
    return capacities;
}

// A page number is a uint16_t. The sum is kept in a size_t, so that a total above 65535 is seen
// and refused.
bool Capacities_Fit(const Capacities& capacities) {
    TableLayout layout{};
    TableLayout_Assign(layout, capacities);
    size_t pages = FixedPageCount;
    for (int pair = 0; pair < PairCount; pair++) pages += PagesOf(layout, pair);
    return pages <= UINT16_MAX;
}

StoreImage::StoreImage(const Capacities& capacities)
    : OldLayout(Setup().Tables), Old(File_Read(PageStore_Path(MainStore)).value_or(Buffer())), Layout(OldLayout) {
    TableLayout_Assign(Layout, capacities);
    Pages = Store_EmptyPages(Layout);
    KeepPages(0, 0, FixedPageCount);
}

// Stops at the end of the old file: of 5 pages asked for from page 8 of a 10-page file, 2 are
// copied and the other 3 stay as they were in the new image.
void StoreImage::KeepPages(size_t from, size_t to, size_t count) {
    const size_t first = std::min(from * PageSize, Old.size());
    const size_t length = std::min(count * PageSize, Old.size() - first);
    std::ranges::copy(Bytes(Old).subspan(first, length), Pages.begin() + to * PageSize);
}

void StoreImage::PutPage(uint16_t page, Bytes data) {
    std::ranges::copy(data.first(std::min(data.size(), PageData)), Pages.begin() + page * PageSize);
}

void StoreImage::PutSlotPages(Bytes data) {
    const size_t count = std::min(data.size() / PageData, PagesOf(Layout, SlotMapPair));
    for (size_t i = 0; i < count; i++)
        PutPage(static_cast<uint16_t>(Layout.Pairs[SlotMapPair].First + i), data.subspan(i * PageData));
}

bool StoreImage::Put(int pair, uint16_t n, Bytes bytes) {
    const TablePair table = Layout.Pairs[pair];
    const size_t length = LengthOf(pair);
    // Last starts at 0, so one comparison refuses 0, a duplicate and a step back. After 5 comes 7,
    // and then 6 is too late.
    if (n <= Last[pair] || n > table.Capacity || length == 0 || bytes.size() != length) return false;
    Last[pair] = n;

    Buffer record(bytes.begin(), bytes.end());
    // The last two bytes of a record are the checksum of those before them, made here whatever the
    // caller put there. A slot has no checksum: all its bytes are data.
    if (pair != SlotMapPair) {
        const uint16_t crc = Crc16(bytes.first(length - sizeof crc));
        std::ranges::copy(BytesOf(crc), record.end() - sizeof crc);
    }
    if (pair == KeypadPair) {
        for (size_t i = 0; i < KeypadPages; i++)
            PutPage(static_cast<uint16_t>(table.First + (n - 1) * KeypadPages + i),
                    Bytes(record).subspan(i * PageData));
        return true;
    }
    // No record crosses a page. With 10 records a page, number 23 lies on page First + 2, behind
    // two others: 22 / 10 is 2, and so is 22 % 10.
    const size_t aPage = PageData / length;
    std::ranges::copy(record, Pages.begin() + (table.First + (n - 1) / aPage) * PageSize + (n - 1) % aPage * length);
    return true;
}

void StoreImage::Keep(int pair) {
    KeepPages(OldLayout.Pairs[pair].First, Layout.Pairs[pair].First,
              std::min(PagesOf(OldLayout, pair), PagesOf(Layout, pair)));
}

void StoreImage::KeepKeypad(uint16_t n) {
    const TablePair from = OldLayout.Pairs[KeypadPair], to = Layout.Pairs[KeypadPair];
    if (n == 0 || n > from.Capacity || n > to.Capacity) return;
    KeepPages(from.First + (n - 1) * KeypadPages, to.First + (n - 1) * KeypadPages, KeypadPages);
}

bool StoreImage::Commit(SetupRecord settings, uint16_t slotHead) {
    settings.Tables = Layout;
    settings.SavedSlotMapHead = slotHead;
    // Made after the layout and the slot head are set, or it would not match what is written.
    settings.Crc = Record_Crc(settings);
    PutPage(SettingsPage, BytesOf(settings));
    // What was to be kept must have been read.
    if (Old.empty() || !File_Replace(PageStore_Path(MainStore), Pages)) return false;
    return Gate.OpenReplaced(slotHead);
}

bool FlashInt_WriteResized(Capacities capacities) {
    // A copy, since Setup() has the new layout after Commit.
    const TableLayout before = Setup().Tables;
    const Capacities now = Capacities_Of(before);
    // Each item has a slot in its department, or it gets no key.
    capacities[SlotMapPair] = std::max<uint16_t>(capacities[SlotMapPair], capacities[ItemPair] + SlotsOfOthers);
    // No capacity may be below the present one. The slots were raised just before: 3000 items need
    // at least 5000 of them.
    if (!std::ranges::equal(now, capacities, std::less_equal()) || !Capacities_Fit(capacities)) return false;
    StoreImage image(capacities);
    for (int pair = 0; pair < PairCount; pair++) image.Keep(pair);
    const Path store = PageStore_Path(MainStore);
    if (!File_Copy(store, SetAsideName(store), true) || !image.Commit(Setup(), SystemData_GetCode())) return false;
    PageStore_Close(BackupStore);
    File_Move(PageStore_Path(BackupStore), SetAsideName(PageStore_Path(BackupStore)));
    // Slots are numbered from 1 through all pages. With 80 a page and 50 pages before, the first
    // new one is 4001.
    const size_t pages = PagesOf(before, SlotMapPair);
    if (PagesOf(Setup().Tables, SlotMapPair) > pages) // those of the new pages are a chain of their own
        SlotChain_Free(static_cast<uint16_t>(pages * (PageData / SlotLength) + 1));
    return true;
}

void MainStore_Shrink(const ShutStore&, int64_t from) {
    const Path file = PageStore_Path(MainStore);
    const size_t used = TableLayout_PageCount(Setup().Tables) * PageSize;
    // The file must have at least one byte beyond the used pages, besides being as large as the
    // caller's limit.
    if (File_GetSize(file) < std::max(from, static_cast<int64_t>(used) + 1)) return;
    if (const auto pages = File_Read(file)) File_Replace(file, Bytes(*pages).first(used));
}

bool Store_KeepsVat(const SetupRecord& next) {
    const bool isSame = TaxRates_AreSame(Setup(), next);
    if (!isSame) LastTrouble = Trouble::NewVat;
    return isSame;
}

void BackupStore_Renew() {
    PageStore_Close(BackupStore);
    // The main store stays shut while it is copied, so no change can fall into the middle of the
    // copy.
    const ShutStore shut;
    File_Copy(PageStore_Path(MainStore), PageStore_Path(BackupStore), true);
    PageStore_OpenReadOnly(BackupStore);
}

void BackupStore_Drop() {
    PageStore_Close(BackupStore);
    File_Delete(PageStore_Path(BackupStore));
}
