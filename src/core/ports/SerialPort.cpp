#include "core/ports/SerialPort.h"

namespace {
constexpr int ConnectTime = 2000, StallTime = 10000; // ms; a printer whose memory is full takes nothing for a while
}

bool _CSerialPort::Open(int port) {
    if (IsOpen()) return false;
    const std::string target = Port_Target(Bank, port);
    if (Port_IsFile(target)) {
        Paper = std::make_unique<PaperFile>(target);
        Line = Paper->Answers();
    } else if (!target.empty()) {
        Line = Line_Open(target, ConnectTime);
    }
    return IsOpen();
}

bool _CSerialPort::Attach(Handle line) {
    _CSerialPort::Close();
    Line = line;
    return IsOpen();
}

bool _CSerialPort::Close() {
    if (!IsOpen()) return false;
    if (!Paper) Line_Close(Line);
    Paper.reset();
    Line = NoHandle;
    return true;
}

bool _CSerialPort::Configure(const LineSettings& settings) {
    return IsOpen() && (Paper || Line_Configure(Line, settings));
}

bool _CSerialPort::Write(Bytes bytes) {
    return IsOpen() && (Paper ? Paper->Write(bytes) : Line_Write(Line, bytes, StallTime));
}

size_t _CSerialPort::Read(Room out) { return IsOpen() ? static_cast<size_t>(Line_Read(Line, out)) : 0; }

size_t _CSerialPort::RxCount() { return IsOpen() ? static_cast<size_t>(std::max(0, Line_Waiting(Line))) : 0; }

void _CSerialPort::PurgeRx() {
    uint8_t dropped[4096];
    // A device that never stops talking is left alone after a while.
    for (int i = 0; i < 16 && Read(dropped) > 0; i++) {
    }
}
