/*
 * Turns the rows of a bill into the lines of text and amount that its card lists, and makes the
 * card's number and document caption. Card_Lines picks the layout by options.Journal, and both
 * layouts hand their rows to a LineMaker, which words them by row type. An open bill is listed
 * from the top until the room is used up; a closed one gives up rows in the middle, so that the
 * payments at its end stay. The bill itself is only read.
 */
#include "sale/screen/CardLines.h"

#include "bill/EqualSplit.h"
#include "bill/PortionMasks.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Documents.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "data/table/Table.h"

namespace {

constexpr RowTypes CountedRows = LineRows + RowTypes{RowType::Covers};
constexpr RowTypes Payments{RowType::Payment};
constexpr const char* Hidden = "xxxxxx";

Stringx Money(int64_t amount) { return Stringx("|6E", {amount}); }
Stringx Indented(const Stringx& name) { return Stringx("|5B|t", {name}); }

// Holds references to the bill, the options and the row, so it must not outlive them; both layouts
// use it up within one expression.
class LineMaker {
public:
    LineMaker(const TrackRecord& bill, const CardOptions& options, const TrackRow& row)
        : Bill(bill), Options(options), Row(row), Look(Row_Shown(bill, row)) {}

    // The first test that takes the row decides, so their order counts. A row that none takes
    // gives an empty line, which the callers still append.
    CardLine Line() const {
        if (CountedRows(Row)) return {Counted(), CountedAmount()};
        if (Payments(Row)) return Payment();
        if (Is(Row, RowType::FixedText)) return FixedText();
        if (Is(Row, RowType::Subtotal)) return {Indented(Look.Name), Signed()};
        if (AdjustmentRows(Row)) return Adjustment();
        if (CondimentRows(Row)) return {Indented(Look.Name), Row.SecondTotal ? Hidden : Money(Look.Sign * Amount())};
        if (ModifierRows(Row)) return Modifier();
        if (Is(Row, RowType::Promotion) && Options.Journal) return {Indented(Look.Name), Look.Sign ? Signed() : ""};
        if (RowTypes{RowType::Info, RowType::Instruction}(Row) && !Options.Journal) return {Indented(Look.Name)};
        return {};
    }

private:
    int64_t Amount() const { return Row.Amount; }
    // With Options.Sign -1 and Look.Sign 1, an amount of 250 goes to Money as -250.
    Stringx Signed() const { return Row.SecondTotal ? Hidden : Money(Options.Sign * Look.Sign * Amount()); }

    Stringx Counted() const {
        const bool isPortion = Row_IsPortion(Row);
        if (!isPortion && !Row.ExtraSelection) return Stringx("|3i |t", {Row.Quantity, Look.Name});
        // A portion is counted by its own PortionsTaken, an extra selection by the SplitParts of
        // the bill: quantity 1 with 3 portions taken reads 1/3.
        const int parts = isPortion ? Row.PortionsTaken : Bill.SplitParts;
        return Stringx(Options.Journal ? "|i/|i |t" : "|3i/|i |t", {Row.Quantity, parts, Look.Name});
    }

    Stringx CountedAmount() const {
        constexpr const char* losses[] = {"", "Broken", "Waste", "Cork"};
        if (Options.Journal && !Is(Row, RowType::Department)) {
            if (Row.SecondTotal) return Word("Offer");
            // OfferReason is the index into losses, so a further reason needs its word there. Zero
            // never gets here.
            if (Row.OfferReason) return Word(losses[Row.OfferReason]);
        }
        // -1 means no override, so 0 does replace the amount. The override is shown without either
        // sign.
        const bool isReplaced = Options.Override != -1 && Is(Row, RowType::ComboMenu) && Menu_IncludesItems(Row);
        return isReplaced && !Row.SecondTotal ? Money(Options.Override) : Signed();
    }

    CardLine Payment() const {
        const bool isCard = Payment_IsCard(Row);
        if (!Options.Journal) return {Indented(isCard ? Stringx("# |t", {Look.Name}) : Look.Name), Money(Amount())};
        const Stringx name = isCard ? Stringx("|t #|i", {Word("CARD            "), Row.Item}) : Look.Name;
        // In the journal, a payment other than by card shows its foreign amount if it has one:
        // 5000 foreign for 4600 shows 5000, but a card shows 4600.
        return {Indented(name), Money(Row.ForeignAmount && !isCard ? Row.ForeignAmount : Amount())};
    }

    CardLine FixedText() const {
        if (Row.Amount) return {Stringx("  |2l x |t", {Row.Quantity, Look.Name}), Money(Amount())};
        TextRowsRecord text;
        // Without an amount, Quantity is the index of the line within the text record, so it is
        // checked against the array before it is used.
        if (!Table_Read(Row.Item, text) || Row.Quantity >= std::size(text.Lines)) return {};
        return {Stringx("       |t", {text.Lines[Row.Quantity]})};
    }

    CardLine Adjustment() const {
        const bool isFixed = RowTypes{RowType::FixedDiscount, RowType::FixedSurcharge}(Row);
        if (!Options.Journal) return {Indented(Look.Name), isFixed && Row.LinkGroup ? "..." : Signed()};
        // Quantity is shown as a rate only if it isn't 1 and lies below BillItem::First; otherwise
        // the name stands alone.
        const bool hasRate = Row.Quantity != 1 && Row.Quantity < BillItem::First;
        return {hasRate ? Stringx("|t |E", {Look.Name, Row.Quantity}) : Indented(Look.Name), Signed()};
    }

    CardLine Modifier() const {
        if (!Row.Weighed || !AddingRows(Row)) return {Indented(Look.Name), Look.Sign ? Signed() : ""};
        const int32_t measure = Row.Measure;
        // Measures count in thousandths: 2000 is shown as 2, while 1500 goes undivided to the
        // other format.
        const bool isWhole = measure % 1000 == 0;
        return {Indented(Stringx(isWhole ? "|t |l" : "|t |F", {Look.Name, isWhole ? measure / 1000 : measure}))};
    }

    const TrackRecord& Bill;
    const CardOptions& Options;
    const TrackRow& Row;
    const RowLook Look;
};

std::vector<CardLine> OpenLines(const TrackRecord& bill, const CardOptions& options, int most) {
    std::vector<CardLine> lines;
    for (const TrackRow& row : Rows(bill)) {
        // Rows passed over here use up no room, because most is counted down after this test.
        if (Is(row, RowType::Course) || (options.Rows && !options.Rows(row))) continue;
        if (most-- <= 0) break;
        if (!Is(row, RowType::OpenCombo)) lines.push_back(LineMaker(bill, options, row).Line());
    }
    return lines;
}

std::vector<CardLine> ClosedLines(const TrackRecord& bill, const CardOptions& options, int most) {
    std::vector<CardLine> lines;
    // Payments of zero are left out, so fewer lines than rows may result.
    const auto add = [&](int from, int to) {
        for (int i = from; i < to; ++i)
            if (!Payments(bill.Row[i]) || bill.Row[i].Amount)
                lines.push_back(LineMaker(bill, options, bill.Row[i]).Line());
    };
    if (bill.RowCount <= most) {
        add(0, bill.RowCount);
    } else {
        // The index behind the last row that isn't a payment; only payments follow from there.
        const int firstPayment = std::max(FindRowBack(bill, [](const TrackRow& row) { return !Payments(row); }), 0) + 1;
        // One line is kept for the rule: of 12 rows with 2 payments at the end and room for 8, 5
        // rows, the rule and the 2 payments are listed. If the payments leave no room, the bound
        // is negative and nothing is added here.
        add(0, most - 1 - (bill.RowCount - firstPayment));
        lines.push_back({.IsRule = true});
        add(firstPayment, bill.RowCount);
    }
    // These two lines come on top of most.
    if (bill.Change) lines.push_back({Indented(Word("Change  ")), Money(bill.Change)});
    if (bill.VoucherExcess) lines.push_back({Indented(Word("Tips")), Money(bill.VoucherExcess)});
    return lines;
}

} // namespace

std::vector<CardLine> Card_Lines(const TrackRecord& bill, const CardOptions& options, int most) {
    return options.Journal ? ClosedLines(bill, options, most) : OpenLines(bill, options, most);
}

Stringx Card_Number(const TrackRecord& bill, bool journal) {
    if (!IsTableBill(bill)) return journal ? " " : "-";
    // A number above LastTable holds both table and part, except in the journal for a bill with a
    // Kind, which shows it undivided.
    if (bill.Number > LastTable && !(journal && bill.Kind))
        return Stringx("|i.|i", {TableOfPart(bill.Number), PartOf(bill.Number)});
    if (bill.PaysByParts && !journal) return Stringx("|i.|i", {bill.Number, +bill.PartsClosed});
    return Stringx(int{bill.Number});
}

Stringx Card_Document(const TrackRecord& bill) {
    // The hotel order number goes first, even if the bill has a CloseStamp.
    if (bill.HotelOrderNumber) return Stringx("H-|l", {bill.HotelOrderNumber});
    if (!bill.CloseStamp) return "";
    CDocumentCursor document; // what goes on account is counted apart: "Ticket 1/01" would be two bills
    const bool isOnAccount = document.Read(bill.DocumentType) && document.Record.Suspended;
    const Stringx kind = isOnAccount ? document.Name : bill.DocumentLetter == 'F' ? "Facture" : "Ticket";
    return Stringx("|t |l/|2#", {kind, bill.CloseStamp, bill.Terminal});
}
