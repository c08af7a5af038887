// Items are programmed at a till that is not the server.
#include "till/link/Staff.h"

#include "bill/stock/StockControl.h"
#include "data/items/Composition.h"
#include "data/items/ItemFields.h"
#include "data/records/Texts.h"
#include "sale/table/SplitOff.h"
#include "setup/items/ItemExtras.h"
#include "setup/items/editor/PluEditScreen.h"
#include "till/Serving.h"
#include "till/SettingsHand.h"
#include "till/Technician.h"
#include "zones/ItemProgrammingZones.h"
#include "zones/MenuCompositionZones.h"
#include "zones/SplitKeys.h"

namespace {

// These are record numbers in the item table. Staff::Noisette and Staff::Cappuccino are amounts on
// a bill: item 103 costs 210 until a test changes its price.
constexpr uint16_t NoisetteItem = 103, CappuccinoItem = 105;

// Needs the item programming screen with the item in sight. KnowsNoisette looks for what is typed
// here (price 275, stock 12, a note and the code), so a value changed here must be changed there
// too. The threshold of 1 that it also expects is not typed here.
void ChangeNoisette(Till& till) {
    till.TouchText("Noisette");
    till.TouchButton(ItemField::Prices);
    till.Type("275\r");
    till.TouchButton(static_cast<uint16_t>(ItemPage::Stock));
    till.TouchButton(ItemField::StockMode);
    till.TouchText("Tills + Handhelds");
    till.TouchButton(ItemField::StockQuantity);
    till.Type("12\r");
    till.TouchButton(static_cast<uint16_t>(ItemPage::Notes));
    till.TouchAt({600, 220});
    // Two lines go in one after the other without a touch between them: first the note, then the
    // code by which KnowsNoisette finds the item again. The question that follows is answered
    // before Save is touched.
    till.Type("Home made\r");
    till.Type("3017620422003\r");
    till.Answer(true);
    till.TouchButton(ItemButton::Save);
}

// The type is set to combo before the parts are opened, since the composition screen asserted
// below is the one for combos. A failed ASSERT leaves this function alone; the caller goes on and
// then waits in vain for the breakfast.
void MakeBreakfast(Till& till) {
    till.TouchText("Hot drinks");
    till.TouchButton(ItemButton::New);
    till.Type("breakfast\r");
    till.TouchButton(ItemButton::Type);
    till.TouchText("Combo");
    till.TouchButton(ItemButton::Parts);
    ASSERT_EQ(till.Screen(), Screens::ComboComposition);
    till.TouchText("Cappuccino");
    till.TouchButton(MenuCompositionZones::Add);
    till.TouchButton(MenuCompositionZones::LevelName);
    till.Type("juice\r");
    till.TouchButton(MenuCompositionZones::Save);
}

// Reads the records of the till it runs on, so it belongs inside Until or Do of that till. The
// order of the conditions matters: the note is looked up by the index in the item record read just
// before.
bool KnowsNoisette() {
    CPluCursor item;
    CNoteCursor note;
    const StockEntry stock = Stock().GetLevel(NoisetteItem);
    return item.Read(NoisetteItem) && item.Record.Prices[0] == 275 && note.Read(item.Record.NoteIndex) &&
           PluEdit_FindItemByCode("3017620422003") == NoisetteItem && stock.Level == 12 && stock.Threshold == 1;
}

// The number of the new item is not known here, so the combo is searched by the name typed in
// MakeBreakfast. While it has not arrived nothing is read into the cursor, and the check of the
// type has to end the call.
bool KnowsBreakfast() {
    CPluCursor combo;
    for (const auto& item : Table<PluRecord>())
        if (Text(item.Record.Description) == "breakfast") combo.Read(item.Number);
    if (combo.Record.Type != PluType::ComboMenu) return false;
    const Composition parts = Composition_Read(combo);
    // The parts are compared first: with an empty composition the expression ends there, before
    // the first level is looked at.
    return parts.Parts() == std::vector<Component>{{CappuccinoItem}} && parts.Levels[0].Name == "juice";
}

// The client does the programming and the server has to learn of it. The stock then goes the same
// way: the 5 typed as a quantity is a delivery added to the 12 from ChangeNoisette, which makes 17
// on both tills.
TEST(TwoTills, ItemsAndTheirStockAreProgrammedAtAClient) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        for (const uint16_t screen : {Screens::ItemMenu, Screens::ItemProgramming}) hand.GoTo(screen);
        ChangeNoisette(till);
        MakeBreakfast(till);
    });
    // The client is asked too, for what it has sent must also stand in its own records. Until asks
    // again and again, as the changes take a while to cross the link.
    for (TillProcess* till : {&shop.Server, &shop.Client}) {
        till->Until([] { return KnowsNoisette(); });
        till->Until([] { return KnowsBreakfast(); });
    }
    shop.Client.Do([](Till& till) {
        till.Touch(ItemProgrammingZones::Exit);
        SettingsHand hand(till);
        // Leaving the programming may end at the start screen, and then the log-in is needed again
        // before the menu can be reached.
        if (till.Screen() == Screens::Start) hand.LogIn();
        for (const uint16_t screen : {Screens::ItemMenu, Screens::StockLevels}) hand.GoTo(screen);
        hand.Open("Noisette");
        hand.Type("Stock Qty", "5");
        hand.Save();
        EXPECT_TRUE(till.Shows("17"));
    });
    shop.Server.Until([] { return Stock().GetLevel(NoisetteItem).Level == 17; });
}

// The client opens the item at 20 and keeps it open while the server sells one. Its 6 must be
// added to the 19 that are left, which gives 25; adding them to the 20 it had read would give 26
// and bring back a piece that is sold.
TEST(TwoTills, ADeliveryIsAddedToWhatTheServersFiscalPrinterHasLeft) {
    constexpr int16_t before = 20;
    LinkedTills shop;
    // The port named here is the one the printer record below refers to with Port = 5, so the two
    // must change together.
    std::ofstream(shop.Server.Folder.Root + "/host/ports.txt", std::ios::app) << "COM5 fiscal.prn\n";
    shop.Server.Do([] {
        CPrinterCursor printer;
        EXPECT_TRUE(printer.Read(FirstDocumentPrinter));
        printer.Record.Type = PrinterType::FiscalA;
        printer.Record.Port = 5;
        EXPECT_TRUE(printer.Write());
    });
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, before); });
    shop.Client.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        for (const uint16_t screen : {Screens::ItemMenu, Screens::StockLevels}) hand.GoTo(screen);
        hand.Open("Noisette");
    });
    Staff::SignOn(shop.Server, Staff::Waitress);
    shop.Server.Do([](Till& till) {
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, Staff::Receipt);
    });
    // The delivery may be typed only after the sale has reached the client, or the two changes
    // would not be in the order that is tried here.
    shop.Client.Until([] { return Stock().GetLevel(NoisetteItem).Level == before - 1; });
    shop.Client.Do([](Till& till) {
        SettingsHand hand(till);
        hand.Type("Stock Qty", "6");
        hand.Save();
    });
    shop.Server.Until([] { return Stock().GetLevel(NoisetteItem).Level == before - 1 + 6; });
}

// The first half shows a piece held by an open bill and released when its line is cleared. The
// second counts again from 2 and looks at a table the server has already stored, where the same
// piece must not be taken off twice.
TEST(TwoTills, APieceThatAGuestLeavesAtOneCanBeSoldAtTheOther) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, 1); });
    shop.Server.Do([](Till& till) {
        Serving waiter(till);
        for (const char* item : {"Noisette", "Cappuccino"}) waiter.Sell("Coffee", item);
    });
    shop.Client.Do([] {
        // The expectation below looks once, so the stock is fetched first. Further down Until
        // repeats the question instead.
        Stock_Fetch();
        EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 0);
    });
    shop.Server.Do([](Till& till) {
        till.TouchAt(Staff::FirstLine);
        till.TouchKey(Command::Clear);
    });
    shop.Client.Until([] { return Stock().GetLevel(NoisetteItem).Available == 1; });

    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, 2); });
    Staff::SignOn(shop.Client, Staff::Waitress);
    Staff::Order(shop.Client, Staff::Table4, "Noisette");
    Staff::BothSee(shop, Staff::Table4, Staff::Noisette);
    shop.Client.Do([](Till& till) {
        Staff::OpenTable(till, Staff::Table4);
        till.Do([&] {
            // Of 2 pieces the stored table has 1, which leaves 1. If the open bill were held on
            // top of what the server counts, 0 would be left.
            Bill_HoldStock(till.Records().Bill); // as each menu does
            EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 1) << "the server counts what the table has";
        });
        till.TouchAt(Staff::FirstLine);
        // The line goes from 1 to 2. The server counts the first piece and the till holds the
        // added one, so 2 - 1 - 1 leaves 0.
        till.TouchDigits("2");
        till.TouchKey(Command::Quantity);
        till.TouchKey(Command::Done);
        till.Do([&] {
            Bill_HoldStock(till.Records().Bill);
            EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 0) << "but not yet what is added to it here";
        });
    });
}

// The piece was already ordered and sent, so taking its line off has to give it back, not just
// drop what was in hand.
TEST(TwoTills, TheLastPieceOfAnOrderThatIsGivenUpCanBeSoldAgain) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, 1); });
    Staff::SignOn(shop.Client, Staff::Waitress);
    Staff::Order(shop.Client, Staff::Table4, "Noisette");
    shop.Client.Do([](Till& till) {
        Staff::OpenTable(till, Staff::Table4);
        till.TouchText("Cappuccino");
        // The bill has two lines, the ordered Noisette and the new Cappuccino, hence two rounds at
        // the same place.
        for (int line = 0; line < 2; line++) {
            till.TouchAt(Staff::FirstLine);
            till.TouchKey(Command::Clear);
        }
    });
    shop.Client.Until([] { return Stock().GetLevel(NoisetteItem).Available == 1; });
}

// The one piece is on the client's bill but not yet sent when the cable goes. It must stay held
// after the new log-on and also after the server's till has taken it and the client's order is
// refused.
TEST(TwoTills, WhatAClientHasInHandIsHeldThereUntilItsServerTakesIt) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, 1); });
    Staff::SignOn(shop.Client, Staff::Waitress);
    shop.Client.Do([](Till& till) {
        Staff::OpenTable(till, Staff::Table4);
        till.TouchText("Noisette");
    });
    // Pulls the cable and puts it back in. WaitForLink then makes sure that the server answers
    // before the stock is looked at.
    for (const bool isOut : {true, false}) shop.Unplug(isOut);
    Staff::WaitForLink(shop.Client);
    shop.Client.Do([] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 0) << "after a new log-on"; });
    Staff::SignOn(shop.Server, Staff::Manager);
    shop.Server.Do([](Till& till) { till.TouchText("Noisette"); });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.HasBox()) << "it would be sold twice";
        till.Answer(true);
        till.Do([] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 0) << "after a refusal"; });
    });
}

// The receipt form has its printing switched off here, and the stock has to be checked all the
// same. The client has 2 of 2 on its bill, the server sells 1, and the client's receipt for 2 is
// refused with 1 left.
TEST(TwoTills, TheLastPieceIsNotSoldTwiceWithoutPaperEither) {
    LinkedTills shop;
    Staff::SellWithoutPaper(shop);
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, 2); });
    Staff::SignOn(shop.Client, Staff::Waitress);
    Staff::SignOn(shop.Server, Staff::Manager);
    shop.Client.Do([](Till& till) {
        till.TouchDigits("2");
        till.TouchText("Noisette");
    });
    shop.Server.Do([](Till& till) {
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, Staff::Receipt);
    });
    shop.Client.Until([] { return Stock().GetLevel(NoisetteItem).Level == 1; });
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Document, Staff::Receipt);
        EXPECT_TRUE(till.Shows("Not enough"));
        till.Answer(true);
        // The refused bill stays open and can be corrected: one piece is what is left, so the
        // second try goes through without a message.
        Serving(till, "").ChangeLine(0, "1");
        till.TouchKey(Command::Document, Staff::Receipt);
        EXPECT_FALSE(till.HasBox());
    });
}

// The client's table has 1 of 2 pieces and raises its line to 2, while the server's till orders
// the other for table 5. Together that would be 3 of 2, so Done is refused. Back at 1 the line
// asks for nothing new and passes.
TEST(TwoTills, APieceThatIsAddedToALineIsNotSoldTwice) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, 2); });
    Staff::SignOn(shop.Client, Staff::Waitress);
    Staff::SignOn(shop.Server, Staff::Manager);
    Staff::Order(shop.Client, Staff::Table4, "Noisette");
    Staff::BothSee(shop, Staff::Table4, Staff::Noisette);
    shop.Client.Do([](Till& till) {
        Staff::OpenTable(till, Staff::Table4);
        Serving(till, "").ChangeLine(0, "2");
    });
    Staff::Order(shop.Server, Staff::Table5, "Noisette");
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::Done);
        EXPECT_TRUE(till.Shows("Not enough"));
        till.Answer(true);
        Serving(till, "").ChangeLine(0, "1");
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
}

// Two of three pieces are split into halves for two guests. Each pays 420 / 2 = 210, and 3 - 2 = 1
// must be left for sale: neither the portions nor the stored table may go on holding pieces once
// they are paid.
TEST(TwoTills, NobodyHoldsWhatGuestsWhoShareItHavePaid) {
    LinkedTills shop;
    for (TillProcess* till : {&shop.Server, &shop.Client}) till->Do([] { CountStock(NoisetteItem, 3); });
    shop.Client.Do([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("4");
        waiter.Sell("Coffee", "Noisette", "2");
        till.TouchKey(Command::Done);
        waiter.OpenTable("4");
        till.TouchKey(Command::Store);
        waiter.TouchLine(0);
        waiter.Type("2");
        till.TouchButton(SplitKeys::Portions);
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchKey(Command::LinkPage);
        waiter.Type("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
    });
    shop.Server.Do([](Till& till) {
        Books_Of(till).ExpectTotals({Staff::Noisette, Staff::Noisette});
        till.Do([] { EXPECT_EQ(Stock().GetLevel(NoisetteItem).Available, 1); });
    });
}

} // namespace
