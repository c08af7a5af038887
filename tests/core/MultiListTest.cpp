/*
 * Checks a list with a cursor whose elements can stand in several orderings at once. Elements come
 * in behind the cursor or at their sorted place; Find moves the cursor, and Remove works on the
 * element under it. Each ordering has its own cursor and count, and UseOrdering chooses the one
 * that calls without an ordering number work on. The last test makes the same random changes to a
 * std::multiset and compares the two.
 */
#include "core/MultiList.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>
#include <set>
#include <string>

namespace {

constexpr auto Numbers = [](int a, int b) { return OrderOf(a, b); };
auto Is(int key) {
    return [key](int element) { return OrderOf(key, element); };
}

template<class L> std::vector<int> All(const L& list) {
    std::vector<int> all;
    for (const int element : list) all.push_back(element);
    return all;
}

// Turn isn't compared; it only shows in which order equal keys came in.
struct Item {
    int Key, Turn;
};

} // namespace

TEST(MultiList, AddsBehindTheCursor) {
    CMultiList<int> list;
    EXPECT_TRUE(list.AtFirst());
    EXPECT_EQ(list.Item(), nullptr);
    for (const int n : {1, 2, 3}) EXPECT_TRUE(list.Add(n));
    EXPECT_EQ(list.Position(), 2u);
    list.MoveFirst();
    EXPECT_TRUE(list.AtFirst());
    list.Add(9);
    EXPECT_EQ(All(list), (std::vector{1, 9, 2, 3}));
    EXPECT_EQ(list.Position(), 1u);
    list.MoveFirst();
    // Skip returns the steps it made: 3 to the last of 4 elements, not 10.
    EXPECT_EQ(list.Skip(10), 3u);
    EXPECT_FALSE(list.MoveNext());
    EXPECT_EQ(*list.At(1), 9);
    EXPECT_EQ(list.At(4), nullptr);
    EXPECT_FALSE(list.InsertSorted(5, Numbers)); // it isn't sorted
}

TEST(MultiList, InsertsBehindItsEquals) {
    CMultiList<Item> list;
    const auto byKey = [](const Item& a, const Item& b) { return OrderOf(a.Key, b.Key); };
    int turn = 0;
    for (const int key : {5, 3, 5, 9, 5, 1}) EXPECT_TRUE(list.InsertSorted({key, turn++}, byKey));
    std::vector<int> turns;
    for (const Item& item : list) turns.push_back(item.Turn);
    EXPECT_EQ(turns, (std::vector{5, 1, 0, 2, 4, 3}));
    // With the flag set, an equal key is refused and the cursor goes to the element that has it.
    EXPECT_FALSE(list.InsertSorted({3, 0}, byKey, true));
    EXPECT_EQ(list.Position(), 1u);
    EXPECT_EQ(list.Count(), 6u);
}

TEST(MultiList, FindsTheFirstOfEquals) {
    CMultiList<int> list;
    EXPECT_FALSE(list.Find(Is(2), true));
    for (const int n : {1, 2, 2, 2, 3}) list.InsertSorted(n, Numbers);
    EXPECT_TRUE(list.Find(Is(2), true));
    EXPECT_EQ(list.Position(), 1u);
    EXPECT_TRUE(list.Find(Is(3), false));
    EXPECT_FALSE(list.Find(Is(1), false)); // only from the cursor on
    EXPECT_EQ(list.Position(), 4u);

    list.SortBy(Numbers, 0, 0, decltype(list)::Descending);
    EXPECT_EQ(All(list), (std::vector{3, 2, 2, 2, 1}));
    // Is still compares upwards, yet Find must work on the falling order.
    EXPECT_TRUE(list.Find(Is(2), true));
    EXPECT_EQ(list.Position(), 1u);
    EXPECT_FALSE(list.Find(Is(4), true));
}

TEST(MultiList, ElementsStandInSeveralOrderings) {
    CMultiList<int, 2> list;
    EXPECT_FALSE(list.Add(0, 1)); // nothing was added yet
    for (const int n : {3, 1, 2}) {
        // Ordering 0 takes the element in; the next call gives that same element its place in
        // ordering 1.
        list.Add(n);
        list.InsertSorted(n, Numbers, false, 1);
    }
    EXPECT_FALSE(list.Add(0, 1)); // stands there already
    auto copy = list;
    copy.UseOrdering(1);
    EXPECT_EQ(All(list), (std::vector{3, 1, 2}));
    EXPECT_EQ(All(copy), (std::vector{1, 2, 3}));

    copy.Find(Is(2), true);
    copy.Remove(1, false); // from this ordering only
    EXPECT_EQ(All(copy), (std::vector{1, 3}));
    copy.UseOrdering(0);
    EXPECT_EQ(All(copy), (std::vector{3, 1, 2}));
    copy.MoveFirst(0);
    // Without false, the 3 leaves both orderings, so ordering 1 keeps only the 1.
    copy.Remove(0);
    EXPECT_EQ(copy.Count(0), 2u);
    EXPECT_EQ(copy.Count(1), 1u);
    EXPECT_EQ(list.Count(1), 3u);
}

TEST(MultiList, RemovedElementsAreGone) {
    CMultiList<std::shared_ptr<int>> list;
    const auto element = std::make_shared<int>(1);
    for (int i = 0; i < 4; i++) list.Add(element);
    list.MoveFirst();
    list.MoveNext();
    EXPECT_TRUE(list.Remove());
    // The next element has moved up under the cursor. Once the last one is removed, the cursor
    // falls back to the new last.
    EXPECT_EQ(list.Position(), 1u);
    list.MoveLast();
    EXPECT_TRUE(list.Remove(0, false));
    EXPECT_EQ(list.Position(), 1u);
    // One pointer is held here and two in the list: removed elements must let go of theirs.
    EXPECT_EQ(element.use_count(), 3);
    EXPECT_EQ(list.RemoveIf([](const auto&) { return true; }), 2u);
    EXPECT_FALSE(list.Remove());
    EXPECT_EQ(element.use_count(), 1);
}

TEST(MultiList, StaysRightThroughRandomChanges) {
    std::mt19937 random(7);
    CMultiList<int, 2> list;
    std::multiset<int> wanted;
    list.UseOrdering(1);
    for (int i = 0; i < 5000; i++) {
        const int n = static_cast<int>(random() % 200);
        if (random() % 5 < 3) {
            list.MoveLast(0);
            list.Add(n, 0);
            ASSERT_TRUE(list.InsertSorted(n, Numbers));
            wanted.insert(n);
        } else {
            const bool found = list.Find(Is(n), true);
            ASSERT_EQ(found, wanted.contains(n));
            if (!found) continue;
            list.MoveLast(0);
            ASSERT_TRUE(list.Remove());
            // Erasing by iterator drops one of the equals; erasing by value would drop all of
            // them.
            wanted.erase(wanted.find(n));
            // The cursor of ordering 0 stood on the last element and must still do so, whichever
            // element was removed. An empty list has position 0.
            ASSERT_EQ(list.Position(0) + 1, std::max(list.Count(0), 1u));
        }
        if (wanted.empty()) continue;
        ASSERT_EQ(*list.Item(1), *std::next(wanted.begin(), list.Position()));
    }
    EXPECT_EQ(All(list), std::vector(wanted.begin(), wanted.end()));
}
