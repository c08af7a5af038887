// Which kind of documents is to be shown.
#pragma once

#include "history/ListedDocuments.h"

void DocFilterPad_Run(DocumentFilter&);
Stringx DocumentFilter_Label(const DocumentFilter&);
