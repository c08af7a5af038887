/*
 * Joins equal rows of a bill for printing and accepts the result only if the totals come out the
 * same. The rows are cut into lines, a head with what hangs on it, and the lines into segments
 * that end at subtotals. Equal lines are folded within their segment first; then, if there are
 * several menus, they are gathered with their parts and folded as wholes. The lines are written
 * back as rows and the bill is recomputed, which gives Track_ConsolidateByItem the totals to
 * compare. It works on copies, so a bill for which no attempt fits stays as it was.
 */
#include "bill/ConsolidateByItem.h"

#include "bill/FoldEqual.h"
#include "bill/PortionMasks.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"

namespace {

// The limit is for the quantity of the joined row: 60 and 39 become 99, while 60 and 40 stay two
// rows.
constexpr int MostJoinedPieces = 99;
// These rows begin a line; most others hang on the line before them.
constexpr RowTypes OpeningRows =
    LineRows + RowTypes{RowType::Subtotal, RowType::Payment, RowType::Covers, RowType::Course};
constexpr RowTypes TextRows{RowType::Info, RowType::Instruction};
constexpr RowTypes PercentRows{RowType::PercentDiscount, RowType::PercentSurcharge, RowType::PercentOff,
                               RowType::PercentOn};

struct Rules {
    bool Fiscal, NoZeroPrice;
    bool PerGuest;     // each reads what he had
    bool KeepPercents; // a percentage of a sum may round otherwise than those of its parts
};

// A row with what belongs to it.
struct Line {
    TrackRow Head;
    // Attached rows decide whether two lines are equal, and their amounts are added. Texts do
    // neither, which is why they are kept apart.
    std::vector<TrackRow> Attached = {}, Texts = {};

    bool HasPercent() const { return std::ranges::any_of(Attached, PercentRows); }
    void AppendTo(std::vector<TrackRow>& rows) const {
        rows.push_back(Head);
        rows.insert(rows.end(), Attached.begin(), Attached.end());
        rows.insert(rows.end(), Texts.begin(), Texts.end());
    }
};
using Lines = std::vector<Line>;

// Each ends with its subtotal, and nothing crosses one: what is taken off a subtotal stays the same.
std::vector<Lines> Track_SplitAtSubtotals(const TrackRecord& bill) {
    std::vector<Lines> segments(1);
    for (const TrackRow& row : Rows(bill)) {
        Lines& lines = segments.back();
        const bool standsAlone = OpeningRows(row) || Row_IsForBill(row) || Is(row, RowType::FixedText);
        // A subtotal is followed by an empty segment, so an adjustment right behind it becomes a
        // head instead of hanging on an item. Such a head takes nothing on: the row after it gets
        // a line of its own too.
        if (standsAlone || lines.empty() || !OpeningRows(lines.back().Head))
            lines.push_back({row});
        else
            (TextRows(row) ? lines.back().Texts : lines.back().Attached).push_back(row);
        if (Is(row, RowType::Subtotal)) segments.emplace_back();
    }
    return segments;
}

void SetLines(TrackRecord& bill, const std::vector<Lines>& segments) {
    std::vector<TrackRow> rows;
    for (const Lines& lines : segments)
        for (const Line& line : lines) line.AppendTo(rows);
    SetRows(bill, rows);
}

// A rank for sorting attached rows, nothing else. Condiments and modifiers get fixed ranks, the
// rest go by the number of their type.
int ClassOf(const TrackRow& row) {
    if (CondimentRows(row)) return 3;
    if (ModifierRows(row)) return Is(row, RowType::ItemSurcharge) && row.Weighed ? 1 : 2;
    return static_cast<int>(row.Type);
}

bool IsOneOfAKind(const Line& line) {
    const TrackRow& head = line.Head;
    if (Is(head, RowType::Payment)) return head.Extra != 0 || head.VoucherSerial != 0;
    // Covers or departments may be joined, but not a head that opens no line, such as an
    // adjustment on a subtotal.
    if (!Is(head, RowType::Item) && !Is(head, RowType::ComboMenu)) return !OpeningRows(head);
    if (head.Weighed || head.ExtraSelection || head.Timed) return true;
    CPluCursor item;
    const auto hasMeasure = [](const TrackRow& row) { return !AdjustmentRows(row); };
    // The item is read only when something other than an adjustment is attached. One that cannot
    // be read does not keep the line from being joined.
    return std::ranges::any_of(line.Attached, hasMeasure) && item.Read(head.Item) && item.Record.Balance;
}

bool SameRow(const TrackRow& a, const TrackRow& b, bool fiscal) {
    const auto kind = [](const TrackRow& row) {
        // The last member keeps a row without a quantity from being joined with one that has some.
        return std::tuple<RowType, int, int, int, int, int, bool>(row.Type, row.Item, row.SecondTotal, row.OfferReason,
                                                                  row.LinkGroup, row.VatCode, row.Quantity == 0);
    };
    if (kind(a) != kind(b) || (Is(a, RowType::Promotion) && a.Promo != b.Promo)) return false;
    // Equal percentages may have come to different amounts, which are added up later. A fiscal
    // receipt needs the amounts to be equal too.
    if (AdjustmentRows(a) && PercentRows(a)) return a.Quantity == b.Quantity && (!fiscal || a.Amount == b.Amount);
    if (AdjustmentRows(a) || (fiscal && (CondimentRows + ModifierRows)(a))) return a.Amount == b.Amount;
    // Line rows are compared by the price of one piece: 2 for 500 and 3 for 750 are both 250 each
    // and can become 5 for 1250. Other rows that get here need this only on a fiscal receipt.
    return (!fiscal && !LineRows(a)) || UnitAmount(a) == UnitAmount(b);
}

bool SameLine(const Line& a, const Line& b, const Rules& rules) {
    const auto same = [&](const TrackRow& x, const TrackRow& y) { return SameRow(x, y, rules.Fiscal); };
    // Attached rows are compared by position, so both lines must have been sorted before. Looking
    // for a percentage in one line is enough: if the attached rows are equal, the other has it
    // too.
    return same(a.Head, b.Head) && a.Head.Quantity + b.Head.Quantity <= MostJoinedPieces &&
           !(rules.PerGuest && a.Head.Seat != b.Head.Seat) && std::ranges::equal(a.Attached, b.Attached, same) &&
           !(rules.KeepPercents && a.HasPercent()) && !IsOneOfAKind(a) && !IsOneOfAKind(b);
}

void AddLine(Line& sum, const Line& line) {
    sum.Head.Quantity += line.Head.Quantity;
    sum.Head.Amount = RowAmount(int64_t{sum.Head.Amount} + line.Head.Amount);
    sum.Head.Sequence |= line.Head.Sequence;
    AddSumInExtra(sum.Head, line.Head);
    // Both lines must have the same number of attached rows in the same order, which the
    // comparison before has made sure of. Their amounts are added but their quantities stay, since
    // for a percentage the quantity is part of what was compared.
    for (size_t i = 0; i < sum.Attached.size(); i++) {
        TrackRow& row = sum.Attached[i];
        row.Amount = RowAmount(int64_t{row.Amount} + line.Attached[i].Amount);
        row.Sequence = sum.Head.Sequence;
        AddSumInExtra(row, line.Attached[i]);
    }
    for (const TrackRow& text : line.Texts) {
        const auto isSame = [&](const TrackRow& row) { return row.Type == text.Type && row.Item == text.Item; };
        // A text that several lines share is printed once, by type and item.
        if (std::ranges::none_of(sum.Texts, isSame)) sum.Texts.push_back(text);
    }
}

void Track_FoldSegment(Lines& lines, const Rules& rules) {
    for (Line& line : lines) {
        // Such a line will not be joined anyway, so its rows keep the order in which they were
        // entered.
        if (rules.KeepPercents && line.HasPercent()) continue;
        // Sorting lets two lines match when the same extras were entered in a different order.
        std::ranges::stable_sort(line.Attached, {}, [](const TrackRow& row) {
            return std::tuple<int, int, int, int>(row.LinkGroup, ClassOf(row), row.Quantity, row.Item);
        });
    }
    FoldEqual(
        lines, [&](const Line& a, const Line& b) { return SameLine(a, b, rules); }, AddLine);
}

// One guest's menu.
struct MenuNode {
    Line Menu;
    Lines Parts = {};
};

// The price of a line with everything attached: 500 with a surcharge of 50 and a discount of 550
// comes to 0. Amounts are stored without a sign here, so the type of the row decides whether it
// adds or takes off.
int64_t NetAmount(const Line& line) {
    int64_t amount = line.Head.Amount;
    for (const TrackRow& row : line.Attached) {
        if (AddingRows(row)) amount += row.Amount;
        if (SubtractingRows(row) || (Is(row, RowType::Promotion) && LowersTotal(row.Promo))) amount -= row.Amount;
    }
    return amount;
}

// Takes the menu's items out of the segments, wherever their courses have put them.
MenuNode TakeMenu(const Line& menu, std::vector<Lines>& segments, const Rules& rules) {
    MenuNode node{menu};
    const auto isPart = [&](const Line& line) {
        // The link group ties parts to their menu, so menus must have different groups by now, or
        // the first would take the parts of both.
        return Is(line.Head, RowType::Item) && line.Head.LinkGroup == menu.Head.LinkGroup;
    };
    for (Lines& lines : segments) {
        std::ranges::copy_if(lines, std::back_inserter(node.Parts), isPart);
        // A part is removed where it stood, so it is printed once, with its menu, even if it was
        // in another segment.
        std::erase_if(lines, isPart);
    }
    for (Line& part : node.Parts) { // what costs nothing makes no other menu of it
        part.Texts.clear();
        std::erase_if(part.Attached, [](const TrackRow& row) { return row.Amount == 0; });
    }
    // The net amount counts, so a free part with a paid extra stays.
    if (rules.NoZeroPrice) std::erase_if(node.Parts, [](const Line& part) { return NetAmount(part) == 0; });
    // Parts are compared by position later, so the same choices must stand in the same order
    // whatever order the guests made them in.
    std::ranges::stable_sort(node.Parts, {}, [](const Line& part) { return uint16_t{part.Head.Item}; });
    return node;
}

bool SameMenu(const MenuNode& a, const MenuNode& b, const Rules& rules) {
    const auto sameRow = [](const TrackRow& x, const TrackRow& y) {
        // The link group is left out on purpose: two guests' menus have different ones and would
        // not be found equal otherwise.
        return x.Type == y.Type && x.Item == y.Item && x.SecondTotal == y.SecondTotal &&
               x.OfferReason == y.OfferReason && x.VatCode == y.VatCode &&
               (!AdjustmentRows(x) || (x.Quantity == y.Quantity && (PercentRows(x) || x.Amount == y.Amount)));
    };
    const auto sameLine = [&](const Line& x, const Line& y) {
        return sameRow(x.Head, y.Head) && UnitAmount(x.Head) == UnitAmount(y.Head) &&
               std::ranges::equal(x.Attached, y.Attached, sameRow) && !(rules.KeepPercents && x.HasPercent());
    };
    return sameLine(a.Menu, b.Menu) && std::ranges::equal(a.Parts, b.Parts, sameLine) &&
           !(rules.PerGuest && a.Menu.Head.Seat != b.Menu.Head.Seat);
}

// Behind the other lines of the segment; only what ends it comes after them.
void PlaceMenus(Lines& lines, std::vector<MenuNode> menus, const Rules& rules) {
    std::ranges::stable_sort(menus, {}, [](const MenuNode& node) { return uint16_t{node.Menu.Head.Item}; });
    // Equal adjustments are told by their amounts before any is added.
    std::vector<std::pair<MenuNode, MenuNode>> sums;
    // The first of each pair stays as it was for comparing, the second collects the sum. With a
    // discount of 100 on three equal menus, the sum stands at 200 after two; compared with that,
    // the third would no longer match.
    for (const MenuNode& node : menus) sums.emplace_back(node, node);
    FoldEqual(
        sums, [&](const auto& a, const auto& b) { return SameMenu(a.first, b.first, rules); },
        [](auto& sum, const auto& other) {
            AddLine(sum.second.Menu, other.first.Menu);
            for (size_t i = 0; i < other.first.Parts.size(); i++) AddLine(sum.second.Parts[i], other.first.Parts[i]);
        });
    Lines placed;
    for (const auto& [first, sum] : sums) {
        placed.push_back(sum.Menu);
        placed.insert(placed.end(), sum.Parts.begin(), sum.Parts.end());
    }
    const auto ends = [](const Line& line) { return RowTypes{RowType::Subtotal, RowType::Payment}(line.Head); };
    // Without a subtotal or payment in the segment the menus go to its end.
    lines.insert(std::ranges::find_if(lines, ends), placed.begin(), placed.end());
}

// Of a bill with one menu row for each guest.
void Track_FoldMenus(std::vector<Lines>& segments, const Rules& rules) {
    const auto isMenu = [](const Line& line) { return Is(line.Head, RowType::ComboMenu); };
    for (Lines& lines : segments) {
        Lines heads;
        std::ranges::copy_if(lines, std::back_inserter(heads), isMenu);
        // The menu heads are copied and taken out first, because TakeMenu removes lines from this
        // same segment while the heads are gone through.
        std::erase_if(lines, isMenu);
        std::vector<MenuNode> menus;
        for (const Line& head : heads) menus.push_back(TakeMenu(head, segments, rules));
        // Menus are folded within their own segment, so one from before a subtotal is not joined
        // with one from behind it.
        PlaceMenus(lines, std::move(menus), rules);
    }
}

bool HasExtras(const TrackRecord& bill, int menu) {
    CPluCursor item;
    const auto isExtra = [&](const TrackRow& row) { return row.LinkGroup == bill.Row[menu].LinkGroup && row.Amount; };
    // True only for an item marked NoExtraCombo that has a later row of its group with an amount.
    // An item that cannot be read counts as having no extras.
    return item.Read(bill.Row[menu].Item) && item.Record.NoExtraCombo && FindRow(bill, isExtra, menu + 1) >= 0;
}

// For a banquet that cannot be taken apart guest by guest: menus of one item become one, whatever was chosen.
void PoolMenus(TrackRecord& bill) {
    Track_RenumberPortions(bill);
    std::vector<TrackRow> pools;
    for (int i = 0; i < bill.RowCount; i++) {
        // This must be a copy: the loop below changes the link group of the menu's own row, and
        // the comparison with a reference would then miss the rows after it.
        const TrackRow menu = bill.Row[i];
        if (!Is(menu, RowType::ComboMenu) || HasExtras(bill, i)) continue;
        const auto pool = std::ranges::find_if(pools, [&](const TrackRow& first) {
            return first.Item == menu.Item && first.SecondTotal == menu.SecondTotal;
        });
        if (pool == pools.end()) {
            pools.push_back(menu);
            continue;
        }
        // Relinking makes the rows equal for the folding that follows. If menus of one item have
        // groups 1 and 2, the rows of group 2 move to 1, and the same dish of both can be joined.
        for (TrackRow& row : Rows(bill))
            if (row.LinkGroup == menu.LinkGroup) row.LinkGroup = pool->LinkGroup;
    }
}

void Track_MoveCoversFirst(std::vector<Lines>& segments) {
    Lines covers;
    const auto isCovers = [](const Line& line) { return Is(line.Head, RowType::Covers); };
    for (Lines& lines : segments) {
        // Inserting at the front turns the order round: covers that came first end up last.
        for (const Line& line : lines)
            if (isCovers(line)) covers.insert(covers.begin(), line);
        std::erase_if(lines, isCovers);
    }
    // A segment of their own puts the covers before everything else. They were folded before this,
    // so covers from different segments stay separate rows.
    segments.insert(segments.begin(), covers);
}

void Consolidate(TrackRecord& bill, const Rules& rules, bool coversFirst) {
    // Expanding is tried on a copy, because it may run out of room. The result is taken over only
    // when it has more than one menu; a single one has nothing to be folded with.
    TrackRecord single = bill;
    const bool hasRoom = Track_ExpandMenus(single) != MenuExpansion::NoRoom;
    const bool byGuest = hasRoom && std::ranges::count_if(Rows(single), RowTypes{RowType::ComboMenu}) > 1;
    if (byGuest) bill = single;
    if (!hasRoom) PoolMenus(bill);

    std::vector<Lines> segments = Track_SplitAtSubtotals(bill);
    for (Lines& lines : segments) Track_FoldSegment(lines, rules);
    if (byGuest) Track_FoldMenus(segments, rules);
    if (coversFirst) Track_MoveCoversFirst(segments);
    SetLines(bill, segments);
    Track_Recompute(bill);
}

} // namespace

// The paper must say what the guest pays: what would change the total by a cent is not done.
void Track_ConsolidateByItem(TrackRecord& bill, bool fiscal, bool noZeroPrice, bool perGuest) {
    TrackRecord plain = bill;
    // The totals are worked out anew before comparing, so that both sides come from the same
    // calculation and a difference can only stem from the joining.
    Track_Recompute(plain);
    // The attempts go from the shortest receipt to the most careful: first percentages are joined
    // too, then they are left alone, then the covers stay in their place as well. Joining can cost
    // a cent: 10% of 104 rounds to 10, twice that is 20, but 10% of 208 rounds to 21.
    for (const auto& [keepPercents, coversFirst] : {std::pair{false, true}, {true, true}, {true, false}}) {
        TrackRecord copy = plain;
        Consolidate(copy, {fiscal, noZeroPrice, perGuest, keepPercents}, coversFirst);
        if (copy.RunningTotal != plain.RunningTotal || copy.SecondTotal != plain.SecondTotal) continue;
        copy.Change = bill.Change; // as they were given: a bill from the journal no longer tells how
        copy.VoucherExcess = bill.VoucherExcess;
        bill = copy;
        return;
    }
}
