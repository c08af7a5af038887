// The till's own settings, as a manager changes them.
#include "till/SettingsHand.h"
#include "till/Technician.h"

#include "customers/cash/CashDesk.h"
#include "customers/cash/CashMovements.h"
#include "data/records/Devices.h"
#include "data/records/EmailSettings.h"
#include "data/records/FtpRecord.h"
#include "data/records/Groups.h"
#include "data/records/PartTexts.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/files/RestaurantData.h"
#include "gui/draw/FontSet.h"
#include "gui/screen/Screen.h"
#include "platform/Registry.h"
#include "platform/Secrets.h"
#include "reports/Books.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatFile.h"
#include "till/reports/Manager.h"
#include "zones/BluetoothZones.h"
#include "zones/EcrResetZones.h"
#include "zones/EmailZones.h"
#include "zones/FirstStartZones.h"
#include "zones/PosRoleZones.h"
#include "zones/PrintersZones.h"
#include "zones/RemoteAssistZones.h"
#include "zones/Screens.h"
#include "zones/UpgradeServerZones.h"
#include <fstream>

namespace {

// Four settings are changed and then read twice: at once in the running till, and again after a
// second start on the same folder, which can know no more than what was stored. "Price List 3" is
// held as 2 because price lists are counted from zero.
TEST(SystemSettings, AreInForceOnLeavingAndAfterARestart) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::SystemSettings, [](Till& till, SettingsHand& hand) {
        hand.Toggle("Split Order");
        hand.Choose("Price List", "Price List 3");
        hand.Toggle("POS # StatusBar");
        hand.Choose("Bistrot", "Invoice");
        hand.Exit();
        // These two look at the screen and at the data in use rather than at stored records: the
        // number must have left the status bar, and the price level must have moved, before there
        // is a restart.
        EXPECT_FALSE(till.Shows("POS 1"));
        EXPECT_EQ(SystemData.PriceLevel, 2);
    });
    folder.Run([](Till&) {
        // "Invoice" is stored as document number 3. The language was not touched, so finding it
        // still English shows that saving this screen leaves its neighbours in the same record
        // alone. The unary plus passes a plain value instead of a reference to the member.
        EXPECT_EQ(std::tuple(+::Setup().SplitOrder, +::Setup().BistrotDocument, ::Setup().Language),
                  std::tuple(1, 3, UiLanguage::English));
        EXPECT_EQ(+SystemData_Get().ActivePriceList, 2);
    });
}

// The first run takes the code from waiter 1 and lets everybody in freely. The second tries to ask
// for codes again, which would shut the settings to whoever has no code to type, so the till must
// object and keep FreeAccess.
TEST(SystemSettings, CodesAreAskedForOnlyWhenAManagerHasOne) {
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Do([] {
            SetupEdit()->LogonMode = Logon::FreeAccess;
            WaiterRecord camille = Stored<WaiterRecord>(1);
            camille.KeyCode[0] = '\0';
            EXPECT_TRUE(Table_Write(1, camille));
        });
    });
    folder.Run([](Till& till) {
        // The way to the menu is walked by hand here, and no code is typed after the Settings key,
        // because FreeAccess was stored by the run before.
        SettingsHand hand(till);
        till.Touch(StartZones::Settings);
        hand.GoTo(Screens::SetupMenu);
        hand.GoTo(Screens::SystemSettings);
        hand.Choose("Logon Operator", "Manual");
        EXPECT_TRUE(till.HasBox()) << "nobody could change it back";
        till.Answer(true);
        hand.Exit();
        EXPECT_EQ(::Setup().LogonMode, Logon::FreeAccess);
    });
}

// As the launcher does before each start
void MakeShop(const TillFolder& folder) {
    // The tool and its sources are found from the running test program, so the working directory
    // doesn't matter. With the program in /x/out/debug the tool is /x/out/debug/tools/makeshop and
    // the sources are /x/flash.
    const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const std::string make = build / "tools/makeshop", sources = build / "../../flash";
    // The paths of the sources and of the shop are quoted for the shell, so they may contain
    // spaces. A status other than 0 fails the test here, before the missing names puzzle a later
    // check.
    EXPECT_EQ(std::system((make + " '" + sources + "' '" + folder.Root + "'").c_str()), 0);
}

// Swedish has no dictionary here, so after the message the field must still say English. French
// has one: the till leaves an order for a restart, MakeShop plays the launcher's part, and the
// next run must speak French with the demo's names translated and the shop's own name kept.
TEST(LanguageMenu, InstallsADictionaryThatIsThereAndStartsTheTillAgain) {
    TillFolder folder;
    const std::filesystem::path cycle = folder.Root + "/cycle";
    SettingsHand::On(folder, Screens::Language, [&](Till& till, SettingsHand& hand) {
        till.Do([&] {
            // Payment 3 gets a name that the demo shop didn't give it, so it must survive the
            // change of language. Payment 1 keeps its demo name and is the one that must be
            // translated.
            auto card = Stored<PaymentRecord>(3);
            Stringx("Visa").CopyTo(card.Name, '\0');
            auto share = PartTexts_Of(1); // somebody has paid one
            EXPECT_TRUE(Table_Write(3, card) && Table_Write(1, share));
            // The number is put in a file to be compared in the second run. The plus makes it
            // print as digits even if its type is a single byte, so that it can be read back into
            // an int.
            std::ofstream(cycle) << +SystemData_GetCycle();
        });
        hand.Choose("Language", "Swedish");
        till.Answer(true);
        EXPECT_EQ(hand.ValueOf("Language"), "English");
        hand.Open("Language");
        hand.Row("Française");
        constexpr Point action{570, 243};
        // The touch is posted straight to the queue, and the test then waits for the order file
        // instead of for the till, because this touch ends in a restart.
        till.Do([&] { App.Touches.Post({action.X, action.Y, TouchPhase::Press}); });
        AwaitFile(RestartOrder); // the launcher paints the pictures in the new language
    });
    MakeShop(folder);
    SettingsHand::On(folder, Screens::SystemSettings, [&](Till& till, SettingsHand&) {
        EXPECT_EQ(::Setup().Language, UiLanguage::French);
        EXPECT_TRUE(till.Shows("Nom de la caisse"));
        EXPECT_EQ(Text(Stored<PaymentRecord>(1).Name), "Espèces") << "the demo shop's own names follow";
        EXPECT_EQ(Text(Stored<PaymentRecord>(3).Name), "Visa");
        EXPECT_EQ(Text(PartTexts_Of(1).Lines[0]), "Repas complet");
        int before = 0;
        std::ifstream(cycle) >> before;
        EXPECT_NE(+SystemData_GetCycle(), before) << "clients fetch the names";
    });
}

// This shop begins without any data, and its language is set on the first start. The names that
// are filled in for it, such as those of payment 1 and group 1, must come out in French just as
// the demo's do.
TEST(LanguageMenu, TheNamesOfAnEmptyShopFollowToo) {
    TillFolder folder(WithShop::None);
    File_Delete(NfRestaurantData_File()); // nor is it the demo's company
    folder.Run([](Till& till) {
        till.Touch(FirstStartZones::Begin);
        till.Do([] {
            SetupEdit settings;
            settings->Language = UiLanguage::French;
            // Save is called by name here so that its result can be checked before the folder is
            // handed to MakeShop.
            EXPECT_TRUE(settings.Save());
        });
    });
    MakeShop(folder);
    folder.Run([](Till& till) {
        till.Do([] {
            EXPECT_EQ(Text(Stored<PaymentRecord>(1).Name), "Espèces");
            EXPECT_EQ(Text(Stored<GroupRecord>(1).Name), "Groupe 1");
        });
    });
}

// The region and the language of the screens are separate choices. Choosing the Greek region alone
// must switch the fonts to the Greek code page, or the names of the items could not be read.
TEST(LanguageMenu, AGreekShopReadsItsItemsThoughTheTillSpeaksEnglish) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Language, [](Till&, SettingsHand& hand) {
        hand.Choose("International Set.", "GREEK-RESTAURANT");
        hand.Exit();
        EXPECT_EQ(Fonts_CodePage(), GreekPage);
    });
}

TEST(SettingsMenus, AnOptionThatIsOnlyMarkedIsNotLostAtTheExit) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Language, [](Till& till, SettingsHand& hand) {
        // Leaving with a row that is marked but not confirmed brings up a question. No comes
        // first, while the stored region is still France, and must leave it so; the screen is then
        // opened again, and yes must store the marked row.
        for (const bool save : {false, true}) {
            hand.Open("International Set.");
            hand.Row("GREEK-RESTAURANT");
            hand.Exit();
            till.Answer(save);
            EXPECT_EQ(::Setup().Country, save ? Region::GreekRestaurant : Region::France);
            if (!save) hand.GoTo(Screens::Language);
        }
    });
    // The same rule holds for a list inside a payment: the company that was merely marked for
    // payment 5 is stored on yes, and it shows in the record of company 2 as well, not just in
    // that of the payment.
    SettingsHand::On(folder, Screens::Payments, [](Till& till, SettingsHand& hand) {
        hand.Open("5");
        hand.Open("TICKET LUNCH");
        hand.Row("Ticket Table");
        hand.Exit();
        till.Answer(true);
        EXPECT_EQ(int{Stored<CompanyRecord>(2).VoucherPayments}, 1);
    });
}

// A fiscal type can't be chosen by hand: the message is answered and the field falls back to
// Thermal. A Bluetooth printer gets its port number, 33, by itself, and the field is then closed
// to touches.
TEST(PrintersMenu, RefusesAFiscalTypeButLeavesAStoredOneAlone) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::FiscalPrinters, [](Till& till, SettingsHand& hand) {
        hand.Open("Receipt");
        hand.Choose("Type", "Fiscal Printer");
        till.Answer(true);
        EXPECT_EQ(hand.ValueOf("Type"), "Thermal");
        hand.Choose("Port type", "Bluetooth");
        EXPECT_EQ(hand.ValueOf("ID Port"), "33");
        EXPECT_FALSE(hand.MayTouch("ID Port"));
        hand.Second();

        // Since the menu refuses the type, printer 34 is written directly, as a copy of printer 33
        // with a fiscal type. Changing its time-out in the menu and saving must not turn it back
        // into an ordinary printer.
        till.Do([] {
            CPrinterCursor printer;
            printer.Read(33);
            printer.Record.Type = PrinterType::FiscalA;
            printer.Write(34);
        });
        hand.Open("34");
        hand.Type("TimeOut", "900");
        hand.Picture("fiscal-printer");
        hand.Save();
        EXPECT_EQ(Stored<PrinterRecord>(34).Type, PrinterType::FiscalA);
    });
}

// From the start page
void OpenFiscalPrinter(Till& till, PrinterType type, uint8_t port) {
    // A fiscal printer is added as number 34, copied from printer 33, and the third entry of the
    // report menu is opened. The line in ports.txt puts a file behind COM5, so a caller that
    // passes port 5 gets a printer that takes its orders, and one that passes 6 gets silence.
    till.Do([=] {
        std::ofstream(Root_Folder() + "/host/ports.txt", std::ios::app) << "COM5 fiscal.prn\n";
        CPrinterCursor printer;
        printer.Read(33);
        printer.Record.Type = type;
        printer.Record.Port = port;
        printer.Write(34);
    });
    OpenReportMenu(till);
    till.Touch(ReportMenuZones::Entry + 2);
}

// The closing is tried on a port where nothing answers. Both halves of the till's day must then be
// untouched: the day counter has the value read before, and the item statistics still hold the one
// cappuccino.
TEST(EcrReset, TheTillsDayStaysOpenWhileThePrinterIsSilent) {
    TillFolder().Run([](Till& till) {
        SellCappuccinos(till, 1);
        const uint32_t day = SystemData_GetCounter32(ReportPeriod::Day);
        OpenFiscalPrinter(till, PrinterType::FiscalA, 6);
        Awaits(till, "Printing ERROR");
        till.Touch(EcrResetZones::Entry + 1);
        Awaits(till, "Close the fiscal printer");
        Awaits(till, "Printing ERROR");
        EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), day);
        till.Do([] { EXPECT_EQ(AmountOfAll(StatKind::Item), CappuccinoPrice); });
    });
}

TEST(EcrReset, PrinterAndTillCloseTheirDayTogether) {
    for (const PrinterType type : {PrinterType::FiscalA, PrinterType::FiscalB})
        TillFolder().Run([=](Till& till) {
            SellCappuccinos(till, 1);
            const uint32_t day = SystemData_GetCounter32(ReportPeriod::Day);
            // The failing mail is there to show that it doesn't hold up the closing: its message
            // comes between the question and the printer's closure, and the day must still end.
            till.Do([] { // its report is to go to the owner, but no mail server answers
                EmailSettingsRecord account{};
                account.AutoEmail = 1;
                EXPECT_TRUE(EmailSettings_Write(account));
            });
            OpenFiscalPrinter(till, type, 5);
            ASSERT_EQ(till.Screen(), Screens::EcrReset);
            SettingsHand(till).Picture("ecr-reset");
            till.Touch(EcrResetZones::Entry);
            // The first entry sets the printer's clock and asks for two values, the day as day,
            // month and year, then the time as hour and minute: 31 12 26 and 09:30.
            till.Type("311226\r0930\r");
            Awaits(till, "successfully");
            till.Touch(EcrResetZones::Entry + 1);
            Awaits(till, "Close the fiscal printer");
            Awaits(till, "E-mail");
            Awaits(till, "Closing the fiscal printer");
            // The counter goes up by one and the item statistics are empty, so the till has closed
            // its day once. The file must hold exactly one CLOCK and one CLOSURE in that order,
            // which also rules out a second closure sent by mistake.
            EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), day + 1);
            till.Do([] { EXPECT_EQ(AmountOfAll(StatKind::Item), 0); });
            std::ifstream told(Root_Folder() + "/host/devices/fiscal.prn");
            EXPECT_EQ(std::string(std::istreambuf_iterator<char>(told), {}), "CLOCK\nCLOSURE\n");
        });
}

// A waiter is stored as a trainee who may also choose training. After a start with the other board
// type the permission must be gone while Training itself stays, or his practice sales would begin
// to count as real ones.
TEST(ModelLimits, NobodyMayChooseTrainingButATraineeStaysOne) {
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Do([] {
            WaiterRecord trainee = Stored<WaiterRecord>(4);
            trainee.Training = trainee.AllowTraining = 1;
            ASSERT_TRUE(Table_Write(4, trainee));
        });
    });
    // This is written between the two runs, so that the second start is the first to see it.
    Registry_Write("Board", "Type", "10");
    folder.Run([](Till& till) {
        till.Do([] { EXPECT_TRUE(Stored<WaiterRecord>(4).Training && !Stored<WaiterRecord>(4).AllowTraining); });
    });
}

TEST(PrintersMenu, SetsACounterAndPrintsATest) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Printers, [](Till& till, SettingsHand& hand) {
        hand.Open("Bar");
        hand.Type("Counter", "77");
        hand.Save();
        // "Bar" has its counter at index 1. The later checks go further than the field on the
        // screen: the test print must end without a message, and the VAT rates must come up in a
        // box that is then answered.
        EXPECT_EQ(+SystemData_Get().PrinterCounters[1], 77);
        till.TouchButton(PrintersZones::Test);
        EXPECT_FALSE(till.HasBox());
        till.Touch(PrintersZones::VatRates);
        hand.Picture("printers");
        EXPECT_TRUE(till.Shows("20,00 %"));
        till.Answer(true);
        hand.Exit();

        hand.GoTo(Screens::SpecialPrinters);
        hand.Open("73");
        hand.Choose("Port type", "Local");
        hand.Save();
        hand.Open("Reports");
        hand.Choose("Port type", "Disabled");
        hand.Save();
        // Choosing a local port for printer 73 makes it the one for meal notes, and disabling the
        // one for reports is stored as number 0, so 0 stands for no printer here.
        EXPECT_EQ(std::pair(+::Setup().JustificatifPrinter, +::Setup().ReportPrinter), std::pair(73, 0));
    });
}

// A hotel is reached through an account, so its device has no field for an IP address. The
// password is stored apart from the device, in row 2 of table 20, and must be readable there
// although the screen hides it.
TEST(DevicesMenu, AHotelHasAnAccountWhosePasswordIsNeverShown) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Devices, [](Till& till, SettingsHand& hand) {
        hand.Open("1");
        hand.Choose("Type", "Hotel");
        EXPECT_EQ(hand.ValueOf("IP Address"), "no such field");
        hand.Type("Password", "sesame");
        EXPECT_FALSE(till.Shows("sesame"));
        hand.Picture("devices");
        hand.Save();
        FtpRecord account{};
        TableRec_Read(20, 2, RoomOf(account));
        EXPECT_EQ(Text(account.Password), "sesame");
        EXPECT_EQ(Stored<DeviceRecord>(1).Type, DeviceType::Hotel);
    });
}

// Becoming a server and changing the till's number both end in a message for an ordinary user.
// Going back to Alone and leaving must then count as no change, which is why the till is still
// running for the second half.
TEST(PosRole, OnlyATechnicianMakesAServerOrChangesTheNumber) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::PosRole, [](Till& till, SettingsHand& hand) {
        till.TouchButton(PosRoleZones::Server);
        till.Answer(true);
        till.Touch(PosRoleZones::Plus);
        till.Answer(true);
        till.TouchButton(PosRoleZones::Alone);
        hand.Exit();
        hand.GoTo(Screens::PosRole); // nothing has changed, the till goes on
        till.Do([] {                 // nobody listens there
            Registry_Write("Comm\\PosLink", "Server", "127.0.0.1");
            Registry_Write("Comm\\PosLink", "Port", "1");
        });
        till.TouchButton(PosRoleZones::Client);
        // Leaving as a client tries the server first. With no as the answer the till stays as it
        // was; with yes, in the second round, it becomes a client although nothing answers, and
        // ends at the power-off page.
        hand.Exit();
        EXPECT_TRUE(till.Shows("127.0.0.1 doesn't answer"));
        till.Answer(false);
        EXPECT_FALSE(Till_IsClient());
        hand.GoTo(Screens::PosRole);
        till.TouchButton(PosRoleZones::Client);
        hand.Exit();
        till.Answer(true);
        EXPECT_TRUE(Till_IsClient());
        EXPECT_TRUE(till.Shows("Power Off"));
    });
}

// A cash movement of 3,00 out of the drawer and a payment of 5,00 are booked while the till is
// alone. After it has become a server and started again, both must be found in the books it now
// uses.
TEST(PosRole, AServerBeginsWithWhatTheTillHadAlone) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::PosRole, [](Till& till, SettingsHand& hand) {
        till.Do([] {
            SetupEdit()->Server = 1;
            EXPECT_TRUE(CashInOut_RecordFreeText(1, -300, "Ice cubes"));
            StatBatch sold;
            sold.Add(StatOf(StatKind::Payment, 1), 1, 500);
            EXPECT_TRUE(sold.Commit(CSetupList::Of(false), 1));
        });
        till.TouchButton(PosRoleZones::Server);
        hand.Exit();
        EXPECT_TRUE(till.Shows("Power Off"));
    });
    folder.Run([](Till& till) {
        till.Do([] {
            EXPECT_EQ(CashMovements_Read(StatSite::Till).size(), 1u);
            const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
            EXPECT_EQ(payments.Rows(static_cast<int>(ReportPeriod::Month)).at(0).Amount(), 500);
        });
    });
}

// After the till's own account has been chosen, its address and password must outlive a restart,
// and DefaultAccount must be off, or the installation's account would be used in their place. The
// password is looked for on the screen right after it was typed.
TEST(EmailMenu, AnOwnAccountIsKeptAndItsPasswordNeverShown) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Email, [](Till& till, SettingsHand& hand) {
        hand.Picture("email");
        till.Touch(EmailZones::Own);
        till.Answer(true);
        hand.Type("Email", "chef@tilleul.fr");
        hand.Type("Password", "sesame");
        EXPECT_FALSE(till.Shows("sesame"));
        hand.Exit();
    });
    SettingsHand::On(folder, Screens::Email, [](Till&, SettingsHand& hand) {
        EXPECT_EQ(hand.ValueOf("Email"), "chef@tilleul.fr");
        EXPECT_STREQ(EmailSettings_Read()->Password, "sesame");
        EXPECT_FALSE(EmailSettings_Read()->DefaultAccount);
    });
}

TEST(EmailMenu, TheInstallationsAccountIsTakenAsItIsNow) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Email, [](Till&, SettingsHand& hand) {
        hand.Type("Email", "chef@tilleul.fr");
        hand.Exit();
    });
    // The installation's account appears after the first visit has stored a record without it.
    // Merely opening and leaving the screen must then bring the new server name into the record
    // and keep the address that was typed.
    ASSERT_TRUE(Secret_Make("mail-server", "smtp.maker.fr"));
    SettingsHand::On(folder, Screens::Email, [](Till&, SettingsHand& hand) {
        hand.Exit();
        EXPECT_STREQ(EmailSettings_Read()->Server, "smtp.maker.fr");
        EXPECT_STREQ(EmailSettings_Read()->Email, "chef@tilleul.fr");
    });
}

// Touching On without an adapter shows the message, and the setting must still be off after
// leaving, so that the next start doesn't look for an access point.
TEST(BluetoothScreen, WithoutAnAdapterItStaysOff) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Bluetooth, [](Till& till, SettingsHand& hand) {
        till.Touch(BluetoothZones::On);
        EXPECT_TRUE(till.Shows("Access point not connected"));
        hand.Exit();
        EXPECT_FALSE(::Setup().BluetoothAccessPoint);
    });
}

TEST(ValueScreens, TakeWhatIsTyped) {
    TillFolder folder;
    // Four screens are visited in one run, and the changed network address comes last because
    // leaving that screen ends at the power-off page. The second run then reads the values back:
    // 42 typed at the second counter is the month's.
    SettingsHand::On(folder, Screens::PeriodCounters, [](Till& till, SettingsHand& hand) {
        till.Touch(1);
        till.Type("42\r");
        hand.Exit();
        hand.GoTo(Screens::RemoteAssist);
        till.Touch(RemoteAssistZones::Name);
        till.Type("tilleul\r");
        hand.Picture("remote");
        hand.Exit();
        hand.GoTo(Screens::UpgradeServer);
        till.Touch(UpgradeServerZones::Value + 2);
        till.Type("sesame\r");
        hand.Picture("upgrade");
        hand.Exit();
        hand.GoTo(Screens::NetAddresses);
        till.Touch(0);
        till.Type("10.0.1\r10.0.0.1\r"); // the first is refused
        hand.Exit();
        EXPECT_TRUE(till.Shows("Power Off"));
    });
    SettingsHand::On(folder, Screens::NetAddresses, [](Till& till, SettingsHand& hand) {
        EXPECT_TRUE(till.Shows("10.0.0.1"));
        EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Month), 42u);
        hand.Exit();
        hand.GoTo(Screens::UpgradeServer);
        EXPECT_TRUE(till.Shows(": ******"));
    });
}

} // namespace
