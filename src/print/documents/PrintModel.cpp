/*
 * Turns a bill into the rows, payments, totals and names that a document shows. The constructor
 * reads the document's record first, because its settings decide the kind, the title and which
 * rows are left out. One pass over the bill then sends payments to a list of their own and the
 * other visible rows through Printed. Total and VAT come from the bill's stored sums and not from
 * these rows, so a hidden row changes neither. TakeFromJournal may follow, to replace the present
 * time by the bill's own.
 */
#include "print/documents/PrintModel.h"
#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/PaymentChange.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

namespace {

// What a receipt never shows; payments stand in a block of their own.
constexpr RowTypes HiddenRows{RowType::None,     RowType::Payment, RowType::Instruction,
                              RowType::Document, RowType::Course,  RowType::OpenCombo};

// A code beyond the table gives a blank. One without a letter in the settings is shown by its
// number counted from 1, so code 0 prints 1.
Stringx VatMark(uint8_t code) {
    if (code >= std::size(Setup().VatRates)) return " ";
    const char letter = Setup().VatIndexChars[code];
    return letter ? Stringx(letter) : Stringx(code + 1);
}

// While the time runs it is the hour when it began, then how long it was.
Stringx TimerText(const Stringx& name, const TrackRow& row) {
    // Hours and minutes share one decimal number: 1435 splits into 14 and 35, whether it is a time
    // of day or a duration.
    const int hours = row.StartTime / 100, minutes = row.StartTime % 100;
    return Stringx(row.TimerRuns ? "|10t (|2#:|2#)" : "|10t (|ih|2#)", {name, hours, minutes});
}

// The first case that fits wins: a portion shows its own count even if the bill is split, and a
// split hides the timer.
Stringx ItemText(const TrackRecord& bill, const TrackRow& row, const Stringx& name, const PluRecord& item) {
    if (Row_IsPortion(row)) return Stringx("/|i |t", {+row.PortionsTaken, name});
    if (row.ExtraSelection && bill.SplitParts) return Stringx("/|i |t", {+bill.SplitParts, name});
    if (item.TimerMode && row.Timed) return TimerText(name, row);
    return name;
}

Stringx DiscountText(const TrackRow& row, const Stringx& name) {
    const bool isOfBill = row.Item == 0 || row.Item == BillItem::PercentDiscount; // no record names it
    if (isOfBill) return Dict_Text({Dizionario, DiscountRows(row) ? "Discount    " : "Surcharge   "});
    const bool isPercent = Is(row, RowType::PercentDiscount) || Is(row, RowType::PercentSurcharge);
    return isPercent ? Stringx("|t |E%", {name, row.Quantity}) : name;
}

bool IsHidden(const TrackRow& row, const RowLook& look) {
    if (!Is(row, RowType::Promotion)) return HiddenRows(row);
    // A promotion without a sign has no amount to show and is left out, unless it gives points,
    // which are printed as text.
    return look.Sign == 0 && row.Promo != PromoKind::Points;
}

// What is chosen with a bowl may be all that it costs: without its name another dish would have that. So it would have
// what was said of a free one.
bool IsFree(const TrackRecord& bill, int row) {
    const auto isFree = [](const TrackRow& part) { return part.Amount == 0; };
    if (CondimentRows(bill.Row[row])) return isFree(bill.Row[row]);
    const auto isOfLine = [](const TrackRow& part) { return AttachedRows(part) && !Row_IsForBill(part); };
    // Climbs from an attached row to its line, so that they share one answer: a line at 0 with an
    // attached row at 300 is not free, and both stay. Condiments were judged alone above. If the
    // climb ends on something that is no line, the row counts as not free.
    int line = row;
    while (line > 0 && isOfLine(bill.Row[line])) --line;
    return LineRows(bill.Row[line]) && std::all_of(bill.Row + line, bill.Row + EndOfRun(bill, line, isOfLine), isFree);
}

PrintedRow Printed(const TrackRecord& bill, const TrackRow& row, const RowLook& look) {
    // Keeps a pointer to the bill's row, so the bill must outlive the model and its rows must stay
    // where they are.
    PrintedRow line{&row, look.Name};
    line.Amount = look.Sign * static_cast<int32_t>(row.Amount);
    line.ShowsAmount = look.Sign != 0 && !row.SecondTotal && row.Quantity != 0;
    if (LineRows(row) || Is(row, RowType::Covers)) line.VatMark = VatMark(Row_VatCode(bill, row));
    if (Is(row, RowType::Subtotal) || Is(row, RowType::DayMenu)) line.Text = Word(look.Name.CStr());
    if (ItemRows(row) && !Is(row, RowType::DayMenu)) {
        CPluCursor item;
        // If the item's record cannot be read, the name from the row's look stays and there is no
        // note.
        if (item.Read(row.Item)) {
            line.Text = ItemText(bill, row, look.Name, item.Record);
            line.Note = item.Record.NoteIndex;
        }
    } else if (AdjustmentRows(row)) {
        line.Text = DiscountText(row, look.Name);
    } else if (ModifierRows(row)) {
        line.Text = ModifierText(row, look.Name);
    } else if (CondimentRows(row)) {
        line.ShowsAmount = line.ShowsAmount && line.Amount != 0;
    } else if (Is(row, RowType::Covers) && line.Amount == 0) {
        // Overrides the rule above: covers that cost nothing show their zero, except in France.
        line.ShowsAmount = Setup().Country != Region::France;
    } else if (Is(row, RowType::Promotion) && row.Promo == PromoKind::Points) {
        line.Text = Dict_Text({Dizionario, "Points          "}) + Stringx(" |i", {row.Points}).View();
    }
    return line;
}

PrintedPayment PaymentOf(const TrackRow& row) {
    const auto amount = static_cast<int32_t>(row.Amount);
    // A card has no payment record to read here; its number, in five digits, serves as the name.
    // For the others the last flag is set only for cash that is not a gift.
    if (Payment_IsCard(row))
        return {.Name = Stringx("|5#", {row.Item}), .Amount = amount, .CardCredit = row.CardCredit};
    CPaymentCursor payment;
    if (!payment.Read(row.Item)) return {.Amount = amount};
    const PaymentKind kind = payment.GetKind();
    return {payment.Name, amount, kind, kind == PaymentKind::Cash && !payment.Record.Gift};
}

PaperKind KindOf(const DocumentRecord& document) {
    // This is asked first, so a document that does not finalize is a pre-bill even in the form of
    // an invoice.
    if (document.NoFinalize) return PaperKind::PreBill;
    return Document_IsInvoiceForm(document) ? PaperKind::Invoice : PaperKind::Ticket;
}

// Cancellations and refunds are named by the code, over any title in the record. After that come
// the record's title, the French word for an invoice, and the document's name.
Stringx TitleOf(const CDocumentCursor& document, DocumentCode code) {
    if (code == DocumentCode::Cancellation) return Dict_Text({Dizionario, "Canceled"});
    if (code == DocumentCode::Refund) return Dict_Text({Dizionario, "Refund"});
    const Stringx title = Text(document.Record.Title);
    if (!title.IsEmpty()) return title;
    const bool isFacture = Document_IsInvoiceForm(document.Record) && Setup().Country == Region::France;
    return isFacture ? Stringx("Facture") : document.Name;
}

} // namespace

// Codes above 20 have no record of their own: a refund, 237, of a bill with document type 3 uses
// record 3.
uint8_t Document_RecordOf(const TrackHeader& bill, DocumentCode code) {
    return static_cast<uint8_t>(code <= DocumentCode::LastType ? static_cast<int>(code) : bill.DocumentType);
}

Stringx Place_Text(const TrackHeader& bill, const char* form, int room) {
    if (!IsTableBill(bill)) return Stringx("|t", {Word("Counter Mode")});
    CTrackSetupCursor kind = TrackSetup_Of(bill.Kind);
    if (bill.Kind == HotelKind) kind.Name = Word("Bistrot"); // as the screen calls it
    const int table = TableNumberOf(bill), part = IsSplitPart(bill) ? PartOf(bill.Number) : 0;
    const Stringx number = part ? Stringx("|i.|i", {table, part}) : Stringx(table);
    // Only the name is shortened, never the number. If the whole text has 24 characters and the
    // room is 20, the name loses its last 4; a name shorter than the excess vanishes.
    const int excess = std::max(Stringx(form, {kind.Name, number}).Length() - room, 0);
    Stringx name = kind.Name.Left(static_cast<uint16_t>(std::max(kind.Name.Length() - excess, 0)));
    name.Trim();
    return Stringx(form, {name, number});
}

PrintModel::PrintModel(const TrackRecord& bill, DocumentCode code)
    : Bill(bill), Code(code), Till(bill.EntryTerminal ? bill.EntryTerminal : bill.Terminal) {
    // After a failed read the settings go back to their defaults, as the kind, the title and the
    // row filter all use them.
    if (!Document.Read(Document_RecordOf(bill, code))) Document.Record = DocumentRecord{};
    Kind = KindOf(Document.Record);
    Title = TitleOf(Document, code);
    const DateText now = Date_NowText();
    Date = now.Date;
    Time = now.Time;
    Operator.Read(bill.CurrentOperator ? bill.CurrentOperator : bill.Waiter);
    Seller.Read(bill.Waiter);
    if (bill.Customer) Customer.Read(bill.Customer);

    const bool takesBack = code == DocumentCode::Cancellation || code == DocumentCode::Refund;
    // Rows, payments, total, VAT, change and tips must all turn together: a refund of 1250 shows
    // -1250, and its VAT is still part of that total.
    const int sign = takesBack ? -1 : 1;
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        if (Is(row, RowType::Payment)) {
            Payments.push_back(PaymentOf(row));
            Payments.back().Amount *= sign;
            continue;
        }
        const RowLook look = Row_Shown(bill, row);
        if (IsHidden(row, look) || (Document.Record.NoZeroPrice && IsFree(bill, i))) continue;
        Rows.push_back(Printed(bill, row, look));
        Rows.back().Amount *= sign;
    }
    // A bill offered as a whole has a total of 0 and skips the VAT loop, so nothing is left
    // untaxed either.
    const bool isOffered = bill.ServiceMode == BillOffer::Whole;
    Total = isOffered ? 0 : bill.RunningTotal * sign;
    Untaxed = Total;
    for (size_t code = 0; code < Vat.size() && !isOffered; code++) {
        Vat[code] = {VatMark(static_cast<uint8_t>(code)), Setup().VatRates[code], bill.VatBase[code] * sign,
                     bill.VatAmount[code] * sign};
        // What no rate accounts for remains: a total of 1250 with 1000 net and 200 tax leaves 50.
        // Here code is the index of the rate, not the document's code.
        Untaxed -= Vat[code].Net + Vat[code].Tax;
    }
    Change = Change_Given(bill) * sign;
    Tips = bill.VoucherExcess * sign;
}

void PrintModel::TakeFromJournal() {
    // The stored change may have either sign, so its size is taken and the sign follows Total,
    // which the constructor has already turned for a refund.
    Change = std::abs(Bill.Change) * (Total < 0 ? -1 : 1);
    // Both stamps are pairs of decimal digits: a time of 93005 splits into 9, 30 and 5. In the
    // date the day is last, and the form adds the century.
    const uint32_t date = Bill.StampDate, time = Bill.StampTime;
    Date.Format("|2#-|2#-20|2#", {date % 100, date / 100 % 100, date / 10000});
    Time.Format("|2#:|2#:|2#", {time / 10000, time / 100 % 100, time % 100});
}
