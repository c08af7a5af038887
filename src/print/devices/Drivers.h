// The libraries that drive the devices of the device table, for those who bind them.
#pragma once

#include "data/records/Devices.h"
#include "platform/Library.h"

struct Driver {
    DeviceRecord Device;
    std::unique_ptr<Library> Code;

    // 0 when the library has no such function.
    template<class... A> int Call(const char* name, A... arguments) const {
        const auto function = Code->Find<int(A...)>(name);
        return function ? function(arguments...) : 0;
    }
    bool Has(const char* name) const { return Code->Find<void()>(name) != nullptr; }
};

Path Drivers_Folder(DeviceType);
std::optional<Driver> Driver_Load(DeviceType); // of the first enabled device whose driver is there

// In place of the one before; nothing: none. False: the device does not answer.
bool DispenserPlugin_Bind(std::optional<Driver>);
bool ScalePlugin_Bind(std::optional<Driver>);
void HotelPlugin_Release();
