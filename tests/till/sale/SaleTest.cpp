/*
 * Follows ordinary sales from sign-on to receipt: typed amounts, refused keys, rows taken back,
 * waiters who change by code or by key, a printer without paper, stock that runs out. A test signs
 * a waiter on, touches keys by text or command, and compares the bill, the screen and the books
 * after each step that matters. Records and settings are changed inside till.Do, and what the till
 * does in its own time is awaited with Eventually. A folder that is declared outside Run keeps its
 * data from one run to the next.
 */
#include "till/Till.h"

#include "Eventually.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/BusinessDay.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/input/OperatorKey.h"
#include "journal/store/JournalFile.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/Technician.h"
#include "zones/Screens.h"

#include <fstream>

namespace {

// Cash and Receipt are both 1, which lets the loops below touch the payment key and the document
// key with the same number.
constexpr uint32_t Cash = 1, Card = 3, Receipt = 1;
constexpr uint16_t FunctionPage = 5, CurrentRoom = 0xFFFE;

// An ASSERT that fails in here leaves only this function; the test that called it goes on.
void SignOn(Till& till) {
    till.Type("1234\r");
    ASSERT_EQ(till.Screen(), Screens::Sales);
    ASSERT_TRUE(till.Shows("Camille"));
}

// This is a reference to the till's live bill and no copy, so each call after a key reads the new
// state.
const TrackRecord& BillOf(Till& till) { return till.Records().Bill; }

TEST(Sale, ACoffeeForCash) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Café crème");
        EXPECT_TRUE(till.Shows("3,80"));
        till.TouchDigits("2");
        till.TouchText("Noisette");
        const int32_t total = BillOf(till).RunningTotal;
        EXPECT_EQ(BillOf(till).Row[1].Quantity, 2);
        // Typed digits count cents: 20 is 0,20, which is less than the 3,80 + 2 * 2,10 = 8,00 of
        // the bill. The document key therefore opens a box and issues nothing, and the payment key
        // afterwards pays the whole 8,00 because the digits are gone.
        till.TouchDigits("20"); // who means a note reads what he has typed
        till.TouchKey(Command::Document, Receipt);
        EXPECT_TRUE(till.Shows("Cash 0,20 < 8,00"));
        till.Answer(true);
        till.TouchKey(Command::Payment, Cash);
        EXPECT_EQ(BillOf(till).PaidTotal, total);
        for (const Command key : {Command::Payment, Command::Document}) { // too late to say what the guest gave
            // The bill is paid in full, so 20,00 typed now is refused by both keys. PaidTotal is
            // compared again further down to show that neither these keys nor the card key have
            // added anything.
            till.TouchDigits("2000");
            till.TouchKey(key, Cash);
            EXPECT_TRUE(till.HasBox() && till.Shows("No other payment"));
            till.Answer(true);
        }
        // The same payment key without digits changes nothing and asks nothing, so a double touch
        // does no harm. Another kind of payment is refused with a box.
        till.TouchKey(Command::Payment, Cash); // touched twice
        EXPECT_FALSE(till.HasBox());
        till.TouchKey(Command::Payment, Card);
        EXPECT_TRUE(till.HasBox() && till.Shows("No other payment"));
        till.Answer(true);
        EXPECT_EQ(BillOf(till).PaidTotal, total);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_EQ(BillOf(till).RowCount, 0);
        EXPECT_TRUE(till.Shows("Change"));                                // until the next sale begins
        for (const Command key : {Command::Payment, Command::Document}) { // before the next guest has ordered
            // The bill has no rows at this point, so there is nothing that money could pay. The
            // till asks for an item first, and the change of the last guest stays on the screen
            // until the next item is sold.
            till.TouchDigits("20");
            till.TouchKey(key, Cash);
            EXPECT_TRUE(till.HasBox() && till.Shows("touch the item first"));
            till.Answer(true);
        }
        till.TouchText("Café crème");
        EXPECT_FALSE(till.Shows("Change"));
        EXPECT_EQ(BillOf(till).RunningTotal, 380);
    });
}

TEST(Sale, APaymentOfTheListTakesTheTypedAmount) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Café crème");
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchDigits("100");
        till.TouchKey(Command::Payment, 0);
        // The typed 1,00 has to survive the opening of the list, where it is shown, and is then
        // used for the cheque. The second time nothing is typed, so the gift card takes what is
        // left: 3,80 - 1,00 = 2,80.
        EXPECT_TRUE(till.Shows("1,00"));
        till.TouchText("Cheque");
        EXPECT_EQ(BillOf(till).PaidTotal, 100);
        till.TouchKey(Command::Payment, 0);
        till.TouchText("Gift card");
        EXPECT_EQ(BillOf(till).PaidTotal, 380);
    });
}

TEST(Sale, ARefusedKeyLocksTheOthersUntilItIsCleared) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchKey(Command::Subtotal);
        // A second subtotal right after the first is refused, and that brings the lock. Clear only
        // lifts the lock and takes no row back: the next Noisette makes rows + 1.
        till.TouchKey(Command::Subtotal);
        EXPECT_TRUE(till.Shows("WRONG"));
        const int rows = BillOf(till).RowCount;
        till.TouchText("Noisette");
        EXPECT_EQ(BillOf(till).RowCount, rows);
        till.TouchKey(Command::Clear);
        EXPECT_FALSE(till.Shows("WRONG"));
        till.TouchText("Noisette");
        EXPECT_EQ(BillOf(till).RowCount, rows + 1);
        till.TouchDigits("250");
        till.TouchKey(Command::Price);
        till.TouchText("Beers");
        EXPECT_TRUE(till.Shows("WRONG")) << "the price was for an item of this page";
    });
}

TEST(Sale, ATouchedRowIsTakenBack) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchText("Cappuccino");
        // With no row marked, Clear has nothing to take back and says so. Once the first line is
        // touched MarkedCount is 1, and the same key removes that row and leaves the other.
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(till.Shows("touch the item first"));
        till.TouchAt({150, 50}); // the first line
        EXPECT_FALSE(till.Shows("touch the item first"));
        EXPECT_EQ(BillOf(till).MarkedCount, 1);
        till.TouchKey(Command::Clear);
        ASSERT_EQ(BillOf(till).RowCount, 1);
        EXPECT_FALSE(till.Shows("1,80"));
        EXPECT_EQ(BillOf(till).RunningTotal, static_cast<int32_t>(BillOf(till).Row[0].Amount));
    });
}

TEST(Sale, TheLinesOfALongBillAreStillSeenOnceEqualOnesAreOne) {
    TillFolder().Run([](Till& till) {
        Serving clerk(till);
        for (int i = 0; i < 20; i++) clerk.Post(Command::Item, i % 2 ? 103 : 105);
        clerk.PressTwice(Command::Subtotal);
        clerk.TouchLine(0);
        EXPECT_TRUE(clerk.Bill().Row[0].Marked);
    });
}

TEST(Sale, ARowThatMayNotBeTakenBackIsNotMarkedAnyMore) {
    TillFolder().Run([](Till& till) {
        const auto row = [&] {
            Colour ground = 0;
            // Saves an area of one pixel, {230, 49} to {230, 49}, and returns its colour as the
            // background of the first line. The three readings show the line unmarked, marked, and
            // unmarked again after the refusal.
            till.Do([&] { ground = App.SaveArea(ClassCApp::ScreenLayer, {230, 49, 230, 49})->At({0, 0}); });
            return ground;
        };
        Serving waiter(till, "3333");
        waiter.OpenTable("5");
        waiter.Sell("Mains", "Confit");
        waiter.Sell("Starters", "Oeuf");
        // The order is stored and the table opened anew before the row is touched, because taking
        // back what was already ordered is what needs the right to void.
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        const Colour before = row();
        waiter.TouchLine(0);
        EXPECT_NE(row(), before);
        till.TouchKey(Command::Clear);
        till.Answer(true); // she has no right to void
        EXPECT_EQ(row(), before);
    });
}

TEST(Sale, TheBillSurvivesOtherPagesAndScreens) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Cappuccino");
        till.TouchText("Wines");
        EXPECT_TRUE(till.Shows("Verre Sancerre"));
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::Hotel); // there is no hotel here
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        // Without a number the key returns from the function page to the items. The bill must
        // still have its one row after another page, a refused key and the way back.
        till.TouchKey(Command::LinkPage); // back to the items
        EXPECT_TRUE(till.Shows("Noisette"));
        ASSERT_EQ(BillOf(till).RowCount, 1);
    });
}

TEST(Sale, AnOperatorKeySignsOnAndOff) {
    TillFolder().Run([](Till& till) {
        till.GiveKey(2, "00001A2B3C4D");
        SignOn(till);
        till.TouchKey(Command::LinkPage, CurrentRoom);
        till.TouchKey(Command::Operator, 0); // to the page on which the next one signs on
        EXPECT_EQ(BillOf(till).CurrentOperator, 0);
        // A digit that was typed and cleared while nobody was signed on must not keep the key from
        // signing its owner on.
        till.TouchDigits("5"); // somebody played with the digits
        till.TouchKey(Command::Clear);
        till.PlaceKey("00001A2B3C4D");
        EXPECT_TRUE(till.Shows("Hugo"));
        till.PlaceKey("");
        EXPECT_EQ(BillOf(till).CurrentOperator, 0);
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

// The till printed while the keys were changed.
TEST(Sale, WhoseKeyLiesThereNowWorksInHisOwnName) {
    TillFolder().Run([](Till& till) {
        till.GiveKey(1, "00001A2B3C4F");
        till.GiveKey(2, "00001A2B3C4D");
        // The keys change hands twice: once under an open box, which has to be answered before the
        // waiter can change, and once on the page of bills, where the change comes without an
        // answer.
        for (const bool isAtBox : {true, false}) {
            till.PlaceKey("00001A2B3C4F");
            EXPECT_EQ(BillOf(till).CurrentOperator, 1);
            if (isAtBox) {
                till.TouchDigits("20");
                till.TouchKey(Command::Payment, Cash);
                EXPECT_TRUE(till.HasBox());
            } else {
                till.TouchKey(Command::LinkPage, FunctionPage);
                till.TouchKey(Command::Bills);
            }
            till.PlaceKey("00001A2B3C4D");
            const auto isHugos = [&] {
                till.Do([] {});
                const auto key = OperatorKey_OnReader();
                return key && OperatorKey_Text(*key) == "00001A2B3C4D";
            };
            // The reader is asked again after the first success, so that one passing reading of
            // the new key is not enough to go on.
            EXPECT_TRUE(Eventually(isHugos) && isHugos());
            if (isAtBox) till.Answer(true);
            EXPECT_TRUE(Eventually([&] {
                till.Do([] {});
                return BillOf(till).CurrentOperator == 2;
            }));
            till.PlaceKey("");
        }
    });
}

TEST(Sale, NobodyChoosesForWhomeverTookHisKeyAway) {
    TillFolder().Run([](Till& till) {
        till.GiveKey(1, "00001A2B3C4D");
        till.PlaceKey("00001A2B3C4D");
        Serving waiter(till, "");
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        Open(till, Screens::SplitMenu, 2);
        EXPECT_EQ(till.Screen(), Screens::SplitMenu);
        till.PlaceKey("");
        EXPECT_TRUE(Eventually([&] {
            till.Do([] {});
            return till.Screen() == Screens::Sales && BillOf(till).CurrentOperator == 0;
        }));
        constexpr uint16_t composed = 851;
        // Each of these keys opens something to choose from, and taking the key away must end it
        // and sign the waiter off. Only the first entry names its type; the others are plain
        // braces and take theirs from it.
        for (const auto& [list, number] : {std::pair(Command::Payment, uint16_t{}),
                                           {Command::Item, 0},
                                           {Command::Item, composed},
                                           {Command::Offer, 0},
                                           {Command::BillRows, 0},
                                           {Command::ViewTrack, 0}}) {
            till.PlaceKey("00001A2B3C4D");
            till.TouchText("Noisette");
            till.TouchKey(Command::LinkPage, FunctionPage);
            Serving(till, "").Post(list, number);
            till.PlaceKey("");
            EXPECT_TRUE(Eventually([&] {
                till.Do([] {});
                return BillOf(till).CurrentOperator == 0;
            })) << static_cast<int>(list)
                << ' ' << number;
        }
    });
}

TEST(Sale, AReceiptWithoutPaperComesOutOfThePrinterThatStandsIn) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            constexpr uint8_t bar = 2;
            CDocumentCursor document;
            CPrinterCursor printer;
            EXPECT_TRUE(document.Read(Receipt) && printer.Read(document.Record.Printer));
            printer.Record.BackupPrinter = bar;
            EXPECT_TRUE(printer.Write());
        });
        SignOn(till);
        till.TouchText("Noisette");
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper end";
        till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Document, Receipt);
        EXPECT_FALSE(till.HasBox());
        const Books books = Books_Of(till);
        books.ExpectTotals({210});
        EXPECT_TRUE(books.Receipts.empty());
        EXPECT_NE(books.Bar.back().find("Total EUR"), std::string::npos) << "behind the order";
    });
}

TEST(Sale, WorkBeginsWithTheFirstLogIn) {
    constexpr uint16_t hugo = 2;
    TillFolder().Run([=](Till& till) {
        till.Do([=] {
            CWaiterCursor waiter;
            waiter.Read(hugo);
            waiter.Record.MaxWorkingHours = 8;
            waiter.Write();
        });
        till.Type("2222\r");
        till.TouchKey(Command::LinkPage, CurrentRoom);
        till.TouchKey(Command::Operator, 0);
        till.Type("2222\r");
        till.Do([=] {
            const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
            // The arrival is packed into one number with the date above the low 12 bits: shifting
            // right by 12 leaves YYMMDD, to be compared with today. After signing on, off and on
            // again the first arrival must equal this one, so the second sign-on begins no new
            // shift.
            const StatRecord& shift = waiters.Row(hugo, 0).Records[static_cast<size_t>(WaiterItem::WorkingTime)];
            EXPECT_EQ(shift.Amount[ThisArrival] >> 12, static_cast<int32_t>(Date_TodayYYMMDD()));
            EXPECT_EQ(shift.Amount[FirstArrival], +shift.Amount[ThisArrival]);
            const auto journal = File_Read(Journal_Path(Journal::Main));
            ASSERT_TRUE(journal);
            const std::string_view text(reinterpret_cast<const char*>(journal->data()), journal->size());
            // The first and the last place of the name are the same, so the journal doesn't have
            // it twice.
            EXPECT_EQ(text.find("Hugo"), text.rfind("Hugo"));
        });
    });
}

TEST(Sale, ACounterSaleWaitsForItsWaiter) {
    // The folder is declared outside Run so that the second run starts on the data of the first.
    // The open counter sale has to be in it: Hugo gets an empty bill, and Camille finds her 4,20
    // after the restart.
    TillFolder folder;
    folder.Run([](Till& till) {
        SignOn(till);
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, Receipt);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::LinkPage, CurrentRoom);
        till.TouchKey(Command::Operator, 0);
        EXPECT_EQ(BillOf(till).RowCount, 0);
        till.Type("2222\r");
        EXPECT_TRUE(till.Shows("Hugo"));
        EXPECT_EQ(BillOf(till).RowCount, 0);
    });
    folder.Run([](Till& till) {
        SignOn(till);
        EXPECT_TRUE(till.Shows("4,20"));
        EXPECT_EQ(BillOf(till).RowCount, 1);
        till.Do([] { EXPECT_EQ(SystemData.CounterSales, 1) << "the status bar tells it"; });
    });
}

TEST(Sale, GoesOnThoughTheDayBeforeWasNotClosed) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.Do([] {
            // The business day seems to have begun on 250101, long before the clock. The clock is
            // then moved on by a minute, with 59 wrapping to 0 and the hour left as it is, and the
            // till must stay on the sales screen.
            Business.FirstDocument = 250101;
            PackedClock later = Clock_ReadPacked();
            later.Minute = (later.Minute + 1) % 60;
            Clock_SetPacked(later);
        });
        till.Do([] {});
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

TEST(Sale, ADishThatWasSwitchedOffMeanwhileIsRefusedByItsName) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchText("Desserts");
        // The dish is switched off only after its page is shown, so the key is still there to be
        // touched. The refusal then has to come from the sale itself, and its last text is the
        // name of the dish.
        till.Do([] {
            CPluCursor tart;
            ASSERT_TRUE(tart.Read(1101));
            tart.Record.Disabled = 1;
            EXPECT_TRUE(tart.Write());
        });
        till.TouchText("Tarte citron");
        ASSERT_TRUE(till.HasBox());
        EXPECT_EQ(till.Texts().back(), "Tarte citron");
    });
}

TEST(Sale, KeysFollowWhatIsLeftInStock) {
    static constexpr uint16_t noisette = 103;
    TillFolder().Run([](Till& till) {
        till.Do([] { CountStock(noisette, 1); });
        SignOn(till);
        till.TouchText("Coffee");
        // Looks through the keys of the page for one that is switched on, sells items and has the
        // number of the Noisette. The page is read inside till.Do, as the till may be drawing it.
        const auto isOffered = [&] {
            bool isOn = false;
            till.Do([&] {
                for (const KeypadKey& key : till.Records().KeyPage.Own())
                    isOn |= key.On && key.Kind == Command::Item && key.LowValue() == noisette;
            });
            return isOn;
        };
        till.TouchText("Noisette");
        EXPECT_FALSE(isOffered()) << "it was the last one";
        till.Do([] { Stock().SetEntry({noisette, 6, 0}); }); // delivered at another till
        EXPECT_TRUE(isOffered());
        // The level is set to 0 while one Noisette is on the open bill, so 0 - 1 = -1 is left and
        // the key has to show it.
        till.Do([] { Stock().SetEntry({noisette, 0, 0}); }); // and counted without the one that is on the bill
        EXPECT_TRUE(till.Shows("-1")) << testing::PrintToString(till.Texts());
    });
}

TEST(Sale, WhoQuitsIsSignedOff) {
    TillFolder().Run([](Till& till) {
        SignOn(till);
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::Quit);
        // Leaving goes to the start screen and clears the operator of the bill, so the next one
        // has to sign on.
        EXPECT_EQ(till.Screen(), Screens::Start);
        EXPECT_EQ(BillOf(till).CurrentOperator, 0);
    });
}

} // namespace
