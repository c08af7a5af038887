#include "core/ports/DllSerialPort.h"

bool _CDllSerialPort::Listen(Receiver* receiver) {
    const auto set = Code.Find<int(int, Receiver*, void*)>("SerialPort_SetRxCallBack");
    return set && set(Port, receiver, this) != 0;
}

bool _CDllSerialPort::Open(int port) {
    const auto init = Code.Find<int()>("SerialPort_Init");
    const auto open = Code.Find<int(int)>("SerialPort_Open");
    if (Port != 0 || port < 1 || !init || !open || init() == 0 || open(port) == 0) return false;
    Port = port;
    PurgeRx();
    const auto receive = [](void* self, const uint8_t* bytes, int count) {
        if (count > 0) static_cast<_CDllSerialPort*>(self)->RxPut({bytes, static_cast<size_t>(count)});
    };
    if (!Listen(receive)) Close();
    return Port != 0;
}

bool _CDllSerialPort::Close() {
    if (Port == 0) return false;
    Listen(nullptr);
    if (const auto close = Code.Find<int(int)>("SerialPort_Close")) close(Port);
    Port = 0;
    return true;
}

// A library without settings has a port of one fixed speed.
bool _CDllSerialPort::Configure(const LineSettings& line) {
    const auto configure = Code.Find<int(int, int, int, int, int, int)>("SerialPort_Configure");
    return Port != 0 &&
           (!configure || configure(Port, line.Baud, static_cast<int>(line.Check), static_cast<int>(line.Stop),
                                    line.DataBits, static_cast<int>(line.Flow)) != 0);
}

bool _CDllSerialPort::Write(Bytes bytes) {
    const auto send = Code.Find<int(int, const uint8_t*, int)>("SerialPort_SendData");
    return Port != 0 && send && send(Port, bytes.data(), static_cast<int>(bytes.size())) != 0;
}
