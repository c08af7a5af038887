#include "core/board/Buzzer.h"
#include "core/board/IButton.h"
#include "core/board/Rfid.h"
#include "data/system/SystemInfo.h"
#include "gui/draw/Display.h"
#include "service/Interval.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"
#include "service/hwtest/Printf.h"

namespace {

// The panel of that board reaches beyond its display: a strip at the right, and a field of keys below.
constexpr Rect Strip{800, 0, 820, 480};
constexpr Point FirstKey{20, 490}, KeySize{98, 80};
constexpr int KeyRows = 7, KeyColumns = 8;

Rect OnKeyboardPicture(Rect key) {
    const auto x = [](int at) { return (at - FirstKey.X) * 5 / 8 + 19; };
    const auto y = [](int at) { return (at - FirstKey.Y) * 250 / 389 + 19; };
    return {x(key.X0), y(key.Y0), x(key.X1), y(key.Y1)};
}

void HwTest_StripSwipe(CDiagPage& page, Point from, Point to) {
    if (!Strip.Holds(to) || abs(to.Y - from.Y) <= 50) return;
    const bool isUp = to.Y <= from.Y;
    const Rect word = page.OnPicture({530, isUp ? 19 : 360, 0, 0});
    page.PrintAt(isUp ? "Up" : "Down", word.X0, word.Y0);
    CDiagPage::Pause(1000);
    page.Repaint();
}

constexpr uint8_t CardArrived = 17, CardLeft = 18;

std::string TypedByReader(RfidReader& reader) {
    reader.Look();
    std::string typed;
    for (KeyMessage key; App.Keys.Get(key);) typed += static_cast<char>(key.Key.Letter);
    return typed;
}

void Chirp() { Buzzer_Beep(100, 100); }

// What went wrong; null: nothing.
const char* TryKey(CDiagPage& page) {
    constexpr int lookMs = 200;
    CIButton reader;
    const auto isThere = [&] { return reader.IsKeyPresent(); };
    const auto isGone = [&] { return !reader.IsKeyPresent(); };
    if (!reader.Open(lookMs / 2)) return "Dallas Key Test Error #1!";

    page.Print("Waiting for Dallas Key IN...", 10);
    const bool hasCome = CDiagPage::WaitUntil(5000, lookMs, isThere);
    Chirp();
    if (!hasCome) return "ERROR: Timeout waiting for Dallas Key IN!";
    const KeyId key = reader.GetKey().value_or(KeyId{});
    page.Print(Printf("Found Dallas Key UID= %08X%08X", key.Word2, key.Word1));

    page.Print("Please Wait without removing Dallas Key, Executing test...", 10);
    if (CDiagPage::WaitUntil(15'000, lookMs, isGone)) return "Dallas Key Test Error #2!";

    page.Print("Please remove Dallas Key, Waiting for Dallas Key OUT...", 10);
    Chirp();
    const bool hasGone = CDiagPage::WaitUntil(10'000, lookMs, isGone);
    Chirp();
    return hasGone ? nullptr : "ERROR: Timeout waiting for Dallas Key OUT!";
}

} // namespace

void HwTest_SystemInfo() {
    CDiagPage page;
    page.Print("Getting System Info...");
    for (const Stringx& line : Stringx(SysInfo_Text({App.Width(), App.Height()})).SplitAny("\r\n")) page.Print(line);
    page.ShowResults();
}

void HwTest_TouchKeyboard() {
    CDiagPage page("TouchTestKeyb.bmp");
    page.AddZone({.Place = Strip, .Frame = 0, .Flashes = false, .Released = [&](Point from, Point to) {
                      HwTest_StripSwipe(page, from, to);
                  }});
    for (int n = 0; n < KeyRows * KeyColumns; n++) {
        const int x = FirstKey.X + n % KeyColumns * KeySize.X, y = FirstKey.Y + n / KeyColumns * KeySize.Y;
        const Rect key{x, y, x + KeySize.X - 1, y + KeySize.Y - 1};
        page.AddZone({.Place = key,
                      .Pressed = [&page, key] { page.Flash(page.OnPicture(OnKeyboardPicture(key)), 100); },
                      .Frame = 0,
                      .Flashes = false});
    }
    const uint8_t options = App.GetTouchOptions();
    App.SetTouchOptions(options | Releases);
    page.Run();
    App.SetTouchOptions(options);
}

void HwTest_Rfid() {
    constexpr const char* waiting = "WAITING for RFID Card...";
    RfidReader reader;
    reader.SetFraming({.IdBytes = 10, .ReportRemoval = true, .Arrival = CardArrived, .Removal = CardLeft, .End = 0});
    CDiagPage page;
    page.AddBack();
    page.PrintAt(waiting, 30, 50);
    Interval look(100);
    page.Run([&] {
        const std::string typed = look.IsDue() ? TypedByReader(reader) : "";
        const size_t last = typed.find_last_of({CardArrived, CardLeft});
        if (last == std::string::npos) return;
        page.Repaint();
        if (typed[last] == CardLeft) return page.PrintAt(waiting, 30, 50);
        Buzzer_Beep(100, 200);
        page.PrintAt("DETECTED RFID Card", 30, 50);
        page.PrintAt("RFID CARD UID = " + typed.substr(last + 1), 30, 80);
    });
}

void HwTest_DallasKey() {
    CDiagPage page;
    const char* fault = TryKey(page);
    page.Print(fault ? fault : "Dallas Key Test Completed Successfully", 0, fault ? DiagColour::Bad : DiagColour::Good);
    page.ShowResults();
}
