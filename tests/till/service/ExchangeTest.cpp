/*
 * Drives a simulated till through the exchange of its data: CSV sheets on a disk, master data sent
 * to the cloud, and packages that a back office leaves on an FTP server. Tests of the dialogs
 * touch and type through Till, while tests of the sheet rules run inside till.Do, call the import
 * directly and read the records back through cursors. An import gives both a result code and a set
 * of error texts, and the tests check whichever tells more. Within one test the records left by
 * one import are the ground for the next, so steps cannot be moved freely. The fakes for the
 * server and the office have to stand before the till is told to poll them.
 */
#include "Eventually.h"
#include "UnreadableDisk.h"
#include "till/Days.h"
#include "till/service/SupportDesk.h"

#include "bill/TrackStore.h"
#include "core/archive/ZipArchive.h"
#include "core/file/DataFolders.h"
#include "data/accounts/AccountStore.h"
#include "data/cards/CardBalances.h"
#include "data/items/Composition.h"
#include "data/items/DeptCursor.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Customers.h"
#include "data/records/FtpDestinations.h"
#include "data/records/Groups.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"
#include "link/BackOffice.h"
#include "net/cloud/MasterData.h"
#include "net/cloud/MobileSummary.h"
#include "net/exchange/Export.h"
#include "net/exchange/Import.h"
#include "reports/archive/AfterZ.h"
#include "zones/ArchiveStorageZones.h"
#include "zones/DataExchangeZones.h"
#include "zones/MainMenuZones.h"
#include "zones/Screens.h"

namespace {

using Key = DataExchangeZones;
const Path Sheets = "\\USB DISK\\Q7RExport.csv";

// Scans the table and returns the first item with exactly this description, or 0 when there is
// none. The tests use that 0 to show that a refused sheet left nothing behind.
uint16_t ItemNamed(const char* name) {
    for (const auto& item : Table<PluRecord>())
        if (Text(item.Record.Description) == name) return item.Number;
    return 0;
}

// Writes the text as it is, so line ends, quoting and a missing last line break are in the hands
// of the test. The same file is overwritten each time. Row numbers in the errors count from 1 and
// include the header lines of the sheets.
CsvImport Import(std::string_view text) {
    const Path file = "\\Flash Disk\\new.csv";
    PutFile(file, text);
    return Csv_ImportFile(ProfileOf::UsbDisk, file, 1);
}

// The file has to be chosen in the list before the button is pressed, and the question must be
// answered before the result box can come.
void ImportFromScreen(Till& till, const char* file, const char* result) {
    till.TouchText(file);
    till.TouchButton(Key::Import);
    Expect(till, "Confirm ?");
    Finishes(till, result);
}

TEST(DataExchange, TheShopIsExportedErasedAndImportedAsItWas) {
    TillFolder folder;
    folder.Run([](Till& till) {
        const int32_t price = PriceOfCoffee(till);
        till.Do([&] {
            till.Records().Event.OperatorNumber = 1;
            CPluCursor menu;
            // Gives the menu two levels that are alike, the hardest case for a sheet that has to
            // tell them apart. Record is cleared so that the copy does not carry the number of the
            // level it was made from. The comparison of the two exports at the end covers this
            // composition as well.
            ASSERT_TRUE(menu.Read(ItemNamed("Formule du chef")));
            Composition twoDesserts = Composition_Read(menu);
            twoDesserts.Levels.push_back(twoDesserts.Levels.back());
            twoDesserts.Levels.back().Record = 0;
            ASSERT_TRUE(Composition_Store(menu, twoDesserts));
        });
        Open(till, Screens::DataExchange);
        PlugIn("USB DISK");
        // The stick is plugged in while the screen is already open, so the button turns up a
        // little later and has to be waited for.
        EXPECT_TRUE(Eventually([&] { return till.HasButton(Key::Export); }));
        till.TouchButton(Key::Export);
        Finishes(till, "successfully");
        const std::string before = FileText(Sheets);
        EXPECT_EQ(before.find(";1234;"), before.npos); // the manager's code

        till.TouchText("Q7RExport.csv");
        Picture(till, "data-exchange");
        till.Do([] {
            // A table with 2,10 on it counts as an open bill. Erasing must be refused until it is
            // gone, which is why the same button is tried again after Track_Delete.
            TrackRecord guests{};
            guests.RunningTotal = 210;
            EXPECT_TRUE(Track_Save(0, 4, guests));
        });
        till.TouchButton(Key::Erase);
        Expect(till, "bills are open");
        till.Do([] { Track_Delete(0, 4); });
        till.TouchText("Q7RExport.csv");
        till.TouchButton(Key::Erase);
        // Two digits are swapped here. The wrong code ends the attempt, so the file and the button
        // have to be touched again before 593 is accepted.
        till.Type("539\r");
        Expect(till, "Wrong Value");
        till.TouchText("Q7RExport.csv");
        till.TouchButton(Key::Erase);
        till.Type("593\r");
        AgreeTwice(till, "Do you want erase");
        Finishes(till, "successfully");
        till.Do([] { EXPECT_FALSE(CPluCursor().First()); });

        std::string saved = before; // by a spreadsheet, which takes codes and telephone numbers for amounts
        // Takes the 0 out of ";0472", which leaves ";472". The changed text no longer matches, so
        // the loop comes to an end. The card code below has to be in the export: if find returned
        // npos, replace would throw.
        for (size_t at; (at = saved.find(";0472")) != saved.npos;) saved.erase(at + 1, 1);
        saved.replace(saved.find(";07002022;"), 10, ";7002022;");
        PutFile(Sheets, saved);
        ImportFromScreen(till, "Q7RExport.csv", "successfully");
        EXPECT_EQ(FileText("\\USB DISK\\Q7RImport.log"), "Import Successful");
        EXPECT_EQ(PriceOfCoffee(till), price);
        till.TouchButton(Key::Export);
        Finishes(till, "successfully");
        // Byte for byte the first export, although the imported sheet had lost its leading zeros.
        // The import must therefore have put them back, and both exports must list the records in
        // the same order.
        EXPECT_EQ(FileText(Sheets), before);
        // The second export found a Q7RExport.csv on the stick and kept it under a backup name.
        EXPECT_FALSE(Folder_Entries("\\USB DISK\\Q7RExportBkp_*.csv", Files).empty());

        till.Touch(Key::Back);
        EXPECT_EQ(till.Screen(), Screens::Start);
        // The sheet does not contain this code, so it cannot have come back with the import. It
        // has to outlast the erasing itself.
        till.Do([] { EXPECT_EQ(CWaiterCursor().FindByCode("1234"), 1) << "the manager can still log in"; });

        Open(till, Screens::SetupMenu);
        till.TouchAt({700, 600});
        ASSERT_EQ(till.Screen(), Screens::ArchiveStorage);
        Picture(till, "archive-storage");
        till.TouchButton(ArchiveStorageZones::Journal);
        Expect(till, "Confirm ?");
        Finishes(till, "no data");
    });
}

TEST(DataExchange, APowerCutWhileTheShopIsErasedLocksNobodyOut) {
    struct PowerUntilStoreIsReplaced : Disk {
        // Lets the rename happen and then kills the process. SIGKILL cannot be caught, so no
        // destructor and no later step of the erasing runs, just as when the current fails. What
        // the next start finds is the new store without whatever would have followed it.
        int Rename(std::string_view from, std::string_view to) override {
            const int result = Disk::Rename(from, to);
            if (to.ends_with("Flash_Int.FLS")) raise(SIGKILL);
            return result;
        }
    };
    TillFolder folder;
    folder.RunUntilKilled([](Till& till) {
        till.Do([] {
            // Lives on the stack of the call and is not taken out of use again, as the process is
            // expected to end inside MasterData_EraseAll.
            PowerUntilStoreIsReplaced disk;
            Disk_Use(&disk);
            MasterData_EraseAll(1);
        });
    });
    folder.Run([](Till& till) {
        till.Type("1234\r");
        EXPECT_EQ(till.Screen(), Screens::Sales);
    });
}

TEST(DataExchange, VatRatesChangeOnlyBetweenTwoDays) {
    TillFolder().Run([](Till& till) {
        // Puts the same figure into the tax rate and into the price of item 101, so that one sheet
        // shows whether a refusal holds back the price along with the rate.
        const auto import = [&](const char* rate) {
            CsvResult result{};
            till.Do([&] {
                result = Import(Stringx("TAX;RATE;\n1;|s;\nA;PRICE1;\n101;|s;\n", {rate, rate}).View()).Result;
            });
            return result;
        };
        EXPECT_EQ(import("12"), CsvResult::Sound);
        till.Do([] { SellAtCounter(101, 1); });
        EXPECT_EQ(import("20"), CsvResult::NotNow);
        // A rate of 12 percent is held as 1200, and a price of 12,00 is 1200 as well. Had either
        // line of the refused sheet been taken, 2000 would stand here or in the next check.
        EXPECT_EQ(::Setup().VatRates[0], 1200);
        EXPECT_EQ(PriceOfCoffee(till), 1200);
        EXPECT_EQ(import("12"), CsvResult::Sound) << "the same rates";
    });
}

TEST(DataExchange, DocumentsKeepTheNumbersOfTheDay) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SellAtCounter(101, 2);
            // Document 1 stands at 3 after the sales, so setting it to 2 would give out a number a
            // second time. That line is reported and left out, yet the line for document 3 is
            // still taken, unlike in sheets whose wrong lines stop the whole import.
            EXPECT_EQ(Import("DOC;COUNTER;\n1;2;\n3;50;\n").Errors.size(), 1u);
            EXPECT_EQ(DocCounters_Get(1), 3u);
            EXPECT_EQ(DocCounters_Get(3), 50u);
        });
    });
}

TEST(DataExchange, AStickThatIsPulledOutIsNoSuccess) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // A named object, so that the file stays unreadable until the import below has run.
            // Import can still write the sheet, but reading it has to end as NoFile and not as an
            // empty sheet that was imported well.
            const UnreadableDisk pulled("\\Flash Disk\\new.csv");
            EXPECT_EQ(Import("A;PRICE1;\n101;5;\n").Result, CsvResult::NoFile);
        });
    });
}

TEST(DataExchange, LinesReferToEachOtherAndOneWrongLineStopsThemAll) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // Ten rows that lean on each other. A $ marks a label that later lines may use before
            // the record has a number, and $Tea is found as $tea. An empty number asks for a free
            // one, departments and groups are found by name whatever the case, and prices may have
            // a point or a comma. Line ends are mixed on purpose.
            const std::string sound = "G;NAME;\r\n$Tea;Teas;\r\nD;NAME;GROUP;\n;Green;$tea;\n"
                                      "A;NAME;DEPARTMENT;PRICE1;\n$1;Sencha;green;4.5;\n;Matcha;Green;-0,50\n"
                                      "C;NAME;GROUP;\n;Honey;Teas;\n;Lemon;Teas;\n";
            // The added header is row 11, so the wrong lines are 12 to 14. Number 0 is invalid and
            // 60000 lies beyond the table. In row 14 there is no department Black, and 1,234 has
            // three decimals. Each fault is reported, not just the first, and a multiset leaves
            // their order open.
            const CsvImport refused = Import(sound + "A;DEPARTMENT;PRICE1;\n0;;;\n60000;;;\n7;Black;1,234;\n");
            EXPECT_EQ(refused.Result, CsvResult::WrongLines);
            EXPECT_EQ(refused.Errors, (std::multiset<Stringx>{"Invalid value at Row :    12 Field : 0",
                                                              "Invalid value at Row :    14 Field : DEPARTMENT",
                                                              "Invalid value at Row :    14 Field : PRICE1",
                                                              "Overflow Index at Row :    13"}));
            EXPECT_EQ(Import(sound + "XYZ;NAME;").Result, CsvResult::UnknownSheet);
            // Column names are compared with their case: NAME is known, Name is not.
            EXPECT_EQ(Import(sound + "A;Name;").Result, CsvResult::UnknownColumn);
            // The three refused files all began with the sound rows, so Sencha would exist if rows
            // were stored as they are read.
            EXPECT_EQ(ItemNamed("Sencha"), 0);
            EXPECT_EQ(Import("A;PRICE1;\n101;3;\n102;2;\n101;4;\n").Errors,
                      std::multiset<Stringx>{"Number used twice at Row :     4"});
            // The last row has no closing separator, the sign of a file that was cut off. It is
            // refused, since the name might be shortened too.
            EXPECT_EQ(Import("A;NAME;PRICE1;\n102;Tea").Errors, std::multiset<Stringx>{"The file ends in Row :     2"});
            // An empty price is an error here while 0 is a price: row 3 is not complained of.
            EXPECT_EQ(Import("A;NAME;PRICE1;\n102;Tea;;\n103;Milk;0;\n").Errors,
                      std::multiset<Stringx>{"unknown value at Row :     2 Field : PRICE1"});
            // Sound lines for a price, a rate and a document counter come before the sheet that
            // cannot fit. It asks for as many new payments as the table can hold in all, which is
            // too many as soon as one place is taken.
            std::string crowd = "A;PRICE1;\n101;3;\nTAX;RATE;\n1;12;\nDOC;COUNTER;\n1;500;\nPAY;NAME;\n";
            for (int i = 0; i < Table_Capacity<PaymentRecord>(); i++) crowd += ";One more;\n";
            EXPECT_EQ(Import(crowd).Errors, std::multiset<Stringx>{"No room for all lines of PAY"});
            EXPECT_EQ(Import("CA;TYPE;CODE;\n;1;29;\n;1;29;\n").Errors,
                      std::multiset<Stringx>{"Two cards or waiters have the same code"});
            // Card 20 is made a waiter's card by hand. A CA sheet may not turn it into a card of
            // type 1.
            CCardCursor waiters;
            waiters.Record = {};
            waiters.Record.Type = CardType::Waiter;
            EXPECT_TRUE(waiters.Write(20));
            EXPECT_EQ(Import("CA;TYPE;\n20;1;\n").Result, CsvResult::WrongLines);
            CPluCursor coffee;
            // Looks for traces of the refused sheets: 3 would have become 300, 12 would have
            // become 1200, and the counter would stand at 500.
            EXPECT_TRUE(coffee.Read(101) && coffee.Record.Prices[0] != 300);
            EXPECT_TRUE(::Setup().VatRates[0] != 1200 && DocCounters_Get(1) == 1);

            // The same rows are now imported alone. The two labels handed back are $Tea and $1.
            EXPECT_EQ(Import(sound).Labels.Records().size(), 2u);
            CPluCursor sencha, matcha;
            CDeptCursor green;
            CGroupCursor teas;
            ASSERT_TRUE(sencha.Read(ItemNamed("Sencha")) && matcha.Read(ItemNamed("Matcha")));
            // The sheet names no group for its items; they get it from their department. This is
            // checked again below, when the department moves to another group.
            ASSERT_TRUE(green.Read(sencha.Record.DeptIndex) && teas.Read(sencha.Record.GroupIndex));
            EXPECT_EQ(green.Items, (std::vector{sencha.Number, matcha.Number}));
            EXPECT_EQ(teas.Name, "Teas");
            // 4.5 becomes 450, and as the sheet has no PRICE2, the second price takes the same
            // amount.
            EXPECT_TRUE(sencha.Record.Prices[0] == 450 && sencha.Record.Prices[1] == 450);
            EXPECT_EQ(matcha.Record.Prices[0], -50);
            for (const CPluCursor& tea : {sencha, matcha}) // each has a key
                EXPECT_TRUE(tea.Record.Priority == 1 && tea.Record.MenuFlags == 1 && tea.Record.NoKitchenSplit);
            EXPECT_EQ(sencha.Record.PrinterMask, 1u) << "the kitchen hears of a new department's first item";
            EXPECT_EQ(Condiments_SortByKey(teas.Number), 2);

            // Sets marks on an existing item that a new one must not inherit. Stout comes with
            // empty tax, second price and printers: it gets the rate and the printer of its
            // department, its second price from the first, but none of these marks.
            CPluCursor soldOut;
            ASSERT_TRUE(soldOut.Read(301));
            soldOut.Record.Disabled = soldOut.Record.StockLock = 1;
            EXPECT_TRUE(soldOut.Write());
            EXPECT_TRUE(Import("A;NAME;DEPARTMENT;TAX1;PRICE1;PRICE2;PRINTERS;\n;Stout;Beers;;6;;;\n").IsDone());
            CPluCursor stout;
            ASSERT_TRUE(stout.Read(ItemNamed("Stout")));
            EXPECT_EQ(::Setup().VatRates[stout.Record.TaxIndex(0)], 2000) << "like the other beers";
            EXPECT_TRUE(stout.Record.Prices[1] == 600 && stout.Record.PrinterMask == 2);
            EXPECT_FALSE(stout.Record.Disabled || stout.Record.StockLock || stout.Record.Favorite);
            // Number 101 is taken already. With # in MAC it is a place to start looking from and
            // not the item to be changed.
            EXPECT_TRUE(Import("A;MAC;NAME;DEPARTMENT;PRICE1;PRICE2;\n101;#;Porter;Beers;7;;\n").IsDone());
            EXPECT_TRUE(stout.Read(ItemNamed("Porter")) && stout.Record.Prices[1] == 700) << "a new one, from 101 on";
            // Clears the prices so that the next PRICE1 counts as the item's first and spreads to
            // the second. The separate tax index 4 is there to see whether TAX1 overwrites it: it
            // stays through both imports, while index 2 follows TAX1 to 2.
            std::ranges::fill(stout.Record.Prices, 0);
            stout.Record.SetTaxIndex(1, 4); // taken away
            EXPECT_TRUE(stout.Write() && Import(Stringx("A;TAX1;PRICE1;\n|i;3;8;\n", {stout.Number}).View()).IsDone());
            EXPECT_TRUE(stout.Read(stout.Number) && stout.Record.Prices[1] == 800) << "its first price";
            EXPECT_TRUE(Import(Stringx("A;TAX1;\n|i;2;\n", {stout.Number}).View()).IsDone());
            EXPECT_TRUE(stout.Read(stout.Number) && stout.Record.TaxIndex(1) == 4);
            EXPECT_EQ(stout.Record.TaxIndex(2), 2) << "in the happy hour, too";

            EXPECT_FALSE(Import("W;MANAGER;\n1;0;\n").IsDone()) << "nobody could change a setting";
            EXPECT_TRUE(Import("W;NAME;MENU_SLOTS;CODE;\n20;Zoe;;ab12cd34;\n").IsDone());
            CWaiterCursor zoe;
            EXPECT_TRUE(zoe.Read(20) && zoe.Record.MenuSlots == 1) << "or she could sell nothing";
            // The code was given in small letters and is found in capitals.
            EXPECT_EQ(zoe.FindByCode("AB12CD34"), 20);

            // The profile and the waiter who gets it come in one file. The W sheet has no NAME
            // column, so the name Zoe has to stay. The next import changes the profile alone, and
            // the waiter's rights have to follow it.
            EXPECT_TRUE(Import("WPROF;NAME;REFUND;\n3;Trainees;1;\nW;PROFILE;\n20;3;\n").IsDone());
            EXPECT_TRUE(zoe.Read(20) && zoe.Record.Refund && zoe.Name == "Zoe");
            EXPECT_TRUE(Import("WPROF;REFUND;\n3;0;\n").IsDone());
            EXPECT_TRUE(zoe.Read(20) && !zoe.Record.Refund) << "a right that her profile has lost";
            // Moves the department to another group; its items must move too, though the sheet
            // does not name them.
            EXPECT_TRUE(Import("D;NAME;GROUP;\n" + std::to_string(green.Number) + ";Green;Beers;\n").IsDone());
            EXPECT_TRUE(green.Read(green.Number) && sencha.Read(sencha.Number));
            EXPECT_TRUE(green.Record.GroupIndex != teas.Number && sencha.Record.GroupIndex == green.Record.GroupIndex);

            // As a spreadsheet saves them; the till's own sheets have no marks of their own around a name.
            EXPECT_TRUE(Import("\xEF\xBB\xBF"
                               "A;NAME;\r\n101;Caf\xC3\xA9;\r\n102;\"6\"\" \xE2\x82\xAC;\ttea\"\r\n103;\"Chef\";\r\n")
                            .IsDone());
            // The byte order mark is skipped. In row 3 the outer quotes go, the doubled quote
            // becomes one, the separator inside stays part of the name and the tab becomes a
            // space. "Chef" keeps its quotes, because nothing in that name needed quoting.
            EXPECT_TRUE(ItemNamed("Café") == 101 && ItemNamed("6\" €; tea") == 102 && ItemNamed("\"Chef\"") == 103);
            // Imports a code for card 12 and returns what is then stored. Each call meets the code
            // left by the one before, so the order of the checks matters.
            const auto codeAfter = [&](const char* saved) {
                EXPECT_TRUE(Import(Stringx("CA;CODE;\n12;|s;\n", {saved}).CStr()).IsDone());
                CCardCursor card;
                EXPECT_TRUE(card.Read(12));
                return Text(card.Record.Code);
            };
            EXPECT_EQ(codeAfter("7002022"), "07002022");
            // Read as a number this is 7002020, which is the stored code 07002022 rounded to six
            // digits. The stored code therefore stays. 7002023 does not match and is taken as a
            // new code, as written.
            EXPECT_EQ(codeAfter("7,00202E+06"), "07002022");
            EXPECT_EQ(codeAfter("7002023"), "7002023");
            EXPECT_EQ(codeAfter("0000"), "0000");
            EXPECT_EQ(codeAfter("0"), "0000");
            // The stored code is now 0000. The rounded figure does not fit it and the lost digits
            // cannot be known, so the field is refused.
            EXPECT_EQ(Import("CA;CODE;\n12;7,1E+12;\n").Errors,
                      std::multiset<Stringx>{"Invalid value at Row :     2 Field : CODE"});
            const SetupRecord french = ::Setup();
            // The sheet is UTF-8, two bytes for each of these five letters, but the record holds
            // one byte a letter in the Greek character set. The former setup is put back
            // afterwards for the steps that follow.
            SetupRecord greek = french;
            greek.Country = Region::GreekRestaurant;
            Setup_Use(greek);
            EXPECT_TRUE(Import("A;NAME;\n104;\xCE\x9A\xCE\xB1\xCF\x86\xCE\xAD\xCF\x82;\n").IsDone());
            EXPECT_EQ(ItemNamed("\xCA\xE1\xF6\xDD\xF2"), 104) << "the shop's own letters";
            Setup_Use(french);

            // The picture lies in a PLU folder beside the sheet. It is turned into a bitmap named
            // after the item number, filled up to five digits.
            PutPicture("\\Flash Disk\\PLU\\cup.jpg", 0xFF0000);
            EXPECT_TRUE(Import("A;BTTIMG;\n101;cup.jpg;\n").IsDone());
            EXPECT_TRUE(CImage(DataFolder(DataFolders::Items) + "\\PLU00101.bmp"));
            // The number belongs to a department, and an item line may not take it over.
            EXPECT_FALSE(Import("A;NAME;\n" + std::to_string(green.Number) + ";Not a department;").IsDone());
        });
    });
}

TEST(DataExchange, OnlyWhoOwnsAnAccountGetsItAgain) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CCustomerCursor miller;
            ASSERT_TRUE(miller.FindFree());
            // The record is deleted after 12,50 was charged, but the account under this number
            // remains. Baker comes first in the sheet and would get the free number, and the debt
            // with it, if numbers were handed out in order. The line for Miller has to get it.
            const uint16_t number = miller.Number;
            Stringx("Miller").CopyTo(miller.Record.FullName, '\0');
            ASSERT_TRUE(miller.Write(number));
            ASSERT_TRUE(AccountChange(number).Post(AccountMovement_Build(MovementKind::Charge, -1250), ""));
            ASSERT_TRUE(miller.Delete(number));
            EXPECT_TRUE(Import("CU;NAME;\n;Baker;\n;Miller;\n;Smith;\n").IsDone());
            EXPECT_TRUE(miller.Read(number) && miller.Name == "Miller");
        });
    });
}

TEST(DataExchange, ANewCardBeginsWithNothingOnIt) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CCardCursor card;
            ASSERT_TRUE(card.FindFree());
            // Leaves a deleted card with 50,00 booked under its number. The new card may get that
            // number, and must still start from 0.
            const uint16_t erased = card.Number;
            card.Record.Type = CardType::CashLess;
            ASSERT_TRUE(card.Write(erased) && Card_Book(erased, {CardOperation::Reload, 5000, 1, 1}));
            ASSERT_TRUE(card.Delete(erased));
            const Stringx card2929("CA;TYPE;CODE;\n;|i;2929;\n", {static_cast<int>(CardType::CashLess)});
            EXPECT_TRUE(Import(card2929.View()).IsDone());
            const auto balance = Card_Balance(card.FindByCode("2929"));
            EXPECT_TRUE(balance && balance->Amount == 0);

            ASSERT_TRUE(Card_Book(card.Number, {CardOperation::Reload, 5000, 1, 1}));
            const std::string number = std::to_string(card.Number);
            // The code is what ties a plastic card to its money. With 50,00 booked, another code
            // under the same number is refused, while the next import passes because it repeats
            // 2929.
            EXPECT_EQ(Import("CA;CODE;\n" + number + ";3131;\n").Errors,
                      std::multiset<Stringx>{"Cards with money would get other codes"})
                << "another shop's card would get it";

            TableCursor<CardProfile> gold;
            gold.Record.Rank = 3;
            gold.Record.MinimumPoints = 100;
            ASSERT_TRUE(gold.Write(2));
            EXPECT_TRUE(Import("CA;CODE;PROFILE;\n" + number + ";2929;2;\n").IsDone());
            EXPECT_TRUE(card.Read(card.Number) && card.Record.Rank == 3 && card.Record.MinimumPoints == 100);

            // Erasing removes the card records but the money is still known. The number may come
            // back with its old code 2929 and not with 3131.
            ASSERT_TRUE(MasterData_EraseAll(1));
            EXPECT_FALSE(Import("CA;TYPE;CODE;\n" + number + ";1;3131;\n").IsDone()) << "also once the shop is empty";
            EXPECT_TRUE(Import("CA;TYPE;CODE;\n" + number + ";1;2929;\n").IsDone());
        });
    });
}

TEST(BackOffice, SendsNewItemsOnceAndHearsTheirNumbers) {
    TillFolder().Run([](Till& till) {
        FakeFtp server;
        FakeBackOffice office;
        EXPECT_EQ(Cloud_GetPublicIp(), "192.0.2.7");
        EXPECT_FALSE(Cloud_ExportMasterData());
        FtpRecord account = AccountOn(server);
        till.Do([&] { FtpDestination_Write(FtpUse::BackOffice, account); });
        AddFolders(server, "/home/sync/toq7r");
        // Puts a package and its checksum on the server, starts the poll and waits for the two
        // boxes it brings. Without isWhole the checksum does not match the file, as after a broken
        // transfer, and the till has to report a failure to the office.
        const auto offer = [&](bool isWhole, const char* result, const char* sheet = "A;NAME;PRICE1;\n$77;Chai;3;\n") {
            const Path zip = "\\Flash Disk\\p.zip";
            PutPackage<ZipArchive>(zip, {{"Q7RANAG.csv", sheet}});
            server.Put("/home/sync/toq7r/Q7RANAG.zip", FileText(zip));
            server.Put("/home/sync/toq7r/Q7RANAG.sha1", isWhole ? *File_Sha1(zip) : std::string(40, '0'));
            till.Do(BackOfficePoll_Start);
            Finishes(till, "There is new data");
            Finishes(till, result);
        };
        offer(false, "Failure");
        EXPECT_TRUE(office.Asked().ends_with("&ProductId=5&AuthKey=k&ResultCode=0\n"));
        offer(true, "successfully");
        EXPECT_TRUE(office.Asked().ends_with("&ResultCode=1\n"));
        EXPECT_TRUE(server.Names("/home/sync/toq7r/").empty());
        EXPECT_EQ(server.Names("/home/sync/tow7n/Q7RANAG_").size(), 2u);
        // The same sheet again, still without a till number for Chai. The count of one below shows
        // that the label $77 was remembered from the first time.
        offer(true, "successfully");
        till.Do([] {
            int count = 0;
            for (const auto& item : Table<PluRecord>()) count += Text(item.Record.Description) == "Chai";
            EXPECT_EQ(count, 1);
            EXPECT_TRUE(Cloud_ExportMasterData());
        });

        // A sale opens the day, so new tax rates have to wait. Package and checksum both stay on
        // the server, whereas a successful import took them away.
        till.Do([] { SellAtCounter(Coffee, 1); });
        offer(true, "new VAT rates before the day is closed", "TAX;RATE;\n1;12;\n");
        EXPECT_EQ(server.Names("/home/sync/toq7r/").size(), 2u) << "it is offered again";

        // The result is dropped on purpose: requests made up to here must not count for the check
        // after the exit.
        office.Asked();
        Open(till, Screens::MainMenu);
        SetPriceOfCoffee(till, 190);
        till.Touch(MainMenuZones::Exit);
        Finishes(till, "successfully");
        EXPECT_TRUE(office.Asked().ends_with("&ResultCode=1\n")) << "what was programmed goes to the back office";

        PlugIn("Storage Card");
        // Runs the export that follows a closing and tells whether the changed data is still
        // marked as unsent. The mark has to survive a failed transfer, or the change would never
        // reach the office.
        const auto isLeftAfterAClosing = [&] {
            till.Do([] { Report_ExportAfterZ(1, ReportPeriod::Shifts, false, 1); });
            return SystemData_Get().DatabaseModified != 0;
        };
        // The server hangs up at once. With -1 it no longer does, and the mark is cleared.
        server.HangUpAfter(0);
        EXPECT_TRUE(isLeftAfterAClosing()) << "for the next one";
        server.HangUpAfter(-1);
        EXPECT_FALSE(isLeftAfterAClosing());

        till.Do([&] { FtpDestination_Write(FtpUse::Reports, account); });
        server.AddFolder("/home/zreport");
        EXPECT_TRUE(MobileSummary_Upload());
        const auto summaries = server.Names("/home/zreport/q7rmobile_");
        ASSERT_EQ(summaries.size(), 1u);
        EXPECT_NE(server.File(summaries[0]).find("Tables            0\n"), std::string::npos)
            << server.File(summaries[0]);
    });
}

} // namespace
