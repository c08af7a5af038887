// A device behind a Bluetooth link. The multiplexer calls it and brings its bytes to a port of this machine.
#pragma once

#include "core/Hook.h"
#include "core/ports/SerialPort.h"
#include "platform/Socket.h"
#include "print/devices/net/DeviceIface.h"

// Calls printer n and has it connected to that address. False: it doesn't answer.
inline Hook<bool, int, const NetAddress&> CallBluetoothPrinter;

class _CTcpCommLink : public DeviceIface, public _CSerialPort {
public:
    bool StartDevice(const DeviceStartParams& params) override { return Open(params.DeviceNumber); }
    bool StopDevice() override { return Close(); }
    bool ResetDevice() override;
    bool IsConnected() override; // calls anew when the link was lost
    _CCommDevice* GetCommDevice() override { return this; }

    bool Open(int index) override;
    bool Close() override;
    bool Configure(const LineSettings&) override { return IsConnected(); }

private:
    std::optional<int> Index; // from the first call until it is closed
};
