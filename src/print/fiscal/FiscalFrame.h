// How fiscal devices are spoken to: STX, two digits that count the orders, the order, ETX and a check byte.
// They answer with one byte, or with a frame that holds what was asked for.
#pragma once

#include "print/ports/PrinterStatus.h"

class FiscalFrames {
public:
    explicit FiscalFrames(DeviceLine& line) : Line(line) {}

    PrinterState SendPlain(std::string_view text, int ms); // without a frame
    PrinterState Enquire(int ms) { return SendPlain("\x05", ms); }
    PrinterState Send(std::string_view order, int ms, std::string* answer = nullptr);

private:
    PrinterState Receive(int ms, std::string* answer);

    DeviceLine& Line;
    int Count = 0;
};
