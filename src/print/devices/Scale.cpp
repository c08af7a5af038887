#include "print/devices/Scale.h"

#include "core/ports/Deadline.h"
#include "print/devices/Drivers.h"

namespace {

struct ScalePluginBinding {
    std::optional<Driver> Scale;
    bool OnLine = false;
    Deadline NextRequest{0};
} Binding;

} // namespace

bool ScalePlugin_Bind(std::optional<Driver> driver) {
    ScalePlugin_Reset();
    if (Binding.Scale) Binding.Scale->Call("Dll_CloseSerial");
    Binding = {std::move(driver)};
    return !Binding.Scale || ScalePlugin_Hello();
}

bool ScalePlugin_Hello() {
    const auto& scale = Binding.Scale;
    if (!scale) return false;
    if (!Binding.OnLine) {
        ScalePlugin_Reset();
        scale->Call("Dll_CloseSerial");
        if (!scale->Call("Dll_OpenSerial", int{scale->Device.Port})) return false;
    }
    return Binding.OnLine = scale->Call("Dll_Hello");
}

void ScalePlugin_Reset() {
    if (const auto reset = Binding.Scale ? Binding.Scale->Code->Find<void()>("Dll_Reset") : nullptr) reset();
}

int32_t ScalePlugin_ReadWeight(int32_t unitPrice) {
    const auto& scale = Binding.Scale;
    if (!scale) return 0;
    if (!scale->Has("Dll_GetWeightTareFree")) return scale->Call("Dll_GetWeigh");
    if (!Binding.NextRequest.IsOver()) return ScaleBusy;
    Binding.NextRequest = Deadline(1000);
    return scale->Call("Dll_GetWeightTareFree", unitPrice, int32_t{ScalePlugin_Modifier()});
}

bool ScalePlugin_IsOverFlow() { return Binding.Scale && Binding.Scale->Call("Dll_IsOverFlow"); }
uint16_t ScalePlugin_Modifier() { return Binding.Scale ? Binding.Scale->Device.Modifier : uint16_t{0}; }
