#include "core/board/Lamps.h"

#include "core/board/BoardDevices.h"
#include "core/file/File.h"
#include "core/sync/Worker.h"
#include "platform/BoardTraits.h"
#include "platform/Thread.h"

namespace {

constexpr const char* ColourFile = "\\Flash Disk\\q7r\\cfg\\LUMO_RgbLed.cfg";   // one 32-bit word
constexpr const char* LevelFile = "\\Flash Disk\\q7r\\cfg\\BackligthLevel.cfg"; // the same
constexpr uint32_t FullLevel = 100;

Lock LampGuard;
std::unique_ptr<Worker> Blinker;

Lock KeyLedGuard;
int KeyLedPeriod = 0, KeyLedChanges = 0; // that are still to come; the last one leaves it dark

// How long until the next change; 0: there is none.
int ChangeKeyLed() {
    const Held held(KeyLedGuard);
    if (KeyLedChanges == 0) return 0;
    TheBoard().SetKeyLed(--KeyLedChanges % 2);
    return KeyLedPeriod;
}

} // namespace

uint32_t Backlight_StoredLevel() {
    uint32_t level = 0;
    if (const auto file = File_Read(LevelFile); file && file->size() == sizeof level)
        std::ranges::copy(*file, RoomOf(level).begin());
    return level;
}

void Backlight_Set(bool on) {
    const uint32_t stored = Board().IsSecond ? Backlight_StoredLevel() : 0;
    const uint32_t level = stored >= 1 && stored <= FullLevel ? stored : FullLevel;
    if (!TheBoard().SetBacklightLevel(static_cast<uint8_t>(on ? level : 0))) TheBoard().SetBacklight(on);
}

bool Backlight_ChooseLevel(uint32_t level) {
    if (!Board().IsSecond) return false;
    File_Replace(LevelFile, BytesOf(level));
    TheBoard().SetBacklightLevel(static_cast<uint8_t>(level));
    return true;
}

void Backlight_Restore() {
    if (Board().IsSecond && Backlight_StoredLevel() != 0) Backlight_Set(true);
}

bool Backlight_StartBlink(int periodMs) {
    const Held held(LampGuard);
    if (Blinker) return false;
    Blinker = std::make_unique<Worker>([isLit = true]() mutable { Backlight_Set(isLit = !isLit); }, periodMs);
    return true;
}

bool Backlight_StopBlink() {
    const Held held(LampGuard);
    if (!Blinker) return false;
    Blinker.reset();
    Backlight_Set(true);
    return true;
}

void CaseLed_Restore() {
    if (!Board().RgbLed) return;
    const auto colour = File_Read(ColourFile);
    if (colour && !colour->empty()) TheBoard().SetCaseLed(colour->front());
}

void CaseLed_Choose(uint8_t colour) {
    if (File_Replace(ColourFile, BytesOf(uint32_t{colour}))) TheBoard().SetCaseLed(colour);
}

void LedWorker_Signal(int periodMs, int ms) {
    if (!Board().KeyLed) return;
    static Worker blinker([] {
        while (const int pause = ChangeKeyLed()) Thread_Sleep(pause);
    });
    const Held held(KeyLedGuard);
    KeyLedPeriod = periodMs;
    KeyLedChanges = (ms / periodMs + 1) / 2 * 2;
    blinker.Wake();
}

void BusyIndicator_Stop() {
    const Held held(KeyLedGuard);
    if (std::exchange(KeyLedChanges, 0) > 0) TheBoard().SetKeyLed(false);
}
