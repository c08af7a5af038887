// The documents of "Fiscal.csv". Each is a group of rows: a head (H), what was sold and paid, the taxes (T), and a
// foot (F) that repeats the head's signature.
#pragma once

#include "fiscal/Nf525.h"
#include "fiscal/rows/SignedCsv.h"
#include "fiscal/store/FiscalStore.h"

enum class FiscalColumn {
    RowLetter,
    RowUid,
    Signature,
    OperationType,
    TableUid,
    DocumentType, // this one and the next three are the same on all rows of a document
    DocumentId,
    Progressive,
    PosUid,
    DateTime,
    PrintingCounter,
    RestaurantName,
    RestaurantAddress,
    RestaurantPostalCode,
    RestaurantCity,
    RestaurantCountry,
    RestaurantSiret,
    RestaurantNafCode,
    RestaurantVat,
    Operator,
    OperatorName,
    Covers,
    Release,
    DocumentVat,
    ItemNumber,
    Description,
    Quantity,
    UnitPriceNet,
    UnitPrice,
    RowTotal,
    TaxIndex,
    TaxRate,
    RowNet,
    RowOperation,
    RowIndex,
    Source,
    Owner,
    OwnerName,
    Join,
    TaxVat,
    TaxNet, // in the head: of the whole document
    TaxTotal,
    DocumentTotal,
    DuplicateOperator,
    DuplicateOperatorName,
    DuplicateDateTime,
    DuplicateUid,
    Customer,
    CustomerName,
    CustomerAddress,
    CustomerPostalCode,
    CustomerCity,
    CustomerCountry,
    CustomerNafCode,
    CustomerVat,
    CustomerSiret,
    AccountTotal,
    PaymentType,
    CurrencyRate,
    Currency,
    CurrencyAmount,
    JustificatifUid,
    JustificatifCounter,
    Shares,
    RowCount,
    IsFirstSignature,
    Count
};
constexpr size_t FiscalColumns = static_cast<size_t>(FiscalColumn::Count);
using FiscalRow = CsvRow<FiscalColumn, FiscalColumns>;
using FiscalFields = CsvFields<FiscalColumn, FiscalColumns>;

std::string FiscalFile_Header();

// Document types, as auditors know them
constexpr char Invoice = 'F', SalesTicket = 'T', NotInvoiced = 'N', OtherDocument = 'X';

enum class FiscalCounter { OfBill, Orders, OpenBills, Accounts, Training, Justificatifs, Money, ServerRequests, Count };

struct DocumentKind {
    FiscalKind Letter;
    FiscalCounter Counter; // where its number comes from
    bool SignsVat;
    int TaxSign; // how its taxes count in the period, 0: they don't
};
const DocumentKind& DocumentKind_Of(FiscalKind);
constexpr FiscalColumn NumberColumn(FiscalCounter counter) {
    return counter == FiscalCounter::Justificatifs ? FiscalColumn::JustificatifUid : FiscalColumn::Progressive;
}

// One document of the file.
class DocumentLines {
public:
    std::string Head;
    std::vector<std::string> Taxes;
    std::string Foot;

    bool Read();     // false: its rows can't be read, or don't belong together
    bool ReadHead(); // that is all that the following need
    FiscalFields Fields() const { return HeadFields.In(Head); }
    FiscalKind Kind() const { return static_cast<FiscalKind>(Fields()[FiscalColumn::OperationType].front()); }
    bool CountsInPeriod() const;
    bool EndsRest() const;          // behind it the day must be closed again before a longer period can be
    std::string SignedText() const; // without what the chain adds
    bool IsSigned(const Stringx& previous) const;

private:
    FiscalFields HeadFields;
};

class DocumentReader {
public:
    enum Result { Document, End, TornEnd, Broken }; // torn: the last document is not complete

    explicit DocumentReader(const Path&);
    bool IsOpen() const { return Lines.IsOpen(); }
    Result Next(DocumentLines&);
    uint32_t NextRowUid() const { return NextUid; }

private:
    bool TakeRow(DocumentLines&);
    bool AnotherFollows();

    CsvLines Lines;
    std::string Line;
    uint32_t NextUid = 0; // row 0 is the file's header
};
