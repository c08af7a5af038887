// Whether a printer can print, and if not, why.
#pragma once

#include "print/ports/DeviceLine.h"

enum class PrinterState : uint8_t {
    Ready,
    PaperLow,
    PaperEnd,
    MarkError,
    CoverOpen,
    OffLine,
    NoAnswer,
    BadAnswer, // something that no printer of its type says
    NotConnected,
    LineLost,
    ClosureDue, // a fiscal printer wants its daily closure first
    Unfinished, // a fiscal printer stopped within a receipt, which may count: nobody else prints it
    Refused,    // a fiscal printer does not do that
    Unknown     // the till does not know how to ask it
};

const char* PrinterState_Text(PrinterState);

LineSettings Printer_Line(PrinterType);

int Printer_Patience(const PrinterRecord&); // ms that it may take to answer

// The line is ours and open.
PrinterState Printer_ProbeStatus(DeviceLine&, PrinterType, int ms);
PrinterState Printer_EndStatus(DeviceLine&, int ms); // after printing: paper, mark, or an error that came up meanwhile

PrinterState Printer_CheckReady(const PrinterRecord&); // waits for its port, asks, gives the port back
