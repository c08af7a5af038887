// Texts, groups, menus, macros and the kinds of bill, as a manager programs them.
#include "platform/Paths.h"
#include "till/SettingsHand.h"

#include "bill/SpareRoom.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/records/Cooks.h"
#include "data/records/Currencies.h"
#include "data/records/DocumentRanges.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Groups.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/records/Notes.h"
#include "data/records/Texts.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetupStore.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/Nf525.h"
#include "gui/screen/Screen.h"
#include "journal/store/Maintenance.h"
#include "reports/form/Section.h"
#include "reports/run/SectionEntries.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "till/Books.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "zones/DayMenusZones.h"
#include "zones/GroupsZones.h"
#include "zones/IconPickerZones.h"
#include "zones/PriceRangesZones.h"
#include "zones/PrintListsZones.h"
#include "zones/Screens.h"
#include "zones/SectionLocksZones.h"
#include "zones/TimeRangesZones.h"
#include "zones/TrackSetupsZones.h"

#include <fstream>

namespace {

// One row of the table: where to type, what to type, and how to read the result back. Found is a
// function because the record must be read after the restart, not when the table is built.
struct TypedValue {
    uint16_t Screen;
    const char *Row, *Field; // no row: the screen is one list of fields
    std::function<Stringx()> Found;
    // Expected takes over Typed unless it is given. A case needs both just where the record holds
    // another form, as the rate typed "1.25" and stored as 1250.
    const char *Typed = "Something new", *Expected = Typed;
};

// The table is walked twice: the first till types every case in, and a second one on the same
// folder reads them all back. A value that lived just in memory would fail in the second walk.
TEST(ShopSettings, WhatIsTypedIsThereAfterARestart) {
    const TypedValue cases[] = {
        {Screens::Notes, "2", "N#2", [] { return Text(Stored<NoteRecord>(2).Lines[1]); }},
        {Screens::HeaderFooter, "16", "Text", [] { return Text(Stored<HeaderFooterRecord>(16).Text); }},
        {Screens::Menus, "Lunch", "Enable at", [] { return Stringx(int{Stored<MenuRecord>(1).StartTime}); }, "1130"},
        {Screens::TextRows, "4", "Text Row # 5", [] { return Text(Stored<TextRowsRecord>(4).Lines[4]); }},
        {Screens::Currencies, "1", "Change", [] { return Stringx(long{Stored<CurrencyRecord>(1).Rate}); }, "1.25",
         "1250"},
        {Screens::DayMenus, "Menu 2", "Price 6", [] { return Stringx(int{Stored<DayMenuRecord>(2).Prices[5]}); },
         "1990"},
        {Screens::DayMenus, "Menu 3", "Price 1",
         [] {
             const auto made = Stored<DayMenuRecord>(3);
             // The price is typed as Price 1 but read from the second place of Prices, so it must
             // have been copied there. Without FixedPrice the result is 0, which can't equal 1850.
             return Stringx(made.FixedPrice ? int{made.Prices[1]} : 0); // it costs that in all rooms
         },
         "1850"},
        {Screens::DocumentRanges, "34", "Label", [] { return Text(Stored<DocRangeRecord>(34).Label); }},
        {Screens::RefundReasons, "18", "Text", [] { return Text(Stored<RefundReasonRecord>(18).Text); }},
        {Screens::DrawerLabels, nullptr, "Text #15", [] { return DrawerTextLabel_Get(15); }},
        {Screens::RoomNames, nullptr, "# 24", [] { return Text(Stored<RoomNameTable>(1).Names[23]); }},
    };
    TillFolder folder;
    SettingsHand::On(folder, Screens::Instructions, [&](Till& till, SettingsHand& hand) {
        // The typed text is added to what the row holds, so the record must read "Bleu froid"
        // after the restart.
        hand.Type("Bleu", " froid");
        hand.Exit();
        for (const TypedValue& one : cases) {
            if (one.Screen == Screens::TextRows) hand.GoTo(Screens::Navigation);
            hand.GoTo(one.Screen);
            // Cases without a row have no record to open, and so none to save below. Their fields
            // are stored when the screen is left.
            if (one.Row) hand.Open(one.Row);
            hand.Type(one.Field, one.Typed);
            hand.Picture("screen" + std::to_string(till.Screen()));
            if (one.Row) hand.Save();
            hand.Exit();
        }
    });
    folder.Run([&](Till&) {
        EXPECT_EQ(Text(Stored<CookRecord>(1).Text), "Bleu froid");
        // The screen number goes into the message, because one loop checks all cases and the line
        // alone wouldn't tell which one failed.
        for (const TypedValue& one : cases) EXPECT_EQ(one.Found().View(), one.Expected) << "screen " << one.Screen;
        EXPECT_EQ(Stored<TrackSetupRecord>(1).Rooms[2], 24) << "a new room has tables";
    });
}

TEST(PrintLists, ItemsComeUnderTheirKitchenPrinter) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::PrintLists, [](Till& till, SettingsHand& hand) {
        hand.Picture("print-lists");
        for (uint8_t entry = 0; entry < 4; entry++) till.Touch(PrintListsZones::Entry + entry);
        EXPECT_FALSE(till.HasBox());
        std::string paper;
        // All sheets are joined into one text, so that the order can be checked without knowing on
        // which sheet a heading stands.
        for (const std::string& sheet : Books_Of(till).Receipts) paper += sheet;
        EXPECT_LT(paper.find("Kitchen"), paper.find(" Bar\n"));
        EXPECT_LT(paper.find(" Bar\n"), paper.find("Cappuccino"));
        // A text that isn't found gives npos, the largest value, so this line alone would pass
        // without "NO KP". The next one catches that, since a search starting at npos finds
        // nothing.
        EXPECT_LT(paper.find("Cappuccino"), paper.find("NO KP"));
        // The search starts at the heading "NO KP", so a Camille printed earlier under a printer
        // doesn't count.
        EXPECT_NE(paper.find("Camille", paper.find("NO KP")), paper.npos);
        // The stream is a temporary that closes at the end of this statement, so the printer's
        // error is on disk before the first list is asked for.
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "mark error";
        for (uint8_t entry = 0; entry < 4; entry++) {
            till.Touch(PrintListsZones::Entry + entry);
            EXPECT_TRUE(till.HasBox()) << "the list may not be whole";
            till.Answer(true);
        }
        till.Touch(PrintListsZones::Back);
        EXPECT_EQ(till.Screen(), Screens::Navigation);
    });
}

TEST(DayMenusMenu, TakesAnItemThatIsProgrammedFromItsList) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::DayMenus, [](Till& till, SettingsHand& hand) {
        hand.Open("Menu 2");
        hand.Open("#1");
        hand.Row("Cappuccino");
        // Leaves the day menu half edited for the screen of the item and comes back by saving
        // there. The menu must still be open then, and its first row must already show the item's
        // new name.
        till.Touch(DayMenusZones::EditItem);
        hand.Type("Description", "Cappuccino XL");
        hand.Save();
        EXPECT_EQ(till.Screen(), Screens::DayMenus);
        EXPECT_EQ(hand.ValueOf("#1"), "Cappuccino XL");
        hand.Picture("day-menu");
        hand.Save();
        // Read after the menu's own save: the choice made before the detour must be in the record,
        // not just on the screen.
        EXPECT_NE(+Stored<DayMenuRecord>(2).Items[0], 0);
        EXPECT_NE(Stored<DayMenuRecord>(2).Group, 0) << "in whose report it stands";
        hand.Exit();
        EXPECT_EQ(till.Screen(), Screens::Navigation);
    });
}

TEST(ReportSetup, SectionsAreLockedAndGroupsOfTillsGetTheirFolders) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::SectionLocks, [](Till& till, SettingsHand& hand) {
        // The screen is left and entered again around the change of Server, so that it is built
        // for a server when the groups of tills are touched.
        hand.Exit();
        till.Do([] { SetupEdit()->Server = 1; }); // only a server has groups of tills
        hand.GoTo(Screens::SectionLocks);
        // The title comes from entry 6 of the same table whose lock is read after the restart, so
        // the test doesn't depend on how the section is called.
        hand.Choose(ReportTitle_OnScreen(ChoosableSections[6].Title).View(), "Lock to ON");
        hand.Picture("section-locks");
        till.TouchButton(SectionLocksZones::Aggregates);
        hand.Open("3");
        hand.Type("NAME", "Terrace");
        hand.Toggle("POS # 2");
        hand.Picture("aggregates");
        hand.Save();
        hand.Exit();
        EXPECT_EQ(till.Screen(), Screens::SectionLocks);
    });
    folder.Run([](Till&) {
        EXPECT_EQ(SectionLock_Of(6), SectionLock::On);
        const CSetupList shop = CSetupList::Of(false, StatSite::Shop);
        // The whole list is compared: the shop's own folder first, then that of group 3. Groups
        // that were given no tills must not add a folder.
        EXPECT_EQ(shop.AllFolders(), (std::vector{shop.Folder, shop.GroupFolder(3)}));
        // Each till has one bit, counted from till 1 at the lowest, so POS # 2 alone gives 2.
        EXPECT_EQ(+Stored<ReportAggregateRecord>(3).TerminalMask, 2u);
    });
}

TEST(GroupsMenu, CopiesAGridAndMakesTheHandheldsMenuAnew) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Groups, [](Till& till, SettingsHand& hand) {
        hand.Open("1");
        hand.Choose("Back Color Menu No.2", "ORANGE");
        hand.Row("Grid Menu No.1");
        // Copies the grid of the first menu to the others. The last place, Grids[7], is compared
        // with Grids[0] below to see that the copy went all the way.
        till.TouchButton(GroupsZones::AllMenus);
        hand.Row("Grid Menu No.1");
        till.TouchButton(GroupsZones::Picture);
        till.Touch(IconPickerZones::Slot + 7);
        hand.Row("Back Color Menu No.2");
        hand.Picture("groups");
        hand.Row("Back Color Menu No.2");
        hand.Save();
        hand.Exit();
        const GroupRecord group = Stored<GroupRecord>(1);
        // Menu No.2 is at index 1, as the array counts from 0. The picture is stored by its place,
        // so slot 7 on the first page gives 7.
        EXPECT_EQ(std::tuple(+group.BackColours[1], +group.HandheldPicture), std::tuple(3, 7));
        EXPECT_EQ(+group.Grids[7], +group.Grids[0]);
        EXPECT_NE(+group.ItemCount, 0);
        EXPECT_TRUE(SystemData_GetStatusBits() & SalesPages);
        const Path page = DataFolder(DataFolders::Import) + "\\HXU_PIKO.HZQ";
        // The division drops the remainder: 177 * 224 is 39648, which makes 77 whole blocks of
        // 512, and with two more that is 79 * 532 = 42028 bytes.
        EXPECT_EQ(File_GetSize(page), (177 * 224 / 512 + 2) * 532);
        // Erased so that finding it again below proves that a change of the name alone has written
        // it anew.
        File_Delete(page);
        hand.GoTo(Screens::Groups);
        hand.Open("1");
        hand.Type("DESCRIPTION", "Hot drinks");
        hand.Save();
        hand.Exit();
        EXPECT_TRUE(File_Exists(page)) << "it has the name, too";
    });
}

// Records a step with a number, one with a text and one without an argument. The record is checked
// slot by slot, and the screen must then show the text again from those slots.
TEST(MacrosMenu, RecordsStepsWithAndWithoutArguments) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Macros, [](Till& till, SettingsHand& hand) {
        hand.Open("1");
        hand.Open("Cmd1");
        hand.Open("TRACK");
        hand.Open("Take-away");
        till.Type("12\r");
        hand.Second();
        till.Type("no salt\r");
        hand.Open("SUBTOTAL");
        hand.Picture("macro-commands");
        hand.Save();
        const MacroRecord macro = Stored<MacroRecord>(1);
        EXPECT_EQ(+macro.SlotCount, 5);
        // The argument packs two values: the kind of track in the upper 16 bits and its number in
        // the lower ones. Take-away is 1 and the typed 12 is 0xC, which gives 0x1000C.
        EXPECT_EQ(+macro.Steps[0].Argument, 0x1000Cu);
        // A step can fill more than one slot. The track is in slot 0 and the subtotal in slot 4,
        // so what was entered between them takes the slots 1 to 3.
        EXPECT_EQ(macro.Steps[4].Code, Command::Subtotal);
        hand.Action();
        hand.Picture("macro");
        EXPECT_EQ(hand.ValueOf("Cmd3"), "no salt");
    });
}

TEST(TrackSetupMenu, KeepsCountersAndButtonsBesideTheRecordAndACopyOfIt) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::TrackSetups, [](Till& till, SettingsHand& hand) {
        hand.Open("Take-away");
        hand.Picture("tracks");
        // Changes the number while the record is open on the screen. Saving must keep this 41, as
        // that field wasn't edited, and still write the typed 300.
        till.Do([] { SystemData_SetNumber(1, 41); }); // another waiter opens one meanwhile
        hand.Type("Counter x Order", "300");
        hand.Open("Quick Key 2");
        hand.Toggle("Button Enabled");
        hand.Type("Text", "Waiting");
        hand.Second();
        hand.Save();
        EXPECT_EQ(std::pair(+SystemData_GetNumber(1), SystemData_GetOrderCounter(1)), std::pair(41, 300u));
        // Both arguments count from 0: Take-away is record 2 and so kind 1, and Quick Key 2 is
        // button 1.
        EXPECT_EQ(QuickButton_Label(1, 1), "Waiting");

        hand.Open("7");
        hand.Type("Track ID Value", "1025");
        hand.Save();
        // The track number of this kind is kept in the system data rather than in the record, so
        // it is read from there.
        EXPECT_EQ(SystemData_GetNumber(HotelKind), 1025);
        // Erases the record after it was saved. The next start must bring it back with its button
        // still on, which can only come from the copy.
        till.Do([] { Table_Erase<TrackSetupRecord>(2); });
    });
    folder.Run([](Till& till) {
        EXPECT_TRUE(Stored<TrackSetupRecord>(2).QuickButtons[1].On);
        till.Type("1234\r");
        till.Do([&] { // as the key that the plan of take-aways has for it
            auto setup = Stored<TrackSetupRecord>(2);
            setup.QuickButtons[1].Goto = 1;
            EXPECT_TRUE(TrackSetup_Store(2, setup));
            Screen_Post(till.Records().Event, SameScreen, static_cast<uint8_t>(Command::LinkPage), 0, 0, 0x1E002);
        });
        EXPECT_EQ(till.Screen(), Screens::OpenTracks);
        EXPECT_EQ(+till.Records().Event.TrackKind, 1);
    });
}

// A table is ordered for twice and then paid, and the total must be halved once, however often the
// bill is taken up again. The second part turns the linked record into something that isn't a
// discount.
TEST(TrackSetupMenu, TheDiscountOfAKindIsGivenOnceWhoeverBeganTheBill) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            auto setup = Stored<TrackSetupRecord>(1);
            setup.DiscountSurcharge = 12; // half the price
            EXPECT_TRUE(TrackSetup_Store(1, setup));
        });
        till.Type("1234\r");
        Table_Order(till, 7, {"Café crème"});
        EXPECT_EQ(Table_Total(till, 7), 190);
        Table_Order(till, 7, {"Café crème"});
        // Two coffees cost 760 and half of that is 380. Giving the discount again on the earlier
        // half would make the total smaller.
        EXPECT_EQ(Table_Total(till, 7), 380);
        Table_Touch(till, 7);
        till.TouchKey(Command::Document, 1);
        Books_Of(till);
        // The amount in the drawer must match the total that the table showed, so paying doesn't
        // apply the discount a further time.
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, 380);

        till.Do([] {
            // Overwrites record 12, which the track setup still refers to, with a cover charge.
            // Table 8 must then pay the full 380 for one coffee: the link alone isn't enough, the
            // record's kind counts as well.
            EXPECT_TRUE(MasterEdit<DiscountChargeRecord>::Store(12, {"Couvert", 1, 0, 1, 200, 0, 0, {}, 0}));
        });
        Table_Order(till, 8, {"Café crème"});
        EXPECT_EQ(Table_Total(till, 8), 380) << "its record is a cover charge by now";
    });
}

TEST(TrackSetupMenu, BillsThatNumberThemselvesLeaveNoNumberOut) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            auto setup = Stored<TrackSetupRecord>(2);
            setup.AutoTrackId = 1;
            setup.GuestRequest = 0;
            EXPECT_TRUE(TrackSetup_Store(2, setup));
        });
        till.Type("1234\r");
        // The kind goes in the upper 16 bits and the track number in the lower ones. They are 0
        // here, which leaves the number to the till.
        constexpr uint32_t takeAway = 1 << 16, preBill = 2;
        for (const int parcel : {1, 2}) {
            till.Do([&] {
                Screen_Post(till.Records().Event, Screens::Sales, static_cast<uint8_t>(Command::Track), 0, 0, takeAway);
            });
            EXPECT_EQ(till.Screen(), Screens::Sales);
            // The numbers have to be 1 and then 2. The second round would show a gap if opening or
            // printing the first bill had used up one more.
            EXPECT_EQ(+till.Records().Bill.Number, parcel);
            till.TouchText("Café crème");
            till.TouchKey(Command::Document, preBill); // goes with it
        }
    });
}

TEST(TrackSetupMenu, OpenTablesAreErasedWithATraceOnALoneTillToo) {
    constexpr uint16_t openPart = 100;
    // Each pair holds whether the bill is shared and the amount that must still be open in the
    // trail. Undivided it is the whole coffee, 3,80, and when one of two guests has paid it is
    // half, 1,90.
    for (const auto& [isShared, open] : {std::pair(false, "1 x EUR 3,80"), std::pair(true, "1 x EUR 1,90")}) {
        TillFolder folder;
        folder.Run([=](Till& till) {
            till.Type("1234\r");
            Table_Order(till, 7, {"Café crème", "Noisette"});
            Table_Touch(till, 7);
            till.TouchAt({150, 49 + 28}); // the Noisette
            till.TouchKey(Command::Clear);
            till.TouchKey(Command::Done);
            // The undivided case ends here, with one coffee open on table 7 and the Noisette
            // voided.
            if (!isShared) return;
            Table_Touch(till, 7);
            Open(till, Screens::SplitMenu, 2); // as the key does that is pressed twice
            till.TouchButton(1);               // the second guest pays, the first has still to
            till.TouchButton(openPart);
            till.TouchKey(Command::Document, 1);
        });
        SettingsHand::On(folder, Screens::TrackSetups, [=](Till& till, SettingsHand& hand) {
            hand.Open("Table");
            // Run twice below, once against a full disk and once with room. Each time the erasing
            // asks two questions, and both must be answered with yes.
            const auto erase = [&] {
                till.TouchButton(TrackSetupsZones::EraseBills);
                till.Answer(true);
                till.Answer(true);
            };
            // Asks for more room than any disk has, so the first attempt must stop with a message.
            // The old value is kept, because the second attempt needs it back and the setting is
            // shared with whatever runs afterwards.
            const uint64_t usual = SpareRoom.exchange(UINT64_MAX);
            erase();
            EXPECT_TRUE(till.Shows("disk full"));
            till.Answer(true);
            SpareRoom = usual;
            // Succeeds only if the refused attempt has left the bill whole: the trail must still
            // show the full open amount.
            erase();
            EXPECT_FALSE(Track_Exists(0, 7));
            // If the file can't be read the buffer is empty, so the search below fails with a
            // message instead of the test breaking off.
            const Buffer trail = File_Read(Nf525_Path(NfFolder::Live, "PisteDaudit.csv")).value_or(Buffer());
            EXPECT_NE(std::string(trail.begin(), trail.end()).find(open), std::string::npos)
                << std::string(trail.begin(), trail.end());
            EXPECT_FALSE(Journal_IsEmpty(Journal::Main));
            till.Do([] {
                const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
                // The same 210 is expected in both rounds although 380 and 190 were left open. So
                // it is the Noisette voided by the waiter, and erasing the bills adds nothing to
                // it.
                EXPECT_EQ(waiters.Row(1, 0).Sum(WaiterItem::Voided).Amount, 210);
            });
        });
    }
}

TEST(PriceRanges, ARangeNeverEndsBeforeItBegins) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::PriceRanges, [](Till& till, SettingsHand& hand) {
        till.Touch(PriceRangesZones::From + 1);
        till.Type("20\r");
        till.Touch(PriceRangesZones::To + 1);
        // Ends the range before its start at 20. The end is raised to the start, so 20 to 20 is
        // stored and not 20 to 5.
        till.Type("5\r");
        till.TouchButton(PriceRangesZones::Switch);
        hand.Picture("price-ranges");
        hand.Exit();
        const TrackSetupRecord tables = Stored<TrackSetupRecord>(1);
        EXPECT_EQ(std::tuple(+tables.TableRanges[1].From, +tables.TableRanges[1].To, +tables.PriceListByRange),
                  std::tuple(20, 20, 1));
    });
}

TEST(TimeRanges, OnlyTheKindThatWasChangedIsWritten) {
    using Zones = TimeRangesZones;
    TillFolder folder;
    SettingsHand::On(folder, Screens::TimeRanges, [](Till& till, SettingsHand& hand) {
        // A braced list needs one type for all its elements. The sums are int already, and the
        // plus turns Switch into one too; the cast below turns each key back into a zone number.
        for (const int key : {Zones::Kind + 2, Zones::Slot + 1, +Zones::Switch, Zones::Day + 6, Zones::List + 3})
            till.TouchButton(static_cast<uint16_t>(key));
        till.Touch(Zones::Start);
        till.Type("1730\r");
        hand.Picture("time-ranges");
        // Goes back to the first kind before leaving, so that the kind on the screen isn't the one
        // that was changed. Saving whatever is shown would write record 1 and miss record 3.
        till.TouchButton(Zones::Kind);
        hand.Exit();
        const TimeSlot slot = Stored<TimeRangeRecord>(3).Slots[1];
        // Kinds are stored from record 1, so Kind + 2 is record 3. Weekdays has one bit for each
        // day: Day + 6 sets bit 6, which is 64.
        EXPECT_EQ(std::tuple(+slot.On, +slot.Weekdays, +slot.Start, slot.PriceList(3)), std::tuple(1, 64, 1730, 1));
        // The first kind was shown but not edited, so it must not have a record at all, not even
        // an empty one.
        EXPECT_FALSE(CTimeRangeCursor().Read(1));
    });
}

} // namespace
