// A radio base station: a network box with a Bluetooth module, to which handhelds connect. Once open it is pinged, and
// connected anew for as long as it takes.
#pragma once

#include "handheld/stations/IwrapMux.h"
#include "print/devices/net/NetworkBox.h"

extern const BoxKind BaseStationKind, BluetoothAdapterKind;

class _CQndVNT2 : public NetworkBox {
public:
    explicit _CQndVNT2(const BoxKind& kind = BaseStationKind) : NetworkBox(kind) {}
    ~_CQndVNT2() override { _CQndVNT2::Close(); }

    bool StartDevice(const DeviceStartParams&) override;
    bool ResetDevice() override;
    bool Open(int number) override;
    bool Close() override;

    _CIWrapTarn_MuxToTcp& GetMux() { return Mux; }
    std::optional<NetAddress> GetDeviceIp() const;
    void SetKnownMac(uint64_t mac) { Mac = mac; } // by which it is restarted when it doesn't answer

    int PingIntervalMs = 2000, PingReplyMs = 5000; // interval 0: never pinged, never connected anew

private:
    bool Connect(int number) override;
    bool SetUpModule();
    bool Ping();
    void Watch();
    void Log(const char* method, const char* form, TraceLevel = TraceLevel::Info) const;

    _CIWrapTarn_MuxToTcp Mux{*this};
    std::unique_ptr<Worker> WatchDog;
};

// The same box under another name, for the till's own calls to Bluetooth printers.
class _CQndBthAdapter : public _CQndVNT2 {
public:
    _CQndBthAdapter() : _CQndVNT2(BluetoothAdapterKind) {}
};
