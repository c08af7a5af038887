// A serial port that only the board's own library can reach.
#pragma once

#include "core/ports/CommDevice.h"
#include "platform/BoardTraits.h"
#include "platform/Library.h"

class _CDllSerialPort : public _CCommDevice {
public:
    explicit _CDllSerialPort(std::string_view library = Board().Library) : Code(library) {}
    ~_CDllSerialPort() override { _CDllSerialPort::Close(); }

    bool Open(int port) override;
    bool Close() override;
    bool Configure(const LineSettings&) override;
    bool Write(Bytes) override;

private:
    using Receiver = void(void* port, const uint8_t* bytes, int count); // on a thread of the library
    bool Listen(Receiver*);

    const Library Code;
    int Port = 0; // 0: closed
};
