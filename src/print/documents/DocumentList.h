// The documents that the journal's browser shows, one after the other on one strip of paper.
#pragma once

#include "print/documents/PaperText.h"
#include "print/ports/Printing.h"

struct TrackRecord;

enum class ListForm : uint8_t { Lines = 238, Payments, Whole };

class DocumentList {
public:
    DocumentList(ListForm, uint16_t printer);

    // Takes back: a refund or a cancelled one. False: the printer has failed, nothing more comes out.
    bool Add(const TrackRecord&, bool takesBack);
    PrintOutcome Finish(); // with the sum

private:
    bool Flush();

    const ListForm Form;
    CPrinterCursor Printer;
    std::optional<PaperText> Paper;
    PrintOutcome Outcome{PrintResult::Printed};
    int Count = 0;
    int64_t Sum = 0;
};
