// A closed document is cancelled, and its rows are an open bill again.
#pragma once

#include "history/ListedDocuments.h"

struct Sale;

bool JournalBrowser_ReopenDocument(Sale&, const ListedDocument&); // true: the bill is on the sales screen
// At start, behind the cancellations, and whenever nobody works at the till. False: something is left.
bool Reopening_Finish();
