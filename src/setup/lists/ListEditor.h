// The lists of choices that an item offers when it is sold.
#pragma once

struct EventRecord;
class CPluCursor;

void ListEditor_Run(EventRecord&, CPluCursor& item);
void ListEditor_Screen59(EventRecord&); // without an item: lists are made, changed and erased
