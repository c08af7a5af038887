/*
 * Names bills by kind and number, and ties a waiting sale to its table: Bill_LinkTo packs the
 * table's number and kind into one link, which Bill_SoldAt takes apart again.
 */
#include "bill/BillName.h"

#include "data/bill/BillNumbers.h"
#include "data/records/TrackSetups.h"
#include "data/system/SystemData.h"

Stringx Bill_Name(BillKey bill) {
    const Stringx kind = TrackSetup_Of(bill.Kind).ShortName();
    if (bill.Kind == HotelKind || !MayBePart(bill.Number)) return Stringx("|t #|i", {kind, bill.Number});
    return Stringx("|t #|i.|i", {kind, TableOfPart(bill.Number), PartOf(bill.Number)});
}

uint16_t Bill_LinkTo(BillKey table) {
    return table.Number <= LastTable ? PartNumber(table.Number, table.Kind) : uint16_t{0};
}

BillKey Bill_SoldAt(const TrackHeader& bill) {
    // The link counts only if the bill pays by parts and has a waiting sale's number.
    const uint16_t link = bill.PaysByParts && IsWaitingSale(bill.Number) ? bill.LinkedTrack : uint16_t{0};
    if (link == 0) return {bill.Kind, bill.Number};
    return {static_cast<uint8_t>(PartOf(link)), TableOfPart(link)};
}

TrackRecord Bill_AtItsTable(TrackRecord bill) {
    const BillKey place = Bill_SoldAt(bill);
    bill.Kind = place.Kind;
    bill.Number = place.Number;
    return bill;
}
