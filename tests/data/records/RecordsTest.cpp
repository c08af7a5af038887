// What single tables do beyond keeping their records.
#include "FullDisk.h"
#include "Shop.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Currencies.h"
#include "data/records/Lists.h"
#include "data/records/Marks.h"
#include "data/records/Menus.h"
#include "data/records/Notes.h"
#include "data/system/DocumentNumber.h"

#include <gtest/gtest.h>

#include <future>

namespace {

TEST(Waiters, AreFoundByTheirCode) {
    Shop shop;
    // The code is padded with blanks here, and the search has to ignore them as well as the case.
    shop.Put<WaiterRecord>(2, "Anna", [](auto& waiter) { Stringx("AB12").CopyTo(waiter.KeyCode, ' '); });
    shop.Put<WaiterRecord>(3, "No code");
    CWaiterCursor waiter;
    EXPECT_EQ(waiter.FindByCode("ab12"), 2);
    EXPECT_EQ(waiter.Name, "Anna");
    EXPECT_EQ(waiter.FindByCode(""), 0) << "waiters without a code cannot log in with an empty one";
    // A failed search also resets the cursor, so Anna from the search before isn't taken for the
    // result.
    EXPECT_EQ(waiter.Number, 0);
    EXPECT_EQ(waiter.FindByCode("00000000000"), CWaiterCursor::NoKey);
}

TEST(Waiters, ChangeToTheNextMenuTheyHave) {
    Shop shop;
    for (const uint16_t n : {2, 3, 5}) shop.Put<MenuRecord>(n, "Menu", [n](auto& menu) { menu.Enabled = n != 3; });
    WaiterRecord waiter{};
    // Each hexadecimal digit is a menu, lowest first: 1, 2, 3, 5. Menu 3 is disabled, so 2 is
    // followed by 5, and 5 starts over with 1.
    waiter.MenuSlots = 0x5321;
    const std::pair<int, int> nextSets[] = {{0, 1}, {1, 2}, {2, 5}, {5, 1}};
    for (const auto& [first, next] : nextSets) EXPECT_EQ(Waiter_NextMenuSet(waiter, first), next) << first;
    // The only menu left is the disabled one, so there is nothing to change to.
    waiter.MenuSlots = 0x3;
    EXPECT_EQ(Waiter_NextMenuSet(waiter, 0), 0);
}

TEST(Groups, ChainTheirCondiments) {
    Shop shop;
    for (const uint16_t n : {1, 2, 3}) shop.Put<CondimentRecord>(n, "Sauce");
    CGroupCursor group;
    ASSERT_TRUE(group.Read(1));
    // Appended out of number order, so that the chain 2, 3, 1 can't be confused with the order of
    // the records.
    for (const uint16_t n : {2, 3, 1}) EXPECT_TRUE(group.AppendCondiment(n));
    EXPECT_FALSE(group.AppendCondiment(2)) << "it has a group";
    const auto links = [] {
        std::vector<int> links;
        for (const auto& condiment : Table<CondimentRecord>())
            links.insert(links.end(), {+condiment.Record.Group, +condiment.Record.Previous, +condiment.Record.Next});
        return links;
    };
    EXPECT_EQ(group.Record.FirstCondiment, 2);
    // Group, previous and next of condiments 1, 2 and 3. Condiment 2 has no previous one and
    // condiment 1 no next one, which marks the two ends.
    EXPECT_EQ(links(), (std::vector{1, 3, 0, 1, 0, 3, 1, 2, 1}));
    EXPECT_EQ(Condiments_SortByKey(1), 3);

    // Bends the end of the chain back to its start. DetachCondiments must still come to an end and
    // clear all three.
    CCondimentCursor ring;
    ASSERT_TRUE(ring.Read(1));
    ring.Record.Next = 2;
    ring.Write();
    group.DetachCondiments();
    EXPECT_EQ(links(), std::vector<int>(9));
}

TEST(Lists, KeepTheirEntriesUntilNewOnesAreStored) {
    Shop shop;
    CListCursor list;
    const uint16_t n = list.Create(ListKind::Items, "A name that is much too long");
    EXPECT_EQ(n, 1);
    EXPECT_EQ(list.Name, "A name that is much");
    EXPECT_TRUE(list.AddEntry(7));
    EXPECT_TRUE(list.AddEntry(0));
    EXPECT_TRUE(list.AddEntry(7));
    // More entries than there are slots. The refusal must come before the old entries are touched,
    // including their order, the 0 and the duplicate.
    const std::vector<uint16_t> tooMany(900);
    EXPECT_FALSE(list.SetEntries(tooMany));
    EXPECT_EQ(list.Entries(), (std::vector<uint16_t>{7, 0, 7}));

    // 800 entries take nearly all slots, so the second list can only hold as many if Delete
    // released those of the first.
    const std::vector<uint16_t> many(800, 5);
    EXPECT_TRUE(list.SetEntries(many));
    EXPECT_TRUE(list.Delete());
    ASSERT_EQ(list.Create(ListKind::Cooks, "Again"), 1);
    EXPECT_TRUE(list.SetEntries(many)) << "the slots are free again";
}

TEST(Lists, ABatchGivesBackTheSlotsItTookAhead) {
    Shop shop;
    CListCursor list;
    list.Create(ListKind::Items, "List");
    for (uint16_t round = 0; round < 40; round++) { // 850 slots in all
        // Lives for one round, so each round is a batch of its own. A round needs 301 slots; if
        // the old ones weren't released, two rounds would use 602 and the third would find no room
        // for its 300.
        const StoreBatch batch;
        EXPECT_TRUE(list.SetEntries(std::vector<uint16_t>(300, round)));
        EXPECT_TRUE(list.AddEntry(round));
    }
    EXPECT_EQ(list.Entries(), std::vector<uint16_t>(301, 39));
}

TEST(Items, DropTheLinksToAListThatIsGone) {
    CPluCursor item;
    item.Record = {};
    for (int i = 0; i < 4; i++) {
        // Gives the links 20, 9, 22, 9 with the bytes 1, 2, 3, 4.
        item.Record.Links[i] = static_cast<uint16_t>(i % 2 ? 9 : 20 + i);
        item.Record.LinkBytes[i] = static_cast<uint8_t>(i + 1);
    }
    // Both nines go and the rest closes up to 20, 22. The bytes must move along, so 3 stays with
    // link 22.
    item.RemoveLink(9);
    EXPECT_EQ(item.GetLink(0), 20);
    EXPECT_EQ(item.GetLink(1), 22);
    EXPECT_EQ(item.GetLink(2), 0);
    EXPECT_EQ(item.Record.LinkBytes[1], 3);
    // The same array holds list items in a menu, so GetLink has to hide them and GetListItem gives
    // them out.
    item.Record.Type = PluType::Menu;
    EXPECT_EQ(item.GetLink(0), 0);
    EXPECT_EQ(item.GetListItem(0), 20);
}

TEST(Cards, StandInTheOrderOfTheirCodes) {
    Shop shop;
    for (const auto& [n, code] : {std::pair{1, "B"}, {2, "A1"}, {3, "A"}}) {
        CCardCursor card;
        card.Record = {};
        Stringx(code).CopyTo(card.Record.Code, '\0');
        EXPECT_TRUE(card.Write(static_cast<uint16_t>(n)));
    }
    std::vector<int> order;
    for (const auto& card : Table<CardRecord>(1)) order.push_back(card.Number);
    // A code that begins another one comes first: A, A1, B.
    EXPECT_EQ(order, (std::vector{3, 2, 1}));

    CCardCursor card;
    EXPECT_EQ(card.CreateOrderCard("9001", 12), 4);
    EXPECT_EQ(card.FindByCode("9001", {}), 4);
    // The whole code must match, not just its beginning.
    EXPECT_EQ(card.FindByCode("900", {}), 0);
}

TEST(Notes, AClaimedNumberCountsAsUsed) {
    Shop shop;
    // Nothing is written to note 1, yet the claim alone must outlast the reload and send the next
    // search to 2.
    EXPECT_EQ(CNoteCursor().FindFree(), 1);
    Tables_Load();
    EXPECT_EQ(CNoteCursor().FindFree(), 2);
}

TEST(Currencies, ConvertHalvesUpwards) {
    Shop shop;
    CurrencyRecord dollar{};
    dollar.Rate = 1085;
    Table_Write(2, dollar);
    EXPECT_EQ(Currency_Convert(1000, 2), 1085);
    // The exact result is -108.5, so halves are rounded away from zero for negative amounts.
    EXPECT_EQ(Currency_Convert(-100, 2), -109);
    EXPECT_EQ(Currency_ConvertBack(1085, 2), 1000);
    // Currency 3 doesn't exist, and the amount is returned unchanged.
    EXPECT_EQ(Currency_Convert(1000, 3), 1000);
    // The product is too large for 32 bits and stops at the limit instead of wrapping round.
    EXPECT_EQ(Currency_Convert(INT32_MAX, 2), INT32_MAX);
}

TEST(DocumentNumber, IsClaimedUntilItIsUsedOrGivenBack) {
    Shop shop;
    shop.Put<DocumentRecord>(2, "Invoice", [](DocumentRecord& document) { document.TwinDocument = 3; });
    shop.Put<DocumentRecord>(3, "Copy", [](DocumentRecord& document) { document.TwinDocument = 2; });
    EXPECT_TRUE(DocCounters_Set(2, 40));
    // Declared outside the block on purpose. The destructor of a future from std::async waits for
    // its thread, and that thread waits for the number; inside the block the future would be
    // destroyed first and both would wait forever.
    std::future<uint32_t> next;
    {
        DocumentNumber number(2);
        EXPECT_EQ(number.Value(), 40);
        next = std::async(std::launch::async, [] { return DocumentNumber(2).Value(); });
        EXPECT_EQ(DocumentNumber(1).Value(), 1) << "others don't wait";
        // Documents 2 and 3 are twins, so the claim on 2 covers 3 as well.
        EXPECT_EQ(DocumentNumber(3).Value(), 0) << "this thread would wait for itself";
        EXPECT_TRUE(number.Use());
    }
    EXPECT_EQ(next.get(), 41);
    DocCounters_Load();
    EXPECT_EQ(DocCounters_Get(2), 41);
    // Using a number of document 2 moved its twin on too, from 1 to 2. The reload before shows
    // that both were stored.
    EXPECT_EQ(DocCounters_Get(3), 2);
    EXPECT_EQ(DocumentNumber(99).Value(), 0);
    {
        DocumentNumber unsold(2);
        EXPECT_TRUE(unsold.Use());
        // Use has moved the counter to 42. Giving the number back must reach the store even when
        // the disk is full, so the reload finds 41 again.
        const FullDisk full;
        EXPECT_TRUE(unsold.GiveBack());
    }
    DocCounters_Load();
    EXPECT_EQ(DocCounters_Get(2), 41);
}

TEST(Marks, TellWhoMustKnowOfAChange) {
    // Edits a copy and compares it with the untouched record, so the marks come from that one
    // change.
    const auto change = []<class R>(R record, auto edit) {
        R next = record;
        edit(next);
        return MarksOf(record, next);
    };
    using M = ChangeMarks;
    const GroupRecord group{};
    EXPECT_EQ(change(group, [](auto& g) { g.Name[0] = 'A'; }), (M{true, AllPages, false}));
    EXPECT_EQ(change(group, [](auto& g) { g.Grids[7] = 2; }), (M{false, SalesPages, true}));
    // A change of the item count concerns nobody, hence no marks.
    EXPECT_EQ(change(group, [](auto& g) { g.ItemCount = 9; }), M{});
    const WaiterRecord waiter{};
    EXPECT_EQ(change(waiter, [](auto& w) { w.Manager = 1; }), M{true});
    EXPECT_EQ(change(waiter, [](auto& w) { w.Photo = 1; }), (M{false, WaiterKeys}));
    EXPECT_EQ(change(waiter, [](auto& w) { w.HandheldPassword[0] = '7'; }), M{true});
    EXPECT_EQ(change(waiter, [](auto& w) { w.Disabled = 1; }), (M{true, WaiterKeys}));
    EXPECT_EQ(change(DocumentRecord{}, [](auto& d) { d.NoFinalize = 1; }), M{true});
    PluRecord department{};
    department.Type = PluType::Department;
    EXPECT_EQ(change(department, [](auto& d) { d.PresetRound = 2; }), M{true}) << "the course of what handhelds order";
    EXPECT_EQ(change(DocumentRecord{}, [](auto& d) { d.Printer = 33; }), M{true}) << "handhelds offer it from now on";
    DiscountChargeRecord cover{};
    cover.IsCover = 1;
    // Only the step to a cover charge is marked; taking the flag away again is not.
    EXPECT_EQ(change(cover, [](auto& d) { d.IsCover = 0; }), M{});
    EXPECT_EQ(change(DiscountChargeRecord{}, [](auto& d) { d.IsCover = 1; }), M{true});
    EXPECT_EQ(change(TrackSetupRecord{}, [](auto& t) { t.QuickButtons[4].Goto = 1; }), (M{false, RoomPages}));
    EXPECT_EQ(change(TrackSetupRecord{}, [](auto& t) { t.TableRanges[2].To = 30; }), M{true});
}

} // namespace
