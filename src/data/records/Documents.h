// Document types: receipt, invoice, pre-bill and the like, and how each is printed.
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] DocumentRecord {
    char Name[21];
    char Title[16];
    uint8_t RowCount;
    uint8_t Suspended : 1;  // goes to a customer's account
    uint8_t Suffix : 1;     // the till's number behind the document's
    uint8_t OpenDrawer : 2; // 1: on request, 2: when the bill is closed
    uint8_t Header : 2;     // which set of fixed lines, 0: none
    uint8_t Footer : 2;
    uint8_t Logo : 1;
    uint8_t NoZeroPrice : 1;
    uint8_t ItemsOnly : 1;
    uint8_t NotOnHandhelds : 1;
    uint8_t SortByDept : 1;
    uint8_t InvoiceForm : 1;
    uint8_t PrintCustomer : 2; // 1: on top, 2: at the bottom
    uint8_t Payments : 1;
    uint8_t Change : 1;
    uint8_t Consolidate : 6; // 1: rows of one item are joined, 2: of one group
    uint8_t NoCut : 1;
    uint8_t Beeper : 1;
    uint8_t NoFinalize : 1; // a pre-bill: the bill stays open
    uint8_t ResetOnZReport : 1;
    uint8_t BluetoothPrint : 1;
    uint8_t TitleDouble : 1;
    uint8_t DisablePrinting : 1;
    uint8_t AlwaysCustomer : 1;
    uint8_t ExtraCopies : 2;
    uint8_t NoTime : 1;
    uint8_t SpareFlag : 1;
    uint8_t ShowVatCode1 : 1;
    uint8_t ShowVatCode2 : 1;
    uint8_t ShowTelephone : 1;
    uint8_t ShowVatRates : 1;
    uint8_t Printer;       // 0: none
    uint32_t Counter;      // only while edited or imported
    uint8_t Forward;       // lines fed before the cut
    uint16_t TwinDocument; // its number goes on with this one's
    uint8_t Model;         // 0: none, n: the n-th text template
    uint8_t TopOffset;
    uint8_t TrainingDocument : 1;
    uint8_t NoPrintProgressive : 1;
    uint8_t Invisible : 1; // has no button
    uint8_t BillPerGuest : 1;
    uint8_t QrCode : 1;
    uint8_t GroupCategories : 1;
    uint8_t ShortMode : 1;
    uint8_t HeaderOnly : 1; // small totals may print without rows
    uint8_t CoverDouble : 1;
    uint8_t Range : 1; // the document ranges choose the till that prints it
    uint8_t Barcode : 1;
    uint8_t : 5;
    uint8_t Unused55[7];
    uint16_t Crc;
};
static_assert(sizeof(DocumentRecord) == 64 && alignof(DocumentRecord) == 1);

constexpr bool Document_IsInvoiceForm(const DocumentRecord& document) {
    return !document.Suspended && document.InvoiceForm && document.AlwaysCustomer && document.PrintCustomer != 0;
}

class CDocumentCursor : public TableCursor<DocumentRecord> {
public:
    using TableCursor::TableCursor;

    uint32_t GetCounter() const; // the document's next number, see DocumentNumber.h
    bool PrinterIsType7() const; // it is printed by a fiscal printer of the second protocol
};

void DocumentRecord_Default(DocumentRecord&, uint16_t n);
