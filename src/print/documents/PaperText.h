// Text for the paper of a printer: lines fitted to its width, with the printer's commands between them.
#pragma once

#include "core/Stringx.h"
#include "print/ports/PrinterCommand.h"

class PaperText {
public:
    static constexpr int NarrowPaper = 42, WidePaper = 48; // columns in normal print

    PaperText(PrinterType type, int width) : Type(type), Columns(width) {}

    int Width() const; // in the present mode
    int NormalWidth() const { return Columns; }
    PrinterType Printer() const { return Type; }

    // Sheets and folded paper have pages of so many lines, and each document begins a new one.
    void SetPage(int lines) { PageLines = lines; }
    void Start(); // as the printer is to begin: its letters are the program's
    void Command(PrinterCommand, uint8_t argument = 0);
    void Mode(uint8_t); // PrintMode

    void Line(std::string_view text = {});
    void Line(const char* form, Args args) { Line(Stringx(form, args).View()); }
    void Centred(std::string_view);
    void Pair(std::string_view left, std::string_view right, char fill = ' '); // right ends at the edge and is whole
    // Behind the head, in as many lines of whole words as it takes; right ends the last. Gives their number.
    int Words(std::string_view head, std::string_view text, std::string_view right = {});
    void Whole(const Stringx& text); // a line, or as many as its words take
    void Rule() { Line(std::string(Width(), '_')); }

    void Logo();
    void Ean13(std::string_view digits); // 12, the printer adds the last
    void Beep(int times, int tenths);
    void End(int feed, bool cut);

    void Append(std::string_view ready) { Text += ready; }
    const std::string& Bytes() const { return Text; }

private:
    const PrinterType Type;
    const int Columns;
    uint8_t Now = NormalPrint;
    int PageLines = 0, LinesOnPage = 0; // 0: a roll
    std::string Text;
};

int Paper_Width();                  // as the settings say
bool Paper_TakesCodes(PrinterType); // bars, pictures, sounds
