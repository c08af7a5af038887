/*
 * Passes calls on to the one scale driver held in TheScale; without a driver they do nothing or
 * give false or 0. Hello opens the serial port when the scale was not on line.
 */
#include "print/devices/Scale.h"

#include "core/ports/Deadline.h"
#include "print/devices/Drivers.h"

namespace {

struct ScalePluginBinding {
    std::optional<Driver> Scale;
    bool OnLine = false;
    Deadline NextRequest{0};
} TheScale;

} // namespace

bool ScalePlugin_Bind(std::optional<Driver> driver) {
    ScalePlugin_Reset();
    if (TheScale.Scale) TheScale.Scale->Call("Dll_CloseSerial");
    // The old driver is reset and closed before this, while it is still loaded. The assignment
    // also clears OnLine, so Hello opens the port for the new one.
    TheScale = {std::move(driver)};
    return !TheScale.Scale || ScalePlugin_Hello();
}

bool ScalePlugin_Hello() {
    const auto& scale = TheScale.Scale;
    if (!scale) return false;
    if (!TheScale.OnLine) {
        ScalePlugin_Reset();
        scale->Call("Dll_CloseSerial");
        if (!scale->Call("Dll_OpenSerial", int{scale->Device.Port})) return false;
    }
    // A failed greeting clears OnLine, so the next Hello closes and reopens the port.
    return TheScale.OnLine = scale->Call("Dll_Hello");
}

void ScalePlugin_Reset() {
    // Not through Call, which expects an int back.
    if (const auto reset = TheScale.Scale ? TheScale.Scale->Code->Find<void()>("Dll_Reset") : nullptr) reset();
}

int32_t ScalePlugin_ReadWeight(int32_t unitPrice, uint16_t tare) {
    const auto& scale = TheScale.Scale;
    if (!scale) return 0;
    if (!ScalePlugin_TakesTare()) return scale->Call("Dll_GetWeigh");
    // Only the request with tare is held back: a second one within 1000 ms gets ScaleBusy, without
    // asking the driver.
    if (!TheScale.NextRequest.IsOver()) return ScaleBusy;
    TheScale.NextRequest = Deadline(1000);
    return scale->Call("Dll_GetWeightTareFree", unitPrice, int32_t{tare});
}

bool ScalePlugin_TakesTare() { return TheScale.Scale && TheScale.Scale->Has("Dll_GetWeightTareFree"); }

bool ScalePlugin_IsOverFlow() { return TheScale.Scale && TheScale.Scale->Call("Dll_IsOverFlow"); }
uint16_t ScalePlugin_Modifier() { return TheScale.Scale ? TheScale.Scale->Device.Modifier : uint16_t{0}; }
