#include "bill/BillName.h"

#include "data/bill/BillNumbers.h"
#include "data/records/TrackSetups.h"
#include "data/system/SystemData.h"

Stringx Bill_Name(BillKey bill) {
    const Stringx kind = TrackSetup_Of(bill.Kind).ShortName();
    if (bill.Kind == HotelKind || !MayBePart(bill.Number)) return Stringx("|t #|i", {kind, bill.Number});
    return Stringx("|t #|i.|i", {kind, TableOfPart(bill.Number), PartOf(bill.Number)});
}
