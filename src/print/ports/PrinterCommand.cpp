/*
 * Turns a command and its argument into the bytes for one type of printer, after checking that the
 * type takes the command at all. A type that doesn't take it gets an empty string, which can be
 * appended harmlessly or tested for.
 */
#include "print/ports/PrinterCommand.h"

namespace {

constexpr char Esc = 0x1B, Gs = 0x1D, Fs = 0x1C;
constexpr char MakerFeed = 9;

bool Takes(PrinterType type, PrinterCommand command) {
    switch (type) {
    case PrinterType::FiscalA:
    case PrinterType::Signer:
    case PrinterType::FiscalB:
    case PrinterType::File: return false;
    case PrinterType::Pdf: return command == PrinterCommand::Mode;
    default: return true;
    }
}

} // namespace

std::string Printer_BuildCommand(PrinterType type, PrinterCommand command, uint8_t argument) {
    if (!Takes(type, command)) return {};
    const char letter = static_cast<char>(command), value = static_cast<char>(argument);
    switch (command) {
    case PrinterCommand::Reset: return {Esc, letter};
    case PrinterCommand::Cut:
        // Argument 0 means nothing was fed yet, so Maker feeds 9 lines before it cuts. With 5 only
        // the cut goes out.
        if (type == PrinterType::Maker && argument == 0) return {Esc, 'd', MakerFeed, Esc, letter};
        return {Esc, letter};
    case PrinterCommand::Reverse: return {Gs, letter, value};
    case PrinterCommand::Raster: return {Gs, letter, '0', value};
    // Pictures count from 0 here but from 1 in the command: argument 0 sends 1.
    case PrinterCommand::Logo: return {Fs, 'p', static_cast<char>(value + 1), '\0'};
    default: return {Esc, letter, value};
    }
}
