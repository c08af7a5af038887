// What the waiter sold last, once more on paper.
#include "data/bill/TrackRecord.h"
#include "fiscal/paper/DuplicatePaper.h"
#include "journal/reader/Lookup.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleKeys.h"

bool Reg_ReprintLastDocument(Sale& sale) {
    const uint16_t waiter = sale.Bill.CurrentOperator;
    const auto last = Journal_FindLastSaleOfWaiter(Journal::Main, waiter);
    if (!last) return Refuse(sale, KeySays::NoData);
    Reg_ResetEntry(sale.Event, sale.Entry);
    return JournalBrowser_PrintDuplicate(last->Bill, waiter);
}
