/*
 * Reaches a printer by having it call back: Open() listens on a port of its own, asks for the call
 * and attaches the connection that comes in.
 */
#include "print/devices/net/LoopbackLink.h"

#include "core/ports/Route.h"

bool _CTcpCommLink::Open(int index) {
    constexpr int firstPort = 11000, connectMs = 10000;
    if (IsOpen()) return false;
    const int listener = Socket_Listen(Net_Route(OwnHost(static_cast<uint16_t>(firstPort + index))));
    if (listener < 0) return false;
    if (CallBluetoothPrinter(index, Socket_Local(listener)) && Socket_Wait(listener, SocketReady::ToRead, connectMs) &&
        Attach(Socket_Accept(listener)))
        Index = index;
    Socket_Close(listener);
    return IsOpen();
}

bool _CTcpCommLink::Close() {
    Index.reset();
    return _CSerialPort::Close();
}

bool _CTcpCommLink::ResetDevice() {
    // Close() would also clear Index, and without it the printer couldn't be called again.
    _CSerialPort::Close();
    return Index && Open(*Index);
}

bool _CTcpCommLink::IsConnected() { return (IsOpen() && !IsDead()) || ResetDevice(); }
