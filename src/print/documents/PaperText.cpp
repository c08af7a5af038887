/*
 * Gathers the text and printer commands of a document in one string, with lines cut to the columns
 * of the present mode. Start comes first and End last. What Centred, Pair and Words arrange goes
 * out through Line, which also counts the lines of a page. Bars and beeps are for printers that
 * take codes; others get the digits as text and no sound.
 */
#include "print/documents/PaperText.h"
#include "core/CheckDigits.h"
#include "data/system/SetupRecord.h"

#include <algorithm>

namespace {

enum LetterTable : uint8_t { WesternLetters = 16, CyrillicLetters = 46, GreekLetters = 47 };

LetterTable Letters() {
    switch (Setup().Country) {
    case Region::GreekRetail:
    case Region::GreekRestaurant: return GreekLetters;
    case Region::Russia: return CyrillicLetters;
    default: return WesternLetters;
    }
}

} // namespace

int Paper_Width() { return Setup().WidePrinting ? PaperText::WidePaper : PaperText::NarrowPaper; }

bool Paper_TakesCodes(PrinterType type) { return !Printer_BuildCommand(type, PrinterCommand::Reset).empty(); }

// On 42 columns small print has 56, double width 21 and both together 28. A printer without a mode
// command keeps its 42, whatever mode was asked for.
int PaperText::Width() const {
    if (Printer_BuildCommand(Type, PrinterCommand::Mode).empty()) return Columns;
    const int columns = Now & SmallPrint ? Columns * 4 / 3 : Columns;
    return Now & DoubleWidth ? columns / 2 : columns;
}

// Mode sends nothing when it takes the mode for unchanged, so Now must go back to normal together
// with the printer.
void PaperText::Start() {
    Command(PrinterCommand::Reset);
    Command(PrinterCommand::Letters, Letters());
    Now = NormalPrint;
}

void PaperText::Command(PrinterCommand command, uint8_t argument) {
    Text += Printer_BuildCommand(Type, command, argument);
}

void PaperText::Mode(uint8_t mode) {
    if (mode == Now) return;
    Command(PrinterCommand::Mode, mode);
    Now = mode;
}

void PaperText::Line(std::string_view text) {
    Text += text.substr(0, Width());
    Text += "\r\n";
    if (PageLines == 0 || ++LinesOnPage < PageLines) return;
    LinesOnPage = 0;
    if (Type == PrinterType::FanFolder) Text += {'\x1B', '\0'};
}

void PaperText::Centred(std::string_view text) {
    const int room = Width() - static_cast<int>(text.size());
    Line(std::string(std::max(room / 2, 0), ' ').append(text));
}

void PaperText::Pair(std::string_view left, std::string_view right, char fill) {
    // Blanks before the right text belong to nobody: a long left text may use them, up to the last.
    const size_t blanks = std::min(right.find_first_not_of(' '), right.size());
    // With three blanks and 12.50 on the right of 42 columns, used is 5 and room 37. The left text
    // is then cut to 36, so that one fill character stays between them.
    const size_t width = Width(), used = right.size() - blanks;
    const size_t room = used < width ? width - used : 0;
    std::string line(left.substr(0, room > 0 && used > 0 ? room - 1 : room));
    line.resize(room, fill);
    Line(line.append(right.substr(blanks)));
}

int PaperText::Words(std::string_view head, std::string_view text, std::string_view right) {
    const size_t width = Width(), room = width - head.size();
    std::string line(head);
    int count = 1;
    for (; text.size() > room; count++) {
        // A blank just past the room counts too, so a word that ends at the edge stays whole; a
        // longer word is cut there. The head must leave at least one column, or no pass would
        // shorten the text.
        size_t end = text.rfind(' ', room);
        if (end == std::string_view::npos || end == 0) end = room;
        Line(line.append(text.substr(0, end)));
        text.remove_prefix(std::min(text.find_first_not_of(' ', end), text.size()));
        line.assign(head.size(), ' ');
    }
    line += text;
    const size_t ending = right.size() - std::min(right.find_first_not_of(' '), right.size());
    // A last line of 38 characters and an amount of 4 need 43 columns with the blank between them.
    // On 42 the line goes out alone and the amount follows on its own.
    if (line.size() + (ending ? 1 : 0) + ending > width) {
        Line(std::exchange(line, {}));
        count++;
    }
    Pair(line, right);
    return count;
}

void PaperText::Whole(const Stringx& text) {
    if (text.Length() > Width())
        Words("", text.View());
    else
        Line(text.View());
}

void PaperText::Logo() {
    Command(PrinterCommand::Align, 1);
    Command(PrinterCommand::Logo);
    Command(PrinterCommand::Align);
}

void PaperText::Ean13(std::string_view digits) {
    if (!Paper_TakesCodes(Type)) return Centred(std::string(digits) + Ean13_CheckDigit(digits)); // somebody types it
    constexpr char height[] = "\x1Dh\x50", width[] = "\x1Dw\x02", textBelow[] = "\x1DH\x02", ean13[] = "\x1Dk\x02";
    Command(PrinterCommand::Align, 1);
    Text.append(height).append(width).append(textBelow).append(ean13).append(digits).push_back('\0');
    Command(PrinterCommand::Align);
}

void PaperText::Beep(int times, int tenths) {
    if (!Paper_TakesCodes(Type)) return;
    Text += {'\x1B', 'B', static_cast<char>(times), static_cast<char>(tenths)};
}

void PaperText::End(int feed, bool cut) {
    Mode(NormalPrint);
    // Empty lines fill the page until Line sets the count back to 0; a page that is just full gets
    // none.
    if (PageLines) {
        while (LinesOnPage) Line();
        if (Type == PrinterType::FanFolder) Text += {'\x1B', '\x01'};
        return;
    }
    Command(PrinterCommand::Feed, static_cast<uint8_t>(feed));
    if (cut) Command(PrinterCommand::Cut, static_cast<uint8_t>(feed));
}
