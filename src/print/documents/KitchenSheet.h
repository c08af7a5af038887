// One sheet for a kitchen printer.
#pragma once

#include "data/bill/TrackRecord.h"
#include "data/records/TrackSetups.h"
#include "print/documents/PaperText.h"
#include "print/documents/PrintDocument.h"

#include <bitset>

using RowSet = std::bitset<RowRoom>;

struct KitchenSheet {
    const TrackRecord& Bill;
    const TrackSetupRecord& Look;
    DocumentCode Code;
    Stringx Printer{};      // its name
    Stringx InPlaceOf{};    // the printer that failed
    uint32_t Order = 0;     // its number, the same on all printers
    uint16_t Count = 0;     // of this printer's sheets
    RowSet Rows{};          // that the sheet shows, with what belongs to them
    RowSet Own{};           // that this printer's cooks make
    bool HasOthers = false; // shows the whole order
};

void KitchenSheet_Print(PaperText&, const KitchenSheet&);
