/*
 * Turns bills, shares of bills and money operations into rows, has DocumentStore write them, and
 * hands back short forms of the signatures. The registering functions take the store's lock before
 * they read the previous signature and keep it until the document is written, so that no other
 * document can come between the two. The searching functions walk the files for a document that
 * matches a bill, which tells whether it was signed before.
 */
#include "fiscal/store/FiscalStore.h"

#include "bill/VatTotals.h"
#include "core/DateTime.h"
#include "core/Money.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/BillDocument.h"

namespace {

using enum FiscalColumn;

void SetSignatures(TrackRecord& bill, const Stringx& previous, const Stringx& signature) {
    Signature_ShortCode(previous).CopyTo(bill.PreviousSignature, '\0');
    Signature_ShortCode(signature).CopyTo(bill.ShortSignature, '\0');
}

// Builds the head that the bill would get now and compares a few columns of it. The restaurant may
// stay empty, as none of its columns are compared.
bool IsOf(const DocumentLines& document, const TrackRecord& bill, FiscalKind kind) {
    if (document.Kind() != kind) return false;
    const FiscalRow expected = FiscalRow_OfBill(bill, kind, {});
    const FiscalFields head = document.Fields();
    const auto isSame = [&](FiscalColumn column) { return head[column] == expected[column].View(); };
    const FiscalCounter counter = DocumentKind_Of(kind).Counter;
    const bool hasOwnNumber = counter == FiscalCounter::OfBill;
    const bool hasMany = kind == FiscalKind::KitchenOrder || counter == FiscalCounter::OpenBills; // of one table
    // One table can have many orders or open bills, so the time tells these apart in place of
    // DocumentId. Progressive is compared only if the number comes from the bill; otherwise the
    // store has assigned it.
    return isSame(hasMany ? DateTime : DocumentId) && isSame(PosUid) && isSame(TableUid) && isSame(DocumentTotal) &&
           (!hasOwnNumber || isSame(Progressive)) && (kind != FiscalKind::MovedByServer || isSame(Join));
}

} // namespace

// Positions count from 0: of a signature that begins with ABCDEFGHIJKLMNOPQRST, the code is DHNT.
Stringx Signature_ShortCode(const Stringx& signature) {
    constexpr size_t shownLetters[] = {3, 7, 13, 19};
    Stringx code("");
    for (const size_t at : shownLetters) code.AppendChar(signature[at]);
    return code;
}

bool NF525_RegisterDocument(TrackRecord& bill, FiscalKind kind, VatFrom vat) {
    const bool countsTaxes = DocumentKind_Of(kind).TaxSign != 0;
    // Must precede the building of head and rows, which are made from the bill. With another
    // VatFrom, the totals already in the bill are used.
    if (countsTaxes && vat == VatFrom::Rows) Track_StoreVatTotals(bill);
    const Held held(FiscalDocuments.Guard);
    const Stringx previous = FiscalDocuments.LastSignature(held);
    FiscalDocument document{FiscalRow_OfBill(bill, kind, FiscalDocuments.Restaurant(held)), {}, true};
    document.Rows = FiscalRows_OfBill(bill, kind, document.Head[DateTime]);
    // On failure the bill keeps its old signatures, events and voids; only the VAT totals may have
    // been stored anew.
    if (!FiscalDocuments.Write(held, document)) return false;
    SetSignatures(bill, previous, document.Head[Signature]);
    NF525_MarkTakenBack(bill);
    if (countsTaxes) bill.DocumentLetter = document.Head[DocumentType][0];
    return true;
}

// The first eight amounts are gross, one for each VAT rate; the ninth enters the total without any
// tax.
bool NF525_RegisterJustificatif(const TrackRecord& bill, uint16_t parts, uint16_t number,
                                std::span<const int32_t, 9> amounts) {
    constexpr int64_t Whole = 10'000;
    // A copy takes the share's amounts, so the bill itself stays unchanged.
    const auto share = std::make_unique<TrackRecord>(bill);
    share->Covers = static_cast<uint8_t>(parts);
    share->RunningTotal = amounts.back();
    for (size_t code = 0; code + 1 < amounts.size(); code++) {
        // Rates are in hundredths of a percent: 1100 at a rate of 1000 gives 1100 * 10000 / 11000
        // = 1000 net. The tax is the remainder, 100, so net and tax always add up to the gross
        // amount despite rounding.
        const auto net = static_cast<int32_t>(Amount_DivRound(amounts[code] * Whole, Setup().VatRates[code] + Whole));
        share->VatBase[code] = net;
        share->VatAmount[code] = amounts[code] - net;
        share->RunningTotal += amounts[code];
    }
    const Held held(FiscalDocuments.Guard);
    FiscalDocument document{FiscalRow_OfBill(*share, FiscalKind::Justificatif, FiscalDocuments.Restaurant(held)),
                            FiscalRows_Taxes(*share)};
    document.Head[DocumentType] = Stringx(OtherDocument);
    // These three columns name the bill that is shared. The counter Justificatifs has a number
    // column of its own, which leaves Progressive free for the bill's number.
    document.Head[DocumentId].AssignUnsigned(bill.DocumentType);
    document.Head[Progressive].AssignUnsigned(bill.CloseStamp);
    document.Head[PosUid].AssignUnsigned(bill.EntryTerminal);
    document.Head[JustificatifCounter].AssignUnsigned(number);
    return FiscalDocuments.Write(held, document);
}

// EventCount can exceed the room for events, hence the limit. Rounds end up as not registered, all
// other events as registered.
void NF525_MarkTakenBack(TrackRecord& bill) {
    for (OrderEvent& event : std::span(bill.Events, std::min<size_t>(bill.EventCount, EventRoom)))
        event.Registered = !event.IsRound;
    bill.VoidCount = 0;
    std::ranges::fill(bill.Voids, VoidEntry{});
}

// Changes the bill only if a document matches, and stops at the first that does. The signature
// seen just before is remembered on the way, because a document's rows hold only its own.
bool NF525_FindSignatures(TrackRecord& bill, FiscalKind kind) {
    const Held held(FiscalDocuments.Guard);
    Stringx previous = NoSignature;
    bool found = false;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        const Stringx signature(document.Fields()[Signature]);
        found = IsOf(document, bill, kind);
        if (found) SetSignatures(bill, previous, signature);
        previous = signature;
        return !found;
    });
    return found;
}

bool NF525_IsRegistered(const TrackRecord& bill, FiscalKind kind) {
    // NF525_FindSignatures writes into the bill it is given, so it gets a copy.
    TrackRecord copy = bill;
    return NF525_FindSignatures(copy, kind);
}

bool NF525_HasSigned(const TrackRecord& bill) {
    const Held held(FiscalDocuments.Guard);
    const FiscalRow then = FiscalRow_OfBill(bill, FiscalKind::OpenAtClosure, {}); // it may have a new stamp since
    bool found = false;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        const FiscalFields head = document.Fields();
        const bool wasOpenAtClosure = document.Kind() == FiscalKind::OpenAtClosure &&
                                      head[TableUid] == then[TableUid].View() &&
                                      head[DocumentTotal] == then[DocumentTotal].View();
        // A bill counts as signed if any document carries its short signature, or if one written
        // for open bills at a closing has its table and total.
        found = wasOpenAtClosure || Signature_ShortCode(Stringx(head[Signature])) == bill.ShortSignature;
        return !found;
    });
    return found;
}

// If the document is there already, nothing is written and the bill stays as it is, without the
// signatures found.
bool NF525_RegisterOnce(TrackRecord& bill, FiscalKind kind) {
    return NF525_IsRegistered(bill, kind) || NF525_RegisterDocument(bill, kind);
}

std::optional<ShortSignatures> NF525_SignDocument(const MoneyOperation& operation) {
    const Held held(FiscalDocuments.Guard);
    const Stringx previous = FiscalDocuments.LastSignature(held);
    // Stamps have a two-digit year, which the file wants in full. An operation without a stamp
    // takes the present time.
    const Stringx stamp = "20" + (operation.Stamp.IsEmpty() ? Date_NowStamp() : std::string(operation.Stamp.View()));
    const Stringx letter(static_cast<char>(FiscalKind::MoneyOperation));
    // CountsRows stays false, so the foot of a money operation tells no row count.
    FiscalDocument document;
    FiscalRow& head = document.Head;
    head[RowLetter] = "H";
    head[OperationType] = letter;
    head[DocumentType] = Stringx(OtherDocument);
    head[DocumentId] = "0";
    head[PosUid].AssignUnsigned(operation.Terminal);
    head[DateTime] = stamp;
    head[DocumentTotal].Format("|e", {int64_t{operation.Total}});
    FiscalRow_SetRestaurant(head, FiscalDocuments.Restaurant(held));
    FiscalRow_SetOperator(head, operation.Operator);

    FiscalRow& row = document.Rows.emplace_back();
    row[RowLetter] = "K";
    row[RowOperation] = letter;
    row[Operator].AssignUnsigned(operation.Operator);
    row[ItemNumber].AssignUnsigned(operation.Number);
    row[Description] = operation.Description;
    row[Quantity] = "1";
    row[RowTotal].Format("|e", {int64_t{operation.RowAmount}});
    row[RowIndex] = "1";
    row[Source] = "In";
    if (!FiscalDocuments.Write(held, document)) return {};
    // Write has put the signature into document.Head, to which head refers.
    return ShortSignatures{Signature_ShortCode(previous), Signature_ShortCode(head[Signature])};
}
