// What a waiter does all day, read as the guest, the kitchen and the tax office read it.
#include "FullDisk.h"
#include "bill/SaleInHand.h"
#include "bill/SpareRoom.h"
#include "bill/TrackIndex.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "customers/staff/Attendance.h"
#include "data/items/Composition.h"
#include "data/keys/KeyPages.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Cards.h"
#include "data/records/Reservations.h"
#include "data/records/Waiters.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "fiscal/store/DocumentStore.h"
#include "gui/screen/Screen.h"
#include "platform/Paths.h"
#include "reports/Books.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "sale/order/CourseKey.h"
#include "setup/layouts/LayoutDraft.h"
#include "till/Books.h"
#include "till/Handheld.h"
#include "till/Serving.h"
#include "till/Technician.h"
#include "zones/JournalBrowserZones.h"
#include "zones/ReservationCheckZones.h"
#include "zones/Screens.h"
#include "zones/TenderZones.h"

#include <csignal>
#include <filesystem>
#include <fstream>

namespace {

// Drives a whole till by touches and typed codes and then checks the result on paper and in the
// books. Each test starts from a fresh TillFolder and serves guests through Till, Serving or a
// Handheld. Setup and records are mostly changed inside till.Do, between the touches. Books_Of
// then gathers receipts, bar and kitchen slips and totals. Tests about a restart or a power cut
// keep one folder and run it several times, so the later run sees only what the earlier one left
// on disk. Amounts are whole cents: 590 is 5,90.
constexpr uint32_t Cash = 1, Card = 3, Receipt = 1;
constexpr uint16_t FunctionPage = 5;
// A position on the screen, not a key: it hits whatever row stands first in the list at that
// moment, so after a row is removed the same touch selects another dish.
constexpr Point FirstRow{150, 50};

// Signs on waiter 1, whose name the slips then carry. A failed ASSERT leaves only this helper, so
// the calling test goes on and fails again further down.
void SignOn(Till& till) {
    till.Type("1234\r");
    ASSERT_EQ(till.Screen(), Screens::Sales);
}

// The room page has to come up first, because the key for table 5 is looked for on the page that
// is showing. Does the same for a new table and for one with an open bill.
void OpenTable5(Till& till) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Track, 5);
}

// Checks that the texts stand on the paper in the given order; whatever is printed between them is
// free. Spaces inside a text count, so a text with an amount also checks the column it is printed
// in.
void ExpectLines(const std::string& paper, std::initializer_list<const char*> lines) {
    size_t at = 0;
    for (const char* line : lines) {
        const size_t found = paper.find(line, at);
        EXPECT_NE(found, paper.npos) << line << " isn't on the paper, or not there:\n" << paper;
        // A missing text leaves the position where it was, so the texts after it are still looked
        // for and one failure doesn't cause a row of others.
        if (found != paper.npos) at = found;
    }
}

// Counts the kitchen orders in the signed documents. It has to run inside till.Do, as its callers
// do, since it reads the till's own files.
int SignedOrders() {
    int count = 0;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        count += document.Kind() == FiscalKind::KitchenOrder;
        // The answer is the same for each document, so the walk isn't cut short after the first
        // order.
        return true;
    });
    return count;
}

TEST(Waiter, SellsTwoCoffeesInFourTouches) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        // Counted from after the sign-on, so the limit covers the sale alone: two drinks, one
        // payment, one receipt.
        const int before = till.Touches();
        till.TouchText("Café crème");
        till.TouchText("Noisette");
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(till.Touches() - before, 4);

        const Books books = Books_Of(till);
        // 380 + 210 = 590. The receipt splits the same sum into 5,36 net and 0,54 tax.
        books.ExpectTotals({590});
        ASSERT_EQ(books.Receipts.size(), 1u);
        ExpectLines(books.Receipts[0],
                    {"LE TILLEUL", "Café crème                 3,80", "Noisette                   2,10",
                     "Total EUR        5,90", "Cash      5,90", "5,36        0,54", "Camille"});
        ASSERT_EQ(books.Bar.size(), 1u);
        ExpectLines(books.Bar[0], {"Camille", "1 x Café crème", "1 x Noisette"});
        // Both drinks belong to the bar, so a slip in the kitchen would mean that the routing of
        // orders is wrong.
        EXPECT_TRUE(books.Kitchen.empty());
    });
}

TEST(Waiter, MakesTheFirstSale) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchText("Café crème");
        till.TouchText("Café crème");
        till.TouchText("Wines");
        till.TouchText("Verre Sancerre");
        // The Noisette was rung up first and so stands in the first row; touching it selects it
        // for the Clear that follows.
        till.TouchAt(FirstRow); // nobody wanted a noisette
        till.TouchKey(Command::Clear);
        // 20,00 in cents. With 5,90 back the bill is 14,10, which proves that the Noisette is
        // gone: with it the bill would be 16,20 and the change 3,80.
        till.TouchDigits("2000");
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        ExpectLines(books.Receipts.at(0), {"Le Tilleul SARL", "Café crème", "Café crème", "Verre Sancerre",
                                           "Cash     20,00", "RENDU:    5,90"});
        ASSERT_EQ(books.Bar.size(), 1u);
        // The row was removed before anything was sent, so the bar mustn't hear of it at all, not
        // even as a void.
        EXPECT_EQ(books.Bar[0].find("Noisette"), std::string::npos);
        // The drawer leaves no paper, so its opening is read from the log of the simulated
        // devices. A missing log counts as empty and fails the next check instead of stopping the
        // test.
        const auto events = File_Read("\\host\\devices\\events.txt").value_or(Buffer());
        EXPECT_NE(std::string(events.begin(), events.end()).find("line 3 high"), std::string::npos) << "no drawer";
    });
}

TEST(Waiter, TouchesHisNameAndGivesHisCode) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t model = 9, page = 12, camille = 1, hugo = 2;
        // Builds the page of names from a template and stores it. The pending key layers are run
        // before the sales screen is entered again, so that the screen finds the new page.
        till.Do([&] {
            auto layout = LayoutDraft::FromTemplate(model, page);
            ASSERT_TRUE(layout);
            strcpy(layout->Page.Name, "Names");
            ASSERT_TRUE(layout->Store());
            KeyLayers_RunPending();
            Screen_GoTo(till.Records().Event, Screens::Sales);
        });
        // A picture is saved only if the environment names a folder for it; an ordinary run skips
        // this.
        if (const char* gallery = getenv("Q7R_GALLERY")) till.SavePng(std::string(gallery) + "/names.png");
        till.TouchKey(Command::Operator, hugo);
        // The code is that of waiter 3, while the key touched was that of waiter 2. A code that is
        // right for somebody else mustn't sign on either of them, so nobody is signed on
        // afterwards.
        till.Type("3333\r");
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.CurrentOperator, 0);
        till.TouchKey(Command::Operator, hugo);
        till.Type("2222\r");
        EXPECT_EQ(till.Records().Bill.CurrentOperator, hugo);

        till.Do([&] { // some shops have a name on the sales page
            // Changes the key in the page the till holds in memory: the Done key becomes the name
            // key of waiter 1. Nothing is stored, so this lasts no longer than the loaded page.
            auto& keys = till.Records().KeyPage.Keys;
            const auto name = std::ranges::find(keys, Command::Done, &KeypadKey::Kind);
            ASSERT_NE(name, std::end(keys));
            name->Kind = Command::Operator, name->Value = camille;
        });
        // Leaves a typed quantity pending when the name is touched. The 2 must not be taken for
        // the start or the whole of a code, so waiter 2 stays signed on until the real code comes.
        till.TouchDigits("2");
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Operator, camille);
        EXPECT_EQ(till.Records().Bill.CurrentOperator, hugo) << "a quantity is no code";
        till.Type("1234\r");
        EXPECT_EQ(till.Records().Bill.CurrentOperator, camille);
    });
}

// Changes the waiter's record while he has a sale in hand, in three ways. In each of them the sale
// can still be finished and is booked, but he is signed off after it and his code no longer works.
TEST(Waiter, FinishesWhatHeHasInHandOnceHeIsDisabledOrErasedOrAnotherHasHisNumber) {
    static constexpr uint16_t hugo = 2;
    enum class Now { Disabled, Erased, Another };
    for (const Now now : {Now::Disabled, Now::Erased, Now::Another}) {
        TillFolder().Run([=](Till& till) {
            till.Type("2222\r");
            till.TouchText("Noisette");
            till.Do([=] { // at another till
                CWaiterCursor waiter;
                ASSERT_TRUE(waiter.Read(hugo));
                if (now == Now::Disabled) waiter.Record.Disabled = 1;
                // One changed character of the code is enough: the number still exists, but his
                // old code no longer belongs to it.
                if (now == Now::Another) waiter.Record.KeyCode[0] = '9';
                // Erased takes the record away; the other two cases write the changed one back.
                EXPECT_TRUE(now == Now::Erased ? waiter.Delete(hugo) : waiter.Write());
            });
            till.TouchKey(Command::Document, Receipt);
            // The unary plus hands the check a plain copy of the value instead of a reference to
            // the field.
            EXPECT_EQ(+till.Records().Bill.CurrentOperator, 0);
            till.Type("2222\r");
            EXPECT_EQ(+till.Records().Bill.CurrentOperator, 0);
            Books_Of(till).ExpectTotals({210});
        });
    }
}

// Waiter 4 signs on as a learner and his record is changed after that. What he then sells must
// follow the record as it is now, not as it was when he signed on, or a true sale would be missing
// from the books.
TEST(Waiter, SellsTrulyOnceHisPracticeIsEndedAtAnotherTill) {
    for (const Logon mode : {Logon::OperatorKey, Logon::FreeAccess}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] { SetupEdit()->LogonMode = mode; });
            till.Type("4444\r");
            till.Do([] {
                CWaiterCursor tom;
                ASSERT_TRUE(tom.Read(4) && tom.Record.Training);
                tom.Record.Training = 0;
                EXPECT_TRUE(tom.Write());
            });
            // With an operator key he gives his code again before he sells; with free access he
            // just goes on, so there the change has to reach him without a new sign-on.
            if (mode != Logon::FreeAccess) till.Type("4444\r");
            till.TouchText("Noisette");
            till.TouchKey(Command::Document, Receipt);
            Books_Of(till).ExpectTotals({210});
        });
    }
}

TEST(Waiter, GivesChange) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Café crème");
        till.TouchDigits("1000");
        till.TouchKey(Command::Payment, Cash);
        // 10,00 - 3,80 = 6,20. The change is shown as soon as the payment is keyed and has to stay
        // on the screen after the receipt, when the waiter counts it out.
        EXPECT_TRUE(till.Shows("Change    6,20"));
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Change    6,20"));
        const Books books = Books_Of(till);
        books.ExpectTotals({380});
        ExpectLines(books.Receipts.at(0), {"Cash     10,00", "RENDU:    6,20"});
    });
}

// A number means what the key after it says: pieces before Quantity, a price before Price, an
// amount before Payment. Here 3 x 210 + 250 + 2 x 120 = 1120.
TEST(Waiter, TypesQuantityAndPriceAndTakesTwoPayments) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchDigits("3");
        till.TouchKey(Command::Quantity);
        till.TouchText("Noisette");
        till.TouchDigits("250");
        till.TouchKey(Command::Price);
        till.TouchText("Café crème");
        till.TouchDigits("120");
        till.TouchKey(Command::Price);
        // The price 1,20 is already waiting for the next item. A number typed after it must not
        // replace it but count the pieces, which gives 2 x 1,20 = 2,40.
        till.TouchDigits("2"); // at that price each
        till.TouchText("Café");
        till.TouchDigits("300");
        till.TouchKey(Command::Payment, Card);
        // No amount is typed, so cash takes the rest: 1120 - 300 = 820. The receipt lists Cash
        // before Card although the card was keyed first.
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({1120});
        ExpectLines(books.Receipts.at(0), {"3 x Noisette         2,10      6,30", "1 x Café crème                 2,50",
                                           "2 x Café             1,20      2,40", "Cash      8,20", "Card      3,00"});
    });
}

TEST(Waiter, ChangesAQuantityHoweverSlowlyHeTouchesTwice) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        till.TouchText("Noisette");
        waiter.TouchLine(0);
        till.TouchDigits("3");
        till.TouchKey(Command::Quantity);
        // The second touch has no number before it. It must neither open a box nor change the row
        // again, so the bill stays at 3 x 210 = 630.
        till.TouchKey(Command::Quantity);
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(till.Records().Bill.RunningTotal, 3 * 210);
    });
}

TEST(Waiter, TakesSomethingOffARowAndOffTheBill) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Café crème");
        till.TouchText("Noisette");
        till.TouchKey(Command::LinkPage, FunctionPage);
        // Straight after an item the discount applies to that row alone: 10 % of 210 is 21, which
        // leaves 569 for both rows.
        till.TouchDigits("10");
        till.TouchKey(Command::PercentDiscount);
        // Subtotal moves the target from the last row to the whole bill, so the 50 comes off 569
        // and leaves 519.
        till.TouchKey(Command::Subtotal);
        till.TouchDigits("50");
        till.TouchKey(Command::FixedDiscount);
        till.TouchKey(Command::Payment, Serving::Cash);
        // Once a payment stands on the bill a discount is refused with a hint, and the total stays
        // 519. Otherwise the payment already keyed would no longer match the bill.
        till.TouchDigits("10");
        till.TouchKey(Command::PercentDiscount);
        Expect(till, "touch the payment, then CL"); // which is for whoever is a student after all
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({519});
        ExpectLines(books.Receipts.at(0), {"Noisette", "-0,21", "5,69", "-0,50", "Total EUR        5,19"});
    });
}

TEST(Waiter, TakesOffAsManyReturnedCupsAsAreTyped) {
    constexpr uint16_t cup = 20;
    constexpr struct {
        const char* Typed;
        bool IsTimes;
        int32_t Off;
        // Off is what the bill loses when one cup is worth 100. Nothing typed is one cup, 2 is two
        // cups and 12 with Quantity is twelve. A plain 50 is an amount, not fifty cups, which
        // would be 5000 on a bill of 2100. An amount typed after a quantity is taken as it is: 50
        // in all.
        const char* Amount = "";
    } cases[] = {{"", false, 100}, {"2", false, 200}, {"12", true, 1200}, {"50", false, 50}, {"2", true, 50, "50"}};
    TillFolder().Run([&](Till& till) {
        till.Do([] {
            CDiscountCursor returned;
            // A fixed amount that is taken off, with a value of its own, so the key works without
            // any number typed.
            returned.Record.IsAmount = returned.Record.IsDiscount = 1;
            returned.Record.Value = 100;
            EXPECT_TRUE(returned.Write(cup));
        });
        Serving waiter(till);
        for (const auto& [typed, isTimes, off, amount] : cases) {
            // Five at 420 make 2100, more than the largest discount of 1200, so no case is bounded
            // by the bill itself.
            waiter.Sell("Coffee", "Cappuccino", "5");
            till.TouchKey(Command::Subtotal);
            waiter.Type(typed);
            if (isTimes) till.TouchKey(Command::Quantity);
            waiter.Type(amount);
            waiter.Post(Command::FixedDiscount, cup);
            EXPECT_EQ(waiter.Bill().RunningTotal, 5 * 420 - off) << typed;
            // Closes the bill so that the next case starts from an empty one.
            till.TouchKey(Command::Document, Receipt);
        }
    });
}

// The bill holds rows that mark the courses between the dishes. They must not disturb the
// subtotal: 10 % of 2440 is 244, which leaves 2196.
TEST(Waiter, TakesSomethingOffTheBillOfATableWithCourses) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        OpenTable5(till);
        till.TouchText("Starters");
        till.TouchText("Soupe");
        till.TouchKey(Command::CourseLevel);
        till.TouchText("Mains");
        till.TouchText("Poulet");
        till.TouchKey(Command::Done);
        // The table is put away and opened again first, so the discount falls on a bill that was
        // read back, not on rows just keyed.
        OpenTable5(till);
        till.TouchKey(Command::Subtotal);
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchDigits("10");
        till.TouchKey(Command::PercentDiscount);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({2196});
        ExpectLines(books.Receipts.at(0), {"Soupe", "Poulet", "Sub-Total", "24,40", "-2,44", "21,96"});
    });
}

// Opens the table anew each time, because calling a course also puts the table away again.
void CallCourse(Serving& clerk) { // the next one
    OpenTable5(clerk.At);
    clerk.Post(Command::CourseLevel, HoldAndFire);
}

// No payment is keyed; the receipt key alone settles the rest of the bill.
void PayTable5(Serving& clerk) {
    OpenTable5(clerk.At);
    clerk.At.TouchKey(Command::Document, Receipt);
}

// A starter and a main course wait. Whoever has paid gets his dish, also when nobody has called it.
TEST(Waiter, CallsTheCoursesAndEachDishIsCookedOnce) {
    enum : uint16_t { NextCourse = 0x2008 };
    // Cooked has one entry per kitchen sheet, in the order of printing. Dishes on one sheet are
    // joined by a bar, and an empty entry is a sheet that names none of the words looked for. So a
    // dish that is printed twice or on the wrong sheet fails the comparison.
    const struct {
        const char* Name;
        void (*Serve)(Serving&, Handheld&);
        std::vector<std::string> Cooked;
    } cases[] = {
        {"nobody calls them, and they pay at the till",
         [](Serving& clerk, Handheld&) { PayTable5(clerk); },
         {"Soupe|Poulet"}},
        {"nobody calls them, and they pay in two equal parts",
         [](Serving& clerk, Handheld&) {
             OpenTable5(clerk.At);
             clerk.Type("2");
             clerk.At.TouchKey(Command::Store);
             // Each guest takes his own receipt. Both dishes must go out on one sheet all the
             // same; a second sheet for the second part would have them cooked twice.
             for (int guest = 0; guest < 2; guest++) clerk.At.TouchText("Receipt");
         },
         {"Soupe|Poulet"}},
        {"nobody calls them, and they pay the waiter one by one",
         [](Serving&, Handheld& waiter) {
             // The first payment is for one item and sends only the Poulet to the kitchen. The
             // second pays what is left and sends the Soupe, so each dish goes out with its own
             // payment.
             EXPECT_EQ(waiter.Pay(5, 806), 0);
             EXPECT_EQ(waiter.Pay(5), 0);
         },
         {"Poulet", "Soupe"}},
        {"called at the till, and one more for a course that was called",
         [](Serving& clerk, Handheld&) {
             CallCourse(clerk);
             OpenTable5(clerk.At);
             // Goes back to course 1, which has been called already. The Terrine added to it has
             // nothing to wait for and gets its sheet at Done, while the Poulet waits for the next
             // call.
             clerk.Post(Command::CourseLevel, 1);
             clerk.Sell("Starters", "Terrine");
             clerk.At.TouchKey(Command::Done);
             CallCourse(clerk);
             PayTable5(clerk);
         },
         {"Soupe", "Terrine", "Poulet"}},
        {"called with what was just added to it",
         [](Serving& clerk, Handheld&) {
             OpenTable5(clerk.At);
             clerk.Post(Command::CourseLevel, 1);
             clerk.Sell("Starters", "Terrine");
             // The call comes before the table is put away, so the kitchen gets the old and the
             // new starter on one sheet instead of two.
             clerk.Post(Command::CourseLevel, HoldAndFire);
             PayTable5(clerk);
         },
         {"Soupe|Terrine", "Poulet"}},
        {"called, taken back and called again",
         [](Serving& clerk, Handheld&) {
             CallCourse(clerk);
             OpenTable5(clerk.At);
             // The first row is that of the course, not the dish. Clearing it takes back the call,
             // and the kitchen gets a sheet that says On hold. The second call prints a sheet
             // without the dish's name, so the Soupe isn't cooked again.
             clerk.TouchLine(0);
             clerk.At.TouchKey(Command::Clear);
             CallCourse(clerk);
             PayTable5(clerk);
         },
         {"Soupe", "On hold", "", "Poulet"}},
        {"called, the main course taken back, and paid",
         [](Serving& clerk, Handheld&) {
             for (int course = 0; course < 2; ++course) CallCourse(clerk);
             OpenTable5(clerk.At);
             // Rows 0 and 1 are the first course and its Soupe, so row 2 is the second course. It
             // has been called and is put on hold here; paying releases it with a sheet that
             // doesn't name the Poulet a second time.
             clerk.TouchLine(2);
             clerk.At.TouchKey(Command::Clear);
             PayTable5(clerk);
         },
         {"Soupe", "Poulet", "On hold", ""}},
        {"called when a handheld has taken the starter back",
         [](Serving& clerk, Handheld& waiter) {
             HxuOrder order = waiter.Open(5);
             // A quantity of zero in the order that is sent back removes the row. The starter was
             // never called, so the kitchen hears nothing of it, and the next call goes straight
             // on to the Poulet.
             order.Row[0].Quantity = 0;
             EXPECT_EQ(waiter.Order(order), 0);
             waiter.AwaitFree(5);
             waiter.Ask(LeaveTable, 5);
             CallCourse(clerk);
         },
         {"Poulet"}},
        {"called from a handheld",
         [](Serving&, Handheld& waiter) {
             EXPECT_EQ(waiter.Ask(NextCourse, 5), 0);
             // The table has to be released from the first request before it can be paid.
             waiter.AwaitFree(5);
             // The call sent the Soupe, so paying sends only what still waits, the Poulet.
             EXPECT_EQ(waiter.Pay(5), 0);
         },
         {"Soupe", "Poulet"}},
    };
    // Each way of serving gets a fresh folder, so that the sheets counted at the end are its own.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Name);
        TillFolder().Run([&](Till& till) {
            till.Do([] { SetupEdit()->AutoLevelCourse = 1; });
            // The handheld and the clerk work on the same till and the same table; each case uses
            // one of them or both.
            Handheld waiter(Handheld::Listen(till), 1, 1);
            Serving clerk(till);
            OpenTable5(till);
            for (const auto& [group, dish] : {std::pair("Starters", "Soupe"), {"Mains", "Poulet"}}) {
                // A course is opened before each dish, so the bill has four rows: course, Soupe,
                // course, Poulet. The row numbers touched in the cases rely on this.
                clerk.Post(Command::CourseLevel);
                clerk.Sell(group, dish);
            }
            till.TouchKey(Command::Done);
            c.Serve(clerk, waiter);
            std::vector<std::string> cooked;
            for (const std::string& sheet : Books_Of(till).Kitchen) {
                std::string dishes;
                // The words are looked for in this fixed order, not in the order on the sheet, so
                // the expected entries have to name the dishes in it as well.
                for (const char* dish : {"Soupe", "Terrine", "Poulet", "On hold"})
                    if (sheet.find(dish) != sheet.npos) dishes += (dishes.empty() ? "" : "|") + std::string(dish);
                // A sheet without any of the words is kept as an empty entry. Leaving it out would
                // hide a sheet too many.
                cooked.push_back(dishes);
            }
            EXPECT_EQ(cooked, c.Cooked);
        });
    }
}

constexpr uint16_t Labelled = 103; // a Noisette

// Ties a barcode to the Noisette through a card record, as a shop does with its own labels. Runs
// inside till.Do because it writes the till's data.
void PrintLabel() {
    CCardCursor card;
    card.Record.Type = CardType::Order;
    card.Record.Function = Labelled;
    Stringx("4006381333931").CopyTo(card.Record.Code, '\0');
    EXPECT_TRUE(card.Write(1));
}

// Every way to enter the code must count pieces: 1 scanned, 3 typed before a scan, 1 keyed by
// hand, 2 with Quantity and keyed by hand, 2 scanned in the other input mode. That makes 9 at
// 2,10.
TEST(Waiter, ScansAnItem) {
    TillFolder().Run([](Till& till) {
        till.Do(PrintLabel);
        Serving waiter(till);
        till.Type("$4006381333931\r");
        EXPECT_TRUE(till.Shows("2,10"));
        waiter.Type("3"); // pieces
        till.Type("$4006381333931\r");
        waiter.Function("4006381333931", Command::Barcode); // the scanner couldn't read it
        waiter.Type("2");
        till.TouchKey(Command::Quantity);
        waiter.Type("4006381333931");
        till.TouchKey(Command::Barcode);
        // In this mode a plain number before an item key is a price. A scan must still read the 2
        // as pieces, or the last row would cost 2 cents.
        till.Do([] { SetupEdit()->EcrInputMode = 1; }); // a number is the price of a key, which no label asks for
        waiter.Type("2");
        till.Type("$4006381333931\r");
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till).ExpectTotals({9 * 210});
    });
}

TEST(Waiter, TakesBackTheLastPieceOfWhatIsOnlySoldFromStock) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            PrintLabel();
            CPluCursor item;
            EXPECT_TRUE(item.Read(Labelled));
            // The item is counted and may not be sold below zero, and the entry written below
            // starts it at none.
            item.Record.Stock = item.Record.StockLock = 1;
            EXPECT_TRUE(MasterEdit<PluRecord>::Store(Labelled, item.Record));
            Stock().SetEntry({Labelled, 0, 0});
        });
        Serving waiter(till);
        // A scanned item lies on the counter although the stock says none, so the till asks
        // instead of refusing. No leaves the bill empty and yes adds one row; the bool is compared
        // as 0 or 1.
        for (const bool isBroughtBack : {false, true}) {
            till.Type("$4006381333931\r");
            EXPECT_TRUE(till.Shows("Not in stock"));
            till.Answer(isBroughtBack);
            EXPECT_EQ(waiter.Bill().RowCount, isBroughtBack);
        }
        waiter.Function(Command::Refund);
        EXPECT_EQ(Books_Of(till).Paid, -210);
        // The money goes back but the level stays at 0: a refund by itself doesn't say that the
        // piece can be sold again.
        till.Do([] { EXPECT_EQ(Stock().GetLevel(Labelled).Available, 0) << "only some reasons put it back"; });

        waiter.Post(Command::Item, Labelled);
        Expect(till, "Not enough in stock"); // the bar has run out of it
        // Without a printer nobody has to make the item, so the guest may well have brought it,
        // and the till asks instead of refusing as it did just before.
        till.Do([] { ChangeRecord<CPluCursor>(Labelled, [](auto& ring) { ring.PrinterMask = 0; }); });
        waiter.Post(Command::Item, Labelled);
        Expect(till, "Is it brought back ?");
        EXPECT_EQ(waiter.Bill().RowCount, 1);
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        constexpr uint16_t basket = 105;
        till.Do([] {
            CPluCursor item;
            ASSERT_TRUE(item.Read(basket));
            // Makes a menu out of another item, with the Noisette as its only part. Even without a
            // printer a menu is refused outright when a part is missing.
            item.Record.Type = PluType::Menu;
            item.Record.PrinterMask = 0;
            // The parts are saved only if the item itself could be written.
            EXPECT_TRUE(item.Write() && Composition_Save(item, {{{.Parts = {{Labelled}}}}}));
        });
        waiter.Post(Command::Item, basket);
        Expect(till, "Not enough in stock"); // of what belongs into it
        till.Do([] { Stock().SetEntry({Labelled, 1, 0}); });
        // The one piece in stock is ordered for table 7. It hasn't been paid, but it no longer
        // counts as free for the next guest.
        waiter.OpenTable("7");
        waiter.Post(Command::Item, Labelled);
        till.TouchKey(Command::Done);
        waiter.Post(Command::Item, Labelled); // that one is promised
        Expect(till, "Is it brought back ?", false);
        // Of two pieces one is promised to table 7. The first key takes the other, and the second
        // key finds none left and is refused without a question.
        till.Do([] { Stock().SetEntry({Labelled, 2, 0}); });
        waiter.Post(Command::Item, Labelled);
        waiter.Post(Command::Item, Labelled);
        Expect(till, "Not enough in stock"); // the only one lies there
    });
}

TEST(Waiter, WhoLearnsToRefundTakesNoNumberOfATrueReceipt) {
    TillFolder().Run([](Till& till) {
        // Gives the learner the right to refund, so that the refund isn't stopped for want of it
        // and the paper it prints can be checked.
        till.Do([] { ChangeRecord<CWaiterCursor>(4, [](auto& tom) { tom.Refund = 1; }); });
        Serving tom(till, "4444");
        tom.Sell("Coffee", "Cappuccino");
        tom.Post(Command::Hotel);
        EXPECT_TRUE(till.Shows("is not allowed")) << "a true guest would have it on his room";
        till.Answer(true);
        tom.Function(Command::Refund);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Receipts.size(), 1u);
        EXPECT_NE(books.Receipts[0].find("TRAINING"), std::string::npos);
        // The counter of true receipts still stands at 1, although a practice receipt has been
        // printed. A gap in these numbers would look like a missing sale.
        till.Do([] { EXPECT_EQ(DocCounters_Get(Serving::Receipt), 1); });
    });
}

TEST(Waiter, GivesNoMoneyBackOnAPaperThatIsInNoBook) {
    TillFolder().Run([](Till& till) {
        till.Do([] { SetupEdit()->RefundDocument = Serving::PreBill; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Refund);
        EXPECT_TRUE(till.Shows("Refund Document")) << "where another one is chosen";
        till.Answer(true);
        // Nothing was paid out, and the bill is still in hand: the receipt that follows books it
        // as an ordinary sale of 420.
        EXPECT_EQ(Books_Of(till).Paid, 0);
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till).ExpectTotals({420});
    });
}

TEST(Waiter, ReadsWhichPaymentAVouchersKeyLacks) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        // No payment with this number has been set up. The message has to name the number, so that
        // whoever sets up the keys can find the wrong one.
        waiter.Post(Command::MealVoucher, 99);
        EXPECT_TRUE(till.Shows("Payment #99"));
    });
}

TEST(Waiter, AddsSomethingToARowAndToTheBill) {
    TillFolder().Run([](Till& till) {
        till.Do([] { // the demo shop has no such keys
            KeypadLayoutRecord page;
            ASSERT_TRUE(Keypad_Read(page, FunctionPage));
            // Turns the two discount keys into surcharge keys of the same page and stores it
            // before the waiter opens it, as a page already showing might keep its old keys.
            for (KeypadKey& key : page.Keys) {
                if (key.Kind == Command::PercentDiscount) key.Kind = Command::PercentSurcharge;
                if (key.Kind == Command::FixedDiscount) key.Kind = Command::FixedSurcharge;
            }
            ASSERT_TRUE(Keypad_Write(page, FunctionPage));
        });
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchDigits("10");
        till.TouchKey(Command::PercentSurcharge);
        till.TouchKey(Command::Subtotal);
        till.TouchDigits("50");
        till.TouchKey(Command::FixedSurcharge);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        // The mirror of the discounts: 210 + 10 % = 231, and 50 on the whole bill makes 281.
        books.ExpectTotals({281});
        ExpectLines(books.Receipts.at(0), {"Noisette", "0,21", "2,31", "0,50", "Total EUR        2,81"});
    });
}

TEST(Waiter, TakesAMealVoucherForTheRest) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Café crème");
        till.TouchDigits("80");
        till.TouchKey(Command::Payment, Cash);
        // With no number typed the voucher covers what the cash left open: 380 - 80 = 300.
        till.TouchKey(Command::MealVoucher);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        books.ExpectTotals({380});
        ExpectLines(books.Receipts.at(0), {"Cash      0,80", "Meal voucher      3,00"});
    });
}

TEST(Waiter, CountsMealVouchersByTheirValue) {
    // The same vouchers are reached through the list of meal vouchers and through that of all
    // payments, and both have to count alike.
    for (const Command list : {Command::MealVoucher, Command::Payment})
        TillFolder().Run([=](Till& till) {
            till.Do([] {
                CPaymentCursor vouchers; // they bear the name of their company
                vouchers.Record.Company = 2;
                EXPECT_TRUE(vouchers.Write(9));
            });
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Type("2");
            till.TouchKey(Command::Quantity);
            // Two numbers wait at once: 2 is the count, 100 the value of one voucher, so 200 is
            // paid.
            waiter.Type("100");
            waiter.Post(list);
            till.TouchText("Ticket Table");
            EXPECT_EQ(waiter.Bill().PaidTotal, 200);
            till.Do([&] {
                CPaymentCursor voucher;
                // Row 0 is the coffee and row 1 the payment. Payment 9 was written without a
                // price, so the row has to point to a payment that holds the value of 100, or the
                // pieces couldn't be counted later.
                EXPECT_TRUE(voucher.Read(waiter.Bill().Row[1].Item));
                EXPECT_EQ(voucher.Record.Price, 100);
            });
        });
}

TEST(Waiter, CountsTokensHoweverTheyAreKeyed) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t token = 9, cola = 207;
        till.Do([] {
            CPaymentCursor payment;
            Stringx("Token").CopyTo(payment.Record.Name, '\0');
            payment.Record.Price = 100;
            EXPECT_TRUE(payment.Write(token));
        });
        Serving waiter(till);
        // Three bills of three glasses, 12,00 each. 12 is a number of tokens and 1200 an amount,
        // and both mean twelve tokens. The third bill is paid in cash and changed to tokens
        // afterwards.
        for (const char* typed : {"12", "1200", ""}) {
            for (int glass = 0; glass < 3; glass++) waiter.Post(Command::Item, cola);
            waiter.Type(typed);
            // The braces give both branches the same type. An empty text means cash for the whole
            // bill.
            waiter.Post(Command::Payment, *typed ? token : uint16_t{PaymentCash});
            till.TouchKey(Command::Document, Receipt);
        }
        // Corrects the payment of a bill that is already closed, through the list of bills. The
        // tokens have to be counted there too, not just their amount.
        waiter.Function(Command::Bills);
        till.TouchText("12,00");
        till.TouchButton(JournalBrowserZones::Payments);
        till.TouchText("Token 1,00");
        till.TouchButton(TenderZones::Ok);
        till.Touch(JournalBrowserZones::Back);
        Books_Of(till);
        // 3 x 12 tokens and 3 x 1200 cents. If a way of keying lost the count, the amount would
        // still be right but the first number wouldn't.
        till.Do([] { EXPECT_EQ(Counted(StatOf(StatKind::Payment, token)), "36 x 3600"); });
    });
}

TEST(Waiter, GivesNoMoneyForWhatAVoucherIsWorthBesideAToken) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t token = 9, voucher = 10;
        till.Do([] {
            CPaymentCursor payment;
            payment.Record.Price = 100;
            EXPECT_TRUE(payment.Write(token));
            // The same record is written a second time with another price and a company, which
            // makes it a meal voucher of 10,00 beside the token of 1,00.
            payment.Record.Price = 1000;
            payment.Record.Company = 2;
            EXPECT_TRUE(payment.Write(voucher));
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        for (const uint16_t payment : {token, voucher}) waiter.Post(Command::Payment, payment);
        till.TouchKey(Command::Document, Receipt);
        const std::string receipt = Books_Of(till).Receipts.at(0);
        // 11,00 is given for 4,20, which is 6,80 too much. The voucher alone covers the bill, so
        // only the token's 1,00 comes back; the 5,80 left on the voucher is not paid out in cash.
        EXPECT_NE(receipt.find("RENDU:    1,00"), receipt.npos) << receipt;
        // The drawer took in no cash and gave out 1,00, so its total is below zero.
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, -100); });
    });
}

TEST(Waiter, CountsBanknotesHoweverTheyAreKeyed) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t note = 9, bottle = 507; // 34,00
        till.Do([] {
            CPaymentCursor payment;
            // Counts as cash and has a value of its own, so a number before its key can mean notes
            // or an amount.
            payment.Record.IsCash = 1;
            payment.Record.Price = 2000;
            EXPECT_TRUE(payment.Write(note));
        });
        Serving waiter(till);
        // Each way means two notes of 20,00 for a bottle of 34,00, which leaves 6,00. The last one
        // types whole units, where 2 must still be two notes and not 2,00.
        for (const auto& [typed, isTimes, hasWholeUnits] :
             {std::tuple("2", false, false), {"2", true, false}, {"4000", false, false}, {"2", false, true}}) {
            till.Do([=] { SetupEdit()->AutoCents = hasWholeUnits; });
            waiter.Post(Command::Item, bottle);
            waiter.Type(typed);
            if (isTimes) till.TouchKey(Command::Quantity);
            waiter.Post(Command::Payment, note);
            EXPECT_TRUE(till.Shows("Change    6,00")) << typed << isTimes << hasWholeUnits;
            till.TouchKey(Command::Document, Receipt);
        }
    });
}

TEST(Waiter, TakesAnySumOfAVoucherCardByItsKey) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // A voucher payment without a fixed value: the guest's card is charged whatever sum is
            // typed.
            CPaymentCursor cards;
            cards.Record.Company = 2;
            EXPECT_TRUE(cards.Write(9));
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("137");
        waiter.Post(Command::Payment, 9);
        EXPECT_EQ(waiter.Bill().PaidTotal, 137);
        // Unlike paper vouchers, which are counted by their value, a sum typed on this key stays
        // with payment 9 and makes no payment of its own.
        EXPECT_EQ(waiter.Bill().Row[1].Item, 9) << "the evening's list would have a line for each guest";
    });
}

TEST(Waiter, TakesAMealVoucherOfOneValueByItsKey) {
    // The result mustn't depend on whether the shop keeps a payment for each voucher value: the
    // key names a payment with a fixed price, and its 100 is paid either way.
    for (const bool areKept : {true, false})
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                SetupEdit()->NoSaveMealVoucher = !areKept;
                CPaymentCursor vouchers;
                vouchers.Record.Company = 2;
                EXPECT_TRUE(vouchers.Write(9));
                vouchers.Record.Price = 100;
                EXPECT_TRUE(vouchers.Write(10));
            });
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Post(Command::MealVoucher, 10);
            EXPECT_EQ(waiter.Bill().PaidTotal, 100);
        });
}

TEST(Waiter, CopiesTheLastReceipt) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchKey(Command::LinkPage, FunctionPage);
        // Asked for a copy before anything was sold, the till has to say so rather than print an
        // empty one.
        till.TouchKey(Command::KitchenReprint, 1);
        EXPECT_TRUE(till.Shows("There is no data"));
        till.Answer(true);
        till.TouchKey(Command::LinkPage);
        till.TouchText("Noisette");
        till.TouchText("Café crème");
        till.TouchKey(Command::Document, Receipt);
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::KitchenReprint, 1);
        till.TouchKey(Command::KitchenReprint, 1);

        const Books books = Books_Of(till);
        books.ExpectTotals({590}); // once
        // One receipt and two copies. The copies are papers of their own with a number each, while
        // the sale stands in the books once.
        ASSERT_EQ(books.Receipts.size(), 3u);
        ExpectLines(books.Receipts[1],
                    {"Duplicata N. 1", "1 x Noisette", "2,10 (1)", "1 x Café crème", "3,80 (1)", "Total", "5,90",
                     "Cash      5,90", "5,36        0,54", "DUPLICATA DU", "(T1) Ticket 1/", "Counter"});
        ExpectLines(books.Receipts[2], {"Duplicata N. 2", "DUPLICATA DU"});

        till.TouchKey(Command::LinkPage);
        till.TouchText("Cheese");
        till.TouchText("Comté");
        // 250 grammes at 32,00 a kilo. The copy has to repeat the weight and the price per kilo,
        // not just the amount of the row.
        till.TouchDigits("250");
        till.TouchKey(Command::Modifier, 5); // grammes
        till.TouchKey(Command::Document, Receipt);
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::KitchenReprint, 1);
        ExpectLines(Books_Of(till).Receipts.back(), {"Grammes 250     (32,00 EUR/Kilos)"});
        // The copies are signed as well, so the chain of signed documents has to hold after them.
        till.Do([] { EXPECT_EQ(FiscalDocuments_VerifyFile(FiscalDocuments_File()), FileCheck::Sound); });
    });
}

TEST(Waiter, LearnsOutsideTheBooks) {
    constexpr uint32_t practiceReceipt = 7;
    TillFolder().Run([=](Till& till) {
        till.Type("4444\r");
        till.TouchText("Noisette");
        // A learner may not print a true receipt. The bill stays in hand after the refusal and is
        // closed with the practice receipt instead.
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("not allowed"));
        till.Answer(true);
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::Document, practiceReceipt);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        const Books books = Books_Of(till);
        // No total at all, although a receipt and a bar slip were printed; both carry TRAINING so
        // that nobody takes them for true ones.
        books.ExpectTotals({});
        ASSERT_EQ(books.Receipts.size(), 1u);
        ExpectLines(books.Receipts[0], {"TRAINING", "Noisette", "2,10"});
        ExpectLines(books.Bar.at(0), {"TRAINING", "Noisette"});
    });
}

TEST(Waiter, PaysATrueSaleThoughItsWaiterLearnsByThen) {
    TillFolder().Run([](Till& till) {
        // Writes the record while she is signed off, so the next sign-on is the first to see the
        // change.
        const auto learns = [&](bool isSo) {
            till.Do([=] {
                CWaiterCursor lea;
                ASSERT_TRUE(lea.Read(3));
                lea.Record.Training = isSo;
                lea.Write();
            });
        };
        Serving lea(till, "3333");
        // A sale keeps the kind it was begun with. In the first round she starts as a true waiter
        // and learns by the time she pays: no box, and 2 x 210 is booked. In the second she starts
        // as a learner, and the true receipt is refused.
        for (const bool isSo : {true, false}) { // nor is a practice sale booked when he has learned it
            till.TouchText("Noisette");
            lea.Post(Command::Operator);
            learns(isSo);
            till.Type("3333\r");
            till.TouchText("Noisette");
            till.TouchKey(Command::Document, Receipt);
            EXPECT_EQ(till.HasBox(), !isSo);
        }
        till.Answer(true);
        const Books books = Books_Of(till);
        books.ExpectTotals({420});
        EXPECT_EQ(books.Bar.at(1).find("TRAINING"), std::string::npos) << "nobody would make it";
    });
}

TEST(Waiter, SeatsGuestsWhoHaveBooked) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // The clock is set first, because the booking takes its date and time from it. So the
            // guests are due just now and the till asks about them when the table is opened.
            Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = 12, .Day = 15, .Month = 1, .Year = 27});
            ReservationEntry booked;
            booked.Record.Table = 5;
            booked.Record.Covers = 4;
            booked.Record.Date = Date_TodayYYMMDD();
            booked.Record.Time = static_cast<uint16_t>(Time_NowHHMM());
            Stringx("Durand").CopyTo(booked.Record.Name, '\0');
            ASSERT_TRUE(Reservation_Write(booked));
        });
        SignOn(till);
        OpenTable5(till);
        till.Touch(ReservationCheckZones::Arrived);
        // The number of guests comes from the booking without being typed.
        EXPECT_EQ(till.Records().Bill.SplitCovers, 4);
        till.TouchText("Mains");
        till.TouchText("Poulet");
        till.TouchKey(Command::Done);
        ExpectLines(Books_Of(till).Kitchen.at(0), {"Table #5", "1 x Poulet"});
        OpenTable5(till);
        // The name has to survive putting the table away, so it is read after the table was opened
        // again.
        EXPECT_STREQ(till.Records().Bill.GuestName, "Durand");
    });
}

TEST(Waiter, OrdersThreeDishesForATableInSixTouches) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        // The number is typed before the count begins. With it waiting, the room key opens table 5
        // directly and no table key is needed.
        till.TouchDigits("5");
        const int before = till.Touches();
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchText("Mains");
        till.TouchText("Entrec");
        till.TouchText("Poulet");
        till.TouchText("Moules");
        till.TouchKey(Command::Done);
        EXPECT_EQ(till.Touches() - before, 6);

        const Books books = Books_Of(till);
        // An order is no sale yet, so no total may appear before the table pays.
        books.ExpectTotals({});
        ASSERT_EQ(books.Kitchen.size(), 1u);
        ExpectLines(books.Kitchen[0], {"Table #5", "Camille", "1 x Entrec", "1 x Poulet", "1 x Moules"});
    });
}

TEST(Waiter, ServesATableTwiceAndCollectsAfterARestart) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SignOn(till);
        OpenTable5(till);
        till.TouchText("Mains");
        till.TouchText("Entrec");
        till.TouchText("Wines");
        till.TouchText("Verre Sancerre");
        till.TouchKey(Command::Done);
        OpenTable5(till);
        till.TouchText("Café crème");
        till.TouchKey(Command::Done);
    });
    // The same folder is started again, so table 5 comes from the disk and not from memory.
    folder.Run([](Till& till) {
        SignOn(till);
        OpenTable5(till);
        till.TouchKey(Command::Payment, Card);
        till.TouchKey(Command::Document, Receipt);
        const Books books = Books_Of(till);
        // The total is taken from the signed books and then compared with all the others, so the
        // test asks that they agree rather than for a fixed sum.
        const int32_t total = books.Signed.at(0);
        EXPECT_GT(total, 2980);
        books.ExpectTotals({total});
        ExpectLines(books.Receipts.at(0), {"Table 5", "Entrec", "Verre Sancerre", "Café crème", "Card"});
        // The kitchen got its order once. A second sheet would mean that the restart or the second
        // visit had sent the dishes again.
        ASSERT_EQ(books.Kitchen.size(), 1u);
        ASSERT_EQ(books.Bar.size(), 2u);
        ExpectLines(books.Bar[0], {"Table #5", "1 x Verre Sancerre"});
        ExpectLines(books.Bar[1], {"Table #5", "1 x Café crème"});
        OpenTable5(till);
        // Paying has to free the table for the next guests.
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
    });
}

TEST(Waiter, TakesDishesBackBeforeAndAfterTheKitchenKnows) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        OpenTable5(till);
        till.TouchText("Mains");
        till.TouchText("Entrec");
        till.TouchText("Poulet");
        till.TouchText("Moules");
        // Nothing has been sent yet, so the Entrec just disappears and the first order holds the
        // two others.
        till.TouchAt(FirstRow);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        OpenTable5(till);
        // The first row is now the Poulet, which the kitchen already knows. This time it gets a
        // void sheet with -1, and only the Moules for 1590 are left to pay.
        till.TouchAt(FirstRow);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
        OpenTable5(till);
        till.TouchKey(Command::Document, Receipt);

        const Books books = Books_Of(till);
        books.ExpectTotals({1590});
        EXPECT_EQ(books.Receipts.at(0).find("Poulet"), std::string::npos);
        ASSERT_EQ(books.Kitchen.size(), 2u);
        EXPECT_EQ(books.Kitchen[0].find("Entrec"), std::string::npos);
        ExpectLines(books.Kitchen[0], {"1 x Poulet", "1 x Moules"});
        ExpectLines(books.Kitchen[1], {"Void/refund", "-1 x Poulet"});
    });
}

// Tries to close a sale while writing fails and again once it works. The failed try has to leave
// the bill untouched, and both together may book and print it only once.
void ExpectRefusedOnce(Till& till, const std::function<void()>& breakDisk, const std::function<void()>& mendDisk) {
    SignOn(till);
    till.TouchText("Noisette");
    till.Do(breakDisk);
    till.TouchKey(Command::Document, Receipt);
    // Mended before the boxes are answered, so that answering them isn't itself disturbed by the
    // broken disk.
    till.Do(mendDisk);
    EXPECT_TRUE(till.HasBox());
    while (till.HasBox()) till.Answer(true);
    // The Noisette is still in hand after the failure, so the waiter can simply touch the receipt
    // key again.
    EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
    till.TouchKey(Command::Document, Receipt);
    const Books books = Books_Of(till);
    books.ExpectTotals({210});
    EXPECT_EQ(books.Receipts.size(), 1u);
    EXPECT_EQ(books.Bar.size(), 1u);
}

TEST(Waiter, KeepsTheBillWhenTheDiskIsFull) {
    TillFolder().Run([](Till& till) {
        // Lives outside both functions: one creates it, the other destroys it, and the disk counts
        // as full just as long as it exists.
        std::optional<FullDisk> full;
        ExpectRefusedOnce(
            till, [&] { full.emplace(); }, [&] { full.reset(); });
    });
}

TEST(Waiter, EndsWhatIsOpenButBeginsNoSaleWhenTheDiskIsNearlyFull) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        OpenTable5(till);
        till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        // Asks for more spare room than any disk has, so the till believes the disk is nearly full
        // while writing still works.
        SpareRoom = UINT64_MAX;
        till.TouchText("Noisette");
        EXPECT_TRUE(till.Shows("disk full"));
        till.Answer(true);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        OpenTable5(till);
        // An open table may still get another item and be paid, 2 x 210 = 420. Refusing that would
        // leave guests who can't pay.
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, Receipt);
        EXPECT_FALSE(till.HasBox());
        Books_Of(till).ExpectTotals({420});
    });
}

TEST(Waiter, SendsAnOrderAgainThatCouldNotBeSigned) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        OpenTable5(till);
        till.TouchText("Noisette");
        {
            // Only the signed documents can't be written, and only until the end of this block.
            // The order is refused and stays with the table.
            const NoRoomFor full("Fiscal.csv");
            till.TouchKey(Command::Done);
            EXPECT_TRUE(till.HasBox());
            till.Answer(true);
        }
        // The second try sends it. One slip at the bar and one signed order show that the first
        // try left nothing half done.
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
        EXPECT_EQ(Books_Of(till).Bar.size(), 1u);
        till.Do([] { EXPECT_EQ(SignedOrders(), 1); });
    });
}

TEST(Waiter, FindsTheNoteOfAnOrderThatThePowerKeptOutOfTheSignedBooks) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        SignOn(till);
        OpenTable5(till);
        till.TouchText("Noisette");
        // The order can't be signed, and the process is killed before it can try again. So the
        // next start has to find a note of it and sign it then.
        const NoRoomFor full("Fiscal.csv");
        till.TouchKey(Command::Done);
        raise(SIGKILL);
    });
    // Started twice: the first start signs the order from the note, and the second must not sign
    // it once more.
    for (int start = 0; start < 2; start++)
        folder.Run([](Till& till) { till.Do([] { EXPECT_EQ(SignedOrders(), 1); }); });
}

TEST(Waiter, FindsWhatHeHadInHisHandWhenThePowerWent) {
    TillFolder folder;
    // Runs a sale and then cuts the power without signing off or putting anything away, so the
    // next run finds only what was written while selling.
    const auto cutOff = [&](std::function<void(Till&)> sell) {
        folder.RunUntilKilled([&](Till& till) {
            sell(till);
            till.LosePower();
        });
    };
    cutOff([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchText("Café crème");
    });
    folder.Run([](Till& till) {
        SignOn(till);
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till).ExpectTotals({590});
    });
    cutOff([](Till& till) {
        till.Type("3333\r");
        till.TouchText("Noisette");
    });
    cutOff([](Till& till) { // whoever comes before her leaves it to her
        // Waiter 3 goes off duty with a sale still waiting for her. Her bill is kept for her, and
        // the one who signs on next gets an empty table 5 and not her Noisette.
        till.Do([] { EXPECT_TRUE(Attendance_Step(ClockStep::Out, 3, 1)); });
        till.Do([] { EXPECT_TRUE(Bills().Link(LinkAction::Link, std::array<uint16_t, 2>{5, 6})); });
        SignOn(till);
        OpenTable5(till);
        EXPECT_EQ(till.Records().Bill.RowCount, 0);
        // Putting her sale away under her number must not clock her in again.
        till.Do([] { EXPECT_FALSE(Attendance_Step(ClockStep::Query, 3, 1)); }); // she has gone home
        till.TouchText("Café crème");
    });
    folder.Run([](Till& till) {
        SignOn(till);
        // What waiter 1 had in hand was the bill of table 5, so it comes back as that table and
        // not as a sale without one.
        EXPECT_EQ(till.Records().Bill.Number, 5);
        till.TouchKey(Command::Done);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Operator);
        till.Type("3333\r");
        EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
        // Both open bills are there once each: 380 on table 5 and 210 of hers. The first sale has
        // been paid and isn't among them.
        till.Do([] { EXPECT_EQ(TrackIndex_Totals(AllKinds).Total, 590); });
    });
}

TEST(Waiter, TakesOverWhatSomebodyHadInHandWhoIsGone) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        till.Type("3333\r");
        till.TouchText("Noisette");
        till.LosePower();
    });
    folder.Run([](Till& till) {
        // Nobody can sign on as waiter 3 any more, so the next one at the till gets her sale and
        // can collect it. Nothing may stay open behind a number that is gone.
        till.Do([] { EXPECT_TRUE(MasterEdit<WaiterRecord>::Erase(3)); });
        SignOn(till);
        till.TouchKey(Command::Document, Receipt);
        Books_Of(till).ExpectTotals({210});
        till.Do([] { EXPECT_TRUE(Track_LoadAllOpen().empty()); });
    });
}

TEST(Waiter, StillSendsWhatHeHadOnlyTakenToATableWhenThePowerWent) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        OpenTable5(till);
        // Agrees to take the Noisette from the hand to table 5. The power goes before Done, so the
        // bar hasn't heard of it yet.
        till.Answer(true);
        till.LosePower();
    });
    folder.Run([](Till& till) {
        SignOn(till);
        // The restored bill has to remember that its row was not sent, or the guest would wait in
        // vain.
        till.TouchKey(Command::Done);
        EXPECT_EQ(Books_Of(till).Bar.size(), 1u);
    });
}

TEST(Waiter, KeepsWhatHeHasInHisHandWhileHisHandheldOrders) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        Handheld hand(Handheld::Listen(till), 1, 1);
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::Bills);      // the sales screen, which would keep it anew, waits
        till.Do([] { SaleInHand_Stop(); }); // it is written
        HxuOrder order{};
        order.Number = 7;
        Handheld::Add(order, RowType::Item, 105);
        EXPECT_EQ(hand.Order(order), 0);
        hand.AwaitFree(7);
        // The handheld writes two bills of its own, for table 7 and then table 8. Neither may
        // overwrite the sale kept for the same waiter at the till.
        EXPECT_EQ(hand.Move(7, 8), 0);
        raise(SIGKILL);
    });
    folder.Run([](Till& till) {
        SignOn(till);
        EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
    });
}

TEST(Waiter, FindsItOnceThoughItCouldNotBeSignedWhenItWasPutAwayForHer) {
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        till.Type("3333\r");
        till.TouchText("Noisette");
        till.LosePower();
    });
    folder.Run([](Till& till) {
        {
            // Waiter 1 signs on, and the sale of waiter 3 has to be put away for her while no
            // document can be signed.
            const NoRoomFor full("Fiscal.csv");
            till.Type("1234\r");
            while (till.HasBox()) till.Answer(true);
        }
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Operator);
        till.Type("3333\r");
        // 210 and not 420: the sale mustn't come back both as the one in hand and as the bill that
        // was put away.
        EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
    });
}

TEST(Waiter, KeepsTheBillWhenTheJournalIsGone) {
    TillFolder().Run([](Till& till) {
        till.Do([] { // nobody has clocked in: the journal is still empty
            CWaiterCursor camille;
            ASSERT_TRUE(camille.Read(1));
            camille.Record.MaxWorkingHours = 0;
            camille.Write();
        });
        // The second name lies beside the folder on the same disk, so moving it there and back is
        // a plain rename.
        const std::string folder = Root_Folder() + "/Flash Disk/Q7R/Dati/EJ", elsewhere = folder + " elsewhere";
        ExpectRefusedOnce(
            till,
            [&] {
                std::filesystem::rename(folder, elsewhere);
                // A file takes the folder's place, so the till can't simply create the folder anew
                // and go on with an empty journal.
                std::ofstream file(folder);
            },
            [&] {
                // The file has to go first, as the folder can't get its name back while that is
                // taken.
                std::filesystem::remove(folder);
                std::filesystem::rename(elsewhere, folder);
            });
    });
}

} // namespace
