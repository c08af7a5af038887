// All the Bluetooth that a till has: its stations (type 4 in the device manager's list), its own access point on USB
// ("BXG2" in the port table, else the USB adapter of that name), and the adapter for calls to printers.
#pragma once

#include "core/ports/SerialPort.h"
#include "handheld/stations/Forwarding.h"
#include "handheld/stations/IwrapMux.h"

constexpr uint16_t HandheldPort = 5000; // where the links of handhelds are taken

class UsbAccessPoint : private _CSerialPort {
public:
    UsbAccessPoint();
    ~UsbAccessPoint() override { Stop(); }

    static bool IsPlugged();
    bool Start(); // open to handhelds that know it, unseen by others
    void Stop();

    _CIWrapTarn_MuxToTcp Mux{*this};
};

UsbAccessPoint& Bluetooth_AccessPoint();
VantorPro& Bluetooth_Stations();

void Bluetooth_Start(); // returns at once; stations that aren't there yet are tried until they are
void Bluetooth_Stop();
int Bluetooth_LinkCount(); // of handhelds that can be connected at a time

bool BthOutConnUsingIWrap_Start(int printer, const NetAddress& forward);
