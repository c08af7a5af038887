/*
 * Keeps the portions of menus apart as bits of a mask and divides money among them. A menu row
 * holds the bits of its portions, and the dishes with the same LinkGroup hold the bits they belong
 * to. Track_RenumberPortions hands out bits so that menus sharing a pool don't collide. The other
 * methods add up supplements for each bit, from which a menu's amount is split, or corrected when
 * its dishes change.
 */
#include "bill/PortionMasks.h"

#include "core/Money.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"

#include <bit>
#include <vector>

namespace {

struct Pool { // menus of one item that fit together
    uint16_t Item;
    int Quantity = 0;
    uint32_t Used = 0;
};

struct Portion {
    uint8_t LinkGroup;
    uint32_t Old, New;
};

uint32_t TakeBit(Pool& pool, uint32_t wanted) {
    // If the bit is in use, the lowest free one is taken: for Used 0b1011, adding 1 gives 0b1100,
    // of which 0b0100 was free.
    const uint32_t bit = pool.Used & wanted ? ~pool.Used & (pool.Used + 1) : wanted;
    pool.Used |= bit;
    return bit;
}

Pool& PoolFor(std::vector<Pool>& pools, const TrackRow& menu) {
    auto pool = std::ranges::find_if(
        pools, [&](const Pool& p) { return p.Item == menu.Item && p.Quantity + menu.Quantity <= PartRoom; });
    if (pool == pools.end()) pool = pools.insert(pool, {menu.Item});
    pool->Quantity += menu.Quantity;
    // Points into the vector, so it holds only until the next pool is added.
    return *pool;
}

// What the dishes of a link's menus are charged with, and what was chosen with them: a sauce is a supplement, too.
struct Supplements {
    PartAmounts OfPart{};
    int64_t Sum = 0;
};

Supplements SupplementsOf(const TrackRecord& bill, uint8_t link) {
    constexpr RowTypes chosen = RowTypes{RowType::Item} + CondimentRows + ModifierRows;
    Supplements found;
    TrackRow dish{};
    for (const TrackRow& row : Rows(bill)) {
        // Attached rows stand behind their dish, so the last row that isn't attached is the one
        // they belong to.
        if (!AttachedRows(row)) dish = row;
        if (!Is(dish, RowType::Item) || dish.LinkGroup != link || !chosen(row)) continue;
        const auto amount = static_cast<int32_t>(row.Amount) * (SubtractingRows(row) ? -1 : 1);
        found.Sum += amount;
        // Without parts the amount is in Sum but in no portion; Track_KeepMenuPrices counts it as
        // ofNone.
        if (dish.Parts == 0) continue;
        const auto shares = SplitAmount(amount, std::popcount(+dish.Parts));
        size_t next = 0;
        for (int part = 0; part < PartRoom; ++part)
            if (dish.Parts >> part & 1) found.OfPart[part] += shares[next++];
    }
    return found;
}

int64_t SumOf(const PartAmounts& amounts, uint32_t parts) {
    int64_t sum = 0;
    for (int part = 0; part < PartRoom; ++part) sum += parts >> part & 1 ? amounts[part] : 0;
    return sum;
}

struct MenuSum { // of all menus of one link
    int64_t Quantity = 0, Amount = 0;
    uint32_t Parts = 0;
    Supplements Beside;
};

MenuSum MenusOfLink(const TrackRecord& bill, uint8_t link) {
    MenuSum sum{0, 0, 0, SupplementsOf(bill, link)};
    for (const TrackRow& row : Rows(bill)) {
        if (row.LinkGroup != link || !Is(row, RowType::ComboMenu)) continue;
        sum.Quantity += row.Quantity;
        sum.Amount += row.Amount;
        sum.Parts |= row.Parts;
    }
    return sum;
}

} // namespace

uint8_t Track_HighestLink(const TrackRecord& bill) {
    uint8_t highest = 0;
    for (const TrackRow& row : Rows(bill)) highest = std::max(highest, row.LinkGroup);
    return highest;
}

int Track_MenuOfLink(const TrackRecord& bill, uint8_t link) {
    return FindRow(bill, [=](const TrackRow& row) { return Is(row, RowType::ComboMenu) && row.LinkGroup == link; });
}

int32_t Dish_PaidByMenu(const TrackRecord& bill, const TrackRow& dish, int priceLevel) {
    CPluCursor item;
    if (!dish.MenuPosition || !item.Read(dish.Item)) return 0;
    const int menu = Track_MenuOfLink(bill, dish.LinkGroup); // none: it is being composed
    if (menu >= 0 && Menu_IncludesItems(bill.Row[menu])) return 0;
    return item.Record.Prices[priceLevel];
}

void Track_RenumberPortions(TrackRecord& bill) {
    std::vector<Pool> pools;
    std::vector<Portion> portions;
    for (TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::ComboMenu)) continue;
        Pool& pool = PoolFor(pools, row);
        uint32_t parts = 0;
        for (uint32_t left = row.Parts; left; left &= left - 1) {
            const uint32_t old = left & -left;
            const uint32_t bit = TakeBit(pool, old);
            // Noted with the link, as the dishes are changed in the second loop, when the menus
            // already hold their new bits.
            portions.push_back({row.LinkGroup, old, bit});
            parts |= bit;
        }
        row.Parts = parts;
    }
    for (TrackRow& row : Rows(bill)) {
        if (row.LinkGroup == 0 || RowTypes{RowType::ComboMenu, RowType::Payment}(row)) continue;
        // Compared with the old mask, since a new bit may equal another portion's old one. If two
        // links in a pool both had 0b01, the second gets 0b10, and its dishes follow.
        const uint32_t old = row.Parts;
        row.Parts = 0;
        for (const Portion& portion : portions) {
            if (portion.LinkGroup == row.LinkGroup && portion.Old & old) row.Parts |= portion.New;
        }
    }
}

bool Menu_IncludesItems(const TrackRow& menu) {
    CPluCursor item;
    return Is(menu, RowType::ComboMenu) && item.Read(menu.Item) && item.Record.ExtraPriceIncluded;
}

int32_t Menu_Supplements(const TrackRecord& bill, const TrackRow& menu) {
    if (!Menu_IncludesItems(menu)) return 0;
    return static_cast<int32_t>(SumOf(SupplementsOf(bill, menu.LinkGroup).OfPart, menu.Parts));
}

PartAmounts Track_PartAmounts(const TrackRecord& bill, int menu) {
    const TrackRow& head = bill.Row[menu];
    const PartAmounts beside = SupplementsOf(bill, head.LinkGroup).OfPart;
    // Portions are levelled with their supplements included: 1800 for two, with 200 beside the
    // second, gives shares of 1000 each, thus 1000 and 800, which is 1800 again.
    const int64_t total = head.Amount + SumOf(beside, head.Parts);
    const int parts = std::max<int>(head.Quantity, std::popcount(+head.Parts));
    const auto shares = SplitAmount(static_cast<int32_t>(total), std::max(parts, 1));
    PartAmounts amounts{};
    size_t next = 0;
    for (int part = 0; part < PartRoom; ++part) {
        if (head.Parts >> part & 1) amounts[part] = shares[next++] - beside[part];
    }
    return amounts;
}

uint32_t Track_AmountOfParts(const TrackRecord& bill, int menu, uint32_t parts) {
    // A supplement above its portion's share makes that portion negative, hence the lower bound.
    return std::clamp<int64_t>(SumOf(Track_PartAmounts(bill, menu), parts), 0, bill.Row[menu].Amount);
}

void Track_KeepMenuPrices(TrackRecord& bill, const TrackRecord& before) {
    // Sums are read from this copy, as menus of one link would otherwise see amounts that the loop
    // has already rewritten.
    const TrackRecord changed = bill;
    for (TrackRow& menu : Rows(bill)) {
        if (menu.Quantity == 0 || !Menu_IncludesItems(menu)) continue;
        const MenuSum now = MenusOfLink(changed, menu.LinkGroup);
        MenuSum old = MenusOfLink(before, menu.LinkGroup);
        // A link that is new on the bill is measured against itself without supplements, which
        // also keeps the divisor below from being 0.
        if (old.Quantity == 0) old = {now.Quantity, now.Amount, 0, {}};
        if (now.Quantity == old.Quantity && now.Beside.Sum == old.Beside.Sum) continue; // a price may have been typed
        const int64_t price = now.Quantity == old.Quantity ? now.Amount : old.Amount;   // it may be a typed one by now
        // The total with supplements follows the quantity. One menu at 1800 with 200 beside makes
        // 2000; if its supplement rises to 500, the menu's row falls to 1500.
        const int64_t all = (price + old.Beside.Sum) * now.Quantity / old.Quantity;
        // What is being taken back belongs to none of them any more.
        const int64_t ofNone = now.Beside.Sum - SumOf(now.Beside.OfPart, now.Parts);
        const int64_t own = SumOf(now.Beside.OfPart, menu.Parts);
        // The divisor can't be 0, as now.Quantity includes this menu, and empty ones were skipped
        // above.
        menu.Amount = RowAmount((all - ofNone) * menu.Quantity / now.Quantity - own);
    }
}
