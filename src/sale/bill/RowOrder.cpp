/*
 * Puts the rows of a bill into another order: by course, item group or seat, or with payments
 * last. Both orders by course give OrderByCourse a function that finds the place of a row; it adds
 * missing course heads, sorts, and writes the rows back. The others give OrderRows a key for each
 * row. Several of these functions remember the item they saw last, so that attached rows follow
 * it; they must therefore see the rows in bill order, each once.
 */
#include "sale/bill/RowOrder.h"

#include "data/bill/Courses.h"
#include "data/bill/Rows.h"
#include "data/items/ItemGroup.h"

#include <limits>
#include <tuple>
#include <vector>

namespace {

// Behind all other rows of the same course.
constexpr uint64_t Last = std::numeric_limits<uint64_t>::max();
constexpr int Courses = 16;

struct Place {
    uint64_t InCourse; // order below the head
    // The row wants its course to have a head, which is added if there is none.
    bool NeedsHead;
};

struct Placed {
    uint8_t Course;
    bool BelowHead;
    uint64_t InCourse;
    TrackRow Row;

    friend bool operator<(const Placed& a, const Placed& b) {
        return std::tie(a.Course, a.BelowHead, a.InCourse) < std::tie(b.Course, b.BelowHead, b.InCourse);
    }
};

struct CourseUse {
    bool Rows = false, Head = false, Called = false;
};

// One head stays of those that follow each other; rows without a course have none.
void WriteBack(TrackRecord& bill, const std::vector<Placed>& placed) {
    std::vector<TrackRow> rows;
    for (const Placed& next : placed) {
        const bool isHead = !next.BelowHead;
        if (isHead && next.Course == 0) continue;
        // Of two heads in a row the later one stays. So a course without rows loses its head to
        // the next course: head 1 directly before head 2 is taken out again.
        if (isHead && !rows.empty() && Is(rows.back(), RowType::Course)) rows.pop_back();
        rows.push_back(next.Row);
        rows.back().WorkIndex = static_cast<uint8_t>(rows.size() - 1);
    }
    SetRows(bill, rows);
}

template<class P> void OrderByCourse(TrackRecord& bill, P placeOf, bool spreadCalled) {
    std::array<CourseUse, Courses> uses;
    std::vector<Placed> placed;
    placed.reserve(RowRoom);
    int highest = 0;
    // A copy, because the amount of a head may change while the bill must stay as it is until
    // WriteBack.
    for (TrackRow row : Rows(bill)) {
        const bool isHead = Is(row, RowType::Course);
        const Place place = placeOf(row);
        CourseUse& use = uses[row.Course];
        if (isHead) {
            highest = std::max<int>(highest, row.Course);
            use.Head = true;
            use.Called |= spreadCalled && row.Amount == CourseCalled;
            // Once one head of a course was called, the later ones become called too. WriteBack
            // keeps the last of them, so the call isn't lost.
            if (use.Called) row.Amount = CourseCalled;
        }
        use.Rows |= place.NeedsHead;
        placed.push_back({row.Course, !isHead, place.InCourse, row});
    }
    // Only courses 1 to 14 are given a head, and only while the bill has room for another row.
    for (uint8_t course = 1; course < Courses - 1 && placed.size() < RowRoom; ++course) {
        if (uses[course].Rows && !uses[course].Head) placed.push_back({course, false, 0, CourseRow(course)});
    }
    // Stable, so rows with the same place keep their order.
    std::ranges::stable_sort(placed, std::less<>());
    WriteBack(bill, placed);
    bill.CourseCount = highest;
}

} // namespace

void Track_GroupRowsByCourse(TrackRecord& bill) {
    constexpr RowTypes items{RowType::Item, RowType::Department, RowType::Menu, RowType::ComboMenu};
    uint64_t position = 0;
    const auto place = [&](const TrackRow& row) -> Place {
        if (Is(row, RowType::Payment)) return {Last, false};
        if (Is(row, RowType::Covers)) return {0, true};
        // Not shifted like the others: a head is only compared with heads of its own course.
        if (Is(row, RowType::Course)) return {++position, false};
        if (items(row)) return {++position << 16 | row.Item, true};
        if (Is(row, RowType::Subtotal)) return {++position << 16 | 0xFFFF, false};
        // Attached rows share the position of their item and close it off. Item 40 at position 2
        // gets 131112, what hangs on it 196607, and the next item at least 196608.
        return {position << 16 | 0xFFFF, true};
    };
    OrderByCourse(bill, place, true);
}

void Track_SortRowsForPrint(TrackRecord& bill) {
    uint64_t index = 0, group = 0, item = 0;
    const auto place = [&](const TrackRow& row) -> Place {
        // Counted for each row, even those placed without it, so that it stays the row's number in
        // the bill.
        const uint64_t at = index++;
        if (Is(row, RowType::Payment)) return {Last, false};
        if (Is(row, RowType::Covers)) return {0, true};
        if (RowTypes{RowType::Item, RowType::ComboMenu}(row)) {
            group = Item_Group(row.Item);
            item = row.Item;
        }
        // Rows that are no items take the group and number of the last one. The row number comes
        // last: the same item sold twice stands together, each time followed by its own attached
        // rows.
        return {group << 32 | item << 16 | at, !Is(row, RowType::Course)};
    };
    OrderByCourse(bill, place, false);
}

void Track_SortRowsByGroup(TrackRecord& bill) {
    constexpr uint32_t behindItems = 0xFFF0, atEnd = 0xFFFF;
    std::array<uint32_t, 256> menuGroups{};
    // Collected beforehand, so that a part finds its group wherever its menu stands.
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::ComboMenu)) menuGroups[row.LinkGroup] = Item_Group(row.Item);
    }
    uint32_t segment = 0, current = 0;
    OrderRows(bill, [&](const TrackRow& row) {
        // For rows that none of the cases below takes. Group numbers must stay below this value.
        uint32_t key = behindItems;
        if (Is(row, RowType::Subtotal)) {
            // The segment outweighs the group, so no row crosses a subtotal: group 5 behind the
            // first subtotal gets 65541. With current at 0, adjustments right behind the subtotal
            // stay at the front with it.
            ++segment;
            key = current = 0;
        } else if (Is(row, RowType::ComboMenu) || (Is(row, RowType::Item) && row.LinkGroup)) {
            key = current = menuGroups[row.LinkGroup];
        } else if (RowTypes{RowType::Item, RowType::Menu, RowType::PairItem, RowType::TripleItem}(row)) {
            key = current = Item_Group(row.Item);
        } else if (Is(row, RowType::Department)) {
            key = current = row.Item;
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
    // False sorts before true.
    OrderRows(bill, [](const TrackRow& row) { return Is(row, RowType::Payment); });
}
