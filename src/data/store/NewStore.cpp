#include "data/store/NewStore.h"

#include "core/file/File.h"
#include "core/store/SlotMap.h"

namespace {

// A layout counts as missing when its name is empty; all else by its checksum, which is never right over FF.
void ClearKeypads(Buffer& store, const TablePair& table) {
    for (size_t page = table.First; page < table.First + size_t(table.Capacity) * KeypadPages; page++) {
        const bool isLast = (page - table.First) % KeypadPages == KeypadPages - 1;
        std::fill_n(store.begin() + page * PageSize, isLast ? PageData - 2 : PageData, 0);
    }
}

} // namespace

Buffer Store_EmptyPages(const TableLayout& layout) {
    Buffer store(TableLayout_PageCount(layout) * PageSize, 0xFF);
    ClearKeypads(store, layout.Pairs[KeypadPair]);
    const TablePair slots = layout.Pairs[SlotMapPair];
    std::ranges::copy(SlotMap_EmptyPages(slots.Capacity), store.begin() + slots.First * PageSize);
    return store;
}

bool Store_CreateEmpty(const Path& file, SetupRecord& settings, const Capacities& capacities) {
    TableLayout_Assign(settings.Tables, capacities);
    settings.SavedSlotMapHead = 1;
    settings.Crc = Record_Crc(settings);

    Buffer store = Store_EmptyPages(settings.Tables);
    std::ranges::copy(BytesOf(settings), store.begin() + SettingsPage * PageSize);
    return File_Replace(file, store);
}

bool Store_IsWhole() {
    constexpr size_t pagesAtOnce = 64;
    Buffer pages(pagesAtOnce * PageSize);
    const size_t count = TableLayout_PageCount(Setup().Tables);
    for (size_t page = 0; page < count; page += pagesAtOnce) {
        const size_t length = (std::min(pagesAtOnce, count - page) - 1) * PageSize + PageData;
        if (!PageStore_Read(MainStore, static_cast<uint16_t>(page), 0, Room(pages).first(length))) return false;
    }
    return true;
}
