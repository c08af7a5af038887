/*
 * Plays the bytes for a receipt printer onto a strip of paper, kept twice: as dots, 0 for white
 * and 255 for full ink, and as plain text with marks such as [cut]. Letters wait in Line until
 * EndLine knows the size of the whole line, while pictures and barcodes are drawn at once at the
 * bottom. Mode, alignment, table and spacing hold until a command changes them. Rows have to be
 * added with Down before they are drawn on, since Blacken stops at the bottom. Sheets and SavePng
 * read the result.
 */
#include "paper/PaperStrip.h"

#include "platform/FontFace.h"

#include <algorithm>
#include <array>
#include <iconv.h>
#include <leptonica/allheaders.h>

namespace {

constexpr int Margin = 24, UsualSpacing = 34, PictureHeight = 80;

// Bits of one byte that can be added up: 56 is 8 + 16 + 32, bold letters of double height and
// width.
enum Mode : uint8_t { Small = 1, Bold = 8, High = 16, Wide = 32 };

struct Cell { // of a letter, in dots
    int Width, Height, Type, Baseline;
};
constexpr Cell Normal{12, 24, 20, 18}, Little{9, 17, 15, 13};
const Cell& CellOf(uint8_t mode) { return mode & Small ? Little : Normal; }
int WidthOf(uint8_t mode) { return CellOf(mode).Width * (mode & Wide ? 2 : 1); }
int HeightOf(uint8_t mode) { return CellOf(mode).Height * (mode & High ? 2 : 1); }

char32_t Letter(char byte, int table) {
    const char* page = "CP1252";
    if (table == 0) page = "CP437";
    if (table == 46) page = "CP1251";
    if (table == 47) page = "CP1253";
    const iconv_t converter = iconv_open("UTF-32LE", page);
    // Stays when the code page has no letter for the byte.
    char32_t letter = U'?';
    char *from = &byte, *to = reinterpret_cast<char*>(&letter);
    size_t fromLeft = 1, toLeft = sizeof letter;
    iconv(converter, &from, &fromLeft, &to, &toLeft);
    iconv_close(converter);
    return letter;
}

FontFace& Face(bool bold) {
    static std::string found;
    static const std::unique_ptr<FontFace> faces[] = {FontFace::Open("Hack", "Regular", found),
                                                      FontFace::Open("Hack", "Bold", found)};
    // The bool is the index: Mode & Bold is 8 at the caller and turns into 1 on the way in.
    return *faces[bold];
}

// Bars and gaps of an EAN-13, one character a module.
std::string Bars(std::string digits) {
    constexpr const char* odd[] = {"0001101", "0011001", "0010011", "0111101", "0100011",
                                   "0110001", "0101111", "0111011", "0110111", "0001011"};
    // The first digit has no bars of its own; it picks which of the next six take the even form. A
    // first digit of 4 has the pattern 010011, so digits[2], digits[5] and digits[6] do.
    constexpr const char* evenPlaces[] = {"000000", "001011", "001101", "001110", "010011",
                                          "011001", "011100", "010101", "010110", "011010"};
    const auto mirrored = [](std::string code, bool invert) {
        // Only swaps ones and zeros, the order stays. The even form is then read backwards as
        // well: for 0, 0001101 becomes 1110010 and at last 0100111.
        if (invert) std::ranges::for_each(code, [](char& c) { c = c == '0' ? '1' : '0'; });
        return code;
    };
    std::string bars = "101";
    for (int i = 1; i <= 6; i++) {
        std::string code = odd[digits[i] - '0'];
        if (evenPlaces[digits[0] - '0'][i - 1] == '1') {
            code = mirrored(code, true);
            std::ranges::reverse(code);
        }
        bars += code;
    }
    bars += "01010";
    for (int i = 7; i <= 12; i++) bars += mirrored(odd[digits[i] - '0'], true);
    return bars + "101";
}

char CheckDigit(std::string_view digits) {
    int sum = 0;
    for (size_t i = 0; i < 12; i++) sum += (digits[i] - '0') * (i % 2 ? 3 : 1);
    // The last % 10 turns 10 into 0. For 123456789012 the sum is 92, which gives 8.
    return static_cast<char>('0' + (10 - sum % 10) % 10);
}

} // namespace

class PaperReader {
public:
    // Down counts in rows of Strip.Width, so the strip must have its width before a reader is
    // made.
    PaperReader(PaperStrip& strip, std::string_view bytes) : Strip(strip), Bytes(bytes) { Down(Margin); }

    void Run() {
        while (At < Bytes.size()) {
            const char c = Next();
            if (c == '\n')
                EndLine();
            else if (c == '\x1B')
                Escape(Next());
            else if (c == '\x1D')
                Group(Next());
            else if (c == '\x1C')
                Picture();
            else if (c == '\x10')
                At += 2;
            else if (c != '\r')
                Take(c);
        }
        if (!Line.empty()) EndLine();
        Down(Margin);
    }

private:
    // A letter keeps the state it came in, so that one line can mix sizes and tables.
    struct Printed {
        char Byte;
        uint8_t Mode;
        int Table;
        bool Reversed;
    };

    // Past the end it gives zeros, so a command cut short still ends and nothing is read beyond
    // the bytes.
    char Next() { return At < Bytes.size() ? Bytes[At++] : '\0'; }
    uint8_t Number() { return static_cast<uint8_t>(Next()); }

    void Down(int dots) { Strip.Dots.resize(Strip.Dots.size() + static_cast<size_t>(dots) * Strip.Width); }
    int Bottom() const { return static_cast<int>(Strip.Dots.size() / Strip.Width); }
    void Blacken(int x, int y, int width, int height, uint8_t ink = 255) {
        for (int row = y; row < std::min(y + height, Bottom()); row++)
            for (int dot = std::max(x, 0); dot < std::min(x + width, Strip.Width); dot++) {
                uint8_t& on = Strip.Dots[static_cast<size_t>(row) * Strip.Width + dot];
                on = std::max(on, ink);
            }
    }
    int Aligned(int width) const {
        // With 48 columns the strip is 624 dots wide; 240 dots centred leave a room of 336 and
        // start at 24 + 168 = 192.
        const int room = Strip.Width - 2 * Margin - width;
        return Margin + (Align == 1 ? room / 2 : Align == 2 ? room : 0);
    }

    void Take(char c) {
        int width = WidthOf(Mode);
        // The new letter is counted too: at 48 columns there are 576 dots for 48 normal letters,
        // and the 49th ends the line first.
        for (const Printed& letter : Line) width += WidthOf(letter.Mode);
        if (width > Strip.Width - 2 * Margin) EndLine(); // the printer goes on in the next line
        Line.push_back({c, Mode, Table, Reversed});
    }
    void EndLine();
    void Draw(const Printed&, int x, int bottom);
    void Caption(std::string_view text, int x, int bottom) {
        for (const char c : text) {
            Draw({c, 0, 16, false}, x, bottom);
            x += Normal.Width;
        }
    }
    void Escape(char command);
    void Group(char command);
    void Picture();
    void Raster();
    void Barcode();
    void Start() {
        // Letters that already wait in Line are kept, with the state they came in.
        Mode = 0;
        Align = Table = 0;
        Reversed = false;
        Spacing = UsualSpacing;
    }

    PaperStrip& Strip;
    const std::string_view Bytes;
    size_t At = 0;
    std::vector<Printed> Line;
    uint8_t Mode = 0;
    int Align = 0, Table = 0, Spacing = UsualSpacing;
    bool Reversed = false;
};

void PaperReader::EndLine() {
    int width = 0, height = Line.empty() ? CellOf(Mode).Height : 0;
    for (const Printed& letter : Line) {
        width += WidthOf(letter.Mode);
        height = std::max(height, HeightOf(letter.Mode));
    }
    const int bottom = Bottom() + height;
    // Letters of double height take 48 dots, more than the usual spacing of 34, and would
    // otherwise run into the next line.
    Down(std::max(height, Spacing));
    int x = Aligned(width);
    // Where the printer itself centres or indents, the text shows it with blanks.
    Strip.Plain.append((x - Margin) / (Line.empty() ? 12 : WidthOf(Line[0].Mode)), ' ');
    for (const Printed& letter : Line) {
        Draw(letter, x, bottom);
        x += WidthOf(letter.Mode);
        Strip.Plain += letter.Byte;
    }
    // A line of blanks keeps just its line end: the search stops at the line end before it, or
    // finds nothing, and npos + 1 is 0.
    Strip.Plain.erase(Strip.Plain.find_last_not_of(' ') + 1);
    Strip.Plain += '\n';
    Line.clear();
}

void PaperReader::Draw(const Printed& printed, int x, int bottom) {
    const Cell& cell = CellOf(printed.Mode);
    const int wide = printed.Mode & Wide ? 2 : 1, high = printed.Mode & High ? 2 : 1;
    const int top = bottom - cell.Height * high;
    const char32_t letter = Letter(printed.Byte, printed.Table);
    if (letter == U'█' || letter == U'▀' || letter == U'▄') {
        // Blocks are filled as rectangles over the full cell, so that neighbours join without
        // gaps. An uneven height gives the spare row to the lower half: 17 is 8 above and 9 below.
        const int half = cell.Height * high / 2;
        if (letter != U'▄') Blacken(x, top, cell.Width * wide, half);
        if (letter != U'▀') Blacken(x, top + half, cell.Width * wide, cell.Height * high - half);
        return;
    }
    const Glyph& glyph = Face(printed.Mode & Bold).Get(letter, cell.Type, 0);
    // White on black: the cell is filled first, then the glyph is cleared out of it. Blacken can't
    // make a dot lighter, so the clearing writes zeros itself and needs its own check of the
    // edges.
    if (printed.Reversed) Blacken(x, top, cell.Width * wide, cell.Height * high);
    for (int row = 0; row < glyph.Height; row++)
        for (int dot = 0; dot < glyph.Width; dot++) {
            const uint8_t ink = glyph.Ink[static_cast<size_t>(row) * glyph.Width + dot];
            const int left = x + (glyph.Left + dot) * wide, up = top + (cell.Baseline - glyph.Top + row) * high;
            if (!printed.Reversed)
                Blacken(left, up, wide, high, ink);
            else if (ink > 127 && left >= 0 && left + wide <= Strip.Width && up >= 0 && up + high <= Bottom())
                for (int y = up; y < up + high; y++)
                    std::fill_n(&Strip.Dots[static_cast<size_t>(y) * Strip.Width + left], wide, uint8_t{0});
        }
}

void PaperReader::Escape(char command) {
    // Each case has to take just the bytes that belong to its command, or the rest would be
    // printed as letters.
    switch (command) {
    case '@': return Start();
    case '!': Mode = Number(); return;
    case 'a': Align = Number(); return;
    case '3': Spacing = Number(); return;
    case 't': Table = Number(); return;
    case 'd':
        // If letters wait in Line, the first round prints them; the other rounds are empty lines.
        for (int lines = Number(); lines > 0; lines--) EndLine();
        return;
    case 'm':
        Strip.Plain += "[cut]\n";
        Down(Margin);
        for (int x = 0; x < Strip.Width; x += 16) Blacken(x, Bottom() - 2, 8, 2, 128);
        Down(Margin);
        return;
    case 'B':
        At++;
        Strip.Plain += "[beep " + std::to_string(Number()) + "]\n";
        return;
    case 'p': At += 3; return; // a drawer opens
    // An unknown command is taken to have one byte behind it.
    default: At++;
    }
}

void PaperReader::Group(char command) {
    if (command == 'B')
        Reversed = Number();
    else if (command == 'v')
        Raster();
    else if (command == 'k')
        Barcode();
    else
        At++;
}

void PaperReader::Raster() {
    At += 2;
    const int bytes = Number() | Number() << 8;
    const int rows = Number() | Number() << 8;
    const int x = Aligned(bytes * 8), y = Bottom();
    Down(rows);
    // A byte holds 8 dots, the leftmost in the highest bit. Bytes missing at the end read as zero
    // and stay white.
    for (int row = 0; row < rows; row++)
        for (int i = 0; i < bytes; i++)
            for (int bits = Number(), dot = 0; dot < 8; dot++)
                if (bits << dot & 0x80) Blacken(x + i * 8 + dot, y + row, 1, 1);
    Strip.Plain += "[picture]\n";
}

// The picture itself lies in the printer: a frame stands for it.
void PaperReader::Picture() {
    At++;
    const std::string name = "[logo " + std::to_string(Number()) + "]";
    At++;
    const int width = 240, x = Aligned(width), y = Bottom() + 4;
    // These are 96 rows: 4 above the frame, 80 for it and 12 below, which its lower line reaches
    // into.
    Down(PictureHeight + 16);
    Blacken(x, y, width, 2);
    Blacken(x, y + PictureHeight, width, 2);
    Blacken(x, y, 2, PictureHeight);
    Blacken(x + width - 2, y, 2, PictureHeight);
    Caption(name, x + (width - static_cast<int>(name.size()) * Normal.Width) / 2, y + 52);
    Strip.Plain += name + "\n";
}

void PaperReader::Barcode() {
    At++;
    std::string digits;
    // A zero byte ends the digits, and so does the end of the bytes.
    for (char c; (c = Next()) != '\0';) digits += c;
    if (digits.size() != 12 || digits.find_first_not_of("0123456789") != std::string::npos) {
        Strip.Plain += "[wrong barcode " + digits + "]\n";
        return;
    }
    digits += CheckDigit(digits);
    constexpr int module = 2;
    const std::string bars = Bars(digits);
    // The bars are 3 + 42 + 5 + 42 + 3 = 95 modules, so 190 dots wide.
    const int x = Aligned(static_cast<int>(bars.size()) * module), y = Bottom() + 4;
    Down(PictureHeight + 36);
    for (size_t i = 0; i < bars.size(); i++)
        if (bars[i] == '1') Blacken(x + static_cast<int>(i) * module, y, module, PictureHeight);
    Caption(digits, Aligned(static_cast<int>(digits.size()) * Normal.Width), y + PictureHeight + 26);
    Strip.Plain += "[barcode " + digits + "]\n";
}

PaperStrip::PaperStrip(std::string_view bytes, int columns) : Width(columns * Normal.Width + 2 * Margin) {
    PaperReader(*this, bytes).Run();
}

std::vector<std::string> PaperStrip::Sheets() const {
    constexpr std::string_view cut = "[cut]\n";
    std::vector<std::string> sheets;
    // What follows the last cut is left out, so without a cut there are no sheets.
    for (size_t from = 0, to; (to = Plain.find(cut, from)) != std::string::npos; from = to + cut.size())
        sheets.push_back(Plain.substr(from, to - from));
    return sheets;
}

bool PaperStrip::SavePng(const std::string& file) const {
    const int height = static_cast<int>(Dots.size()) / Width;
    PIX* picture = pixCreate(Width, height, 8);
    // In the picture 255 is white, on the strip it is full ink, hence the subtraction.
    for (int y = 0; y < height; y++)
        for (int x = 0; x < Width; x++) pixSetPixel(picture, x, y, 255u - Dots[static_cast<size_t>(y) * Width + x]);
    const bool saved = pixWrite(file.c_str(), picture, IFF_PNG) == 0;
    pixDestroy(&picture);
    return saved;
}
