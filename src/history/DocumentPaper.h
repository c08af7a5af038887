// The chosen documents as a list on paper.
#pragma once

#include "history/ListedDocuments.h"
#include "print/documents/DocumentList.h"

bool JournalBrowser_PrintList(std::span<ListedDocument* const>, ListForm);
