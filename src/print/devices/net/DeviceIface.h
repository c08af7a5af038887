// What the device manager knows of a device that it starts and stops.
#pragma once

#include <cstdint>

class _CCommDevice;

struct DeviceStartParams {
    bool ByMac = false; // else by its number
    uint64_t Mac = 0;
    uint8_t DeviceNumber = 0;
    int TimeOut = 0;     // for an answer, in ms; 0: the usual one
    int ConfigPause = 0; // after a restart; 0: a box that takes no connection is not restarted
    int EchoTimeOut = 0; // 0: closing does not ask whether everything has arrived
};

class DeviceIface {
public:
    virtual ~DeviceIface() = default;

    virtual bool StartDevice(const DeviceStartParams&) = 0; // false also when it is started
    virtual bool StopDevice() = 0;
    virtual bool ResetDevice() { return false; }
    virtual bool IsConnected() = 0;
    virtual const char* GetName() const { return ""; }
    virtual uint64_t GetDeviceMAC() { return 0; }
    virtual _CCommDevice* GetCommDevice() { return nullptr; }
};
