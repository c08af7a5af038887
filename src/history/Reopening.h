// A closed document is cancelled, and its rows are an open bill again.
#pragma once

#include "history/ListedDocuments.h"

struct Sale;

bool JournalBrowser_ReopenDocument(Sale&, const ListedDocument&); // true: the bill is on the sales screen
void Reopening_Finish(); // at start, behind the cancellations; a client when it has logged on
