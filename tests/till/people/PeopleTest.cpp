// A manager programs waiters and cards.
#include "customers/staff/Attendance.h"
#include "customers/staff/WaiterPicker.h"
#include "data/cards/CardBalances.h"
#include "data/records/Cards.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "reports/stats/StatBatch.h"
#include "setup/people/WaiterChanges.h"
#include "setup/people/WaiterRightFields.h"
#include "till/CustomerDesk.h"
#include "till/SettingsHand.h"
#include "till/TableHand.h"
#include "zones/CardsZones.h"
#include "zones/IconPickerZones.h"
#include "zones/ListSelectionZones.h"
#include "zones/Screens.h"
#include "zones/WaiterProfilesZones.h"
#include "zones/WaitersZones.h"

namespace {

// Lets a manager program waiters, cards and their profiles on the settings screens and checks the
// stored records afterwards. ManagerAt logs in and opens a screen, SettingsHand fills in and saves
// the form, and StoredRecord reads the result through till.Do; steps already inside till.Do read
// with Stored instead. Several tests also change records directly, to play another till or to
// prepare an earlier state, so the order of steps is part of what they check. They lean on people
// a new TillFolder contains, such as Camille, the manager with number 1, Hugo with 2 and Tom with
// 4.
template<class R> R StoredRecord(Till& till, uint16_t n) {
    TableCursor<R> cursor;
    till.Do([&] { cursor.Read(n); });
    return cursor.Record;
}

// Login precedes the screen. A test that has to change the setup between these two steps makes the
// calls itself.
SettingsHand ManagerAt(Till& till, uint16_t screen) {
    SettingsHand hand(till);
    hand.LogIn();
    hand.GoTo(screen);
    return hand;
}

TEST(WaitersMenu, ANewWaiterSellsWithHisCode) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SettingsHand hand = ManagerAt(till, Screens::Waiters);
        hand.Open("Tom");
        hand.Type("NAME", "nadia");
        hand.Type("Code Or Key", "2222");
        EXPECT_TRUE(till.Shows("already assigned") && till.Shows("Hugo"));
        till.Answer(true);
        // Four backspaces remove the refused 2222. A new code holds when entered twice alike: 5687
        // and 5678 differ, so the entry starts again; EVA is alike both times but turned down;
        // 5678 twice is taken, as the login of the second run shows.
        till.Type("\b\b\b\b5687\r");
        till.Type("5678\r"); // he has mistyped one of them, unseen
        till.Type("EVA\r");  // the start page has no letters
        till.Type("EVA\r");
        till.Type("5678\r");
        till.Type("5678\r");
        // Tom is in training and lacks Finalize, so the two toggles end the one and grant the
        // other.
        hand.Toggle("Practice Sales Only");
        hand.Toggle("Finalize");
        hand.Picture("waiter");
        hand.Choose("VAT-Report", "Lock to ON");
        hand.Save();
        const auto nadia = StoredRecord<WaiterRecord>(till, 4);
        // The choice is kept as a number inside ReportMask: 2 moved up by 18 bits, which is
        // 524288. Comparing the whole mask also proves that its other bits are 0.
        EXPECT_TRUE(nadia.Finalize && !nadia.Training && nadia.ReportMask == 2u << 18);
    });
    folder.Run([](Till& till) {
        till.Type("5678\r");
        EXPECT_TRUE(till.Screen() == Screens::Sales && till.Shows("Nadia"));
    });
}

TEST(WaitersMenu, TheLastManagerAndEachCodeStayWhatTheyAre) {
    TillFolder().Run([](Till& till) {
        // Checks the message and then answers it, since an open box would stand in the way of the
        // next step.
        const auto isRefused = [&](const char* why) {
            EXPECT_TRUE(till.Shows(why)) << why;
            till.Answer(true);
        };
        SettingsHand hand = ManagerAt(till, Screens::Waiters);
        hand.Open("Camille");
        hand.Toggle("Manager");
        hand.Save();
        isRefused("needs a manager");
        // The refused form is left, and the stored record must still make Camille a manager: the
        // toggle did not get past Save.
        hand.Second();
        EXPECT_TRUE(StoredRecord<WaiterRecord>(till, 1).Manager);

        // A manager who is disabled counts only where there is no other.
        hand.Open("Hugo");
        hand.Toggle("Manager");
        hand.Toggle("Disabled");
        hand.Type("Code Or Key", "6");
        // The second entry confirms the code. Hugo, who is number 2, now holds 6, the code with
        // which a new waiter number 6 would start.
        till.Type("6\r");
        hand.Save();
        till.Do([] {
            EXPECT_TRUE(Waiter_IsShutOut(2, Stored<WaiterRecord>(2)));
            EXPECT_FALSE(Waiter_IsShutOut(1, Stored<WaiterRecord>(1)));
        });
        hand.Open("6"); // a new one, whose number is a colleague's code by now
        hand.Save();
        isRefused("already assigned");
        hand.Type("Code Or Key", "66");
        till.Type("66\r");
        hand.Save();
        EXPECT_EQ(StoredRecord<WaiterRecord>(till, 6).MenuSlots, 1u);

        // Erasing Camille would leave nobody but the disabled Hugo to manage, so number 1 remains
        // as a manager with code 1 and one menu slot.
        hand.Row("Camille");
        hand.Second();
        till.Answer(true);
        const auto first = StoredRecord<WaiterRecord>(till, 1);
        EXPECT_TRUE(first.Manager && first.MenuSlots == 1 && Text(first.KeyCode) == "1");
        till.Do([] { // or whoever types that code would manage beside him
            WaiterRecord hugo = Stored<WaiterRecord>(2);
            hugo.Disabled = 0;
            // The store has to succeed before the erasure, and && sees to that. With Hugo active
            // again, erasing number 1 takes its manager rights away.
            EXPECT_TRUE(MasterEdit<WaiterRecord>::Store(2, hugo) && Waiter_Erase(1));
            EXPECT_FALSE(Stored<WaiterRecord>(1).Manager);
        });
    });
}

TEST(WaitersMenu, WhoHasEndedHisTrainingMeanwhileSellsTruly) {
    constexpr uint16_t tom = 4;
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerAt(till, Screens::Waiters);
        hand.Open("Tom");
        hand.Toggle("Finalize");
        // The form is open with Finalize toggled but not saved, so this is still the stored state.
        // The assert makes sure that there is a training to end.
        const WaiterRecord before = StoredRecord<WaiterRecord>(till, tom);
        ASSERT_TRUE(before.Training);
        till.Do([=] { // at another till; and his handheld gives him a new code
            WaiterRecord next = before;
            next.Training = 0;
            // The literal has five characters, the last being the terminating zero, so whatever
            // stood behind the new code is cut off.
            std::ranges::copy("5678", next.KeyCode);
            EXPECT_TRUE(MasterEdit<WaiterRecord>::Store(tom, next));
        });
        hand.Save();
        // Save has to put just the field changed in the form onto the newer record. Writing the
        // form back whole would restore the training and the old code.
        const WaiterRecord now = StoredRecord<WaiterRecord>(till, tom);
        EXPECT_TRUE(!now.Training && now.Finalize != before.Finalize && Text(now.KeyCode) == "5678");
    });
}

TEST(WaitersMenu, WhoGetsAnErasedOnesNumberHasNeitherHisHoursNorHisCard) {
    constexpr uint16_t hugo = 2;
    TillFolder().Run([](Till& till) {
        // Hugo signs in and quits, which leaves an attendance entry for the query below to find.
        till.Type("2222\r");
        till.TouchKey(Command::LinkPage, FunctionPage);
        till.TouchKey(Command::Quit);
        till.Do([] {
            EXPECT_TRUE(Attendance_Step(ClockStep::Query, hugo, 1));
            CardRecord card{};
            card.Type = CardType::Waiter;
            Stringx("HUGO").CopyTo(card.Code, '\0');
            card.Holder = hugo;
            EXPECT_TRUE(MasterEdit<CardRecord>::Store(20, card));
            // Card 21 differs from 20 in its type alone. Both name holder 2, but here that is a
            // customer, so erasing the waiter must clear the holder of 20 and leave that of 21.
            card.Type = CardType::Fidelity; // of the customer with that number
            EXPECT_TRUE(MasterEdit<CardRecord>::Store(21, card));
            StatBatch sold;
            // This sale of 420 outlives the erasure. It is why the till speaks up when number 2 is
            // to be given out again.
            sold.Add(StatOf(hugo, WaiterItem::Sold), 1, 420);
            EXPECT_TRUE(sold.Commit(CSetupList::Of(false), 1));
        });
        SettingsHand hand = ManagerAt(till, Screens::Waiters);
        hand.Row("Hugo");
        hand.Second();
        till.Answer(true);
        till.Do([] {
            EXPECT_FALSE(CWaiterCursor().Read(hugo));
            EXPECT_FALSE(Attendance_Step(ClockStep::Query, hugo, 1));
            EXPECT_EQ(Stored<CardRecord>(20).Holder, 0);
            EXPECT_NE(Stored<CardRecord>(21).Holder, 0);
        });
        hand.Row("2");
        hand.Action();
        EXPECT_TRUE(till.Shows("sales of one who left")) << testing::PrintToString(till.Texts());
        till.Answer(true);
    });
}

TEST(WaitersMenu, WhoeverWorksServesTheTablesOfOneWhoHasLeft) {
    constexpr uint16_t hugo = 2;
    const auto isErased = [] { EXPECT_TRUE(Waiter_Erase(hugo)); };
    const auto isDisabled = [] {
        WaiterRecord waiter = Stored<WaiterRecord>(hugo);
        waiter.Disabled = 1;
        EXPECT_TRUE(Waiter_Store(hugo, waiter));
    };
    // The first element spells out the type, which settles that of the list; the braces then
    // convert the second lambda to it. Each way of leaving gets a new folder, as Hugo must be
    // there again.
    for (const std::function<void()>& leaves : {std::function<void()>(isErased), {isDisabled}}) {
        TillFolder().Run([&](Till& till) {
            till.Type("2222\r");
            Table_Order(till, 5, {"Noisette"});
            till.TouchKey(Command::LinkPage, FunctionPage);
            till.TouchKey(Command::Quit);
            // Hugo leaves after he has quit, with a Noisette of 210 still open on table 5. The
            // waiter with code 3333 must get that table with the same total.
            till.Do(leaves);
            till.Type("3333\r");
            Table_Touch(till, 5);
            EXPECT_TRUE(till.Shows("Table 5")) << testing::PrintToString(till.Texts());
            EXPECT_EQ(till.Records().Bill.RunningTotal, 210);
        });
    }
}

TEST(WaitersMenu, AKeyGoesFromOneWaiterToAnother) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        // Set after the login, so the manager has already entered when keys take the place of
        // codes.
        till.Do([] { SetupEdit()->LogonMode = Logon::OperatorKey; });
        hand.GoTo(Screens::Waiters);
        for (const char* name : {"Hugo", "Tom"}) {
            hand.Open(name);
            hand.Open("Code Or Key");
            till.PlaceKey("00001A2B3C4D");
            // For Tom the key is known as Hugo's, so a question comes first, and yes takes it from
            // Hugo. The std::string makes == compare the text; two char pointers would compare
            // addresses.
            if (name == std::string("Tom")) till.Answer(true);
            EXPECT_TRUE(till.Shows("is registered"));
            till.PlaceKey("");
            hand.Save();
        }
        // Without the key Hugo falls back to a code made of his number, 2.
        EXPECT_EQ(Text(StoredRecord<WaiterRecord>(till, 2).KeyCode), "2");
        const auto tom = StoredRecord<WaiterRecord>(till, 4);
        EXPECT_EQ(Text(tom.KeyCode), "00001A2B3C4D");
        // The seventh to tenth characters of 00001A2B3C4D, 2B3C, become the handheld password, not
        // the last four, which are 3C4D.
        EXPECT_EQ(Text(tom.HandheldPassword), "2B3C");
    });
}

TEST(WaitersMenu, AProfileReachesItsWaiters) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerAt(till, Screens::Waiters);
        hand.Row("Hugo");
        hand.Picture("waiters");
        till.TouchButton(WaitersZones::AsProfile);
        till.Answer(true);
        // A code belongs to one person, so the profile made from Hugo leaves it empty.
        EXPECT_TRUE(Text(StoredRecord<WaiterProfile>(till, 1).KeyCode).IsEmpty());
        hand.Open("Tom");
        hand.Choose("Waiter Profile", "Waiter Profile #1");
        // Once a profile is chosen, its rights can no longer be changed in Tom's own form.
        EXPECT_FALSE(hand.MayTouch("Finalize"));
        hand.Save();

        hand.GoTo(Screens::WaiterProfiles);
        hand.Open("Waiter Profile #1");
        hand.Toggle("Offer");
        hand.Save();
        auto tom = StoredRecord<WaiterRecord>(till, 4);
        // Saving the profile passes its rights on to Tom: Offer has just been added, Finalize and
        // the end of training come from Hugo, while 4444 remains Tom's own code.
        EXPECT_TRUE(tom.Offer && tom.Finalize && !tom.Training && Text(tom.KeyCode) == "4444");

        till.TouchButton(WaiterProfilesZones::AsProfile);
        EXPECT_TRUE(StoredRecord<WaiterProfile>(till, 2).Offer);

        // Number 3 has no profile yet, so the form starts from defaults, which are saved
        // unchanged.
        hand.Open("3");
        hand.Save();
        const auto made = StoredRecord<WaiterProfile>(till, 3);
        EXPECT_TRUE(made.MenuSlots && made.TrackKinds && made.DrawerMode) << "its waiters can sell";

        hand.Row("Waiter Profile #1");
        hand.Second();
        till.Answer(true);
        tom = StoredRecord<WaiterRecord>(till, 4);
        // Erasing the profile undoes the link, leaving Profile at 0, but Tom keeps the rights it
        // gave him.
        EXPECT_TRUE(tom.Offer && tom.Profile == 0);
    });
}

TEST(WaitersMenu, APhotoComesFromAStick) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerAt(till, Screens::Waiters);
        hand.Open("Hugo");
        PlugInAPhoto(till, "WAITER");
        till.TouchButton(WaitersZones::NewPhoto);
        till.Touch(IconPickerZones::Slot);
        hand.Picture("waiter-photo");
        // No Save comes before either check: the picture is written when picked, 130 pixels wide,
        // and deleted when NoPhoto is touched.
        EXPECT_EQ(CImage(Waiter_PhotoFile(2)).Width(), 130);
        till.TouchButton(WaitersZones::NoPhoto);
        EXPECT_FALSE(File_Exists(Waiter_PhotoFile(2)));
    });
}

TEST(WaitersMenu, PaperShowsNoCode) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CWaiterCursor camille;
            camille.Read(1);
            const auto lines = Waiter_PrintSettings(camille);
            ASSERT_EQ(lines.size(), 31u);
            EXPECT_EQ(lines[0], "NAME                 : (1) Camille");
            EXPECT_EQ(lines[1], "Code Or Key          : ***");
            // The leading :: is needed because GoogleTest's Test class has a member called Setup,
            // which would hide the global function inside a test body.
            EXPECT_TRUE(Waiters_PrintSettings(::Setup().TicketPrinter));
        });
    });
}

TEST(CardsMenu, ACardIsFoundAtTheReaderChangedAndErased) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerAt(till, Screens::Cards);
        hand.Picture("cards");
        // On the list a scanned code opens its card. Inside the form it is offered as the new code
        // instead, so 07002022, which another card has, is refused and 9090 is taken.
        till.Type("$70010011\r");
        EXPECT_EQ(hand.ValueOf("Customer-Waiter"), "Berger Paul");
        till.Type("$07002022\r");
        EXPECT_TRUE(till.Shows("has this code"));
        till.Answer(true);
        EXPECT_EQ(hand.ValueOf("ID CARD"), "70010011");
        till.Type("$9090\r");
        till.TouchButton(CardsZones::FindHolder);
        till.Type("moreau\r");
        till.TouchText("Atelier Moreau");
        till.TouchButton(ListSelectionZones::Ok);
        hand.Picture("card");
        hand.Save();
        const auto card = StoredRecord<CardRecord>(till, 11);
        EXPECT_TRUE(Text(card.Code) == "9090" && card.Holder == 11);

        till.TouchButton(CardsZones::ByCode);
        // Part of a code is enough: 909 keeps 9090 in the list and drops 07002022.
        till.Type("$909\r"); // scanned
        EXPECT_FALSE(till.Shows("07002022"));
        // The points are put on just before the erasure, which takes two yes answers. Afterwards
        // neither card nor points may remain, and value_or also accepts that there is no balance
        // at all.
        till.Do([] { Card_AddPoints(11, 5); });
        hand.Row("9090");
        hand.Second();
        till.Answer(true);
        till.Answer(true);
        till.Do([] {
            EXPECT_TRUE(!CCardCursor().Read(11) && Card_Balance(11).value_or(CardBalance{}).Points == 0);
            Card_AddPoints(12, 5);
            // Erasing the record directly goes past the screen's own steps. The fidelity card then
            // made under number 12 must start with 0 points, not with these 5.
            EXPECT_TRUE(MasterEdit<CardRecord>::Erase(12)); // as when all master data are erased
        });
        till.TouchButton(CardsZones::NoFilter);
        hand.Open("12");
        hand.Choose("Type", "Fidelity");
        hand.Save();
        till.Do([] {
            const auto balance = Card_Balance(12);
            EXPECT_TRUE(balance && balance->Points == 0);
            // Money on an erased card is treated otherwise than points: it must neither vanish nor
            // pass to a new card. The new one is therefore looked up by its code and has 0, while
            // number 12 still has 5000.
            Card_Book(12, {CardOperation::Reload, 5000, 1, 1});
            EXPECT_TRUE(MasterEdit<CardRecord>::Erase(12));
        });
        hand.Open("12");
        hand.Type("ID CARD", "1212");
        hand.Choose("Type", "Cash Less");
        hand.Save();
        till.Do([] {
            CCardCursor card;
            const uint16_t number = card.FindByCode("1212");
            EXPECT_TRUE(number && Card_Balance(number)->Amount == 0);
            EXPECT_EQ(Card_MoneyLeft(12), 5000) << "the lost card's money";
        });
        hand.Open("1212");
        till.Type("$1313\r");
        // Balance would leave the form with 1313 unsaved, hence the question. Yes stores the code
        // and goes on to the card menu.
        till.TouchButton(CardsZones::Balance);
        EXPECT_TRUE(till.Shows("Save the changes ?"));
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::CardMenu);
        till.Do([] { EXPECT_NE(CCardCursor().FindByCode("1313"), 0); });
    });
}

TEST(CardsMenu, AProfileReachesItsCards) {
    TillFolder().Run([](Till& till) {
        SettingsHand hand = ManagerAt(till, Screens::Cards);
        till.Do([] {
            CCardCursor card;
            card.Read(12);
            card.Record.Profile = 7;
            card.Write();
        });
        hand.GoTo(Screens::CardProfiles);
        // 140 + 6 * 22 + 10 = 282 falls into the seventh row, the profile to which card 12 was
        // tied above.
        till.TouchAt({200, 140 + 6 * 22 + 10});
        hand.Action();
        hand.Type("Profile", "friends");
        hand.Choose("Rank", "Gold");
        hand.Save();
        // Gold is stored as rank 3 and reaches card 12 by saving the profile, without opening the
        // card. Card 11 serves as the comparison and stays at 0.
        EXPECT_EQ(StoredRecord<CardRecord>(till, 12).Rank, 3);
        EXPECT_EQ(StoredRecord<CardRecord>(till, 11).Rank, 0);
    });
}

} // namespace
