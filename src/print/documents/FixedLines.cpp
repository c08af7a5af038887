/*
 * Puts lines that are kept in tables on paper: the shop's head and foot lines, the notes of an
 * item, and a bar code for a table bill. Head and foot share one loop over a run of records, where
 * each line brings its own print mode. Loops that change the mode put normal print back when they
 * end.
 */
#include "print/documents/FixedLines.h"
#include "data/bill/BillNumbers.h"
#include "data/records/Texts.h"

namespace {

// Records count from 1, eight to a set: set 2 has its head in 9 to 14 and its foot in 15 and 16.
constexpr int HeadLines = 6, FootLines = 2, LinesOfSet = HeadLines + FootLines;

void PrintLines(PaperText& paper, int first, int count) {
    for (int n = first; n < first + count; n++) {
        HeaderFooterRecord line;
        if (!Table_Read(static_cast<uint16_t>(n), line) || line.Disabled) continue;
        paper.Mode((line.DoubleHeight ? DoubleHeight : 0) | (line.DoubleWidth ? DoubleWidth : 0));
        const Stringx text = Text(line.Text);
        line.Centred ? paper.Centred(text.View()) : paper.Line(text.View());
    }
    paper.Mode(NormalPrint);
}

} // namespace

void Print_HeadLines(PaperText& paper, int set) {
    if (set) PrintLines(paper, 1 + (set - 1) * LinesOfSet, HeadLines);
}

void Print_FootLines(PaperText& paper, int set) {
    if (set) PrintLines(paper, 1 + (set - 1) * LinesOfSet + HeadLines, FootLines);
}

int Print_NoteLines(PaperText& paper, uint16_t number, NoteLine wanted) {
    CNoteCursor note;
    if (number == 0 || !note.Read(number)) return 0;
    int count = 0;
    for (size_t i = 0; i < std::size(note.Record.LineTypes); i++) {
        if (note.Record.LineTypes[i] != wanted) continue;
        const Stringx text = Text(note.Record.Lines[i]);
        if (wanted == NoteLine::LongDescription && count == 0) {
            // The first line is large and may wrap, so the count grows by what Words gives.
            paper.Mode(DoubleWidth | Emphasised);
            count += paper.Words("   ", text.View());
            continue;
        }
        paper.Mode(SmallPrint);
        paper.Line("|9B|t", {text});
        count++;
    }
    paper.Mode(NormalPrint);
    return count;
}

void Print_TableCode(PaperText& paper, const TrackHeader& bill) {
    if (!IsTableBill(bill)) return;
    paper.Ean13(Stringx("199000|i|5#", {+bill.Kind, bill.Number}).View());
}
