// The line to a printer or another device behind a port. While one of these lives the port is its own: everybody else
// who wants it waits, so that two prints never mix.
#pragma once

#include "core/ports/SerialPort.h"
#include "data/records/Printers.h"

#include <functional>
#include <string_view>

struct DevicePort {
    PortKind Kind = PortKind::Disabled;
    uint8_t Number = 0;
    auto operator<=>(const DevicePort&) const = default;
};

inline DevicePort PortOf(const PrinterRecord& printer) { return {printer.Kind(), printer.Port}; }

class DeviceLine {
public:
    explicit DeviceLine(DevicePort);
    ~DeviceLine();
    DeviceLine(const DeviceLine&) = delete;
    DeviceLine& operator=(const DeviceLine&) = delete;

    bool Open(const LineSettings&); // false: nothing is there. When it is open already, only the settings change
    bool Write(Bytes bytes) { return Line->Write(bytes); }
    bool Write(std::string_view text) { return Write(TextBytes(text)); }
    size_t Read(Room, int ms); // until the room is full or the time is over
    // Meanwhile others don't wait for the port, but find nothing there: the thread that asks serves handhelds, too.
    bool Ask(const std::function<bool()>& person) const;
    void Purge() { Line->PurgeRx(); }
    bool IsDead() const { return Line_Waiting(Line->GetRxEvent()) < 0; }
    std::string DeskFile() const; // that stands in for the device on a desk, empty: a real device

private:
    const DevicePort Port;
    const bool Taken;
    _CSerialPort Listed;                       // what the port table has behind the port
    std::shared_ptr<class DeviceIface> Device; // else a network box or a Bluetooth link
    _CCommDevice* Line = &Listed;
};
