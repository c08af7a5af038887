#include "core/board/BoardDevices.h"
#include "core/board/Lamps.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"

namespace {

// One of several, of which the chosen one shows inverted.
void AddChoice(CDiagPage& page, int y, const char* text, bool isOn, const std::function<bool()>& choose) {
    const size_t own = page.Zones.size();
    DiagZone zone = page.FittedZone({100, y}, text, [&page, own, choose] {
        if (!choose()) return;
        for (size_t i = 0; i < page.Zones.size(); i++) page.Zones[i].IsOn = i == own;
        page.DrawZones();
    });
    zone.Latches = true;
    zone.IsOn = isOn;
    page.AddZone(zone);
}

void HwTest_BacklightBlink() {
    Backlight_Set(false);
    CDiagPage::WaitTouch(5000);
    Backlight_Set(true);
}

} // namespace

void HwTest_Beeper() {
    const auto sound = [](bool on) {
        TheBoard().SetBuzzer(on);
        return true;
    };
    CDiagPage page;
    sound(false);
    AddChoice(page, 150, "BEEPER ON", false, [&] { return sound(true); });
    AddChoice(page, 250, "BEEPER OFF", true, [&] { return sound(false); });
    for (DiagZone& zone : page.Zones) zone.Frame = 4, zone.Beeps = false;
    page.AddBack();
    page.Run();
    sound(false);
}

void HwTest_Drawers() {
    constexpr int pulseMs = 300;
    CDiagPage page;
    page.AddEntry(150, "1 - Open DK1", [] { Board_PulseDrawer(0, pulseMs); });
    page.AddEntry(250, "2 - Open DK2", [] { Board_PulseDrawer(1, pulseMs); });
    page.AddBack();
    page.Run();
}

void HwTest_Backlight() {
    constexpr std::pair<const char*, uint32_t> levels[] = {{"Set Backlight Brightness - Low", 20},
                                                           {"Set Backlight Brightness - Mid", 50},
                                                           {"Set Backlight Brightness - High", 99}};
    CDiagPage page;
    page.AddEntry(150, "TURN OFF/ON BACKLIGHT TEST", HwTest_BacklightBlink);
    page.Zones.back().Beeps = false;
    int y = 250;
    for (const auto& [text, level] : levels)
        AddChoice(page, y += 100, text, Backlight_StoredLevel() == level,
                  [level] { return Backlight_ChooseLevel(level); });
    page.AddBack();
    page.Run();
}
