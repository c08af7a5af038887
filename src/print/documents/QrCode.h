// QR codes on receipts, drawn with the printer's block characters.
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum class QrLevel { L, M, Q, H }; // how much of the symbol may be damaged

struct QrCode {
    int Width = 0;            // modules in a row; 0: no code
    std::vector<bool> Dark{}; // row by row from the top

    explicit operator bool() const { return Width > 0; }
    bool IsDark(int x, int y) const { return y < Width && Dark[static_cast<size_t>(y) * Width + x]; }
};

// Versions 1 to 40 have 21 to 177 modules in a row. A text without room in its version gets the next that has.
QrCode QrCode_Create(const std::string& text, int version = 5, QrLevel = QrLevel::L);

std::vector<std::string> QrCode_Lines(const QrCode&); // two rows of modules each

// The lines as a printer takes them, below the 18 characters of the code. Empty without lines.
std::string QrBlock_Render(const std::vector<std::string>& lines, std::string_view code);
