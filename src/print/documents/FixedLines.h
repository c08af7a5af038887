// What receipts and orders share: the shop's own lines, the notes of its items, the code that opens a table again.
#pragma once

#include "data/bill/TrackRecord.h"
#include "data/records/Notes.h"
#include "print/documents/PaperText.h"

// Two sets of six lines for the head and two for the foot; set 0: none.
void Print_HeadLines(PaperText&, int set);
void Print_FootLines(PaperText&, int set);

int Print_NoteLines(PaperText&, uint16_t note, NoteLine); // gives the number of lines

void Print_TableCode(PaperText&, const TrackHeader&); // counter sales have none
