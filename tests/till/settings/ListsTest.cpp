// A manager makes lists of choices and links them.
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "setup/lists/ListRecords.h"
#include "till/Serving.h"
#include "till/SettingsHand.h"
#include "zones/DepartmentsZones.h"
#include "zones/ListContentZones.h"
#include "zones/ListManagerZones.h"
#include "zones/Screens.h"

namespace {

// Three steps build on each other: the stored list is erased, a new one is made through the
// screens, and both the screen and a direct Create must then keep clear of number 1.
TEST(Lists, OneIsMadeOrderedAndErasedButItsNumberStaysTakenWhileAnItemLinksIt) {
    TillFolder().Run([](Till& till) {
        using Content = ListContentZones;
        using Manager = ListManagerZones;
        SettingsHand hand(till);
        hand.LogIn();
        till.Do([&] { Screen_GoTo(till.Records().Event, Screens::ListManager); });
        till.TouchText("Cuissons");
        EXPECT_TRUE(till.Shows("Saignant"));
        hand.Picture("lists");
        till.TouchButton(Manager::Erase);
        till.Answer(true);
        till.Answer(true);
        EXPECT_FALSE(till.Shows("Cuissons"));

        // The name of the new list comes from this function instead of from typed keys, so it has
        // to be set before New is touched.
        TypeAnswer = [](const char*) { return Stringx("Desserts du soir"); };
        till.TouchButton(Manager::New);
        till.TouchText("Chantilly");
        till.TouchText("Boule vanille");
        till.TouchButton(Content::Add);
        till.TouchButton(Content::Nothing);
        till.TouchButton(Content::ByName);
        hand.Picture("list-content");
        till.Touch(Content::Back);
        till.Answer(true); // to save it
        EXPECT_TRUE(till.Shows("Desserts du soir"));
        const auto made = Lists_OfKinds(AllListKinds, "soir");
        // An ASSERT rather than an EXPECT, because the next lines index made[0] and must not run
        // on an empty result.
        ASSERT_EQ(made.size(), 1u);
        EXPECT_NE(made[0].Record, 1);
        CListCursor list;
        list.Read(made[0].Record);
        // The comparison covers order as well as content. Chantilly was touched before Boule
        // vanille, and 9 before 8 isn't ascending by number either.
        EXPECT_EQ(list.Entries(), (std::vector<uint16_t>{9, 8, 0}));
        // The same rule without the screen: a list created straight through the cursor must not
        // get number 1 either.
        till.Do([] { EXPECT_NE(CListCursor().Create(ListKind::Items, "Of a sheet"), 1); });
        till.Touch(Manager::Back);
        EXPECT_EQ(till.Screen(), Screens::MainMenu);
    });
}

TEST(Lists, ADepartmentGetsAPairOfThemAndKeepsItsItems) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ListEditor_SaveList(0, ListKind::Condiments, "Sauces", {{1, 1}, {2, 2}}); });
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::Departments);
        hand.Open("Hot drinks");
        till.TouchButton(DepartmentsZones::Lists);
        EXPECT_FALSE(till.Shows("Cuissons"));
        till.TouchText("Sauces");
        till.TouchButton(ListManagerZones::Pair);
        hand.Picture("list-links");
        // Both values are read before Back and its answer save the department. Read afterwards,
        // Links[0] would be compared with itself. The department's number comes from item 105, so
        // the test doesn't depend on where Hot drinks is stored.
        const uint16_t number = Stored<PluRecord>(105).DeptIndex, items = Stored<PluRecord>(number).Links[0];
        till.Touch(ListManagerZones::Back);
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::Departments);
        const PluRecord department = Stored<PluRecord>(number);
        EXPECT_EQ(department.Links[0], items);
        EXPECT_EQ(department.Links[2], 2);
        EXPECT_EQ(department.LinkBytes[1], 4);
    });
}

} // namespace
