/*
 * Turns a text into a QR symbol with libqrencode and then into characters a receipt printer can
 * print. QrCode_Create copies the symbol into a plain grid of modules, QrCode_Lines packs two rows
 * of that grid into each text line, and QrBlock_Render wraps such lines in printer commands. A
 * failed encoding passes through the chain as a code of width 0, which gives no lines and so an
 * empty block.
 */
#include "print/documents/QrCode.h"

#include "core/Stringx.h"
#include "print/ports/PrinterCommand.h"

#include <qrencode.h>

QrCode QrCode_Create(const std::string& text, int version, QrLevel level) {
    constexpr int caseSensitive = 1;
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> symbol(
        QRcode_encodeString(text.c_str(), version, static_cast<QRecLevel>(level), QR_MODE_8, caseSensitive),
        QRcode_free);
    if (!symbol) return {};
    QrCode code{symbol->width};
    const size_t count = static_cast<size_t>(code.Width) * code.Width;
    // The lowest bit of a libqrencode byte is the module's colour; the other bits describe its
    // role.
    for (size_t i = 0; i < count; i++) code.Dark.push_back(symbol->data[i] & 1);
    return code;
}

std::vector<std::string> QrCode_Lines(const QrCode& code) {
    constexpr char light = ' ', upper = '\xDF', lower = '\xDC', both = '\xDB'; // code page 437
    constexpr char blocks[2][2] = {{light, lower}, {upper, both}};
    std::vector<std::string> lines;
    // Width is odd, so the last line has one row: 37 modules make 19 lines, and IsDark answers
    // false for row 37.
    for (int y = 0; y < code.Width; y += 2) {
        std::string& line = lines.emplace_back();
        for (int x = 0; x < code.Width; x++) line += blocks[code.IsDark(x, y)][code.IsDark(x, y + 1)];
    }
    return lines;
}

std::string QrBlock_Render(const std::vector<std::string>& lines, std::string_view code) {
    if (lines.empty()) return {};
    const auto command = [](PrinterCommand what, uint8_t argument) {
        return Printer_BuildCommand(PrinterType::Thermal, what, argument);
    };
    // substr throws when it starts behind the end, so the start is held back; a short code gives
    // short or empty parts.
    const auto part = [code](size_t from, size_t count) { return code.substr(std::min(from, code.size()), count); };
    std::string block = command(PrinterCommand::Reset, 0) + command(PrinterCommand::Align, 1) +
                        command(PrinterCommand::Mode, DoubleWidth) + "\r\n";
    block += Stringx("|4s-|5s-|5s-|4s|n", {part(0, 4), part(4, 5), part(9, 5), part(14, 4)}).View();
    block += command(PrinterCommand::Letters, 0) + command(PrinterCommand::Spacing, 0) +
             command(PrinterCommand::Mode, SmallPrint);
    for (const std::string& line : lines) block += line + "\r\n";
    return block + "\r\n" + command(PrinterCommand::Spacing, 22) + command(PrinterCommand::Feed, 1);
}
