// The commands of receipt printers, as bytes to put between the texts.
#pragma once

#include "data/records/Printers.h"

#include <string>

enum class PrinterCommand : char {
    Reset = '@',
    Mode = '!',    // PrintMode
    Align = 'a',   // 0 left, 1 centre, 2 right
    Spacing = '3', // of lines
    Feed = 'd',    // lines
    Cut = 'm',     // lines fed already: the maker's printer needs some to bring the text out
    Letters = 't', // character table
    Reverse = 'B', // 1 on, 0 off
    Raster = 'v',  // the caller adds size and data
    Logo = 'P'     // stored picture, from 0
};

enum PrintMode : uint8_t {
    NormalPrint,
    SmallPrint = 1,
    Emphasised = 8,
    DoubleHeight = 16,
    DoubleWidth = 32,
    DoubleSize = 48
};

// Printers that take no commands get none.
std::string Printer_BuildCommand(PrinterType, PrinterCommand, uint8_t argument = 0);
