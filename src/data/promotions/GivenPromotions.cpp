/*
 * Decides which promotions already given on a bill stay and which may be reckoned anew. A
 * promotion's rows and the lines that earned it are tied by a group number, where 0 means none;
 * Locked on both keeps them through Track_DropPromotionRows, which clears the rest for the next
 * run. Most functions walk the rows with ForEachGiven, collect groups in a bit set and then lock
 * or free the lines of these groups. The order of the rows matters throughout, since a row without
 * its own group belongs to the line above it.
 */
#include "data/promotions/GivenPromotions.h"

#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"

namespace {

using PromoGroups = std::bitset<256>;

// A row for the total counts as having its own group even when that is 0, so it never inherits the
// group of the line above.
bool HasOwnGroup(const TrackRow& row) {
    return row.Promo == PromoKind::Total || (LowersTotal(row.Promo) && row.PromoGroup);
}

// The subtotal of what is taken off the whole bill. The next run puts it behind what came since.
bool IsBeforeTotals(const TrackRecord& bill, const TrackRow& row) {
    if (!Is(row, RowType::Subtotal)) return false;
    // Steps on from the address of the row, so it must be the one in the bill and not a copy.
    const TrackRow *first = &row + 1, *end = bill.Row + bill.RowCount;
    const TrackRow* last = std::find_if(first, end, [](const TrackRow& given) {
        return !Row_IsOfPromotion(given) || given.Promo != PromoKind::Total || given.Locked;
    });
    return last != first && (last == end || !AttachedRows(*last) || Row_IsForBill(*last));
}

// Rows without a group of their own stand behind the item that they belong to.
template<class F> void ForEachGiven(TrackRecord& bill, F use) {
    uint8_t ofItem = 0;
    for (TrackRow& row : Rows(bill)) {
        if (LineRows(row)) ofItem = row.UsedByGroup;
        if (Row_IsOfPromotion(row)) use(row, HasOwnGroup(row) ? row.PromoGroup : ofItem);
    }
}

template<class P> PromoGroups LockGiven(TrackRecord& bill, P isKept) {
    PromoGroups kept;
    ForEachGiven(bill, [&](TrackRow& row, uint8_t group) {
        // Rows locked earlier count as kept whatever isKept says, so their lines get locked too.
        if (!row.Locked && !isKept(row)) return;
        row.Locked = 1;
        kept.set(group);
    });
    return kept;
}

void LockItems(TrackRecord& bill, const PromoGroups& kept) {
    // Group 0 may be in the set, but lines without a group are left alone.
    for (TrackRow& row : Rows(bill))
        if (LineRows(row) && row.UsedByGroup && kept[row.UsedByGroup]) row.Locked = 1;
}

template<class P> void KeepGiven(TrackRecord& bill, P isKept) { LockItems(bill, LockGiven(bill, isKept)); }

bool IsAny(const TrackRow&) { return true; }
// Points are left out, so they stay unlocked and can be dropped and reckoned again.
bool IsPrice(const TrackRow& row) { return row.Promo != PromoKind::Points; }

// Takes rows off the bill and gives lines their price of before. The pointers must lead into this
// bill and ascend, as they are searched by halves; callers collect them in row order.
void DropGiven(TrackRecord& bill, const std::vector<const TrackRow*>& gone) {
    const auto goes = [&](const TrackRow& row) { return std::ranges::binary_search(gone, &row); };
    // Done while the rows are still in place, since they are known by address. With 6 saved rows
    // and the rows 2, 5 and 8 going, counted from 0, 4 saved ones remain.
    bill.SavedRowCount -= std::count_if(bill.Row, bill.Row + std::min(bill.SavedRowCount, bill.RowCount), goes);
    TrackRow* line = nullptr; // a sauce may stand between it and its price of before
    for (TrackRow& row : Rows(bill)) {
        if (LineRows(row))
            line = &row;
        else if (line && goes(row) && row.Promo == PromoKind::Replaced)
            line->Amount = row.AmountBefore;
    }
    DropRows(bill, goes);
}

// True as well for a promotion that can't be read or isn't among the current rules: the next run
// couldn't give it again.
bool HasEnded(const TrackRow& row) {
    CPromotionCursor promotion;
    if (!promotion.Read(row.Item) || !Promotion_IsValidNow(promotion.Record)) return true;
    return std::ranges::count(*PromotionRules(), row.Item, &PromotionRule::Number) == 0; // of another till
}

// Gives pieces for an automatic promotion that isn't valid now, otherwise nothing. Lines of the
// group count together with unused ones from the promotion hour: 2 pieces of an item in the group
// and 1 such piece make 3.
std::optional<ItemPieces> PiecesThatEarn(const TrackRecord& bill, uint16_t number, uint8_t group) {
    CPromotionCursor promotion;
    const bool isByHour = promotion.Read(number) && promotion.Record.Automatic;
    if (!isByHour || Promotion_IsValidNow(promotion.Record)) return {};
    ItemPieces pieces;
    for (const TrackRow& row : Rows(bill)) {
        const bool isOdd = row.InPromoHour && !row.UsedByGroup && !row.Locked && !Row_IsFree(row);
        if (LineRows(row) && (row.UsedByGroup == group || isOdd)) pieces[row.Item] += row.Quantity;
    }
    return pieces;
}

bool AsksFor(const PromotionRule& rule, const TrackRow& row) {
    CPluCursor item;
    item.Read(row.Item);
    return PromotionRule_HasItem(rule, row.Item, item.Record.DeptIndex, item.Record.GroupIndex);
}

} // namespace

void Track_DropPromotionRows(TrackRecord& bill) {
    std::vector<const TrackRow*> gone;
    for (TrackRow& row : Rows(bill)) {
        // Rows are just collected here, because IsBeforeTotals has to see the rows behind the
        // subtotal.
        if ((Row_IsOfPromotion(row) && !row.Locked) || IsBeforeTotals(bill, row)) gone.push_back(&row);
        if (LineRows(row) && !row.Locked) row.UsedByGroup = 0;
    }
    DropGiven(bill, gone);
}

void Promotions_Keep(TrackRecord& bill) { KeepGiven(bill, IsAny); }

void Promotions_KeepApart(TrackRecord& part, TrackRecord& rest) {
    // A group may have its discount on one bill and its lines on the other. So the groups of both
    // are gathered before lines are locked on either.
    const PromoGroups kept = LockGiven(part, IsPrice) | LockGiven(rest, IsPrice);
    LockItems(part, kept);
    LockItems(rest, kept);
}

void Promotions_KeepPrices(TrackRecord& bill) { KeepGiven(bill, IsPrice); }

// Frees what was not locked before: with group 2 locked and group 3 unlocked then, 3 loses its
// lock now and 2 keeps it. Groups unknown before keep theirs. The copy is needed because
// ForEachGiven takes a bill that can be changed.
void Promotions_KeepNoMoreThan(TrackRecord& bill, TrackRecord before) {
    PromoGroups freed;
    ForEachGiven(before, [&](const TrackRow& row, uint8_t group) { freed[group] = !row.Locked; });
    ForEachGiven(bill, [&](TrackRow& row, uint8_t group) { row.Locked &= !freed[group]; });
    for (TrackRow& row : Rows(bill))
        if (LineRows(row) && row.UsedByGroup && freed[row.UsedByGroup]) row.Locked = 0;
}

// Gives rows for the total that have no group the group of a line that may have earned them. It
// looks for an item whose group no given row uses yet and which the rule asks for; if the rule is
// gone, any such item will do.
void Promotions_FindItemsOfTotals(TrackRecord& bill) {
    PromoGroups taken;
    ForEachGiven(bill, [&](const TrackRow&, uint8_t group) { taken.set(group); });
    // Keeps items without a group from being found.
    taken.set(0);
    const auto rules = PromotionRules();
    std::map<uint16_t, uint8_t> groups; // what one promotion gives several times may be earned together
    for (TrackRow& total : Rows(bill)) {
        if (!Row_IsOfPromotion(total) || total.Promo != PromoKind::Total || total.PromoGroup) continue;
        const auto rule = std::ranges::find(*rules, total.Item, &PromotionRule::Number);
        const int item = FindRow(bill, [&](const TrackRow& row) {
            return Is(row, RowType::Item) && !taken[row.UsedByGroup] && (rule == rules->end() || AsksFor(*rule, row));
        });
        // Remembered by promotion: if number 12 stands twice and group 4 is the one group left,
        // both rows get 4. When nothing is found at all, the group stays 0.
        if (item >= 0) groups[total.Item] = bill.Row[item].UsedByGroup;
        total.PromoGroup = groups[total.Item];
        taken.set(total.PromoGroup);
    }
}

void Promotions_End(TrackRecord& bill) {
    Promotions_Keep(bill);
    // Also locks lines that earned nothing but were on the pre-bill.
    for (TrackRow& row : Rows(bill))
        if (LineRows(row) && row.OnPreBill) row.Locked = 1;
}

void Promotions_FreeThoseOfCards(TrackRecord& bill, uint8_t level) {
    PromoGroups freed;
    const auto rules = PromotionRules();
    ForEachGiven(bill, [&](TrackRow& row, uint8_t group) {
        const auto rule = std::ranges::find(*rules, row.Item, &PromotionRule::Number);
        const bool holds = rule != rules->end() && rule->Kind == 'L'; // others only where somebody has paid his part
        CPromotionCursor promotion;
        // At level 2 a promotion for level 3 is freed, while those for 1 and 2 stay.
        if (!holds || !promotion.Read(row.Item) || promotion.Record.CardLevel <= level) return;
        row.Locked = 0;
        freed.set(group);
    });
    for (TrackRow& row : Rows(bill))
        if (LineRows(row) && row.UsedByGroup && freed[row.UsedByGroup]) row.Locked = 0;
}

// Locks what the next run could not give again, before that run drops it.
void Promotions_KeepEnded(TrackRecord& bill) { KeepGiven(bill, HasEnded); }

int Promotions_CountEnded(const TrackRecord& bill) {
    return static_cast<int>(
        std::ranges::count_if(Rows(bill), [](const TrackRow& row) { return Row_IsOfPromotion(row) && HasEnded(row); }));
}

bool Promotions_AreGiven(const TrackRecord& bill) { return AnyRow(bill, Row_IsOfPromotion); }

// A line at 800 that was 1000 before counts 200, and a row of 150 that lowers the total makes it
// 350. The sum is 64 bits wide and is narrowed at the end.
int32_t Promotions_Saved(const TrackRecord& bill) {
    int64_t saved = 0, price = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (LineRows(row)) price = row.Amount;
        if (!Row_IsOfPromotion(row)) continue;
        if (row.Promo == PromoKind::Replaced) saved += row.AmountBefore - price;
        if (LowersTotal(row.Promo)) saved += row.Amount;
    }
    return static_cast<int32_t>(saved);
}

// The span must hold a row, as the first one is read when no price was replaced.
int32_t Line_FullAmount(std::span<const TrackRow> line) {
    const auto replaced = std::ranges::find_if(
        line, [](const TrackRow& row) { return Row_IsOfPromotion(row) && row.Promo == PromoKind::Replaced; });
    return replaced == line.end() ? static_cast<int32_t>(line[0].Amount) : +replaced->AmountBefore;
}

void Track_SetTold(TrackRecord& bill, const TrackRecord& printed) {
    // Has to be read before the next line sets the same flags.
    const bool hadNote = bill.Provisional && bill.MarksDiscounts;
    bool wasTold = false; // the price of what the next discounts are on, by an earlier note
    bill.KeepBill = bill.Provisional = bill.MarksDiscounts = 1;
    for (TrackRow& row : Rows(bill)) {
        // The mark must be read before it is overwritten below. At a first note nothing was told,
        // so the discounts get marked. At a second one, a new discount on a line told before stays
        // unmarked, while one on a new line is marked with it.
        if (!AttachedRows(row)) wasTold = hadNote && (!LineRows(row) || row.OnPreBill);
        const bool isLate = wasTold && !row.OnPreBill; // which is told when the guest pays, also for a gift after all
        row.OnPreBill = LineRows(row) || (DiscountRows(row) && !isLate);
        if (LineRows(row)) row.NewPieces = 0;
    }
    bill.PreBillSavings = std::max(Promotions_Saved(bill), Promotions_Saved(printed)); // one may be a part, or older
}

// Takes back the promotions that the marked lines take part in and returns those that were locked,
// once for each group. Rows and lines of seats already paid are left as they are.
std::vector<LostPromotion> Promotions_FreeMarked(TrackRecord& bill) {
    Promotions_KeepEnded(bill); // since its pre-bill nobody has reckoned it
    PromoGroups freed;
    for (const TrackRow& row : Rows(bill))
        if (row.Marked && LineRows(row) && row.UsedByGroup) freed.set(row.UsedByGroup);
    if (freed.none()) return {};
    std::vector<const TrackRow*> gone;
    std::vector<LostPromotion> lost;
    PromoGroups isLost;
    ForEachGiven(bill, [&](const TrackRow& row, uint8_t group) {
        if (!freed[group] || IsSeatPaid(bill, row)) return;
        gone.push_back(&row);
        if (!row.Locked || isLost[group]) return;
        // The pieces must be counted before the loop below unlocks the lines and clears groups,
        // which would change what counts.
        lost.push_back({row.Item, group, PiecesThatEarn(bill, row.Item, group), HasEnded(row)});
        isLost.set(group);
    });
    for (TrackRow& row : Rows(bill)) {
        if (!LineRows(row) || !freed[row.UsedByGroup] || IsSeatPaid(bill, row)) continue;
        row.Locked = 0;
        // Lines of a lost promotion keep their group, so they can still be matched with the group
        // in the result.
        if (!isLost[row.UsedByGroup]) row.UsedByGroup = 0;
    }
    DropGiven(bill, gone);
    return lost;
}

FreePromotionGroups::FreePromotionGroups(const TrackRecord& bill) {
    for (const TrackRow& row : Rows(bill)) {
        if (LineRows(row)) Taken.set(row.UsedByGroup);
        if (Row_IsOfPromotion(row) && HasOwnGroup(row)) Taken.set(row.PromoGroup);
    }
}

// With 1, 2 and 4 taken it gives 3 and then 5. Once 1 to 254 are taken it returns 255 every time.
uint8_t FreePromotionGroups::Next() {
    uint8_t group = 1;
    while (group < UINT8_MAX && Taken[group]) ++group;
    Taken.set(group);
    return group;
}

// Gives the groups of a bill numbers that the other one doesn't use, as long as there are free
// ones. The table maps old to new, so rows and lines of a group stay together: if the other has 1
// and 3, the groups 1 and 2 here become 2 and 4. Group 0 stays 0.
void Promotions_RenumberGroups(TrackRecord& bill, const TrackRecord& other) {
    FreePromotionGroups free(other);
    std::array<uint8_t, 256> now{};
    const auto renumber = [&](uint8_t group) {
        if (now[group] == 0) now[group] = free.Next();
        return now[group];
    };
    for (TrackRow& row : Rows(bill)) {
        if (LineRows(row) && row.UsedByGroup) row.UsedByGroup = renumber(row.UsedByGroup);
        if (Row_IsOfPromotion(row) && HasOwnGroup(row) && row.PromoGroup) row.PromoGroup = renumber(row.PromoGroup);
    }
}
