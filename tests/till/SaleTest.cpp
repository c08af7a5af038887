/*
 * Follows plain sales from signing on to signing off, through the keys a person would touch, and
 * checks both what the screen shows and what the bill's record holds. Each test starts a till of
 * its own and signs on first, since the sales screen comes only after the code. The bill is read
 * afresh after each step, as the till goes on changing it.
 */
#include "till/Till.h"

#include "zones/Screens.h"

namespace {

constexpr uint32_t Cash = 1, Receipt = 1;
constexpr uint16_t FunctionPage = 5;

// A failed ASSERT leaves only this function; the test that called it goes on.
void SignOn(Till& till) {
    till.Type("1234\r");
    ASSERT_EQ(till.Screen(), Screens::Sales);
    ASSERT_TRUE(till.Shows("Camille"));
}

// Digit keys are told apart by their character and not by their value: for 2 the key with '2',
// which is 50, is touched.
void TypeNumber(Till& till, std::string_view digits) {
    for (const char digit : digits) till.TouchKey(Command::Digit, static_cast<uint8_t>(digit));
}

// Refers to the till's own record, so a number that is to be compared later must be copied first,
// as the total is before paying.
const TrackRecord& BillOf(Till& till) { return till.Records().Bill; }

TEST(Sale, ACoffeeForCash) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Café crème");
        EXPECT_TRUE(till.Shows("3,80"));
        TypeNumber(till, "2");
        till.TouchText("Noisette");
        const int32_t total = BillOf(till).RunningTotal;
        // The Café crème has row 0, so the two Noisettes share row 1.
        EXPECT_EQ(BillOf(till).Row[1].Quantity, 2);
        till.TouchKey(Command::Payment, Cash);
        EXPECT_EQ(BillOf(till).PaidTotal, total);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(BillOf(till).RowCount, 0);
        EXPECT_TRUE(till.Shows("Change")); // until the next sale begins
        till.TouchText("Café crème");
        EXPECT_FALSE(till.Shows("Change"));
        EXPECT_EQ(BillOf(till).RunningTotal, 380);
    });
}

TEST(Sale, ARefusedKeyLocksTheOthersUntilItIsCleared) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchKey(Command::Subtotal);
        till.TouchKey(Command::Subtotal);
        EXPECT_TRUE(till.Shows("WRONG"));
        // Counted after the refused key, so that whatever the first subtotal added is included.
        const int rows = BillOf(till).RowCount;
        till.TouchText("Noisette");
        EXPECT_EQ(BillOf(till).RowCount, rows);
        till.TouchKey(Command::Clear);
        EXPECT_FALSE(till.Shows("WRONG"));
        till.TouchText("Noisette");
        EXPECT_EQ(BillOf(till).RowCount, rows + 1);
    });
}

// Touching a line only marks it; Clear then removes it. The Cappuccino moves up to row 0, and the
// total must equal its amount alone.
TEST(Sale, ATouchedRowIsTakenBack) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchText("Cappuccino");
        till.TouchAt({150, 50}); // the first line
        EXPECT_EQ(BillOf(till).MarkedCount, 1);
        till.TouchKey(Command::Clear);
        ASSERT_EQ(BillOf(till).RowCount, 1);
        EXPECT_FALSE(till.Shows("1,80"));
        EXPECT_EQ(BillOf(till).RunningTotal, static_cast<int32_t>(BillOf(till).Row[0].Amount));
    });
}

TEST(Sale, TheBillSurvivesOtherPagesAndScreens) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Cappuccino");
        till.TouchText("Wines");
        EXPECT_TRUE(till.Shows("Verre Sancerre"));
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::Hotel); // there is no such screen here
        EXPECT_TRUE(till.Shows("NO FUNCTION"));
        till.TouchKey(Command::Clear);
        // Without a number this touches whichever link key the page has.
        till.TouchKey(Command::LinkPage); // back to the items
        EXPECT_TRUE(till.Shows("Noisette"));
        ASSERT_EQ(BillOf(till).RowCount, 1);
    });
}

TEST(Sale, WhoQuitsIsSignedOff) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::Quit);
        EXPECT_EQ(till.Screen(), Screens::Start);
        // 0 means that nobody is signed on.
        EXPECT_EQ(BillOf(till).CurrentOperator, 0);
    });
}

} // namespace
