// The paper of a duplicate. All that it says stands in the signed rows.
#pragma once

#include "fiscal/store/Duplicates.h"
#include "print/documents/PaperText.h"

void Duplicate_Print(PaperText&, const FiscalDuplicate&);
