// Shops that do it otherwise than the demo bistro: bakery, no cents, fiscal printers, tills that ask for no code.
#include "Eventually.h"
#include "FakeDevice.h"
#include "Files.h"
#include "bill/BillDesk.h"
#include "bill/Chronology.h"
#include "bill/TrackIndex.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/items/Composition.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/TrackSetups.h"
#include "data/system/Alarms.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "gui/draw/Display.h"
#include "gui/input/Macros.h"
#include "journal/reader/Lookup.h"
#include "print/devices/CustomerDisplay.h"
#include "print/ports/PrinterTable.h"
#include "reports/Books.h"
#include "till/Books.h"
#include "till/ForeignMoney.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "till/reports/Manager.h"
#include "zones/CardBalanceZones.h"
#include "zones/EcrResetZones.h"
#include "zones/ItemInformationZones.h"
#include "zones/MenuSelectionZones.h"
#include "zones/Screens.h"
#include "zones/SplitMenuZones.h"
#include "zones/StartZones.h"
#include "zones/TablePreviewZones.h"

#include <fstream>

namespace {

// These are the arguments that the Document key takes for two kinds of paper. Serving already
// names the receipt, so just the other two kinds that the tests touch have a name here.
constexpr uint32_t PreBill = 2, Invoice = 3;

// Starts from the setup in force, so calls add up: a second call keeps what the first one changed.
// The change is a plain function pointer, so the lambda handed in can't capture anything; its
// values must be literals or constants.
void Set(Till& till, void (*change)(SetupRecord&)) {
    till.Do([&] {
        SetupRecord setup = ::Setup();
        change(setup);
        Setup_Use(setup);
    });
}

// The label of the cheese names item 1004 and 250 grams, that of the coffee item 105 and a price
// of 350. Both look the same to the scanner; which of them is a weight comes from the item's
// record and the setup, and the test changes these one after the other.
TEST(Bakery, ALabelIsSoldOnceItsUnitIsKnown) {
    constexpr const char *cheese = "$2001004002509\r", *coffee = "$2000105003507\r"; // 250 g, 3,50
    TillFolder folder;
    folder.Run([=](Till& till) {
        Serving clerk(till);
        till.Type(cheese);
        // Without a unit for the weight the till can't price the label, so it asks, and the bill
        // has to stay without a row.
        EXPECT_TRUE(till.Shows("Weight From Barcode"));
        till.Answer(true);
        EXPECT_EQ(clerk.Bill().RowCount, 0);
        // From here on 250 g cost 8,00, which is 32,00 a kilo. The same label that was refused
        // before is sold now.
        Set(till, [](SetupRecord& setup) { setup.BarcodeWeightModifier = 5; }); // grams
        till.Type(cheese);
        EXPECT_TRUE(till.Shows("   8")); // the total, not only the line
        till.Type(coffee);
        // A number in hand can't be combined with a label that has its own price. It is tried
        // bare, as a quantity and as a price; the bill keeps its 800 + 350 = 1150 each time.
        for (const Command typed : {Command::Digit, Command::Quantity, Command::Price}) {
            clerk.Type("2");
            if (typed != Command::Digit) till.TouchKey(typed);
            till.Type(coffee);
            EXPECT_TRUE(till.Shows("Wrong value")) << "it would be forgotten";
            till.Answer(true);
        }
        EXPECT_EQ(clerk.Bill().RunningTotal, 800 + 350);
        // While the item information is awaited, a scan must open that screen and leave the bill
        // alone.
        clerk.Function(Command::ItemInfo);
        till.Type(cheese);
        EXPECT_EQ(till.Screen(), Screens::ItemInformation) << "the guest only asks what it costs";
        till.Touch(ItemInformationZones::Back);
        EXPECT_EQ(clerk.Bill().RunningTotal, 800 + 350);
        till.Do([] {
            CPluCursor item;
            EXPECT_TRUE(item.Read(1004));
            // Balance and tare would send the item to the till's scale. The label's own weight has
            // to win, so another 800 is added: 2 * 800 + 350 = 1950.
            item.Record.Balance = item.Record.Tare = 1;
            EXPECT_TRUE(item.Write());
        });
        till.Type(cheese);
        EXPECT_EQ(clerk.Bill().RunningTotal, 2 * 800 + 350) << "whatever lies on the till's own scale";
        till.Do([] {
            CPluCursor item;
            EXPECT_TRUE(item.Read(1004));
            // Without the weight flag the figures of the same label are read as a price. The next
            // label carries zeros there, and it must not be sold for nothing: a box appears and
            // the total stays at 1950.
            item.Record.Weight = 0; // its labels have a price
            EXPECT_TRUE(item.Write());
        });
        till.Type("$2001004000004\r");
        EXPECT_TRUE(till.HasBox()) << "nothing was weighed";
        EXPECT_EQ(clerk.Bill().RunningTotal, 2 * 800 + 350);
    });
    // The second run uses the same folder, so it starts from the records and the setup that the
    // first one stored.
    folder.Run([=](Till& till) {
        till.Type("2222\r"); // who may not change prices
        // The label brings a price of 3,50 that isn't the one in the records, so it counts as a
        // change of price and is refused for this waiter. The Noisette sold next costs its usual
        // 2,10, which shows that nothing of the refused label is left in hand.
        till.Type(coffee);
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        till.TouchText("Noisette");
        EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
    });
}

// Interrupts three kinds of input with a scan: a price that is being typed, a choice of customer
// and a macro. Each scanned article has to wait for its turn and must neither get lost nor end up
// in the answer.
TEST(Bakery, WhatIsScannedWhileTheTillAsksIsSoldAfterwards) {
    const std::string cappuccino = "$5449000000996\r", noisette = "$7622210449283\r";
    constexpr uint16_t cake = 1101;
    TillFolder().Run([=](Till& till) {
        till.Do([] {
            // Order cards tie a scanned code to an item: the first code sells item 105 for 420,
            // the second item 103 for 210.
            EXPECT_NE(CCardCursor().CreateOrderCard("5449000000996", 105), 0);
            EXPECT_NE(CCardCursor().CreateOrderCard("7622210449283", 103), 0);
            AskForPriceOf(cake);
        });
        Serving clerk(till);
        clerk.Post(Command::Item, cake);
        // The price is torn apart by the scan: 5, then a cappuccino, then 00 and Enter. The cake
        // must cost 5,00 as if nothing had come between, and the cappuccino follows for 4,20.
        till.Type("5" + cappuccino + "00\r");
        EXPECT_EQ(clerk.Bill().RunningTotal, 500 + 420);
        clerk.Function(Command::Customer);
        // Two scans arrive while a customer is awaited, Escape ends the question and the last scan
        // comes after it. All three are sold, which makes three cappuccinos and one Noisette
        // beside the cake.
        till.Type(cappuccino + cappuccino + '\x1B' + noisette);
        EXPECT_EQ(clerk.Bill().RunningTotal, 500 + 3 * 420 + 210);

        till.Do([&] { // while a macro plays
            constexpr uint16_t breakfast = 9;
            MacroRecord macro{};
            macro.SlotCount = 2;
            macro.Steps[0] = macro.Steps[1] = {.Code = Command::Item, .Argument = 105, .HasArgument = 1};
            EXPECT_TRUE(Table_Write(breakfast, macro) && Macro_Start(breakfast));
            // The letters go straight into the key queue, in the same call that starts the macro,
            // so that they are there before its steps have run. Then the macro's two cappuccinos
            // and the scanned Noisette must all be sold: 500 + 5 * 420 + 2 * 210 = 3020.
            for (const char letter : noisette)
                App.Keys.Post({{WindowKey::Character, static_cast<uint8_t>(letter)}, false});
        });
        // Has nothing to do itself, but gives the till another turn before the total is read.
        till.Do([] {});
        EXPECT_EQ(clerk.Bill().RunningTotal, 500 + 5 * 420 + 2 * 210);
    });
}

// A scan during the question for a text may be a customer, an article or the text itself. The test
// sends all three in a row and expects each to go where it belongs.
TEST(Electronics, ASerialNumberThatIsScannedIsOnTheReceipt) {
    constexpr uint16_t telephone = 105;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPluCursor item;
            EXPECT_TRUE(item.Read(telephone));
            // With this flag the till asks for a text as soon as the item is sold, so the scans
            // below meet an open question.
            item.Record.OpenText = 1;
            EXPECT_TRUE(item.Write());
            EXPECT_NE(CCardCursor().CreateOrderCard("5449000000996", 103), 0);
            // Scanning the customer must not change the prices, or the totals below would mix up
            // two effects.
            ChangeRecord<CCustomerCursor>(12, [](auto& member) { member.Discount = 0; });
        });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        // The first code picks customer 12, the second is an article and adds 210, and the third
        // is known as neither and becomes the text of the telephone.
        till.Type("$07002022\r$5449000000996\r$356938035643809\r");
        EXPECT_EQ(clerk.Bill().Customer, 12);
        EXPECT_EQ(clerk.Bill().RunningTotal, 420 + 210) << "the next article isn't free";
        EXPECT_TRUE(till.Shows("356938035643809"));
        clerk.TouchLine(0); // it was the number of another one
        clerk.Function(Command::Modifier);
        till.TouchButton(MenuSelectionZones::FreeText);
        // The same rule holds when the text is opened by hand to correct it: the known code sells
        // one more Noisette, the unknown one replaces the serial number. The total rises by 210
        // and the receipt must have the new number.
        till.Type("$5449000000996\r$356938035643817\r");
        till.TouchButton(MenuSelectionZones::Ok);
        EXPECT_EQ(clerk.Bill().RunningTotal, 420 + 2 * 210);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_NE(Books_Of(till).Receipts.at(0).find(" 356938035643817"), std::string::npos);
    });
}

// An item that asks for its price may be priced by a waiter without the right to change prices;
// other items may not. Both the answer to the question and the Price key are tried.
TEST(SecondHand, IsPricedByWhoeverSellsIt) {
    constexpr uint16_t guitar = 105, strings = 103;
    TillFolder().Run([](Till& till) {
        till.Do([] { AskForPriceOf(guitar); });
        Serving help(till, "3333"); // who may not change prices
        help.Post(Command::Item, guitar);
        till.Type("12000\r");
        // The guitar takes the 80,00. The strings have a price of their own, so the same keys are
        // refused with the name of the missing right, and the total stays at 12000 + 8000.
        for (const uint16_t item : {guitar, strings}) {
            help.Type("8000");
            till.TouchKey(Command::Price);
            help.Post(Command::Item, item);
        }
        Expect(till, "Léa (needs: Change Price)");
        EXPECT_EQ(help.Bill().RunningTotal, 12000 + 8000);
    });
}

// Sells the same menu twice, turns one into a take-away and checks that both rates survive on the
// receipt, also after the active price list has changed and the bill was reopened.
TEST(Bakery, ASetMenuHasTheVatOfThePriceListThatItWasSoldBy) {
    constexpr uint16_t menu = 852, confit = 804, ice = 1107;
    TillFolder().Run([](Till& till) {
        // Sets the take-away price of the menu to 10,00. Its two parts are in the list as well,
        // since the VAT of a menu is that of its parts.
        till.Do([] { ProgramTakeAway({menu, confit, ice}, 1000); });
        Serving clerk(till);
        for (int i = 0; i < 2; i++) clerk.Sell("Menus", "Plateau");
        clerk.Function(Command::Modifier);
        till.TouchKey(Command::Modifier, TakeAwayModifier);
        // The menu that stays keeps its 11,00 and the other one drops to 10,00. If the parts were
        // priced too, the sum would be higher than 2100.
        EXPECT_EQ(clerk.Bill().RunningTotal, 1100 + 1000) << "the parts cost nothing more";
        const auto isReduced = [](const TrackRow& row) { return Is(row, RowType::Item) && row.VatCode == 2; };
        EXPECT_EQ(std::ranges::count_if(Rows(clerk.Bill()), isReduced), 2) << "cream on one of them has its VAT";
        // The receipt is printed while another list is active. Its rates must come from the rows
        // of the bill, not from the list of the moment.
        till.Do([] { PriceList_SetActive(1); }); // for the next guest
        till.TouchKey(Command::Document, Serving::Receipt);
        clerk.Reopen("21,00", "7");
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        // The first is the original, the second its cancellation and the third the bill closed
        // anew. The loop leaves out the second one, as that takes amounts back.
        ASSERT_EQ(books.Receipts.size(), 3u); // the second one takes the first back
        for (const std::string& receipt : {books.Receipts[0], books.Receipts[2]}) {
            // 11,00 with 10 % inside is 10,00 net and 1,00 VAT; 10,00 with 5,5 % inside is 9,48
            // net and 0,52 VAT.
            EXPECT_NE(receipt.find("10,00        1,00"), receipt.npos) << receipt;
            EXPECT_NE(receipt.find("9,48        0,52"), receipt.npos) << receipt;
        }
    });
}

// The modifier has to reprice the whole ticket, not add a price for each part. It is tried on a
// fresh bill and on one that has been stored and opened again, where the ticket must still be
// known as a composed one.
TEST(TicketOffice, ACombinedTicketThatWasTouchedCostsWhatAGroupPays) {
    constexpr uint16_t ticket = 852, castle = 804, boat = 1107, group = TakeAwayModifier;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ProgramTakeAway({ticket, castle, boat}, 1000);
            CPluCursor item;
            ASSERT_TRUE(item.Read(ticket));
            // Makes the ticket consist of two groups with one part each, so there is nothing to
            // choose and a bare Post sells it complete.
            EXPECT_TRUE(Composition_Store(item, {{{.Parts = {{castle}, {boat}}}}}));
        });
        Serving clerk(till);
        clerk.OpenTable("7");
        clerk.Post(Command::Item, ticket);
        clerk.Sell("Coffee", "Cappuccino");
        for (const bool isRecalled : {false, true}) {
            // The second round adds another ticket behind the first one and the cappuccino, then
            // stores the table and opens it again.
            if (isRecalled) clerk.Post(Command::Item, ticket), till.TouchKey(Command::Done), clerk.OpenTable("7");
            clerk.TouchLine(isRecalled ? 5 : 0);
            clerk.Post(Command::Modifier, group);
            EXPECT_EQ(clerk.Bill().RunningTotal, 420 + (isRecalled ? 2000 : 1000));
        }
    });
}

// The number before the item is taken as a price here, so 3000 means 30,00 a kilo. The modifier
// then turns the next number into grams: 250 of 1000 g at 30,00 are 7,50.
TEST(Bakery, ATypedPriceIsThatOfAKilo) {
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) { setup.EcrInputMode = 1; });
        Serving clerk(till);
        clerk.Sell("Cheese", "Comté", "3000");
        clerk.Type("250");
        till.TouchKey(Command::Modifier, 5);
        EXPECT_EQ(clerk.Bill().RunningTotal, 750);
    });
}

// In this input mode a typed 12 looks like 0,12. The Customer key must still read the plain
// digits, for the customer's own number as well as for the longer one, and find customer 12 both
// times.
TEST(Bakery, RegularsAreFoundByTheirNumbersThoughThoseShowAsPrices) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t claire = 12;
        Set(till, [](SetupRecord& setup) { setup.EcrInputMode = 1; });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::LinkPage, Serving::Functions);
        for (const char* typed : {"12", "0611223344"}) {
            clerk.Type(typed);
            till.TouchKey(Command::Customer);
            EXPECT_EQ(clerk.Bill().Customer, claire) << typed;
        }
    });
}

// In this mode each sale at the counter closes its own bill. The test goes from a setup that can't
// do so to sales by touch, by scan and with a customer's card.
TEST(Bakery, ASingleItemIsPaidOnlyWhenItsBillIsClosed) {
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) { setup.SingleItemMode = 1; });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        EXPECT_TRUE(till.HasBox()) << "no document is chosen for it";
        till.Answer(true);
        // The sale could not be closed, so its line stays on the bill, unpaid.
        EXPECT_EQ(clerk.Bill().PaidTotal, 0);
        Set(till, [](SetupRecord& setup) { setup.SingleItemDocument = Serving::Receipt; });
        clerk.Sell("Coffee", "Cappuccino");
        // Once a document is chosen, the next sale closes the bill with what was left on it, and
        // both cappuccinos are paid together: 2 * 420 = 840.
        Books_Of(till).ExpectTotals({840});
        till.Do([] { EXPECT_NE(CCardCursor().CreateOrderCard("5449000000996", 105), 0); });
        till.Type("$5449000000996\r");
        Books_Of(till).ExpectTotals({840, 420});
        till.Do([] { EXPECT_TRUE(Card_Book(11, {CardOperation::Reload, 1000, 1, 1})); });
        // A card that is read opens its balance screen, and that is no sale: the bill closes with
        // the cappuccino that follows.
        till.Type("$70010011\r");
        till.Touch(CardBalanceZones::Back);
        clerk.Sell("Coffee", "Cappuccino");
        Books_Of(till).ExpectTotals({840, 420, 420});
    });
}

// Café, Noisette and Cappuccino cost 8,10.
void OrderThree(Serving& waiter, const char* table) {
    waiter.OpenTable(table);
    // The Café costs what is left of the sum: 810 - 210 - 420 = 180.
    for (const char* item : {"Café", "Noisette", "Cappuccino"}) waiter.Sell("Coffee", item);
}

// The rounding must be worked out from the exact sum each time and never pile up. Pre-bills,
// divided bills, a typed amount, a refund and a reopened bill are tried in turn.
TEST(NoCents, ABillIsRoundedOnce) {
    TillFolder().Run([](Till& till) {
        // With this unit the amounts paid in the test are whole euros: 8,10 becomes 8,00 and 4,20
        // becomes 4,00.
        Set(till, [](SetupRecord& setup) { setup.TruncationUnit = 5; });
        Serving waiter(till);
        OrderThree(waiter, "6");
        // Twice, since a rounding row left by the first pre-bill would be on the bill when the
        // second one is printed.
        for (int times = 0; times < 2; times++) {
            till.TouchKey(Command::Document, PreBill);
            waiter.OpenTable("6");
            EXPECT_EQ(waiter.Bill().RowCount, 3) << "the rounding is on the paper only";
        }
        till.TouchKey(Command::Document, Serving::Receipt);

        OrderThree(waiter, "7");
        till.TouchKey(Command::Done);
        waiter.OpenTable("7");
        waiter.Type("3");
        till.TouchKey(Command::Store);
        // A third of 8,10 is 2,70 and is paid as 3,00. The last guest pays 2,00, so that the three
        // together come to 8,00 and not to 9,00.
        for (int guest = 0; guest < 3; guest++) till.TouchText("Receipt");
        waiter.Sell("Coffee", "Cappuccino");
        // The typed 4,00 is less than the exact 4,20. It must count as the full payment, because
        // the till itself asks for no more.
        waiter.Type("400"); // what the till asks for
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({800, 300, 300, 200, 400});
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Refund);
        // The five bills made 2000, and the refund gives back a rounded 400, not 420.
        EXPECT_EQ(Books_Of(till).Paid, 1600);
        waiter.Reopen("8,00", "6");
        // A reopened bill has its exact sum again. Had the rounding stayed on it, the total would
        // be 800.
        EXPECT_EQ(waiter.Bill().RunningTotal, 810) << "a guest may still take everything back";
    });
}

// Reads what the fake display was sent. The display works beside the till, so each text is awaited
// and not read at once.
TEST(NoCents, TheCustomerDisplayShowsWhatIsPaid) {
    TillFolder().Run([](Till& till) {
        till.Do([] { FakeDevice::Connect("COM6", "display.prn"); });
        Set(till, [](SetupRecord& setup) {
            setup.TruncationUnit = 5;
            setup.CustomerDisplayPort = 6;
            setup.CustomerDisplayMode = DisplayedOn::TotalOnly;
        });
        const auto shows = [](const char* first, const char* second) {
            // Each line has its own escape sequence and is 20 characters wide. The file grows with
            // all that was ever shown, so just its end tells what the guest sees now.
            const std::string lines = std::string("\x1BQA") + first + "\x1BQB" + second;
            return Eventually([&] { return FileText("\\host\\devices\\display.prn").ends_with(lines); });
        };
        constexpr const char *blank = "                    ", *total = "Total EUR       8,00";
        Serving waiter(till);
        OrderThree(waiter, "6");
        EXPECT_TRUE(shows(blank, total));
        till.TouchKey(Command::Document, PreBill);
        // After the pre-bill the total moves to the upper line, so the two lines change places.
        EXPECT_TRUE(shows(total, blank));
        till.Do(Serving::ProgramDrinkCard);
        waiter.Post(Command::Item, Serving::DrinkCard);
        EXPECT_TRUE(shows(blank, "Total EUR      20,00")) << "though he has drunk nothing yet";
        waiter.Type("200");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.Post(Command::Item, Serving::DrinkCard);
        // The display keeps the full 40,00 while the waiter's screen has the rest: 40,00 - 2,00 =
        // 38,00.
        EXPECT_TRUE(shows(blank, "Total EUR      40,00")) << "though he has paid some of it";
        EXPECT_TRUE(till.Shows("To pay   38,00"));
        till.TouchKey(Command::Document, Serving::Receipt);

        Set(till, [](SetupRecord& setup) { setup.BistrotDocument = Serving::Receipt; });
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Seat);
        till.TouchKey(Command::Seat);
        EXPECT_TRUE(shows("Total EUR       4,00", "Change          0,00"));
        till.TouchKey(Command::Quit);
        // Signing off brings the shop's own text back. It has to be there before the whole file is
        // read below, or a late zero total could slip through.
        EXPECT_TRUE(Eventually(
            [] { return FileText("\\host\\devices\\display.prn").find("LE TILLEUL") != std::string::npos; }));
        const std::string all = FileText("\\host\\devices\\display.prn");
        EXPECT_EQ(all.find("Total EUR       0,00"), all.npos) << "he reads what he has paid";

        // From here on the bills are those of a trainee. Selling, clearing, opening a table and
        // storing it each would normally show a total; none of them may do so now.
        Serving tom(till, "4444"); // who learns
        for (int i = 0; i < 3; i++) tom.Sell("Coffee", "Cappuccino");
        tom.TouchLine(0);
        till.TouchKey(Command::Clear);
        tom.OpenTable("7");
        // The question whether the lines go along to the table is answered if it comes; the test
        // doesn't depend on it.
        if (till.HasBox()) till.Answer(true); // with what is on the bill
        EXPECT_EQ(tom.Bill().Number, 7);
        tom.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        tom.Sell("Coffee", "Cappuccino");
        // That something was not shown can't be awaited. The display is therefore stopped first,
        // and then the search begins at the old end of the file, so the totals of the real sales
        // don't count.
        CustomerDisplay_Stop();
        EXPECT_EQ(FileText("\\host\\devices\\display.prn").find("Total", all.size()), all.npos)
            << "nobody pays for practice";
    });
}

// The guest sees 2,00 of change for 6,00 against a rounded 4,00, not the exact 1,80. With or
// without a typed amount, the tip must take all of it, so both bills are paid with the full 600.
TEST(NoCents, AGuestLeavesAllTheChangeThatHeSees) {
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) { setup.TruncationUnit = 5; });
        for (const char* typed : {"", "200"}) {
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Type("600");
            till.TouchKey(Command::Payment, Serving::Cash);
            EXPECT_TRUE(till.Shows("Change    2,00"));
            waiter.Function(typed, Command::Tips);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_TRUE(till.Shows("Change    0,00"));
            SignOff(till);
        }
        EXPECT_EQ(Books_Of(till).Paid, 1200);
    });
}

// A card that pays 6,00 for 4,00 leaves a tip of 2,00 at first. The Tips key then takes the tip
// away: with the card it becomes change, with the coupon it is dropped, as no money is given for
// that.
TEST(NoCents, WhatACardPaysTooMuchIsATipUnlessTheGuestWantsItBack) {
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) { setup.TruncationUnit = 5; });
        for (const auto& [payment, said] : {std::pair(Serving::Card, "Change    2,00"),
                                            {PaymentCoupon, "Change    0,00"}}) { // of which no money goes back
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Type("600");
            waiter.Post(Command::Payment, static_cast<uint16_t>(payment));
            EXPECT_TRUE(till.Shows("Tips      2,00"));
            waiter.Function(Command::Tips);
            EXPECT_TRUE(till.Shows(said));
            till.TouchKey(Command::Document, Serving::Receipt);
            SignOff(till);
        }
        till.Do([] {
            // Just the card's 2,00 were handed out in cash, so the drawer is 200 short. The
            // waiter's tips must be empty, since both were withdrawn.
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, -200);
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::Tips)), "0 x 0");
        });
    });
}

// The foreign 50,00 at a rate of 1,064 are worth 46,99. Less 4,20 that would be 42,79, but with
// this unit the change ends in whole 5 cents: 42,75.
TEST(NoCents, ForeignNotesGiveChangeInTheShopsCoins) {
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) { setup.TruncationUnit = 1; });
        till.Do([] { ForeignMoney_ForCards(1064); });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        clerk.Type("5000"); // 46,99
        till.TouchKey(Command::Payment, Serving::Card);
        EXPECT_TRUE(till.Shows("Change   42,75"));
    });
}

// Touching a line shows the bill again and works out its sums anew. The tip must not be written to
// the history a second time by that.
TEST(Tips, StandInTheHistoryOfATableOnceHoweverOftenItsBillIsShown) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OrderOnDrinkCard("5");
        waiter.Type("3000");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.Type("100");
        waiter.Post(Command::Tips);
        waiter.TouchLine(0);
        till.Do([] { EXPECT_EQ(std::ranges::count(Chrono_TakePending(), ChronoCode::Tips, &ChronoRecord::Code), 1); });
    });
}

// Walks the overpaid amount through its states: a tip at first, change after the Tips key, and a
// tip again after one more touch. The pairs tell which state is left when the receipt is printed.
TEST(Tips, WhatACardPaysTooMuchIsGivenBackOrStaysATip) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        for (const auto& [said, hasDrinkCard] :
             {std::pair("Change    1,80", false), {"Change    1,80", true}, {"Tips      1,80", false}}) {
            Serving waiter(till);
            if (hasDrinkCard) waiter.Post(Command::Item, Serving::DrinkCard);
            waiter.Sell("Coffee", "Cappuccino");
            // 21,80 less 1,80 is 20,00, the price of the drink card alone: the cappuccino is taken
            // from the card and need not be paid. The excess is therefore the same as with 6,00
            // for 4,20.
            waiter.Type(hasDrinkCard ? "2180" : "600");
            till.TouchKey(Command::Payment, Serving::Card);
            waiter.Type("180");
            // Typing the very amount that already counts as the tip must change nothing and raise
            // no question.
            waiter.Post(Command::Tips);
            EXPECT_FALSE(till.HasBox()) << "that is his tip already";
            waiter.Function("", Command::Tips);
            const bool isTip = *said == 'T';
            if (isTip) till.TouchKey(Command::Tips);
            EXPECT_TRUE(till.Shows(said)) << said;
            till.TouchKey(Command::Document, Serving::Receipt);
            // The receipt names the change unless it stayed a tip, so the line must be missing in
            // exactly that case.
            EXPECT_EQ(Books_Of(till).Receipts.back().find("RENDU:    1,80") == std::string::npos, isTip);
            SignOff(till);
        }
    });
}

// Two cards have paid 210 + 420 = 630. With the second drink taken back just 210 is due, and the
// 4,20 too much become a tip, because no cash came in that could be handed out. The drawer stays
// at 0.
TEST(Tips, WhatASecondCardPaidForADishTakenBackIsOne) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        for (const char* drink : {"Noisette", "Cappuccino"}) {
            waiter.Sell("Coffee", drink);
            till.TouchKey(Command::Payment, Serving::Card);
        }
        waiter.TouchLine(1);
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(till.Shows("Tips      4,20"));
        till.TouchKey(Command::Document, Serving::Receipt);
        till.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0); });
    });
}

// The bill is 630. In the first case 500 are paid ahead and the Noisette is taken back, so 420 is
// due and 80 go back from the drawer. In the second case 700 exceed the bill from the start, and
// the 70 are a tip that leaves the drawer alone.
TEST(Tips, AreNotWhatADepositLeaves) {
    for (const auto& [paid, fetchesLess, said, inDrawer] :
         {std::tuple("500", true, "Change    0,80", -80), {"700", false, "Tips      0,70", 0}}) {
        TillFolder().Run([=](Till& till) {
            Serving clerk(till);
            clerk.OpenTable("5");
            for (const char* drink : {"Noisette", "Cappuccino"}) clerk.Sell("Coffee", drink);
            clerk.Type(paid);
            till.TouchKey(Command::Payment, Serving::Card);
            till.TouchKey(Command::Done);
            clerk.OpenTable("5");
            if (fetchesLess) clerk.TouchLine(0), till.TouchKey(Command::Clear);
            EXPECT_TRUE(till.Shows(said)) << said;
            till.TouchKey(Command::Document, Serving::Receipt);
            till.Do([=] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, inDrawer); });
        });
    }
}

// Where cash is a multiple of 5 cents. What is typed before an item is its price.
static void SellInAustralia(Till& till) {
    Set(till, [](SetupRecord& setup) {
        setup.Country = Region::Australia;
        setup.EcrInputMode = 1;
    });
}

// 2,12 is paid as 2,10 in cash. The refund must return the same 2,10; giving back the exact sum
// would leave the books at -2 instead of 0.
TEST(NoCents, CashIsGivenBackAsItWasTaken) {
    TillFolder().Run([](Till& till) {
        SellInAustralia(till);
        Serving clerk(till);
        clerk.Sell("Coffee", "Noisette", "212");
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_EQ(Books_Of(till).Paid, 210);
        clerk.Sell("Coffee", "Noisette", "212");
        clerk.Function(Command::Refund);
        EXPECT_EQ(Books_Of(till).Paid, 0);
    });
}

// Switches between cash and card and adds items after a payment. The rounding belongs to the cash
// payment and must go with it or be worked out again.
TEST(NoCents, OnlyCashIsRoundAlsoOfARegular) {
    TillFolder().Run([](Till& till) {
        SellInAustralia(till);
        Serving clerk(till);
        clerk.Sell("Coffee", "Noisette", "213");
        till.TouchKey(Command::Payment, Serving::Cash);
        // Cash lifts 2,13 to 2,15 on the bill itself. Once that payment, the last line, is
        // cleared, the card pays the exact 2,13.
        EXPECT_EQ(clerk.Bill().RunningTotal, 215);
        clerk.TouchLine(clerk.Bill().RowCount - 1);
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Document, Serving::Receipt);
        clerk.Sell("Coffee", "Noisette", "1450");
        // 14,50 less 5 % is 13,775 and ends at 13,75. Rounding the half cent up to 13,78 first
        // would have given 13,80.
        clerk.Function("12", Command::Customer); // 5 %
        till.TouchKey(Command::Document, Serving::Receipt);
        clerk.Sell("Coffee", "Noisette", "213");
        clerk.Type("500");
        till.TouchKey(Command::Payment, Serving::Cash);
        // 2,13 was already rounded for the cash when the second one is added. The bill is 4,26 and
        // is paid as 4,25; two amounts rounded one by one would make 4,30.
        clerk.Sell("Coffee", "Noisette", "213"); // he wants one more
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({213, 1375, 425});
    });
}

// A receipt that can't be printed must leave the bill as it was: the card's 1,00 stays paid, and
// the rounding that was tried for the rest in cash is gone.
TEST(NoCents, ACardIsPaidToTheCentWhateverBecomesOfTheCash) {
    TillFolder().Run([](Till& till) {
        SellInAustralia(till);
        Serving clerk(till);
        clerk.Sell("Coffee", "Noisette", "212");
        clerk.Type("100");
        till.TouchKey(Command::Payment, Serving::Card);
        const std::string printer = Root_Folder() + "/host/devices/receipt.prn.state";
        // The temporary stream is closed at the end of the statement, so the fake printer finds
        // the complete file when the next key is touched.
        std::ofstream(printer) << "paper end";
        till.TouchKey(Command::Document, Serving::Receipt);
        till.Answer(true);
        EXPECT_EQ(clerk.Bill().PaidTotal, 100) << "which the card was charged with";
        EXPECT_EQ(clerk.Bill().RunningTotal, 212);
        std::filesystem::remove(printer);
        till.TouchKey(Command::Document, Serving::Receipt);
        // 1,00 stays on the card and the other 1,12 are paid in cash as 1,10, which makes 2,10.
        Books_Of(till).ExpectTotals({210});

        clerk.Reopen("2,10", "0");
        clerk.Post(Command::Payment, Serving::Card);
        clerk.Post(Command::Document, Serving::Receipt);
        // The reopened bill takes back 210 and is paid anew by card, now to the cent: 210 - 210 +
        // 212 = 212.
        EXPECT_EQ(Books_Of(till).Paid, 212);
    });
}

// Signing off closes what the waiter's seats still owe. No open bill of a seat may remain, and its
// receipt has the rounded 4,00 and the number of the guest.
TEST(NoCents, SeatsArePaidRoundAndEndWithTheirWaiter) {
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) {
            setup.TruncationUnit = 5;
            setup.BistrotDocument = Serving::Receipt;
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Seat);
        till.TouchKey(Command::Seat);
        till.TouchKey(Command::Quit);
        till.Do([] { EXPECT_TRUE(TrackIndex_CollectKinds(127).empty()); });
        const Books books = Books_Of(till);
        books.ExpectTotals({400});
        EXPECT_NE(books.Receipts.at(0).find("By guest 1001"), std::string::npos);
    });
}

// Turns the first document printer into a fiscal one that writes to a file. It works on the
// records of the till, so the tests call it inside till.Do. The port is appended, because the list
// already has those of the other devices.
void MakeFiscalOf(PrinterType type) {
    std::ofstream(Root_Folder() + "/host/ports.txt", std::ios::app) << "COM5 fiscal.prn\n";
    CPrinterCursor printer;
    printer.Read(FirstDocumentPrinter);
    printer.Record.Type = type;
    printer.Record.Port = 5;
    printer.Write();
}

// Takes no argument, so it can be handed to till.Do by its name.
void MakeFiscal() { MakeFiscalOf(PrinterType::FiscalA); }

// The check for a customer has to come before the order goes to the bar. The number of bar tickets
// is 0 after the refused invoice and 1 after a customer was chosen; the refused attempt must not
// have ordered the drink already.
TEST(FiscalPrinter, WhatIsSoldOverTheCounterIsCheckedAndCookedBeforeItWaitsForPaper) {
    constexpr uint16_t chosen = 12;
    TillFolder().Run([](Till& till) {
        till.Do(MakeFiscal);
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Document, Invoice);
        EXPECT_TRUE(till.Shows("a customer")) << "an invoice has a customer";
        till.Answer(true);
        EXPECT_EQ(Books_Of(till).Bar.size(), 0u);
        till.TouchText("Atelier Moreau");
        till.TouchButton(chosen);
        EXPECT_EQ(Books_Of(till).Bar.size(), 1u);
    });
}

// Both ways to run out are tried, the balance of a card and the credit limit of an account. Each
// holds 500, so one cappuccino for 420 is covered and the 80 left are not enough for the second.
TEST(FiscalPrinter, NobodySpendsMoreThanHeHasThoughTheSaleBeforeIsStillAtIt) {
    constexpr uint16_t prepaid = 11, moreau = 11, onAccount = 12;
    constexpr int32_t has = 500;
    for (const bool byCard : {true, false}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                MakeFiscal();
                EXPECT_TRUE(Card_Book(prepaid, {CardOperation::Reload, has, 1, 1}));
                CCustomerCursor customer;
                ASSERT_TRUE(customer.Read(moreau));
                customer.Record.MaxDebit = has;
                customer.Record.TickBox22 = 1; // it holds
                EXPECT_TRUE(customer.Write());
            });
            Serving clerk(till);
            for (const bool isCovered : {true, false}) {
                clerk.Sell("Coffee", "Cappuccino");
                if (byCard) {
                    till.Type("$70010011\r");
                    till.Touch(CardBalanceZones::Back);
                } else {
                    clerk.Post(Command::Customer, moreau);
                }
                // Follows at once upon the first sale, which may still be with the printer. That
                // one's 420 must already count, or the second would be let through.
                clerk.Post(Command::Document, byCard ? Serving::Receipt : onAccount);
                EXPECT_EQ(till.HasBox(), !isCovered) << (byCard ? "card" : "account");
            }
            till.Answer(true);
            Books_Of(till).ExpectTotals({420});
        });
    }
}

// A backup printer and a switched-off check would make an ordinary printer count as ready. For a
// fiscal one neither may help: it is ready while it answers and not ready once it is off.
TEST(FiscalPrinter, NobodyStandsInForItsTickets) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            MakeFiscal();
            CPrinterCursor printer;
            EXPECT_TRUE(printer.Read(FirstDocumentPrinter));
            printer.Record.BackupPrinter = 1;
            printer.Record.NoCheck = 1;
            EXPECT_TRUE(printer.Write() && Printer_IsReady(FirstDocumentPrinter));
            std::ofstream(Root_Folder() + "/host/devices/fiscal.prn.state") << "off";
            EXPECT_FALSE(Printer_IsReady(FirstDocumentPrinter)) << "an account would be paid without a receipt";
        });
    });
}

// VAT comes on top here, so the customer's rate changes the sum to pay: 420 with 10 % is 462, with
// 5,5 % it is 443.
TEST(VatOnTop, IsThatOfTheCustomerBeforeHePays) {
    constexpr uint16_t moreau = 11;
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) { setup.TaxExcluded = 1; });
        till.Do([] {
            CCustomerCursor customer;
            ASSERT_TRUE(customer.Read(moreau));
            customer.Record.TaxIndex = 2; // 5,5 % in place of 10
            EXPECT_TRUE(customer.Write());
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        // The customer is set, taken away with 0 and set again. The total has to follow each time,
        // which shows that it is worked out anew and not corrected step by step.
        for (const auto& [customer, total] : {std::pair("11", 443), std::pair("0", 462), std::pair("11", 443)}) {
            waiter.Function(customer, Command::Customer);
            till.TouchKey(Command::LinkPage);
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
        }
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino", "2");
        waiter.Function("11", Command::Customer);
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        waiter.Type("2"); // he pays half of it
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        const Books books = Books_Of(till);
        // The first 443 is the bill paid by card. Of the two halves, one keeps the customer and
        // his rate, while the other is a plain guest's and costs 462.
        books.ExpectTotals({443, 443, 462});
        EXPECT_NE(books.Receipts.at(0).find("4,20 (C)"), std::string::npos) << "each line names it";
    });
}

// Goes through the report menu to the reset of the day and answers on the way. The question about
// the fiscal printer comes before the message that it is closing, so the two must be awaited in
// this order. The day's counter shows that the report was really closed.
void CloseDayAndPrinter(Till& till) {
    OpenReportMenu(till);
    till.Touch(ReportMenuZones::Entry + 2);
    till.Touch(EcrResetZones::Entry + 1);
    Awaits(till, "Close the fiscal printer");
    Awaits(till, "Closing the fiscal printer");
    EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), 1u);
}

// The coupon of 10,00 leaves 5,80, for which the printer issues a slip. Its number is taken from
// what the fake device was told, 13 digits from the place where it begins, and is then scanned
// like any other code.
TEST(FiscalPrinter, TheNumberOfASlipThatItPrintsCanBeTyped) {
    TillFolder().Run([](Till& till) {
        till.Do(MakeFiscal);
        Set(till, [](SetupRecord& setup) { setup.BonusTicket = 2; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("1000");
        waiter.Post(Command::Payment, PaymentCoupon);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        const std::string told = FileText("\\host\\devices\\fiscal.prn");
        const size_t slip = told.find("1900000");
        ASSERT_NE(slip, told.npos) << told;
        waiter.Sell("Coffee", "Cappuccino", "2");
        till.Type("$" + told.substr(slip, 13) + "\r");
        // The slip pays exactly what the coupon had left: 1000 - 420 = 580.
        EXPECT_EQ(waiter.Bill().PaidTotal, 1000 - 420);
    });
}

// The printer refuses receipts until its overdue closure is done, so the sale has to wait for it.
// Closing the day must clear the way, print the waiting sale and then close again.
TEST(FiscalPrinter, ItsClosingTakesWhatWaitsForIt) {
    TillFolder().Run([](Till& till) {
        till.Do(MakeFiscal);
        Set(till, [](SetupRecord& setup) { setup.TaxExcluded = 1; });
        const std::string device = Root_Folder() + "/host/devices/fiscal.prn";
        std::ofstream(device + ".state") << "closure due";
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);
        SignOff(till);
        CloseDayAndPrinter(till);
        std::ifstream told(device);
        // The first CLOSURE is the overdue one, the second that of today, with the whole receipt
        // between them. As the VAT comes on top, it is a line of its own: 420 + 42 = 462.
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(told), {}), R"(CLOSURE
RECEIPT
SELL Cappuccino x1000 = 420 vat 0
SELL VAT 10,00% x1000 = 42 vat 0
CASH Cash 462
END
CLOSURE
)");
    });
}

// This document prints groups in place of the items. The customer's discount still has to reach
// the printer as a correction, and with a name.
TEST(FiscalPrinter, WhatARegularSavesHasANameAlsoWhereItPrintsGroups) {
    constexpr uint16_t businessMeal = 4;
    TillFolder().Run([](Till& till) {
        till.Do([] { MakeFiscalOf(PrinterType::FiscalB); });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function("12", Command::Customer);
        waiter.Post(Command::Document, businessMeal);
        Books_Of(till);
        const std::string told = FileText("\\host\\devices\\fiscal.prn");
        EXPECT_NE(told.find("CORRECT Discount"), told.npos) << told;
    });
}

// The report goes to the fiscal printer itself, so its text and the closure must not get in each
// other's way. Exactly one closure is expected whether yesterday's is still due or not.
TEST(FiscalPrinter, ClosesItsDayOnceBesideTheReportThatItPrints) {
    for (const bool isLate : {false, true}) { // yesterday nobody has closed it
        TillFolder().Run([=](Till& till) {
            till.Do([] { MakeFiscalOf(PrinterType::FiscalB); });
            Set(till, [](SetupRecord& setup) { setup.ReportPrinter = FirstDocumentPrinter; });
            SellCappuccinos(till, 1);
            // Written after the sale, so that the cappuccino is printed before the closure falls
            // due.
            if (isLate) std::ofstream(Root_Folder() + "/host/devices/fiscal.prn.state") << "closure due";
            CloseDayAndPrinter(till);
            const std::string told = FileText("\\host\\devices\\fiscal.prn");
            EXPECT_EQ(told.find("CLOSURE"), told.rfind("CLOSURE")) << "it has nothing more to close";
            EXPECT_EQ(told.find("CLOSURE\nTEXT\n") != told.npos, isLate);
            // When it is late, the closure comes first and opens the way for the report, which
            // then ends the file. Otherwise the report is finished with END before the printer
            // closes, because an open text would be in the way.
            EXPECT_TRUE(told.ends_with(isLate ? "\nEND\n" : "\nEND\nCLOSURE\n")) << "no text is open then";
        });
    }
}

// A cancellation is a receipt of its own for the printer. It must take the next number and return
// the money in the way it was kept.
TEST(FiscalPrinter, WhatIsTakenBackHasTheNextOfItsNumbers) {
    constexpr uint16_t cheque = 6;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            MakeFiscalOf(PrinterType::FiscalB);
            // Gives the fake printer a past before the first sale; the first document below gets
            // number 41.
            std::ofstream(Root_Folder() + "/host/devices/fiscal.prn") << "RECEIPTS 41\n";
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("1000");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Cancel("4,20");
        EXPECT_TRUE(FileText("\\host\\devices\\fiscal.prn").ends_with("CASH Cash -420\nEND\n")) << "he had his change";
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        waiter.Type("1000");
        waiter.Post(Command::Payment, cheque);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Cancel("2,10");
        // The cheque was 10,00 for a bill of 2,10. Just the 2,10 are taken back, under the name of
        // the cheque.
        EXPECT_TRUE(FileText("\\host\\devices\\fiscal.prn").ends_with("PAY Cheque -210\nEND\n"));
        till.Do([] {
            const auto documents = JournalList_Fill(Journal::Main, 4);
            ASSERT_EQ(documents.size(), 4u);
            // The list begins with the newest document. Two sales and two cancellations must have
            // the numbers 44, 43, 42 and 41, without a gap.
            for (uint32_t i = 0; i < 4; i++) EXPECT_EQ(documents[i].Bill.CloseStamp, 44 - i);
        });
    });
}

// The till hears nothing after END and can't tell from that whether the receipt counts. Printing
// it again would count the sale twice, so the device must have been told RECEIPT once and the
// journal must have one entry.
TEST(FiscalPrinter, AReceiptThatItHasCountedIsNotPrintedAgainWhenItsAnswerIsLost) {
    for (const PrinterType type : {PrinterType::FiscalA, PrinterType::FiscalB}) {
        TillFolder().Run([&](Till& till) {
            till.Do([&] { MakeFiscalOf(type); });
            const std::string device = Root_Folder() + "/host/devices/fiscal.prn";
            std::ofstream(device + ".state") << "loses END";
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Journal.size(), 1u);
            std::ifstream told(device);
            int receipts = 0;
            // Compares whole lines, as a plain search would also find the word within others. The
            // comparison adds 1 or 0.
            for (std::string line; std::getline(told, line);) receipts += line == "RECEIPT";
            EXPECT_EQ(receipts, 1);
        });
    }
}

// The books may not take a sale back before the printer has done so. The failed attempt leaves 420
// paid; once the printer answers again, the same steps bring the books to 0.
TEST(FiscalPrinter, ASaleStandsWhileItsCancellationCannotBeCounted) {
    for (const PrinterType type : {PrinterType::FiscalA, PrinterType::FiscalB}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] { MakeFiscalOf(type); });
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till);
            const std::string state = Root_Folder() + "/host/devices/fiscal.prn.state";
            std::ofstream(state) << "off-line";
            waiter.Cancel("4,20");
            Expect(till, "no answer");
            Expect(till, "Void/refund: Ticket 1/");
            EXPECT_EQ(Books_Of(till).Paid, 420);
            std::filesystem::remove(state);
            till.TouchKey(Command::LinkPage);
            waiter.Cancel("4,20");
            EXPECT_EQ(Books_Of(till).Paid, 0);
        });
    }
}

// One sale goes through while the device answers. After that both a new sale and a cancellation
// have to stop before they leave a trace in the orders, the numbers or the books.
TEST(SignatureDevice, NothingIsSoldOrTakenBackWhileItIsSilent) {
    constexpr uint16_t anyRecord = 40;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            FakeDevice::Connect("COM5", "signer.prn");
            CPrinterCursor signer;
            signer.Record.Type = PrinterType::Signer;
            signer.Record.PortType = static_cast<uint8_t>(PortKind::Local);
            signer.Record.Port = 5;
            EXPECT_TRUE(signer.Write(anyRecord));
        });
        // The country is what makes the signature a duty for the documents; the device alone is
        // set up above.
        Set(till, [](SetupRecord& setup) { setup.Country = Region::GreekRestaurant; });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);

        std::ofstream(Root_Folder() + "/host/devices/signer.prn.state") << "off-line";
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, Serving::Receipt);
        Expect(till, "Signature: no answer");
        EXPECT_EQ(Books_Of(till).Bar.size(), 1u) << "nobody has paid for the second one";
        // One receipt was made, so the next is still number 2. The sale that failed must not use
        // up a number.
        till.Do([] { EXPECT_EQ(DocCounters_Get(Serving::Receipt), 2u); });
        // The unpaid bill is dropped first, so that the cancellation below concerns the first
        // receipt alone.
        waiter.PressTwice(Command::Clear);
        till.Answer(true);
        waiter.Cancel("4,20");
        Expect(till, "Signature: no answer");
        Expect(till, "Void/refund: Ticket 1/");
        EXPECT_EQ(Books_Of(till).Paid, 420);
    });
}

// A cappuccino is 4,20 at lunch and 5,00 in the evening. Tables always pay 7,00.
TEST(EveningMenu, BeginsWithWhateverTheWaiterHasInHand) {
    constexpr uint16_t cappuccino = 105;
    constexpr struct {
        const char* Story;
        void (*Begin)(Serving&);
        int32_t Next, Then; // what one costs that is sold next, and at the counter after that
    } cases[] = {{"nothing", [](Serving&) {}, 500, 500},
                 {"a number that is typed", [](Serving& clerk) { clerk.Type("1"); }, 420, 500},
                 {"a meal of his own",
                  [](Serving& clerk) {
                      clerk.Post(Command::Item, cappuccino);
                      clerk.At.Do([&] { clerk.At.Records().Bill.ServiceMode = BillOffer::Self; });
                  },
                  500, 500},
                 {"a table", [](Serving& clerk) { clerk.OpenTable("5"); }, 700, 500}};
    for (const auto& [story, begin, next, then] : cases) {
        TillFolder().Run([&](Till& till) {
            const auto pass = [&](uint32_t hour) {
                // Changes just the time and keeps the date, so the evening falls on the same day
                // as the setup.
                PackedClock clock = Clock_ReadPacked();
                clock.Hour = hour, clock.Minute = 30;
                EXPECT_TRUE(Clock_SetPacked(clock));
            };
            till.Do([&] {
                // The clock has to be before the start when the alarms are planned below, or the
                // beginning of the menu would be in the past already.
                pass(16);
                CPluCursor coffee;
                CTrackSetupCursor tables;
                CWaiterCursor camille;
                ASSERT_TRUE(coffee.Read(cappuccino) && tables.Read(1) && camille.Read(1));
                // The index is one less than the number of the list: Prices[1] belongs to list 2
                // of the evening, Prices[2] to list 3 of the tables.
                coffee.Record.Prices[1] = 500, coffee.Record.Prices[2] = 700;
                tables.Record.PriceList = 3;
                camille.Record.MenuSlots = 0x21;
                MenuRecord evening{};
                evening.Enabled = evening.Automatic = 1;
                evening.PriceList = 2;
                // Seven bits, one for each day of the week, so the test doesn't depend on the day
                // on which it runs.
                evening.Weekdays = 0x7F;
                evening.StartTime = 1700;
                EXPECT_TRUE(coffee.Write() && tables.Write(1) && camille.Write() &&
                            MasterEdit<MenuRecord>::Store(2, evening));
                // The alarms are derived from the stored menus, so this has to come after the
                // Store above.
                Alarms_Replace(AlarmKind::Menu);
            });
            Serving clerk(till);
            begin(clerk);
            till.Do([&] { pass(17); });
            till.Do([] {});
            // Ends the waiter's own meal before the price is read; in the other cases it changes
            // nothing that matters.
            till.Do([&] { till.Records().Bill.ServiceMode = BillOffer::None; });
            const auto price = [&] {
                clerk.Post(Command::Item, cappuccino);
                return clerk.Bill().Row[clerk.Bill().RowCount - 1].Amount;
            };
            EXPECT_EQ(price(), next) << story;
            // Ends the first bill in the way that suits it, a table by storing and the counter by
            // a receipt, so that the second price is one at the counter.
            clerk.Post(IsTableBill(clerk.Bill()) ? Command::Done : Command::Document, Serving::Receipt);
            EXPECT_EQ(price(), then) << story;
        });
    }
}

// Nobody has to type a code here, yet one that is typed must still count. An unknown code is
// turned away, an empty one signs the first waiter on.
TEST(FreeAccess, ACodeIsStillThatOfItsWaiter) {
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Do([] { SetupEdit()->LogonMode = Logon::FreeAccess; });
        till.Type("9999\r");
        EXPECT_EQ(till.Screen(), Screens::Start) << "that is nobody's";
        till.Type("\r");
        EXPECT_EQ(till.Records().Bill.CurrentOperator, 1);
    });
    // Runs on the stored setup. The code is typed without Enter and the reports are touched at
    // once; they must open for waiter 2 and not for the one who is signed on by default.
    folder.Run([](Till& till) {
        till.Type("2222");
        till.Touch(StartZones::Reports);
        EXPECT_EQ(till.Screen(), Screens::ReportMenu);
        EXPECT_EQ(till.Records().Event.OperatorNumber, 2);
    });
}

// Goes through the ways in which a bill can end: a stored table, a refund and the order of a seat.
// After each of them nobody may be signed on, so the next waiter has to give a code.
TEST(SharedTill, EachBillSignsItsWaiterOffAndTheNextOneOn) {
    TillFolder().Run([](Till& till) {
        Set(till, [](SetupRecord& setup) {
            setup.LogonMode = Logon::Automatic;
            setup.BistrotDocument = Serving::Receipt;
        });
        const auto isSignedOff = [&] { return till.Records().Bill.CurrentOperator == 0; };
        Serving(till).OpenTable("5");
        till.TouchText("Cappuccino");
        till.TouchDigits("5");
        till.TouchKey(Command::Done);
        EXPECT_TRUE(isSignedOff());
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function(Command::Refund);
        EXPECT_TRUE(isSignedOff());
        // The change must still be readable although the waiter who owes it is signed off already.
        EXPECT_TRUE(till.Shows("Change    4,20"));
        Serving next(till, "2222");
        next.Sell("Coffee", "Cappuccino");
        next.Function(Command::Seat);
        // Choosing a seat is not the end of an order, so the waiter has to stay signed on until it
        // is done.
        EXPECT_FALSE(isSignedOff());
        till.TouchKey(Command::Seat);
        till.TouchKey(Command::Done);
        EXPECT_TRUE(isSignedOff()) << "nobody else has ordered";
    });
}

constexpr uint16_t QuickKey = 9;

// Replaces whatever the key did before, so a test can program it again between two sales. Each
// step is marked as having an argument, also where that is 0. It writes to a table and therefore
// runs inside till.Do.
void ProgramQuickKey(std::initializer_list<std::pair<Command, uint32_t>> steps) {
    MacroRecord macro{};
    for (const auto& [code, value] : steps)
        macro.Steps[macro.SlotCount++] = {.Code = code, .Argument = value, .HasArgument = 1};
    EXPECT_TRUE(Table_Write(QuickKey, macro));
}

// When a step fails, the key must not close the sale, but it still has to put the price list back.
// Otherwise the guests after it would pay the prices of list 2.
TEST(QuickKeys, CloseNoSaleThatLacksAnItem) {
    static constexpr uint16_t cappuccino = 105, noisette = 103;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ProgramQuickKey({{Command::PriceList, 2},
                             {Command::Item, cappuccino},
                             {Command::Item, noisette},
                             {Command::Document, Serving::Receipt},
                             {Command::PriceList, 1}});
        });
        Serving clerk(till);
        for (const bool isSoldOut : {true, false}) {
            till.Do([=] {
                CPluCursor item;
                EXPECT_TRUE(item.Read(cappuccino));
                item.Record.Disabled = isSoldOut;
                EXPECT_TRUE(item.Write());
            });
            clerk.Post(Command::Macro, QuickKey);
            EXPECT_EQ(till.HasBox(), isSoldOut);
            if (isSoldOut) till.Answer(true);
            // The steps run after the key was posted, so the end is awaited. Level 0 is list 1. In
            // the first round the Noisette is on the bill alone with 210; in the second the bill
            // was closed and is empty.
            WaitFor(till, [&] { // the next guest pays the usual prices
                bool isBack = false;
                till.Do([&] { isBack = SystemData.PriceLevel == 0; });
                return isBack && clerk.Bill().RunningTotal == (isSoldOut ? 210 : 0);
            });
        }
        // The line left by the first round is paid together with the complete second one.
        Books_Of(till).ExpectTotals({210 + 420 + 210});
    });
}

// This waiter may give no discount. Had the key gone on to its last step, the guest would have
// paid the full price without knowing it, so the bill must stay open at 420.
TEST(QuickKeys, CloseNoSaleWithoutItsDiscount) {
    static constexpr uint16_t cappuccino = 105, happyHour = 11, offer = 1;
    for (const auto& [discount, number] :
         {std::pair(Command::PercentDiscount, happyHour), {Command::Promotion, offer}}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                ProgramQuickKey(
                    {{Command::Item, cappuccino}, {discount, number}, {Command::Document, Serving::Receipt}});
            });
            Serving lea(till, "3333");
            lea.Post(Command::Macro, QuickKey);
            WaitFor(till, "Discount/Surcharge"); // she may give none
            till.Answer(true);
            Books_Of(till).ExpectTotals({});
            EXPECT_EQ(lea.Bill().RunningTotal, 420);
        });
    }
}

// Each first step opens a question: a price, a choice of payments or the price for a department.
// When it is given up, the Document step must not close the bill with the Noisette that was there
// before.
TEST(QuickKeys, CloseNoSaleWhoseItemOrPaymentWasTakenBack) {
    static constexpr uint16_t byHand = 105, chosen = 0;
    static constexpr std::pair<Command, uint32_t> steps[] = {
        {Command::Item, byHand}, {Command::Payment, chosen}, {Command::Department, 1}};
    for (const auto& step : steps) {
        TillFolder().Run([&](Till& till) {
            till.Do([&] {
                AskForPriceOf(byHand);
                ProgramQuickKey({step, {Command::Document, Serving::Receipt}});
            });
            Serving clerk(till);
            clerk.Sell("Coffee", "Noisette");
            clerk.Post(Command::Macro, QuickKey);
            // The list of payments is left with a touch outside of it; the Escape below ends the
            // other questions.
            if (step.first == Command::Payment) till.TouchAt({5, 400}); // beside the list
            till.Type("\x1b");
            Books_Of(till).ExpectTotals({});
            EXPECT_EQ(clerk.Bill().RunningTotal, 210) << static_cast<int>(step.first);
        });
    }
}

// The bill is paid by hand before the key pays again. With the same card there is nothing to
// correct and the sale closes. After cash the key would change the kind of payment, so the till
// asks and the second bill has to stay open.
TEST(QuickKeys, CloseNoSaleWhosePaymentIsToBeCorrected) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ProgramQuickKey({{Command::Payment, Serving::Card}, {Command::Document, Serving::Receipt}}); });
        Serving clerk(till);
        for (const uint32_t touched : {Serving::Card, Serving::Cash}) {
            clerk.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Payment, touched);
            clerk.Post(Command::Macro, QuickKey);
            if (touched == Serving::Cash) till.Answer(true); // "To correct, touch it"
        }
        Books_Of(till).ExpectTotals({210});
        EXPECT_EQ(clerk.Bill().RunningTotal, 210);
    });
}

// The key opens table 5 before it sells. From an empty counter this works and the table gets its
// 420. With a Noisette on the counter the till first asks whether that goes along; after a no, the
// key's item must not land on the counter's bill.
TEST(QuickKeys, SellNothingForATableToTheGuestAtTheCounter) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ProgramQuickKey({{Command::Track, 5}, {Command::Item, 105}}); });
        Serving clerk(till);
        clerk.Post(Command::Macro, QuickKey);
        EXPECT_EQ(clerk.Bill().RunningTotal, 420);
        till.TouchKey(Command::Done);
        till.TouchText("Noisette");
        clerk.Post(Command::Macro, QuickKey);
        till.Answer(false); // they don't join the table
        if (till.HasBox()) till.Answer(true);
        EXPECT_EQ(clerk.Bill().RunningTotal, 210);
    });
}

// Here a table is shown before it is opened, as a preview or, when divided, as a list of its
// parts. The key stops there, and after Back its remaining item must be forgotten.
TEST(QuickKeys, SellNothingForATableThatWasOnlyLookedAt) {
    for (const bool isDivided : {true, false}) {
        TillFolder().Run([=](Till& till) {
            Serving clerk(till);
            clerk.OpenTable("5");
            clerk.Sell("Coffee", "Noisette", "2");
            till.TouchKey(Command::Done);
            till.Do([=] {
                ProgramQuickKey(
                    {{Command::PriceList, 2}, {Command::Track, 5}, {Command::Item, 105}, {Command::PriceList, 1}});
                // Divides the bill in the first round alone; in the second the left side is true
                // and Split isn't called.
                EXPECT_TRUE(!isDivided || Bills().Split({0, 5}, 2));
                Tables_AreLookedAtFirst();
            });
            clerk.Type("3");
            clerk.Post(Command::Macro, QuickKey);
            // The two zones are of different enum types. The plus turns both into numbers, so that
            // the condition has one type.
            till.Touch(isDivided ? +SplitMenuZones::Back : +TablePreviewZones::Back);
            till.TouchText("Noisette");
            // One Noisette for 210 and not three for 630: the typed 3 was meant for the key and is
            // gone with it.
            EXPECT_EQ(clerk.Bill().RunningTotal, 210);
            EXPECT_EQ(SystemData.PriceLevel, 0) << "the next guests pay the usual prices";
        });
    }
}

// The typed 12 is meant for the item. Neither the table nor the customer in the steps before it
// may use it up, so 12 * 4,20 = 50,40 go to table 5 and customer 11.
TEST(QuickKeys, SellAsManyPiecesAsWereTypedToWhomTheyName) {
    static constexpr uint16_t table = 5, moreau = 11, cappuccino = 105;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ProgramQuickKey({{Command::Track, table},
                             {Command::Customer, moreau},
                             {Command::PriceList, 2},
                             {Command::Item, cappuccino}});
        });
        Serving clerk(till);
        clerk.Type("12"); // another table and customer have that number
        clerk.Post(Command::Macro, QuickKey);
        WaitFor(till, "50,40");
        // The plus makes a plain copy of the field, as the macro takes its arguments by reference.
        EXPECT_EQ(+clerk.Bill().Number, table);
        EXPECT_EQ(+clerk.Bill().Customer, moreau);
        EXPECT_EQ(SystemData.PriceLevel, 1);
    });
}

// Multiplies what was typed by hand with the number that the key types itself. The argument of a
// Digit step is one more than the digit, so 7 types a six; 11 types two zeros.
TEST(QuickKeys, SellWhatTheyTypeAsOftenAsWasTypedBefore) {
    static constexpr uint32_t cappuccino = 105, one = 2, two = 3, six = 7, twoZeros = 11;
    static constexpr std::pair<Command, uint32_t> sells{Command::Item, cappuccino}, counts{Command::Quantity, 0};
    const struct {
        std::initializer_list<std::pair<Command, uint32_t>> Steps;
        const char* Typed;
        int32_t Total;
    } cases[] = {{{{Command::Digit, one}, {Command::Digit, two}, counts, sells}, "9", 0}, // too many for a line
                 {{{Command::Digit, six}, sells}, "2", 12 * 420},
                 {{{Command::Digit, six}, counts, sells}, "2", 12 * 420},
                 {{{Command::Digit, six}, {Command::Digit, twoZeros}, {Command::Price, 0}, sells}, "2", 2 * 600}};
    TillFolder().Run([&](Till& till) {
        Serving clerk(till);
        int32_t total = 0;
        for (const auto& c : cases) {
            till.Do([&] { ProgramQuickKey(c.Steps); });
            clerk.Type(c.Typed);
            clerk.Post(Command::Macro, QuickKey);
            if (c.Total == 0) Expect(till, "too many for one line");
            // The bill isn't closed between the cases, so each one is measured by what it adds.
            total += c.Total;
            WaitFor(till, [&] { return clerk.Bill().RunningTotal == total; });
        }
    });
}

// A number followed by Price could change the line that is touched. The key means the item that it
// sells next, so the cappuccino keeps its 4,20 and the item is added for 5,00, which makes 9,20.
TEST(QuickKeys, SellAtTheirPriceThoughALineIsTouched) {
    static constexpr uint32_t secondHand = 104, five = 6, twoZeros = 11;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            AskForPriceOf(secondHand);
            ProgramQuickKey(
                {{Command::Digit, five}, {Command::Digit, twoZeros}, {Command::Price, 0}, {Command::Item, secondHand}});
        });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        clerk.TouchLine(0);
        clerk.Post(Command::Macro, QuickKey);
        WaitFor(till, "9,20");
    });
}

// Three bills show which number belongs to which step. A number typed by hand before the key is
// the note that the guest pays with, while digits within the key are the percentage of its
// discount.
TEST(QuickKeys, GiveTheirOwnDiscountAndTheChangeOfTheNoteTypedBefore) {
    static constexpr uint16_t happyHour = 11; // 20 %
    TillFolder().Run([](Till& till) {
        till.Do([] {
            ProgramQuickKey(
                {{Command::Subtotal, 0}, {Command::PercentDiscount, happyHour}, {Command::Document, Serving::Receipt}});
        });
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Subtotal); // the guest has asked
        clerk.Post(Command::Macro, QuickKey);
        // 20 % of 4,20 are 0,84, which leaves 3,36. The Subtotal was touched by hand already, and
        // the key's own one must not disturb that.
        WaitFor(till, ",36");
        clerk.Sell("Coffee", "Cappuccino");
        clerk.Type("50");
        // The decimal point makes the 50 a note of 50,00. Less 3,36 the change is 46,64; had the
        // 50 gone to the discount, this would be half price.
        till.TouchKey(Command::DecimalPoint);
        clerk.Post(Command::Macro, QuickKey);
        WaitFor(till, "46,64");
        till.Do([] { // a key that types 10 % itself
            constexpr uint32_t one = 2, zero = 1;
            ProgramQuickKey({{Command::Digit, one},
                             {Command::Digit, zero},
                             {Command::PercentDiscount, happyHour},
                             {Command::Document, Serving::Receipt}});
        });
        clerk.Sell("Coffee", "Cappuccino");
        clerk.Post(Command::Macro, QuickKey);
        // The typed 10 takes the place of the 20 % that are stored: 4,20 less 0,42 is 3,78.
        WaitFor(till, ",78");
        Books_Of(till).ExpectTotals({336, 336, 378});
    });
}

// Posts the request that an alarm for a macro makes, so no time has to pass. The change is the
// shop's and not the waiter's, and so it must work although the one signed on may not change the
// list.
TEST(TimedMacros, ChangeThePricesWhoeverIsSignedOn) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ProgramQuickKey({{Command::PriceList, 2}}); });
        Serving lea(till, "3333"); // she may change none
        till.Do([&] {
            Screen_Post(till.Records().Event, SameScreen, static_cast<uint8_t>(Command::PostedRequest), 0,
                        static_cast<uint16_t>(AlarmKind::Macro), QuickKey);
        });
        WaitFor(till, "Price List 2");
        // The same step by her own hand is refused, and the level stays at 1, which is list 2.
        lea.Post(Command::PriceList, 1);
        WaitFor(till, "Change PriceList");
        till.Answer(true);
        EXPECT_EQ(SystemData.PriceLevel, 1);
    });
}

// 120 pieces don't fit in one line. Both ways to give the number, before the item itself and with
// the Quantity key, must say so instead of selling a wrong number.
TEST(Winery, WhoSellsAPalletReadsThatItNeedsSeveralLines) {
    TillFolder().Run([](Till& till) {
        Serving clerk(till);
        for (const Command key : {Command::Item, Command::Quantity}) {
            clerk.Type("120");
            clerk.Post(key, 513);
            EXPECT_TRUE(till.Shows("too many for one line"));
            till.Answer(true);
        }
    });
}

} // namespace
