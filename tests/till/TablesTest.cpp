/*
 * Checks that what is ordered at a table stays with it: over a restart, and out of reach of
 * another waiter. The waiter signs on, opens the room's page and the table, touches an item, and
 * Done puts the bill away.
 */
#include "till/Till.h"

#include "data/keys/KeyPages.h"
#include "zones/Screens.h"

namespace {

constexpr uint32_t Table4 = 4;

void SignOn(Till& till, const char* code) {
    till.Type(std::string(code) + '\r');
    ASSERT_EQ(till.Screen(), Screens::Sales);
}

void OpenTable4(Till& till) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Track, Table4);
}

void Order(Till& till, const char* item) {
    OpenTable4(till);
    till.TouchText(item);
    till.TouchKey(Command::Done);
    EXPECT_FALSE(till.Shows("Table 4"));
}

TEST(Tables, KeepTwoOrdersOverARestart) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        Order(till, "Noisette");
        Order(till, "Cappuccino");
    });
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        OpenTable4(till);
        // 6,30 is the sum of both orders: the second was added to the first.
        for (const char* text : {"Table 4", "Noisette", "Cappuccino", "6,30"}) EXPECT_TRUE(till.Shows(text)) << text;
    });
}

TEST(Tables, AreRefusedToAnotherWaiter) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SignOn(till, "2222");
        Order(till, "Noisette");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Operator);
        till.Type("3333\r");
        OpenTable4(till);
        EXPECT_TRUE(till.HasBox());
        // Split in two, as the "a" would otherwise be read as a further digit of the escape.
        EXPECT_TRUE(till.Shows("L\xE9"
                               "a"));
    });
}

} // namespace
