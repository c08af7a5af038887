#include "core/board/Lamps.h"

#include "core/board/BoardDevices.h"
#include "core/file/File.h"
#include "core/sync/Worker.h"
#include "platform/BoardTraits.h"

namespace {

constexpr const char* ColourFile = "\\Flash Disk\\q7r\\cfg\\LUMO_RgbLed.cfg"; // one 32-bit word

Lock LampGuard;
std::unique_ptr<Worker> Blinker;

} // namespace

void Backlight_Set(bool on) { TheBoard().SetBacklight(on); }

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
