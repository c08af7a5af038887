/*
 * Puts the rows of a bill into another order, for the screen, for print, by seat or with payments
 * last. The two course orders give each row a key of section, course, head or row, and place in
 * the course, add missing heads, sort, and write the rows back without superfluous heads. The
 * others hand a key to OrderRows. Several keys come from lambdas that count along, so they must be
 * asked once for each row, in the order of the bill.
 */
#include "bill/RowOrder.h"

#include "bill/KindCharge.h"
#include "bill/PortionMasks.h"
#include "bill/TrackTotals.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/ItemGroup.h"

#include <limits>
#include <tuple>
#include <vector>

namespace {

constexpr uint64_t Last = std::numeric_limits<uint64_t>::max();
constexpr int Courses = 16;
constexpr uint8_t BelowCourses = Courses - 1;

struct Place {
    uint64_t InCourse; // order below the head
    bool NeedsHead;
};

struct Placed {
    int Section; // a subtotal ends it
    uint8_t Course;
    bool BelowHead;
    uint64_t InCourse;
    TrackRow Row;

    friend bool operator<(const Placed& a, const Placed& b) {
        return std::tie(a.Section, a.Course, a.BelowHead, a.InCourse) <
               std::tie(b.Section, b.Course, b.BelowHead, b.InCourse);
    }
};

struct CourseUse {
    bool Rows = false, Head = false, Called = false;
    bool Waits = true; // all of it, for its call
};

// The kitchen is still to be told to make the course, now or later.
bool IsDue(const TrackRow& head) { return head.OnHold || (head.Amount && head.Amount != CourseCalled); }

// One head stays of those that follow each other: of one course, that which is due. Rows without a course have none.
void WriteBack(TrackRecord& bill, const std::vector<Placed>& placed) {
    std::vector<TrackRow> rows;
    for (const Placed& next : placed) {
        const bool isHead = !next.BelowHead;
        if (isHead && next.Course == 0) continue;
        // A head goes when another follows at once: heads 1 and 2 and an item of course 2 leave
        // head 2 and the item. Only a due head holds out, against a second one of its own course.
        const bool isSecond = isHead && !rows.empty() && Is(rows.back(), RowType::Course);
        if (isSecond && rows.back().Course == next.Course && IsDue(rows.back())) continue;
        if (isSecond) rows.pop_back();
        rows.push_back(next.Row);
        if (!bill.KeepsPlaces) rows.back().WorkIndex = static_cast<uint8_t>(rows.size() - 1);
    }
    SetRows(bill, rows);
}

// Subtotals, and what is taken off them, keep the rows that they stand for: else a discount would fall on others.
class Sections {
public:
    // An item, a subtotal, a discount and another item give 0, 0, 0, 1: the subtotal only sets the
    // flag, and the number goes up with the next line or course head.
    int Enter(const TrackRow& row) { // the section of the row
        constexpr RowTypes begins = LineRows + RowTypes{RowType::Course};
        if (Is(row, RowType::Covers)) return 0;
        if (Is(row, RowType::Subtotal)) IsAtEnd = true;
        if (IsAtEnd && begins(row)) {
            IsAtEnd = false;
            ++Number;
        }
        return Number;
    }
    bool AtEnd() const { return IsAtEnd; }

private:
    int Number = 0;
    bool IsAtEnd = false;
};

template<class P> void OrderByCourse(TrackRecord& bill, P placeOf, bool spreadCalled) {
    std::vector<std::array<CourseUse, Courses>> uses(1);
    std::vector<Placed> placed;
    placed.reserve(RowRoom);
    Sections sections;
    const bool hasBillRows = AnyRow(bill, Row_IsForBill);
    int highest = 0;
    for (TrackRow row : Rows(bill)) {
        const int section = sections.Enter(row);
        // Enter raises the number by one at most, so one more element is enough.
        if (section == static_cast<int>(uses.size())) uses.emplace_back();
        const bool isHead = Is(row, RowType::Course);
        const bool isBehindAll = hasBillRows && (Row_IsForBill(row) || Is(row, RowType::Payment));
        const bool isForAll = isBehindAll || (sections.AtEnd() && !Is(row, RowType::Covers));
        const Place place = placeOf(row);
        CourseUse& use = uses[section][row.Course];
        if (isHead) {
            highest = std::max<int>(highest, row.Course);
            use.Head = true;
            use.Called |= spreadCalled && row.Amount == CourseCalled;
            // Once a called head was seen in this section and course, later heads of it that are
            // not due count as called too.
            if (use.Called && !IsDue(row)) row.Amount = CourseCalled;
        }
        use.Rows |= place.NeedsHead && !isForAll;
        use.Waits &= row.OnHold || !LineRows(row);
        const uint8_t course = isForAll ? BelowCourses : static_cast<uint8_t>(row.Course);
        placed.push_back({section, course, !isHead, place.InCourse, row});
    }
    for (int section = 0; section < static_cast<int>(uses.size()); ++section) {
        // A course with rows but no head gets one. When the rows fill RowRoom, the rest go
        // without, since the bill has no place for more.
        for (uint8_t course = 1; course < BelowCourses && placed.size() < RowRoom; ++course) {
            const CourseUse& use = uses[section][course];
            if (!use.Rows || use.Head) continue;
            placed.push_back({section, course, false, 0, CourseRow(course)});
            placed.back().Row.OnHold = use.Waits;
        }
    }
    // Stable, because rows attached to one item can have equal keys and must stay as they were
    // entered.
    std::ranges::stable_sort(placed, std::less<>());
    WriteBack(bill, placed);
    bill.CourseCount = highest;
}

// What is done to a menu is done to all its dishes, so it stands before them, also when one is served earlier.
void MoveMenusToFirstDish(TrackRecord& bill) {
    for (const TrackRow& dish : Rows(bill)) {
        const int menu = Is(dish, RowType::Item) && dish.LinkGroup ? Track_MenuOfLink(bill, dish.LinkGroup) : -1;
        // Each dish in a lower course pulls the menu further: with the menu in course 3 and dishes
        // in 2 and 1, it goes to 2, then to 1. Only course and hold change here; the sort moves
        // the rows.
        if (menu < 0 || dish.Course >= bill.Row[menu].Course) continue;
        for (TrackRow& row : Rows(bill).subspan(menu, EndOfRun(bill, menu, AttachedRows) - menu)) {
            row.Course = dish.Course;
            row.OnHold = dish.OnHold;
        }
    }
}

// By group and item, and a menu before the first of its dishes.
std::pair<uint64_t, uint64_t> PrintPlace(const TrackRecord& bill, const TrackRow& row) {
    // A menu of group 9 with a dish of group 2, item 40, in the same course gets {2, 40}. The
    // recursion ends after one step, as it is only entered with items.
    std::pair<uint64_t, uint64_t> place{Item_Group(row.Item), row.Item};
    if (!Is(row, RowType::ComboMenu)) return place;
    for (const TrackRow& dish : Rows(bill))
        if (Is(dish, RowType::Item) && dish.LinkGroup == row.LinkGroup && dish.Course == row.Course)
            place = std::min(place, PrintPlace(bill, dish));
    return place;
}

} // namespace

void Track_GroupRowsByCourse(TrackRecord& bill) {
    MoveMenusToFirstDish(bill);
    constexpr RowTypes items{RowType::Item, RowType::Department, RowType::Menu, RowType::ComboMenu};
    uint64_t position = 0;
    const auto place = [&](const TrackRow& row) -> Place {
        if (Is(row, RowType::Payment)) return {Last, false};
        if (Is(row, RowType::Covers)) return {0, true};
        if (Is(row, RowType::Course)) return {++position, false};
        // The third position with item 40 gives 3 << 16 | 40, and a row attached to it 3 << 16 |
        // 0xFFFF, so that it sorts right behind. The position decides before the item number,
        // which keeps the order of entry.
        if (items(row)) return {++position << 16 | row.Item, true};
        if (Is(row, RowType::Subtotal)) return {++position << 16 | 0xFFFF, false};
        return {position << 16 | 0xFFFF, true};
    };
    OrderByCourse(bill, place, true);
}

void Track_RegroupCourses(TrackRecord& bill) {
    Track_GroupRowsByCourse(bill);
    const int last = FindRowBack(bill, [](const TrackRow& row) { return !Is(row, RowType::Payment); });
    if (last >= 0) bill.CurrentCourse = bill.Row[last].Course;
    Track_Recompute(bill);
}

void Track_RegroupBehindMenu(TrackRecord& bill) {
    // Tried on a copy: if another row would be the last sold one after grouping, the bill keeps
    // its order and only takes over the course count.
    TrackRecord grouped = bill;
    Track_GroupRowsByCourse(grouped);
    bill.CourseCount = grouped.CourseCount;
    const int last = Track_LastSold(grouped); // none: all was taken back
    const auto isOf = [&](const TrackRow& dish) {
        const TrackRow& end = grouped.Row[last];
        return end.LinkGroup == dish.LinkGroup && end.Sequence == dish.Sequence && end.Course == dish.Course;
    };
    // The test for a missing row has to come first, as isOf reads the row at that index.
    if (last < 0 || isOf(bill.Row[Track_LastSold(bill)])) bill = grouped;
    Track_Recompute(bill);
}

void Track_JoinMenus(TrackRecord& bill) {
    for (int i = 0; i < bill.RowCount; i++) {
        const TrackRow& dish = bill.Row[i];
        if (!Is(dish, RowType::Item) || dish.LinkGroup == 0) continue;
        const auto isOfMenu = [&](const TrackRow& row) { return row.LinkGroup == dish.LinkGroup; };
        const auto follows = [&](const TrackRow& row) { return isOfMenu(row) || Row_IsOfLine(row); };
        const auto isDish = [&](const TrackRow& row) { return Is(row, RowType::Item) && isOfMenu(row); };
        int before = FindRowBack(bill, isDish, i - 1);
        // The only dish of its group has no other to join, so it goes behind the menu itself.
        if (std::ranges::count_if(Rows(bill), isDish) == 1) before = Track_MenuOfLink(bill, dish.LinkGroup);
        if (before < 0) continue;

        const int at = EndOfRun(bill, before, follows);
        if (at > i) continue; // it stands there
        const auto between = Rows(bill).subspan(at, i - at);
        const auto stays = [&](const TrackRow& row) { return Is(row, RowType::Subtotal) || row.Course != dish.Course; };
        const auto isOther = [](const TrackRow& row) { return LineRows(row) && !row.Attached; };
        // With menu, dish, other item, dish in rows 0 to 3, at is 2 and i is 3: the last dish
        // moves to row 2, the other item to row 3. A subtotal or a row of another course between
        // them forbids it. After the rotation dish refers to a different row, so it must not be
        // read again in this pass.
        if (std::ranges::any_of(between, isOther) && std::ranges::none_of(between, stays))
            std::rotate(bill.Row + at, bill.Row + i, bill.Row + EndOfRun(bill, i, follows));
    }
}

void Track_SortRowsForPrint(TrackRecord& bill) {
    uint64_t index = 0, group = 0, item = 0;
    const auto place = [&](const TrackRow& row) -> Place {
        const uint64_t at = index++;
        if (Is(row, RowType::Payment)) return {Last, false};
        if (Is(row, RowType::Covers)) return {0, true};
        const bool isOfPair = row.Attached && row.LinkGroup == 0; // which only knows it by its place
        if (RowTypes{RowType::Item, RowType::ComboMenu}(row) && !isOfPair)
            std::tie(group, item) = PrintPlace(bill, row);
        // Two of one item at 1 and 4, the first with a note at 2, get keys that differ only in at,
        // so the note stays between them. Rows that set no group and item take those of the row
        // before.
        return {group << 32 | item << 16 | at, !Is(row, RowType::Course)};
    };
    OrderByCourse(bill, place, false);
}

void Track_SortRowsByGroup(TrackRecord& bill) {
    constexpr uint32_t behindItems = 0xFFF0, atEnd = 0xFFFF;
    std::array<uint32_t, 256> menuGroups{};
    // Collected beforehand, since dishes sort by the group of their menu and not by their own.
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::ComboMenu)) menuGroups[row.LinkGroup] = Item_Group(row.Item);
    }
    uint32_t segment = 0, current = 0;
    OrderRows(bill, [&](const TrackRow& row) {
        uint32_t key = behindItems;
        if (Is(row, RowType::Subtotal)) {
            // Counted up before the key is made: the second segment starts at 1 << 16 = 65536,
            // above the highest key of the first, 0xFFFF, so nothing crosses a subtotal.
            ++segment;
            key = current = 0;
        } else if (Is(row, RowType::ComboMenu) || (Is(row, RowType::Item) && row.LinkGroup)) {
            key = current = menuGroups[row.LinkGroup];
        } else if ((PairRows + RowTypes{RowType::Item, RowType::Menu})(row)) {
            key = current = Item_Group(row.Item);
        } else if (Is(row, RowType::Department)) {
            key = current = row.Item;
        } else if (Is(row, RowType::DayMenu)) {
            current = behindItems; // its discounts go with it
        } else if (Is(row, RowType::Covers)) {
            key = 0;
        } else if (Is(row, RowType::Promotion) && row.Item >= BillItem::Discount) {
            key = atEnd;
        } else if (AttachedRows(row)) {
            key = current;
        }
        return segment << 16 | key;
    });
}

void Track_SortRowsBySeat(TrackRecord& bill) {
    OrderRows(bill, [](const TrackRow& row) { return +row.Seat; });
}

void Track_MovePaymentsLast(TrackRecord& bill) {
    // False sorts before true, which puts the payments behind.
    OrderRows(bill, [](const TrackRow& row) { return Is(row, RowType::Payment); });
}
