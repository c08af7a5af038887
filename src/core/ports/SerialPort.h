// A port of the till: a serial port, unless the port table puts something else behind its number.
#pragma once

#include "core/ports/CommDevice.h"
#include "core/ports/PaperFile.h"
#include "core/ports/PortTable.h"

#include <memory>

class _CSerialPort : public _CCommDevice {
public:
    explicit _CSerialPort(PortBank bank = PortBank::Com) : Bank(bank) {}
    ~_CSerialPort() override { _CSerialPort::Close(); }

    bool Open(int port) override;
    bool Close() override;
    bool IsOpen() const { return Line != NoHandle; }
    bool Configure(const LineSettings&) override;
    bool Write(Bytes) override;

    // What arrives waits in the line's own buffer.
    Handle GetRxEvent() const override { return Line; }
    size_t Read(Room) override;
    size_t RxCount() override;
    void PurgeRx() override;
    bool IsDead() const { return Line_Waiting(Line) < 0; } // unplugged, switched off or hung up

protected:
    bool Attach(Handle line); // one that was opened in another way; false: it is none

private:
    const PortBank Bank;
    Handle Line = NoHandle;
    std::unique_ptr<PaperFile> Paper;
};
