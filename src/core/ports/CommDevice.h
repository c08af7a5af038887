// What every port, radio box and multiplexer looks like to those who talk through it.
#pragma once

#include "core/ports/ByteRing.h"
#include "core/sync/Sync.h"
#include "platform/Line.h"

class _CCommDevice {
public:
    static constexpr size_t RingRoom = 9999;

    _CCommDevice();
    virtual ~_CCommDevice();
    _CCommDevice(const _CCommDevice&) = delete;
    _CCommDevice& operator=(const _CCommDevice&) = delete;

    virtual bool Open(int port) = 0; // false: it is open already, or cannot be opened
    virtual bool Close() = 0;        // false: it was not open
    virtual bool Configure(const LineSettings&) = 0;
    virtual bool Write(Bytes) = 0; // false: not all of it went out

    // The received bytes. A device that gets them by itself puts them in; the event is set while some wait.
    virtual Handle GetRxEvent() const { return RxEvent; }
    virtual bool RxPut(Bytes); // false: they would not all fit, none was taken
    virtual size_t Read(Room);
    virtual size_t RxCount();
    virtual void PurgeRx();
    bool ReadByte(uint8_t& byte) { return Read({&byte, 1}) == 1; }

private:
    Lock RxLock;
    ByteRing Rx{RingRoom};
    Handle RxEvent;
};
