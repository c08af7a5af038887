/*
 * Works through the hardware test pages, the system backup and the remote view on a simulated
 * board. Devices are files below the host folder: a test lays down a card or key by writing one,
 * and reads what the board did from a log of events. Menus are pictures and are touched by
 * position through Choose, while pages with words are touched by text. A marker file makes the
 * next start open the test menu, so several tests run the same folder twice or put the marker
 * there first.
 */
#include "till/Technician.h"

#include "FakeDevice.h"
#include "core/net/Adapter.h"
#include "core/net/TcpStream.h"
#include "data/system/SetupEdit.h"
#include "gui/Viewer.h"
#include "gui/input/TouchCalibration.h"
#include "platform/Registry.h"
#include "platform/Secrets.h"
#include "print/devices/SpiDisplay.h"
#include "service/hwtest/HardwareTests.h"
#include "service/hwtest/TouchCheck.h"
#include "shell/RemoteView.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

// On the pictures of the menus
constexpr Point AboutKey{200, 35}, PanelKey{200, 92}, CardKey{200, 150}, SerialKey{200, 263}, BeeperKey{200, 320},
    MemoryKey{200, 377}, RadioKey{200, 434}, DrawerKey{560, 320}, NetworkKey{560, 377}, SystemKey{560, 434},
    UpperKey{350, 220}, LowerKey{400, 390}, BackKey{745, 430};

// Turns a point on the menu picture into one on the screen. 112 and 144 are the margins of an 800
// by 480 picture in the middle of 1024 by 768, so AboutKey at 200, 35 is touched at 312, 179.
void Choose(Till& till, Point key) { till.TouchAt({key.X + 112, key.Y + 144}); }
// Reads the whole log anew at each call. It only grows during a test, so the checks compare
// positions in it.
std::string BoardEvents() { return FileText("\\host\\devices\\events.txt"); }

// The pages flash what was touched, and take no touch meanwhile.
void TouchUntil(Till& till, const char* key, const char* result) {
    // Waits for the key to be shown before touching it, since a touch during the flash would be
    // lost, and then for the result.
    WaitFor(till, key);
    till.TouchText(key);
    WaitFor(till, result);
}
void GoBack(Till& till) {
    WaitFor(till, "BACK");
    till.TouchText("BACK");
}

TEST(HardwareTests, ATechnicianAsksForThemAndTriesTheDevices) {
    TillFolder folder;
    folder.Run([](Till& till) {
        // The code makes the till order a restart and end. The second Run on the same folder plays
        // that restart and finds itself in the test menu.
        TypeLast(till, "6091\r");
        AwaitFile(RestartOrder);
    });
    PlugIn("USB DISK");
    PlugIn("Storage Card");
    folder.Run([](Till& till) {
        Picture(till, "hardware-tests");
        Choose(till, AboutKey);
        WaitFor(till, "HW UID");
        GoBack(till);

        Choose(till, BeeperKey);
        till.TouchText("BEEPER ON");
        Picture(till, "hardware-beeper");
        // The + 1 turns npos into 0, so a missing "buzzer on" cannot pass. The check holds when
        // the latest "on" comes after the latest "off".
        EXPECT_GT(BoardEvents().rfind("buzzer on") + 1, BoardEvents().rfind("buzzer off"));
        GoBack(till);
        // First and last "off" differ only if there are at least two: leaving the page has
        // silenced the buzzer again.
        EXPECT_NE(BoardEvents().rfind("buzzer off"), BoardEvents().find("buzzer off"));

        Choose(till, DrawerKey);
        till.TouchText("Open DK2");
        EXPECT_NE(BoardEvents().find(" high\n"), std::string::npos);
        GoBack(till);

        Choose(till, CardKey);
        PutFile("\\host\\devices\\card.txt", "04A1B2C3");
        WaitFor(till, "RFID CARD UID = ");
        File_Delete("\\host\\devices\\card.txt");
        WaitFor(till, "WAITING for RFID");
        GoBack(till);

        Choose(till, RadioKey);
        WaitFor(till, "BXG2 NOT Connected");
        Picture(till, "hardware-bluetooth");
        GoBack(till);

        Choose(till, NetworkKey);
        Picture(till, "hardware-network");
        Choose(till, UpperKey);
        // The machine that runs the tests may have no network adapter. The page then has to show
        // its error text.
        const auto adapter = Net_GetAdapterConfig();
        EXPECT_TRUE(till.Shows(adapter ? adapter->Mac : "ERROR GETTING"));
        Picture(till, "hardware-addresses");
        GoBack(till);
        Choose(till, BackKey);

        Choose(till, MemoryKey);
        TouchUntil(till, "Flash Memory Test", "TEST COMPLETED SUCCESSFULLY");
        Picture(till, "hardware-storage");
        // The memory test writes to the stick and must clear up after itself.
        EXPECT_TRUE(Folder_Entries("\\USB DISK\\*.*", Files | Folders).empty());
        GoBack(till);
        GoBack(till);

        Choose(till, BackKey);
        WaitFor(till, [&] { return till.Screen() == Screens::Start; });
    });
    EXPECT_FALSE(File_Exists(DiagnosticsMarker));
}

TEST(HardwareTests, FindTheSerialPortWithoutAnEchoAndCalibrateThePanel) {
    TillFolder folder;
    Registry_Write("Board", "Type", "14");
    PutFile(DiagnosticsMarker);
    // Starts with an empty list of ports, so that it holds the three fake devices made below and
    // nothing else.
    File_Delete("\\host\\ports.txt");
    // Hands back what arrived and empties the buffer in one step. The printer answers whatever it
    // gets with its own name instead, so it fails the loop test and is found by the search.
    const auto echo = [](std::string& arrived) { return std::exchange(arrived, ""); };
    const FakeDevice first(true, echo), second(true, echo), printer(true, [](std::string&arrived) {
        arrived.clear();
        return "..Quendal.";
    });
    std::string ports = FileText("\\host\\ports.txt");
    // The devices are listed as COM1. The last of them becomes COM3, then the last COM1 still left
    // becomes COM2, and the first stays. The two echoing ports are thus 1 and 2, and the printer
    // is 3.
    for (const char number : {'3', '2'}) ports[ports.rfind("COM1") + 3] = number;
    PutFile("\\host\\ports.txt", ports);
    folder.Run([](Till& till) {
        Picture(till, "hardware-leds");
        Choose(till, {725, 55});
        EXPECT_NE(BoardEvents().find("led 1\n"), std::string::npos);
        Choose(till, SerialKey);
        TouchUntil(till, "Loop Back Test", "Touch the Screen to Start");
        // Touches again on each turn, since a single touch could fall into the time when the page
        // takes none.
        WaitFor(till, [&] {
            till.TouchAt({500, 500});
            return till.Shows("Completed");
        });
        EXPECT_TRUE(till.Shows("n\xB0: 3") && !till.Shows("n\xB0: 1") && !till.Shows("n\xB0: 2"));
        GoBack(till);
        TouchUntil(till, "Search for Quendal", "Found 1 Devices");
        EXPECT_TRUE(till.Shows("Vardo Found on COM port: 3"));
        GoBack(till);
        GoBack(till);

        Choose(till, PanelKey);
        TouchUntil(till, "Touch Calibration", "centre of the cross");
        // Touches each cross 9 to the right and 6 above its centre. Once calibrated, a touch at
        // 309, 194 has to be corrected to 300, 200.
        for (const Point target : TouchLib_Targets({1024, 768})) till.TouchAt({target.X + 9, target.Y - 6});
        TouchUntil(till, "Exit", "Calibrate Again?");
        Picture(till, "hardware-calibrated");
        till.TouchText("No");
        EXPECT_TRUE((TouchLib_Correct({309, 194}) == Point{300, 200}));
    });
    EXPECT_TRUE(File_Exists("\\flash disk\\cal_data.dat"));
}

TEST(HardwareTests, TryTheLampsKeysAndSmallDisplayOfTheNewerBoard) {
    constexpr Point operatorKey{200, 205}, backlightKey{560, 263};
    const Path panel = "\\host\\panel.bin";
    TillFolder folder;
    Registry_Write("Board", "Type", "7");
    Registry_Write("Board", "Second", "1");
    // Sends the bytes for the small display to a file, where they can be counted and compared.
    Registry_Write("Board", "SpiDisplay", Path_OnHost(panel.View()));
    PutFile(panel);
    PutFile(DiagnosticsMarker);
    folder.Run([&](Till& till) {
        Choose(till, backlightKey);
        till.TouchText("Mid");
        Picture(till, "hardware-backlight");
        till.TouchText("TURN OFF/ON");
        // The inner find gives the place of "backlight 0" and the outer one searches from there,
        // so 50 has to come back after the dark. If 0 was never logged, the search starts at npos
        // and finds nothing.
        WaitFor(till, [&] {
            till.TouchAt({700, 100});
            return BoardEvents().find("backlight 50\n", BoardEvents().find("backlight 0\n")) != std::string::npos;
        });
        till.TouchAt({970, 740});

        PutFile("\\host\\devices\\key.txt", "0123456789AB");
        Choose(till, operatorKey);
        WaitFor(till, "without removing Dallas Key");
        // The page asks for a test with the key left in place. Taking it away meanwhile must end
        // in an error and not in a pass.
        File_Delete("\\host\\devices\\key.txt");
        WaitFor(till, "Dallas Key Test Error #2!");
        Picture(till, "hardware-key");
        GoBack(till);

        Choose(till, PanelKey);
        till.TouchText("Touch Keyboard Test");
        Picture(till, "hardware-keyboard");
        Choose(till, BackKey);
        GoBack(till);
        Choose(till, BackKey);

        // Two pixels share a byte, so a frame of 400 by 240 is 48000 bytes. More than two frames
        // must arrive before the start of the stream is compared.
        constexpr size_t frame = CSpiDisplay::Columns * CSpiDisplay::Rows / 2;
        WaitFor(till, [&] { return FileText(panel).size() > 2 * frame; }); // black first, then the two bands
        EXPECT_TRUE(FileText(panel).starts_with("\xE9\x20\x11\xD1"));
    });
}

TEST(HardwareTests, OrderABackupOfTheWholeSystemAndTheRestoreOfTheLastSoundOne) {
    const Path current = "\\USB Disk\\DroVelBackup\\DroVelBackup_4_05_xxx.qgz";
    const Path backupOrder = "\\USB DISK\\quendal_backup_drovel.on",
               restoreOrder = "\\USB DISK\\quendal_restore_drovel.on";
    TillFolder folder;
    PlugIn("USB DISK");
    PutFile("\\USB Disk\\quendal_diagnostics.on");
    PutFile("\\Flash Disk\\quendalstartuplauncher.ver", "1.11");
    PutPackage(current, {{"a.txt", "last month"}});
    // Keeps the bytes of the good package. The file is spoilt before the second run, so finding
    // them again at the end means that the first run had set a copy aside.
    const std::string sound = FileText(current);
    folder.Run([&](Till& till) {
        Choose(till, SystemKey);
        Picture(till, "hardware-backup");
        Choose(till, LowerKey);
        WaitFor(till, "Proceed with system backup now?");
        TouchLast(till, "Yes");
        AwaitFile("\\USB DISK\\q7r_backup_info.txt");
    });
    EXPECT_TRUE(File_Exists(backupOrder));

    PutFile(current, "cut short");
    folder.Run([&](Till& till) {
        Choose(till, SystemKey);
        Choose(till, UpperKey);
        WaitFor(till, "Do you want to execute restore?");
        Picture(till, "hardware-restore");
        TouchLast(till, "Yes");
        AwaitFile(restoreOrder);
    });
    EXPECT_EQ(FileText(current), sound);
    // Ordering a restore withdraws the backup order, so the next start does not find both.
    EXPECT_FALSE(File_Exists(backupOrder));
}

TEST(RemoteConsole, ShowsTheScreenAndStartsTheProgramAnew) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ASSERT_TRUE(RemoteView_Enable(true)); });
        const auto password = Secret_Read("remote-view").value_or("");
        // Listens until the condition holds, for at most 600 turns or until the connection ends.
        // ASSERT_TRUE leaves just this lambda, so the test itself goes on after a failure.
        const auto await = [](Viewer& viewer, auto isSo) {
            for (int turns = 0; !isSo(); turns++) ASSERT_TRUE(turns < 600 && viewer.Listen());
        };
        {
            Viewer viewer(RemoteView_Port(), password.c_str());
            ASSERT_TRUE(viewer.IsConnected());
            EXPECT_EQ(viewer.Width(), 320);
            EXPECT_TRUE(viewer.Sees(200, 100, Theme::Page));
            viewer.Touch(270, 215);
            await(viewer, [&] { return viewer.Width() == 512; });
        }
        // The first viewer has closed while the view was 512 wide. The second one has to come back
        // to the 320 wide page and not to where the first left off.
        Thread_Sleep(500);
        Viewer next(RemoteView_Port(), password.c_str());
        await(next, [&] { return next.Width() == 320; });
        EXPECT_TRUE(next.Sees(200, 100, Theme::Page));
        next.Touch(80, 125);
        AwaitFile(RestartOrder);
    });
}

TEST(RemoteConsole, CallsTheViewerThatSupportNames) {
    TillFolder().Run([](Till& till) {
        // Port 0 lets the system choose a free port, which is then written into the call after the
        // address.
        TcpListener viewer({{127, 0, 0, 1}, 0});
        const std::string call = "590412.127.0.0.1." + std::to_string(viewer.Port()) + "\r";
        till.Type(call);
        Expect(till, "Failure"); // remote help is switched off
        till.Do([] { ASSERT_TRUE(RemoteView_Enable(true)); });
        till.Type(call);
        WaitFor(till, "successfully");
        std::string greeting;
        // In a call the till connects to the viewer, but it is still the till that speaks first,
        // with the greeting of the RFB protocol.
        EXPECT_TRUE(viewer.Accept().Line(greeting, 20'000) && greeting.starts_with("RFB "));
    });
}

TEST(HardwareTests, SoundMemoryHoldsEveryPattern) {
    Buffer memory(4 << 20);
    EXPECT_TRUE(Ram_HoldsPatterns(memory));
}

TEST(SpiDisplay, GetsItsPictureTurnedAndTwoPixelsAByte) {
    Surface picture(CSpiDisplay::Columns, CSpiDisplay::Rows);
    picture.Fill(WholeArea, 0);
    // Red in the upper right corner and white in the lower left. Red must arrive as 4 in the upper
    // half of the first byte and white as 7 in the lower half of the last, so the stream runs from
    // the one corner to the other.
    picture.Fill({399, 0, 399, 0}, 0xFF0000);
    picture.Fill({0, 239, 0, 239}, 0xFFFFFF);
    const Buffer frame = CSpiDisplay::Packed(picture);
    ASSERT_EQ(frame.size(), 48000u);
    EXPECT_EQ(frame.front(), 4 << 3);
    EXPECT_EQ(frame.back(), 7);
}

} // namespace
