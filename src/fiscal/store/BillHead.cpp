#include "bill/BillName.h"
#include "bill/VatTotals.h"
#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "fiscal/store/BillDocument.h"

namespace {

using enum FiscalColumn;

constexpr uint32_t SmallTotal = 2500; // below it a shop may do without paper

Stringx NameOfWaiter(uint16_t waiter) {
    CWaiterCursor cursor;
    return cursor.Read(waiter) ? cursor.Name : Stringx();
}

bool OwnTotals(FiscalKind kind) {
    return kind == FiscalKind::Cancellation || kind == FiscalKind::Sale || kind == FiscalKind::Refund;
}

char TypeOf(const TrackRecord& bill, FiscalKind kind) {
    if (!OwnTotals(kind)) return OtherDocument;
    if (bill.KeepBill) return NotInvoiced;
    CDocumentCursor document;
    const bool isInvoice = bill.Customer && document.Read(bill.DocumentType) && Document_IsInvoiceForm(document.Record);
    return isInvoice ? Invoice : SalesTicket;
}

// Tables of a kind count for themselves; the parts of a split table have its number and their own.
Stringx TableOf(const TrackRecord& bill) {
    const BillKey place = Bill_SoldAt(bill);
    const uint16_t number = IsWaitingSale(place.Number) ? bill.LinkedTrack : place.Number;
    const int kind = place.Kind + 1;
    if (number == 0) return "0";
    if (!MayBePart(number)) return {"|i|||i", {number, kind}};
    return {"|i.|i|||i", {TableOfPart(number), PartOf(number), kind}};
}

Stringx OriginOf(const TrackRecord& bill, FiscalKind kind) {
    if (kind == FiscalKind::MovedByServer) return {"(H) |l", {bill.HotelOrderNumber}};
    if (bill.JoinedNumber) return {"|i|||i", {bill.JoinedNumber, bill.JoinedKind}};
    if (OwnTotals(kind) && bill.ClosedOnce) return {"Splitting from |i|||i", {bill.LinkedTrack, bill.Kind + 1}};
    return kind == FiscalKind::Cancellation ? Stringx("|s", {bill.GuestName}) : Stringx();
}

bool IsPrinted(const TrackRecord& bill, FiscalKind kind, char type, const NfRestaurantData& restaurant) {
    if (kind == FiscalKind::Cancellation) return bill.DocumentPrinted;
    const bool isSmall = static_cast<uint32_t>(bill.RunningTotal) < SmallTotal && bill.ReasonIndex == 0;
    if (kind != FiscalKind::Sale || type == NotInvoiced || !restaurant.BakeryMode || !isSmall) return true;
    CDocumentCursor document;
    return !document.Read(bill.DocumentType) || !document.Record.HeaderOnly;
}

void SetTotals(FiscalRow& row, const TrackRecord& bill, bool signsVat) {
    int64_t vat = 0, net = 0;
    for (int code = 0; signsVat && code < VatCodes; ++code) {
        net += bill.VatBase[code];
        vat += bill.VatAmount[code];
    }
    if (signsVat && net + vat < bill.RunningTotal) net = bill.RunningTotal - vat;
    row[DocumentVat].Format("|e", {vat});
    row[TaxNet].Format("|e", {net});
    row[DocumentTotal].Format("|e", {int64_t{static_cast<uint32_t>(bill.RunningTotal)}});
}

} // namespace

void FiscalRow_SetRestaurant(FiscalRow& row, const NfRestaurantData& restaurant) {
    row[Release] = SoftwareRelease;
    row[RestaurantName] = Text(restaurant.Company);
    row[RestaurantAddress] = Text(restaurant.Address);
    row[RestaurantPostalCode] = Text(restaurant.PostalCode);
    row[RestaurantCity] = Text(restaurant.City);
    row[RestaurantCountry] = Text(restaurant.Country);
    row[RestaurantSiret] = Text(restaurant.Siret);
    row[RestaurantNafCode] = Text(restaurant.NafCode);
    row[RestaurantVat] = Text(restaurant.VatNumber);
}

void FiscalRow_SetCustomer(FiscalRow& row, uint16_t number) {
    CCustomerCursor customer;
    if (number == 0 || !customer.Read(number)) return;
    const CustomerRecord& record = customer.Record;
    row[Customer].AssignUnsigned(number);
    row[CustomerName] = customer.Name;
    row[CustomerAddress] = Text(record.Address);
    row[CustomerPostalCode] = Text(record.ZipCode);
    row[CustomerCity] = Text(record.City);
    row[CustomerCountry] = Text(record.Province);
    row[CustomerNafCode] = Text(record.SdiCode);
    row[CustomerVat] = Text(record.VatCode1);
    row[CustomerSiret] = Text(record.VatCode2);
}

void FiscalRow_SetOperator(FiscalRow& row, uint16_t waiter) {
    row[Operator].AssignUnsigned(waiter);
    row[OperatorName] = NameOfWaiter(waiter);
}

FiscalRow FiscalRow_OfBill(const TrackRecord& bill, FiscalKind kind, const NfRestaurantData& restaurant) {
    const char type = TypeOf(bill, kind);
    FiscalRow row;
    row[RowLetter] = "H";
    row[OperationType] = Stringx(static_cast<char>(kind));
    row[TableUid] = TableOf(bill);
    row[DocumentType] = Stringx(type);
    row[DocumentId].AssignUnsigned(bill.DocumentType);
    row[Progressive].AssignUnsigned(bill.CloseStamp);
    row[PosUid].AssignUnsigned(bill.EntryTerminal ? bill.EntryTerminal : bill.Terminal);
    row[DateTime] = bill.StampDate ? Stringx("20|6#|6#", {+bill.StampDate, +bill.StampTime}) : "20" + Date_NowStamp();
    row[PrintingCounter].AssignUnsigned(IsPrinted(bill, kind, type, restaurant));
    FiscalRow_SetRestaurant(row, restaurant);
    FiscalRow_SetOperator(row, bill.CurrentOperator);
    row[Covers].AssignUnsigned(std::max<uint32_t>(bill.Covers, 1));
    row[Owner].AssignUnsigned(bill.Waiter);
    row[OwnerName] = NameOfWaiter(bill.Waiter);
    row[Join] = OriginOf(bill, kind);
    FiscalRow_SetCustomer(row, bill.Customer);
    if (row[CustomerVat].IsEmpty()) row[CustomerVat] = Text(bill.TaxIdentifier); // of a named receipt
    SetTotals(row, bill, DocumentKind_Of(kind).SignsVat);
    return row;
}
