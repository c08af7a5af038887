// Closed documents on paper once more. Each says so when it can't be printed.
#pragma once

#include "history/ListedDocuments.h"
#include "print/documents/DocumentList.h"

bool JournalBrowser_PrintDuplicate(const TrackRecord&, uint16_t waiter);

bool JournalBrowser_PrintList(std::span<ListedDocument* const>, ListForm);

bool Printer_Answers(uint8_t printer); // or need not
