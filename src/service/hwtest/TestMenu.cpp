#include "core/board/Lamps.h"
#include "platform/BoardTraits.h"
#include "service/backup/UsbBackup.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"
#include "service/hwtest/TouchCheck.h"

namespace {

struct Entry {
    const char* Caption;
    void (*Open)();
};

struct Spot {
    Rect Place; // on the menu's picture
    void (*Open)();
};

void RunEntries(std::span<const Entry> entries) {
    CDiagPage page;
    int y = 50;
    for (const Entry& entry : entries) page.AddEntry(y += 100, entry.Caption, entry.Open);
    page.AddBack();
    page.Run();
}

void HwTest_TouchMenu() {
    constexpr uint8_t boardWithKeyField = 7;
    static constexpr Entry entries[] = {{"1 - Touch Calibration", TouchCal_Run},
                                        {"2 - Touch Draw Test", [] { TouchCal_TestScreen(); }},
                                        {"3 - Touch Keyboard Test", HwTest_TouchKeyboard}};
    RunEntries(std::span(entries).first(Board_GetType() == boardWithKeyField ? 3 : 2));
}

void HwTest_SerialMenu() {
    RunEntries(std::array{Entry{"1 - Loop Back Test", HwTest_SerialLoopback},
                          Entry{"2 - Search for Quendal Serial Devices", HwTest_SerialSearch}});
}

void HwTest_MemoryMenu() {
    RunEntries(std::array{Entry{"1 - Ram Memory Test", HwTest_Ram}, Entry{"2 - Flash Memory Test", HwTest_Storage}});
}

void HwTest_NetworkMenu() {
    CDiagPage page("Dia_network.bmp");
    page.AddSpot({140, 190, 410, 250}, HwTest_NetworkSettings);
    page.AddSpot({140, 300, 410, 360}, HwTest_PingScan);
    page.AddSpot({140, 400, 410, 460}, HwTest_DeviceSearch);
    page.Run();
}

bool HwTest_BackupMenu() {
    CDiagPage page("BackupAndRestore.bmp");
    bool isOrdered = false;
    page.AddSpot({325, 190, 560, 250}, [&] { isOrdered = UsbRestore_Run(); });
    page.AddSpot({325, 360, 560, 415}, [&] { isOrdered = UsbBackup_Run(); });
    page.Run([&] {
        if (isOrdered) page.Leave();
    });
    return isOrdered;
}

// They lie side by side: each line belongs to the lower one only.
constexpr Spot Tests[] = {
    {{90, 7, 325, 63}, HwTest_SystemInfo},      {{90, 64, 325, 120}, HwTest_TouchMenu},
    {{90, 121, 325, 177}, HwTest_Rfid},         {{90, 178, 325, 234}, HwTest_DallasKey},
    {{90, 235, 325, 291}, HwTest_SerialMenu},   {{90, 292, 325, 348}, HwTest_Beeper},
    {{90, 349, 325, 405}, HwTest_MemoryMenu},   {{90, 406, 325, 463}, HwTest_Bluetooth},
    {{447, 235, 682, 291}, HwTest_Backlight},   {{447, 292, 682, 348}, HwTest_Drawers},
    {{447, 349, 682, 405}, HwTest_NetworkMenu},
};
constexpr Rect BackupSpot{447, 406, 682, 463};

// By colour, from 1
constexpr Rect LedSpots[] = {{709, 40, 744, 70},  {770, 72, 800, 114},  {754, 40, 789, 70}, {704, 104, 749, 139},
                             {700, 72, 730, 114}, {749, 104, 794, 139}, {735, 70, 765, 100}};
constexpr uint8_t BoardsWithLed[] = {9, 10, 11, 12, 14, 15};

} // namespace

bool HwTest_Menu() {
    CDiagPage page("HwTests.bmp");
    for (const Spot& test : Tests) page.AddSpot(test.Place, test.Open);
    bool isOrdered = false;
    page.AddSpot(BackupSpot, [&] {
        isOrdered = HwTest_BackupMenu();
        if (isOrdered) page.Leave();
    });
    if (std::ranges::count(BoardsWithLed, Board_GetType())) {
        for (uint8_t colour = 1; const Rect& spot : LedSpots) { // not on the picture, which all boards share
            page.AddZone({page.OnPicture(spot), Stringx("|i", {colour}), [colour] { CaseLed_Choose(colour); }, 1});
            colour++;
        }
    }
    page.Run();
    return isOrdered;
}
