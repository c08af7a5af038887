#include "bill/KitchenSplit.h"

#include "bill/FoldEqual.h"
#include "bill/ItemPrices.h"
#include "bill/PortionMasks.h"
#include "bill/RowOrder.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/ItemGroup.h"
#include "data/items/PluCursor.h"
#include "data/records/TrackSetups.h"

#include <optional>
#include <tuple>

namespace {

constexpr int64_t MostSum = 9999999;
constexpr int MostPieces = 99;

struct SplitLine {
    uint8_t Group;    // the part of the bill between two subtotals
    uint8_t Category; // order within a course
    uint8_t Waiter;
    bool ComparePrice;
    bool SecondTotal;
    uint8_t Promotion; // that several lines have earned together
    uint8_t Pair;      // that it is, or is a dish of: the first one with the same dishes, 0 none
    uint16_t ItemGroup;
    uint32_t Cooks; // that have some of it, while others lack it
    TrackRow Row;
    std::vector<SplitLine> Attached;
    std::vector<uint8_t> Sources;
    int Equal = 0; // dishes before it in its set menu
};

// A line that one of its printers has, and one that none has yet, are not the same order.
uint32_t CooksOf(const TrackRecord& bill, const TrackRow& row) {
    CPluCursor item;
    const bool isPartly = ItemRows(row) && !Is(row, RowType::DayMenu) && !row.Sent && row.PrinterMask;
    return isPartly && item.Read(row.Item) ? row.PrinterMask & Item_Cooks(bill, item.Record) : 0;
}

uint8_t CategoryOf(const TrackRow& row) {
    if (Is(row, RowType::Covers)) return 0;
    if (Is(row, RowType::Course)) return 1;
    if (Is(row, RowType::ComboMenu)) return 2;
    if (Is(row, RowType::Instruction)) return 4;
    return (CondimentRows + ModifierRows)(row) ? 5 : 3;
}

// A weight, a time or a choice of its own belongs to one line only. So does a share: it counts that bottle or menu.
bool IsSingular(const TrackRow& row) {
    constexpr RowTypes types{RowType::Item, RowType::Menu, RowType::ComboMenu, RowType::OpenCombo};
    if ((types + LineRows)(row) && Row_IsShare(row)) return true;
    return types(row) && (row.OnScale || row.Weighed || row.Timed);
}

// A percentage, a modifier or a record, whatever it is for.
bool HasNoPieces(const TrackRow& row) { return (AdjustmentRows + CondimentRows)(row) || Row_IsForBill(row); }

// What a drink card cost when it was ordered: it has no amount before the bill is paid.
int32_t CardPrice(const TrackRow& row) {
    return Is(row, RowType::Item) && row.Amount == 0 && !row.Shared && !row.OfferReason ? +row.UnitPrice : 0;
}

bool SameAmounts(const SplitLine& a, const SplitLine& b) {
    if (Is(a.Row, RowType::OpenCombo)) return a.Row.Amount == b.Row.Amount; // it names the level
    if (a.Row.Amount + int64_t{b.Row.Amount} > MostSum) return false;
    if ((a.Row.PriceMissing || b.Row.PriceMissing) && (a.Row.Amount == 0 || b.Row.Amount == 0)) return false;
    if (HasNoPieces(a.Row) && a.Row.Quantity != b.Row.Quantity) return false;
    return !a.ComparePrice || (UnitAmount(a.Row) == UnitAmount(b.Row) && CardPrice(a.Row) == CardPrice(b.Row));
}

bool SameState(const TrackRow& a, const TrackRow& b) {
    const bool sameHold = a.OnHold == b.OnHold || Is(a, RowType::ComboMenu);
    const bool samePromotion = a.Locked == b.Locked && (!a.Locked || a.PromoGroup == b.PromoGroup);
    return a.Sent == b.Sent && a.CallState == b.CallState && sameHold && a.Seat == b.Seat &&
           a.CreditMode == b.CreditMode && a.OfferReason == b.OfferReason && a.PortionPaid == b.PortionPaid &&
           samePromotion;
}

bool SameThing(const TrackRow& a, const TrackRow& b) {
    return a.Type == b.Type && a.Item == b.Item && a.VatCode == b.VatCode && a.Course == b.Course &&
           a.LinkGroup == b.LinkGroup && (a.LinkGroup != 0 || a.Sequence == b.Sequence) &&
           a.MenuPosition == b.MenuPosition && Row_ModifierPercentage(a) == Row_ModifierPercentage(b);
}

bool SameSplitLine(const SplitLine& a, const SplitLine& b);

// Pairs the rows of one line with those of the other, in whatever order they were entered.
std::optional<std::vector<size_t>> PairAttached(const SplitLine& a, const SplitLine& b) {
    if (a.Attached.size() != b.Attached.size()) return {};
    std::vector<size_t> pairs;
    std::vector<bool> taken(a.Attached.size());
    for (const SplitLine& row : b.Attached) {
        size_t i = 0;
        while (i < taken.size() && (taken[i] || !SameSplitLine(a.Attached[i], row))) ++i;
        if (i == taken.size()) return {};
        taken[i] = true;
        pairs.push_back(i);
    }
    return pairs;
}

// It comes off, or is added, once for all pieces of its line: in the bill itself that of both would stay when one of
// them goes back.
bool HasFixedAmount(const SplitLine& line) {
    constexpr RowTypes fixed{RowType::FixedDiscount, RowType::FixedSurcharge};
    return line.ComparePrice && std::ranges::any_of(line.Attached, [&](auto& attached) { return fixed(attached.Row); });
}

bool SameSplitLine(const SplitLine& a, const SplitLine& b) {
    if (a.Group != b.Group || a.Waiter != b.Waiter || a.SecondTotal != b.SecondTotal) return false;
    if (a.Promotion != b.Promotion || a.Cooks != b.Cooks || a.Pair != b.Pair || a.Equal != b.Equal) return false;
    if (a.ComparePrice && a.Row.OnPreBill != b.Row.OnPreBill) return false;     // one may have been paid at its price
    if (a.ComparePrice && a.Row.InPromoHour != b.Row.InPromoHour) return false; // what came later earns nothing
    if (!SameThing(a.Row, b.Row) || !SameState(a.Row, b.Row) || !SameAmounts(a, b)) return false;
    if (IsSingular(a.Row) || IsSingular(b.Row) || HasFixedAmount(a) || HasFixedAmount(b)) return false;
    if (Is(a.Row, RowType::Item) && a.Row.Quantity + b.Row.Quantity > MostPieces) return false;
    return PairAttached(a, b).has_value();
}

// What the kitchen knows of, while it doesn't know what was changed since.
uint16_t OrderedQuantity(const TrackRow& row) { return row.RoundQuantity ? row.RoundQuantity : row.Quantity; }

void AddSplitLine(SplitLine& to, const SplitLine& from) {
    constexpr RowTypes sameAmount{RowType::OpenCombo, RowType::Course, RowType::ComboMenu};
    if (!sameAmount(to.Row)) to.Row.Amount += from.Row.Amount;
    AddSumInExtra(to.Row, from.Row);
    if (!HasNoPieces(to.Row) && !RowTypes{RowType::Course, RowType::ComboMenu}(to.Row)) {
        if (to.Row.RoundQuantity || from.Row.RoundQuantity)
            to.Row.RoundQuantity = OrderedQuantity(to.Row) + OrderedQuantity(from.Row);
        to.Row.Quantity += from.Row.Quantity;
    }
    if (to.Row.OnPreBill) to.Row.NewPieces += from.Row.NewPieces;
    to.Row.Sequence |= from.Row.Sequence;
    const auto pairs = PairAttached(to, from);
    for (size_t i = 0; pairs && i < pairs->size(); ++i) AddSplitLine(to.Attached[(*pairs)[i]], from.Attached[i]);
    to.Sources.insert(to.Sources.end(), from.Sources.begin(), from.Sources.end());
}

SplitLine Renumbered(SplitLine line, uint32_t menu) {
    line.Row.Sequence = menu;
    for (SplitLine& attached : line.Attached)
        if (MenuNumber(attached.Row)) attached.Row.Sequence = menu;
    return line;
}

// Set menus of one kind become one on paper. On the bill only those of which each dish finds its like there: else one
// of them couldn't be taken back alone.
void JoinSetMenus(std::vector<SplitLine>& lines, bool onBill) {
    for (auto dish = lines.begin(); onBill && dish != lines.end(); ++dish) { // each has as many pieces as the menu
        dish->Equal = static_cast<int>(std::count_if(lines.begin(), dish, [&](const SplitLine& other) {
            return MenuNumber(dish->Row) && MenuNumber(other.Row) == MenuNumber(dish->Row) &&
                   SameThing(other.Row, dish->Row);
        }));
    }
    for (auto menu = lines.begin(); menu != lines.end(); ++menu) {
        const uint32_t own = Is(menu->Row, RowType::Menu) ? MenuNumber(menu->Row) : 0;
        if (own == 0) continue;
        const auto hasLike = [&](const SplitLine& line, uint32_t number) {
            const SplitLine there = Renumbered(line, number);
            return std::any_of(lines.begin(), lines.end(), [&](auto& other) { return SameSplitLine(other, there); });
        };
        const auto isLike = [&](const SplitLine& earlier) {
            const uint32_t number = MenuNumber(earlier.Row);
            return Is(earlier.Row, RowType::Menu) && earlier.Row.Item == menu->Row.Item &&
                   (!onBill || std::ranges::all_of(lines, [&](const SplitLine& line) {
                       return MenuNumber(line.Row) != own || hasLike(line, number);
                   }));
        };
        const auto first = std::find_if(lines.begin(), menu, isLike);
        if (first == menu) continue;
        const uint32_t number = MenuNumber(first->Row);
        for (SplitLine& line : lines)
            if (MenuNumber(line.Row) == own) line = Renumbered(line, number);
    }
}

// Menus of one kind become one menu with several parts, unless something is attached to one of them. In the bill itself
// each guest still pays what his costs.
class MenuFolder {
public:
    MenuFolder(TrackRecord& bill, bool forBill) : Bill(bill) {
        for (int i = 0; i < bill.RowCount; ++i) {
            if (Is(bill.Row[i], RowType::ComboMenu)) Place(i, forBill ? PriceOf(bill.Row[i]) : 0);
            if (forBill && Is(bill.Row[i], RowType::Subtotal)) Heads.clear(); // its discount is not for what comes now
        }
    }

    // The row of the menu that this one went into, or its own.
    int HeadOf(int menu) const { return Into[menu]; }
    uint8_t LinkGroupOf(uint8_t group) const { return Groups[group] ? Groups[group] : group; }

private:
    struct Head {
        int Row;
        int32_t Price;
    };

    void Place(int menu, int32_t price) {
        Into[menu] = static_cast<uint8_t>(menu);
        for (const auto& [head, itsPrice] : Heads) {
            if (!Fits(Bill.Row[head], Bill.Row[menu]) || HasAttached(head) || HasAttached(menu)) continue;
            if (price != itsPrice) continue;
            TrackRow& to = Bill.Row[head];
            to.Quantity += Bill.Row[menu].Quantity;
            to.Amount += Bill.Row[menu].Amount;
            to.Parts |= Bill.Row[menu].Parts;
            Into[menu] = static_cast<uint8_t>(head);
            Groups[Bill.Row[menu].LinkGroup] = to.LinkGroup;
            return;
        }
        Heads.push_back({menu, price});
    }

    int32_t PriceOf(const TrackRow& menu) const {
        const int64_t all = int64_t{menu.Amount} + Menu_Supplements(Bill, menu);
        return static_cast<int32_t>(all / std::max<int>(menu.Quantity, 1));
    }

    static bool Fits(const TrackRow& a, const TrackRow& b) {
        return a.Item == b.Item && a.Quantity + b.Quantity <= PartRoom && a.WaiterSlot == b.WaiterSlot &&
               a.VatCode == b.VatCode && a.SecondTotal == b.SecondTotal && SameState(a, b) && !IsSingular(a) &&
               !IsSingular(b) && a.Amount + int64_t{b.Amount} <= MostSum;
    }

    bool HasAttached(int menu) const { return menu + 1 < Bill.RowCount && AttachedRows(Bill.Row[menu + 1]); }

    TrackRecord& Bill;
    std::vector<Head> Heads;
    std::array<uint8_t, RowRoom> Into{};
    std::array<uint8_t, 256> Groups{};
};

class LineBuilder {
public:
    LineBuilder(TrackRecord bill, const KitchenRules& rules) : Bill(bill), Rules(rules) {}

    std::vector<SplitLine> Build() {
        Track_RenumberPortions(Bill);
        const MenuFolder menus(Bill, Rules.ComparePrice);
        for (int i = 0; i < Bill.RowCount; ++i) {
            TrackRow& row = Bill.Row[i];
            Prepare(row, i);
            if (Is(row, RowType::ComboMenu) && menus.HeadOf(i) != i) {
                LineOf(menus.HeadOf(i)).Sources.push_back(static_cast<uint8_t>(i));
                continue;
            }
            row.LinkGroup = menus.LinkGroupOf(row.LinkGroup);
            Place(row);
        }
        return std::move(Lines);
    }

private:
    void Prepare(TrackRow& row, int index) const {
        if (Rules.ClearSequence && row.LinkGroup == 0) row.Sequence = 0;
        if (row.PrinterMask & Rules.StripPrinters) {
            row.PrinterMask &= ~Rules.StripPrinters;
            row.Sent = 0;
        }
        row.WorkIndex = static_cast<uint8_t>(index);
    }

    void Place(const TrackRow& row) {
        constexpr RowTypes alone{RowType::Payment, RowType::Covers, RowType::Course};
        constexpr RowTypes heads = LineRows + RowTypes{RowType::OpenCombo};
        // In the bill itself a pair keeps its own parts.
        const bool isOfPair = Rules.ComparePrice && row.Attached && row.LinkGroup == 0 && Is(row, RowType::Item);
        if (Is(row, RowType::Subtotal)) {
            if (Rules.NoSubtotalBreak) return;
            Current = Add(row);
            ++Group;
        } else if (alone(row) || (Rules.ComparePrice && Row_IsForBill(row))) {
            Add(row);
        } else if (heads(row) && !isOfPair) {
            Current = Add(row);
        } else if (!Rules.SkipAdjustments || !(AdjustmentRows + RowTypes{RowType::Promotion})(row)) {
            Attach(row);
        }
    }

    void Attach(const TrackRow& row) {
        if (Current < 0) {
            Current = Add(row);
            return;
        }
        SplitLine attached = MakeLine(row);
        attached.ComparePrice = false;
        attached.Sources.clear();
        Lines[Current].Attached.push_back(std::move(attached));
        Lines[Current].Sources.push_back(row.WorkIndex);
    }

    int Add(const TrackRow& row) {
        Lines.push_back(MakeLine(row));
        return static_cast<int>(Lines.size()) - 1;
    }

    SplitLine MakeLine(TrackRow row) const {
        const bool isOfMenu = Is(row, RowType::ComboMenu) || (AdjustmentRows(row) && row.LinkGroup);
        if (isOfMenu && !Rules.ComparePrice) row.Course = 0; // in the bill itself it is called with its dishes
        const bool byGroup = Rules.SortByGroup && Is(row, RowType::Item);
        return {.Group = Group,
                .Category = CategoryOf(row),
                .Waiter = Rules.IgnoreWaiterSlot ? uint8_t{0} : uint8_t{row.WaiterSlot},
                .ComparePrice = Rules.ComparePrice && !Is(row, RowType::Subtotal),
                .SecondTotal = Rules.SplitSecondTotal && row.SecondTotal,
                .Promotion = SharedPromotion(row),
                .Pair = PairOf(row.WorkIndex),
                .ItemGroup = byGroup ? Item_Group(row.Item) : uint16_t{0},
                .Cooks = CooksOf(Bill, row),
                .Row = row,
                .Attached = {},
                .Sources = {row.WorkIndex}};
    }

    // In the bill itself the lines that earned it must still be found when one of them is taken back.
    uint8_t SharedPromotion(const TrackRow& row) const {
        if (!Rules.ComparePrice || !row.Locked || !LineRows(row)) return 0;
        const auto hasEarned = [&](const TrackRow& line) {
            return LineRows(line) && line.UsedByGroup == row.UsedByGroup;
        };
        return std::ranges::count_if(Rows(Bill), hasEarned) > 1 ? row.UsedByGroup : uint8_t{0};
    }

    // The cook must see which halves make a pizza, and which dishes are none.
    uint8_t PairOf(int row) const {
        if (!LineRows(Bill.Row[row])) return 0;
        const auto items = [&](int pair) {
            std::vector<uint16_t> all;
            for (const int dish : DishesOfPair(Bill, pair)) all.push_back(Bill.Row[dish].Item);
            return all;
        };
        const std::vector<uint16_t> own = items(Track_PricedRow(Bill, row));
        if (own.empty()) return 0;
        int first = 0;
        while (items(first) != own) ++first;
        return static_cast<uint8_t>(first + 1);
    }

    SplitLine& LineOf(int row) {
        return *std::ranges::find_if(Lines, [&](const SplitLine& line) { return line.Row.WorkIndex == row; });
    }

    TrackRecord Bill;
    const KitchenRules& Rules;
    std::vector<SplitLine> Lines;
    int Current = -1;
    uint8_t Group = 0;
};

bool ComesBefore(const SplitLine& a, const SplitLine& b, bool byGroup) {
    const auto head = [](const SplitLine& line) {
        return std::tuple(line.Group, Is(line.Row, RowType::Subtotal), +line.Row.Course, line.Category);
    };
    if (head(a) != head(b)) return head(a) < head(b);
    if (a.Row.LinkGroup != b.Row.LinkGroup && (!byGroup || (a.Row.LinkGroup && b.Row.LinkGroup))) {
        return a.Row.LinkGroup < b.Row.LinkGroup;
    }
    if (!byGroup) return a.Row.WorkIndex < b.Row.WorkIndex;
    return std::tuple(a.ItemGroup, +a.Row.Item) < std::tuple(b.ItemGroup, +b.Row.Item);
}

// Line by line into its place: the order by group isn't one that std::sort could rely on, as only parts of menus
// compare by their menu.
std::vector<const SplitLine*> InOrder(const std::vector<SplitLine>& lines, bool byGroup) {
    std::vector<const SplitLine*> order;
    for (const SplitLine& line : lines) {
        const auto at = std::upper_bound(order.begin(), order.end(), &line,
                                         [&](auto* a, auto* b) { return ComesBefore(*a, *b, byGroup); });
        order.insert(at, &line);
    }
    return order;
}

} // namespace

KitchenSplit::KitchenSplit(TrackRecord& bill, const KitchenRules& rules) : Bill(bill) {
    bill.PrintFailMask = 0;
    Image = bill;
    std::vector<SplitLine> lines = LineBuilder(bill, rules).Build();
    JoinSetMenus(lines, rules.ComparePrice);
    FoldEqual(lines, SameSplitLine, AddSplitLine);

    std::vector<TrackRow> rows;
    for (const SplitLine* line : InOrder(lines, rules.SortByGroup)) {
        Lines.push_back({static_cast<uint8_t>(rows.size()), line->Sources});
        rows.push_back(line->Row);
        for (const SplitLine& attached : line->Attached) rows.push_back(attached.Row);
    }
    SetRows(Image, rows);
}

void KitchenSplit::Finish() {
    Bill.PrintFailMask = Image.PrintFailMask;
    Bill.CalledCourses = Image.CalledCourses;
    Bill.PrintedMask = Image.PrintedMask;
    Bill.OrderDue = Image.OrderDue;
    Bill.CoursesSent = Image.CoursesSent;
    for (const Line& line : Lines) {
        const TrackRow& printed = Image.Row[line.Row];
        const bool lacksAdded = printed.RoundQuantity && printed.RoundQuantity < printed.Quantity; // it is sent again
        for (uint8_t source : line.Sources) {
            TrackRow& row = Bill.Row[source];
            if (Is(row, RowType::Course)) {
                row.Amount = printed.Amount;
            } else {
                row.Sent = printed.Sent;
                row.CallState = printed.CallState;
            }
            row.PrinterMask = printed.PrinterMask;
            if (row.Sent && !lacksAdded) row.RoundQuantity = 0;
        }
    }
}

KitchenRules KitchenRules::Of(uint8_t billKind) {
    const CTrackSetupCursor kind = TrackSetup_Of(billKind);
    return {.SortByGroup = kind.Record.KpSortByPlu != 0, .ClearSequence = kind.Record.KpNoMenuRow != 0};
}

void Track_FoldEqualLines(TrackRecord& bill, const KitchenRules& rules) {
    const uint32_t printFailMask = bill.PrintFailMask;
    bill = KitchenSplit(bill, rules).Image;
    bill.PrintFailMask = printFailMask;
    Track_GroupRowsByCourse(bill);
}
