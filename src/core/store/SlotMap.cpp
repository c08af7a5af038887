#include "core/store/SlotMap.h"

#include "core/Hooks.h"
#include "core/store/TableRecord.h"
#include "core/sync/Sync.h"
#include "platform/Trouble.h"

namespace {

struct [[gnu::packed]] SlotRecord {
    uint16_t Value;
    uint32_t Next : 15, Previous : 15, Flags : 2; // links: 0 none
};
static_assert(sizeof(SlotRecord) == 6);
constexpr size_t SlotsAPage = PageData / sizeof(SlotRecord);

// What the settings, the first record of a store, tell of its slot map.
struct [[gnu::packed]] StoreSettings {
    uint8_t Others[112];
    uint16_t SlotPage, SlotCount;
    uint8_t More[394];
    uint16_t Crc;
};
static_assert(sizeof(StoreSettings) == 512);

Lock Guard;

// Slots in no chain and not on the free list, while a batch is open. So many changes move the head of that list once;
// a power cut meanwhile loses them.
thread_local std::vector<uint16_t> Spare;
constexpr size_t TakenAhead = 64;

class SlotMap {
public:
    SlotMap(const Held&, uint8_t store) : Store(store) {
        StoreSettings settings;
        if (!TableRec_Read(1, 1, RoomOf(settings), store) || settings.SlotCount == 0) return;
        FirstPage = settings.SlotPage;
        Last = settings.SlotCount + 1; // the map has one slot more than it says
    }

    // Slots that follow each other mostly lie on one page.
    SlotRecord Read(uint16_t n) {
        const auto page = static_cast<uint16_t>(FirstPage + (n - 1) / SlotsAPage);
        if (page != PageRead) {
            Page = {};
            PageRead = PageStore_Read(Store, page, 0, RoomOf(Page)) ? page : 0;
        }
        return Page[(n - 1) % SlotsAPage];
    }
    bool Write(uint16_t n, const SlotRecord& slot) {
        PageRead = 0;
        return PageStore_Write(Store, static_cast<uint16_t>(FirstPage + (n - 1) / SlotsAPage),
                               (n - 1) % SlotsAPage * sizeof slot, BytesOf(slot));
    }

    // The slots of a chain. A link out of the map or back into the chain ends it.
    std::vector<uint16_t> Chain(uint16_t head, size_t most = SIZE_MAX) {
        std::vector<uint16_t> chain;
        std::vector<bool> seen(Last + 1);
        for (uint16_t n = head; n != 0 && n <= Last && !seen[n] && chain.size() < most; n = Read(n).Next) {
            chain.push_back(n);
            seen[n] = true;
        }
        return chain;
    }

    // Slots to write to. They leave the free list for good before that. One always stays there: a list that seems empty
    // is made anew at the next start.
    std::vector<uint16_t> Take(size_t count) {
        if (Spare.size() < count) {
            const size_t missing = count - Spare.size();
            std::vector<uint16_t> free = Chain(SlotHead(), missing + (StoreBatch::IsNested() ? TakenAhead : 0) + 1);
            if (free.size() <= missing) LastTrouble = Trouble::NoRoom;
            if (free.size() <= missing || !SetSlotHead(free.back())) return {};
            Spare.insert(Spare.begin(), free.rbegin() + 1, free.rend());
        }
        const std::vector<uint16_t> taken(Spare.rbegin(), Spare.rbegin() + static_cast<ptrdiff_t>(count));
        Spare.resize(Spare.size() - count);
        return taken;
    }

    // They belong to nobody any more: what says so must be on the disk before they are free.
    bool GiveBackSpare() {
        const std::vector<uint16_t> slots = std::exchange(Spare, {});
        if (slots.empty()) return true;
        uint16_t next = SlotHead();
        for (const uint16_t slot : slots) {
            if (!Write(slot, {0, next, 0, 0})) return false;
            next = slot;
        }
        return PageStore_Flush(MainStore) && SetSlotHead(next);
    }

    bool KeepOwned(std::span<const uint16_t> heads) {
        std::vector<bool> isOwned(Last + 1);
        for (const uint16_t head : heads)
            for (const uint16_t n : Chain(head)) isOwned[n] = true;
        if (std::ranges::none_of(Chain(SlotHead()), [&](uint16_t n) { return isOwned[n]; })) return true;
        uint16_t next = 0;
        for (auto n = static_cast<uint16_t>(Last); n > 0; n--) {
            if (isOwned[n]) continue;
            if (!Write(n, {0, next, 0, 0})) return false;
            next = n;
        }
        return PageStore_Flush(MainStore) && SetSlotHead(next);
    }

    // What was done is on the disk, or will be with the batch around it.
    bool Finish() { return StoreBatch::IsNested() || (GiveBackSpare() && PageStore_Flush(MainStore)); }

private:
    const uint8_t Store;
    uint16_t FirstPage = 0;
    uint32_t Last = 0;
    uint16_t PageRead = 0;
    std::array<SlotRecord, SlotsAPage> Page;
};

} // namespace

std::vector<Slot> SlotChain_Read(uint16_t head, uint8_t store) {
    const Held held(Guard);
    SlotMap map(held, store);
    std::vector<Slot> slots;
    for (const uint16_t n : map.Chain(head)) {
        const SlotRecord slot = map.Read(n);
        slots.push_back({slot.Value, static_cast<uint8_t>(slot.Flags)});
    }
    return slots;
}

uint16_t SlotChain_Store(std::span<const Slot> values) {
    if (values.empty()) return 0;
    const Held held(Guard);
    const StoreBatch batch;
    SlotMap map(held, MainStore);
    const std::vector<uint16_t> slots = map.Take(values.size());
    if (slots.empty()) return 0;
    for (size_t i = 0; i < slots.size(); i++) {
        const uint16_t previous = i > 0 ? slots[i - 1] : 0, next = i + 1 < slots.size() ? slots[i + 1] : 0;
        if (!map.Write(slots[i], {values[i].Value, next, previous, values[i].Flags})) return 0;
    }
    return map.Finish() ? slots.front() : 0;
}

bool SlotChain_Free(uint16_t head) {
    const Held held(Guard);
    const StoreBatch batch;
    SlotMap map(held, MainStore);
    const std::vector<uint16_t> chain = map.Chain(head);
    Spare.insert(Spare.end(), chain.rbegin(), chain.rend());
    return map.Finish();
}

bool SlotChain_Append(uint16_t head, Slot value) {
    const Held held(Guard);
    const StoreBatch batch;
    SlotMap map(held, MainStore);
    const std::vector<uint16_t> chain = map.Chain(head);
    const std::vector<uint16_t> added = chain.empty() ? chain : map.Take(1);
    if (added.empty()) return false;
    const uint16_t last = chain.back();
    SlotRecord before = map.Read(last);
    before.Next = added[0];
    return map.Write(added[0], {value.Value, 0, last, value.Flags}) && map.Write(last, before) && map.Finish();
}

bool SlotChain_Remove(uint16_t head, size_t place) {
    const Held held(Guard);
    const StoreBatch batch;
    SlotMap map(held, MainStore);
    const std::vector<uint16_t> chain = map.Chain(head);
    if (place >= chain.size() || chain.size() == 1) return false;
    // The first slot stays the chain's first: it takes the value of the second, which goes.
    const size_t gone = std::max<size_t>(place, 1);
    SlotRecord before = map.Read(chain[gone - 1]);
    if (place == 0) {
        const SlotRecord second = map.Read(chain[1]);
        before.Value = second.Value;
        before.Flags = second.Flags;
    }
    before.Next = gone + 1 < chain.size() ? chain[gone + 1] : 0;
    if (!map.Write(chain[gone - 1], before)) return false;
    if (before.Next != 0) {
        SlotRecord after = map.Read(before.Next);
        after.Previous = chain[gone - 1];
        if (!map.Write(before.Next, after)) return false;
    }
    Spare.push_back(chain[gone]);
    return map.Finish();
}

bool SlotMap_KeepOwned(std::span<const uint16_t> heads) {
    const Held held(Guard);
    const StoreBatch batch;
    return SlotMap(held, MainStore).KeepOwned(heads);
}

void SlotMap_EndBatch() {
    if (Spare.empty()) return;
    const Held held(Guard);
    SlotMap(held, MainStore).GiveBackSpare();
}

Buffer SlotMap_EmptyPages(uint16_t count) {
    const size_t pageCount = (count + SlotsAPage - 1) / SlotsAPage;
    Buffer pages(pageCount * PageSize, 0xFF);
    const size_t last = std::min<size_t>(count + size_t(1), pageCount * SlotsAPage);
    for (size_t n = 1; n <= pageCount * SlotsAPage; n++) {
        const SlotRecord slot{0, static_cast<uint16_t>(n == last ? 0 : n + 1), static_cast<uint16_t>(n - 1), 0};
        std::copy_n(BytesOf(slot).begin(), sizeof slot,
                    pages.begin() + (n - 1) / SlotsAPage * PageSize + (n - 1) % SlotsAPage * sizeof slot);
    }
    return pages;
}
