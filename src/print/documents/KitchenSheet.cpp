/*
 * Writes one kitchen sheet: a head with place, people and numbers, then the rows or what was taken
 * back, then a foot with the cut. Sheet.Rows says by index what is shown; for a TakenBack sheet
 * the indexes are those of the bill's events. Courses and lines decide, and the rows attached to
 * them follow. The writer only reads the bill; what it changes is the paper and its count of
 * courses. Helpers that set a print mode put normal print back, which the next one relies on.
 */
#include "print/documents/KitchenSheet.h"
#include "core/DateTime.h"
#include "data/bill/Courses.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Customers.h"
#include "data/records/Texts.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/documents/FixedLines.h"
#include "print/documents/PrintModel.h"

#include <map>
#include <ranges>

namespace {

constexpr int SheetFeed = 5;

class SheetWriter {
public:
    SheetWriter(PaperText& paper, const KitchenSheet& sheet) : Paper(paper), Sheet(sheet), Look(sheet.Look) {}

    void Head();
    void Rows();
    void TakenBack();
    void Foot();

private:
    void In(int mode, std::string_view text) {
        Paper.Mode(static_cast<uint8_t>(mode));
        Paper.Line(text);
        Paper.Mode(NormalPrint);
    }
    // Whole, however large it is: the cook must not guess.
    void In(int mode, const Stringx& head, const Stringx& text, const Stringx& end = "") {
        Paper.Mode(static_cast<uint8_t>(mode));
        Paper.Words(head.View(), text.View(), end.View());
        Paper.Mode(NormalPrint);
    }
    void Large(const Stringx& text) {
        Paper.Mode(DoubleSize);
        Paper.Centred(text.View());
        Paper.Mode(NormalPrint);
    }
    void Place() {
        Paper.Mode(Look.KpTrackDouble ? DoubleSize : NormalPrint);
        Paper.Line(Place_Text(Sheet.Bill, "|t #|t", Paper.Width()).View());
        Paper.Mode(NormalPrint);
    }
    // KpBarcode chooses the place: 1 for the head, 2 for the foot.
    void Barcode(int where) {
        if (Look.KpBarcode == where) Print_TableCode(Paper, Sheet.Bill);
    }
    // Whoever works on the bill now goes first; its waiter stands in when there is none.
    uint16_t Operator() const { return Sheet.Bill.CurrentOperator ? Sheet.Bill.CurrentOperator : Sheet.Bill.Waiter; }
    void Address() {
        // Only on the paper of a backup: names the printer that the sheet was meant for.
        if (!Sheet.InPlaceOf.IsEmpty()) In(Emphasised, Stringx("> |t", {Sheet.InPlaceOf}).View());
        Place();
    }
    bool MayBeKnown() const;
    void Purpose();
    void People();
    void Numbers();
    void Course(const TrackRow&);
    void Item(int index, const TrackRow&);
    bool IsWithoutPair(int index) const;
    int JoinPieces(int index, TrackRow& line) const;
    uint16_t MenusOf(const TrackRow&) const;
    void Addition(const TrackRow&);

    PaperText& Paper;
    const KitchenSheet& Sheet;
    const TrackSetupRecord& Look;
    // Courses written so far on the whole sheet; a cut between them doesn't reset it.
    int CourseCount = 0;
};

void SheetWriter::Head() {
    Paper.Start();
    if (Look.KpLogo) Paper.Logo();
    Barcode(1);
    if (Look.KpPrinterName) Paper.Line(Sheet.Printer.View());
    // Course repeats Address and Purpose after a cut. What each cut piece has to bear belongs in
    // one of these two.
    Address();
    People();
    Numbers();
    Purpose();
    Paper.Rule();
}

// On each sheet of an order that is cut, or the cooks make dishes that nobody pays.
void SheetWriter::Purpose() {
    if (Sheet.Code == DocumentCode::CancelledOrder) Large(Word("Canceled"));
    if (Sheet.Code == DocumentCode::OrderReprint) Large(Word("REPRINT"));
    if (MayBeKnown()) Large({"|t ?", {Word("REPRINT")}});
    if (Sheet.Code == DocumentCode::TakenBack) Large(Word("Void/refund"));
    if (Sheet.Bill.Training) Large(Word("TRAINING"));
}

// The power went while it was printed.
bool SheetWriter::MayBeKnown() const {
    // A reprint, a copy or a cancellation gets no such question mark, whatever PrintFault says.
    const bool isNews = Sheet.Code == DocumentCode::Order || Sheet.Code == DocumentCode::TakenBack;
    return isNews && static_cast<PrinterState>(Sheet.Bill.PrintFault) == PrinterState::Unfinished;
}

void SheetWriter::People() {
    const TrackRecord& bill = Sheet.Bill;
    if (Look.KpGuest && *bill.GuestName) Paper.Line("|t", {bill.GuestName});
    CCustomerCursor customer;
    if (Look.KpCustomer && customer.Read(bill.Customer)) Paper.Line(customer.Name.View());
    // Once something of the bill was printed, its covers are left out unless ShowCovers asks for
    // them. A copy counts as a first sheet, since its reader may have seen none.
    const bool isFirst = bill.PrintedMask == 0 || Sheet.Code == DocumentCode::OrderCopy;
    if (Look.KpCover && bill.Covers && (isFirst || Look.ShowCovers))
        In(Look.KpCoverDouble ? DoubleSize : NormalPrint, Stringx("|t |i", {Word("Cover      "), bill.Covers}).View());
    CWaiterCursor waiter;
    if (waiter.Read(Operator())) In(Look.KpOperatorDouble ? DoubleSize : NormalPrint, waiter.Name.View());
}

void SheetWriter::Numbers() {
    const DateText now = Date_NowText();
    Paper.Mode(Look.KpDateTime2H ? DoubleHeight : NormalPrint);
    Paper.Pair(now.Date, now.Time);
    Paper.Mode(Look.KpCounterDouble ? DoubleSize : NormalPrint);
    const Stringx order("|t |l", {Word("Order"), Sheet.Order});
    const bool hasOrder = Sheet.Order != 0 && !Look.KpNoOrderId;
    const Stringx count = Sheet.Count ? Stringx("#|i", {Sheet.Count}) : Stringx("");
    // Either number can be missing: the line comes if there is at least one.
    if (hasOrder || Sheet.Count) Paper.Pair(hasOrder ? order.View() : "", count.View());
    Paper.Mode(NormalPrint);
}

void SheetWriter::Rows() {
    const TrackRow* course = nullptr; // its line comes with the first of its rows
    bool isShown = false;
    for (int i = 0; i < Sheet.Bill.RowCount; i++) {
        const TrackRow& row = Sheet.Bill.Row[i];
        if (Is(row, RowType::Course)) course = &row;
        // Attached rows need no mark of their own in Sheet.Rows: they are shown or hidden with the
        // line before them.
        if (Is(row, RowType::Course) || LineRows(row)) isShown = Sheet.Rows[i];
        if (!isShown) continue;
        if (course) Course(*std::exchange(course, nullptr));
        if (LineRows(row)) {
            TrackRow line = row;
            const int last = JoinPieces(i, line);
            if (Is(row, RowType::ComboMenu)) line.Quantity = MenusOf(line);
            // Item gets the index of the first piece, while the loop goes on behind the last one
            // that was joined.
            Item(std::exchange(i, last), line);
        } else {
            Addition(row);
        }
    }
}

// A promotion divides a line, but the cook needs it as it was ordered. Gives the last row that belongs to it.
int SheetWriter::JoinPieces(int index, TrackRow& line) const {
    const std::span rows = ::Rows(Sheet.Bill);
    // Steps over promotions, which can stand between the pieces of one line.
    const auto behind = [&](int i) {
        do i++;
        while (i < std::ssize(rows) && Is(rows[i], RowType::Promotion));
        return i;
    };
    for (int i = behind(index); i < std::ssize(rows); i = behind(i)) {
        const TrackRow& piece = rows[i];
        const bool isSame = piece.Type == line.Type && piece.Item == line.Item && piece.Seat == line.Seat;
        const int next = behind(i);
        const bool hasAdditions = next < std::ssize(rows) && AttachedRows(rows[next]);
        // One of the two must be Locked, so equal dishes without that mark stay lines of their
        // own. A piece with additions stays alone too, or its extras would seem to belong to all.
        if (!isSame || !Sheet.Rows[i] || !(piece.Locked || line.Locked) || hasAdditions) break;
        // Two pieces, a promotion and one more piece are shown as 3.
        line.Quantity = static_cast<uint16_t>(line.Quantity + piece.Quantity);
        line.Amount = RowAmount(int64_t{line.Amount} + piece.Amount);
        // The joined line takes over the mark, which lets it join the next piece as well.
        line.Locked |= piece.Locked;
        index = i;
    }
    return index;
}

// Of equal ones in one line those that get a dish now. The cook has the others, and would make them again.
uint16_t SheetWriter::MenusOf(const TrackRow& menu) const {
    std::map<int, int> dishes; // by their place in the menu
    bool isKnown = false;
    for (const TrackRow& row : ::Rows(Sheet.Bill)) {
        if (!Is(row, RowType::Item) || row.LinkGroup != menu.LinkGroup) continue;
        if (Sheet.Rows[&row - Sheet.Bill.Row])
            dishes[row.MenuPosition] += row.Quantity;
        else
            isKnown |= row.Sent;
    }
    if (Sheet.Code != DocumentCode::Order || !isKnown || dishes.empty()) return menu.Quantity;
    // Take three menus in one line whose starters were sent before. If this sheet has 1 dish for
    // one place in the menu and 2 for another, it shows 2 menus; the menu's own quantity is the
    // limit.
    const int most = std::ranges::max(dishes | std::views::values);
    return static_cast<uint16_t>(std::min<int>(menu.Quantity, most));
}

void SheetWriter::Course(const TrackRow& course) {
    // No cut before the first course, or the head would be left on a paper of its own.
    if (CourseCount++ != 0 && Look.KpCutOnLevel) {
        Paper.End(SheetFeed, true);
        Address();
        Purpose();
    }
    Stringx text(" |t |i ", {Word("Level Course"), course.Item});
    if (course.Amount == CourseRecalled) text += Stringx("- |t ", {Word("?-On Hold")}).View();
    // The text stands in the middle: 21 characters on a width of 42 get 10 dashes before them, and
    // resize adds the 11 behind.
    std::string line((Paper.Width() - text.Length()) / 2, '-');
    line += text.View();
    line.resize(Paper.Width(), '-');
    const bool isFired = course.Amount == CourseFired;
    if (isFired) Paper.Command(PrinterCommand::Reverse, 1);
    Paper.Line(line);
    if (isFired) Paper.Command(PrinterCommand::Reverse, 0);
}

// The cook has the rest of the pair already, and would make a whole dish.
bool SheetWriter::IsWithoutPair(int index) const {
    const auto isPrinted = [&](const TrackRow& row) { return LineRows(row) && Sheet.Rows[&row - Sheet.Bill.Row]; };
    // Say the row hangs on row 4. If the last line printed before it is 4, the pair is together;
    // if it is 2, the other half is not on this sheet.
    const int before = FindRowBack(Sheet.Bill, isPrinted, index - 1);
    return before < Track_PricedRow(Sheet.Bill, index);
}

void SheetWriter::Item(int index, const TrackRow& row) {
    CPluCursor item;
    const bool isItem = !Is(row, RowType::Department) && item.Read(row.Item);
    // Title notes stand above the dish, the long description below it. A department has neither,
    // as its number is not looked up as an item.
    if (isItem) Print_NoteLines(Paper, item.Record.NoteIndex, NoteLine::Title);
    int mode = (Look.KpPlu2H ? DoubleHeight : 0) | (Look.KpPlu2W ? DoubleWidth : 0);
    // On a sheet that also shows the dishes of others, size tells the cook which are his own.
    if (Look.KpBigFullOrder && Sheet.HasOthers && Sheet.Own[index]) mode = DoubleSize;
    Stringx end;
    end.Clear();
    if (row.Seat) end += Stringx(" (|i)", {row.Seat}).View();
    if (Look.KpPrices) end += Stringx(" |E", {row.Amount}).View();
    constexpr uint16_t mostKeyed = 99;                        // but equal menus of a large party are one line here
    const bool isOfPair = row.Attached && row.LinkGroup == 0; // and no dish by itself
    // The other half is named without a count, so that it doesn't read as one more dish to make.
    if (isOfPair && IsWithoutPair(index))
        In(mode, "     ", Row_Look(Sheet.Bill, Sheet.Bill.Row[Track_PricedRow(Sheet.Bill, index)]).Name);
    Stringx count(isOfPair ? "   " : "");
    // Up to 99 the count takes two places, which keeps the names in line; a larger one takes the
    // room it needs.
    count += Stringx(row.Quantity > mostKeyed ? "|i x " : "|2I x ", {row.Quantity}).View();
    if (Row_IsPortion(row)) count += Stringx("/|i ", {+row.PortionsTaken}).View();
    In(mode, count, Row_Look(Sheet.Bill, row).Name, end);
    if (isItem) Print_NoteLines(Paper, item.Record.NoteIndex, NoteLine::LongDescription);
}

void SheetWriter::Addition(const TrackRow& row) {
    constexpr RowTypes words{RowType::Info, RowType::Instruction};
    const Stringx name = Row_Look(Sheet.Bill, row).Name;
    if (words(row)) return In(Emphasised, "   ", name);
    if (ModifierRows(row)) return In(NormalPrint, "   ", ModifierText(row, name));
    // Rows of a kind that is not handled here are left out without a trace.
    if (!CondimentRows(row)) return;
    const int mode = (Look.KpCondiment2H ? DoubleHeight : 0) | (Look.KpCondiment2W ? DoubleWidth : 0);
    const char sign = Is(row, RowType::Addition) ? '+' : '-';
    // A name such as "+ Cheese" stays as it is, while "Cheese" gets the sign put in front.
    const bool hasSign = name.View().starts_with(sign); // some shops call their modifiers so
    In(mode, hasSign ? Stringx("   ") : Stringx("   |C ", {sign}), name);
}

void SheetWriter::TakenBack() {
    Paper.Command(PrinterCommand::Reverse, 1);
    for (size_t i = 0; i < Sheet.Bill.EventCount; i++) {
        if (!Sheet.Rows[i]) continue;
        const OrderEvent& event = Sheet.Bill.Events[i];
        // A row is made up from the event, so that its name and kind come from the same functions
        // as on an order.
        TrackRow row{};
        row.Type = static_cast<RowType>(event.Type);
        row.Item = event.Item;
        row.Quantity = event.Quantity;
        row.Measure = event.Measured ? static_cast<int32_t>(event.Amount) : 0;
        const Stringx name = Row_Look(Sheet.Bill, row).Name;
        // MadeAgain shares the field with the portions but is none, so it must not be printed as a
        // number.
        const bool isPortion = event.Component && event.Component != MadeAgain;
        if (LineRows(row))
            Paper.Line("-|i x |t", {event.Quantity, isPortion ? Stringx("/|i |t", {event.Component, name}) : name});
        else
            Paper.Line("   |t", {ModifierRows(row) ? ModifierText(row, name) : name});
        RefundReasonRecord reason;
        // Reason 0 stands for none; a reason whose record can't be read is passed over as well.
        if (event.Reason && Table_Read(event.Reason, reason)) Paper.Line("   |t", {reason.Text});
    }
    Paper.Command(PrinterCommand::Reverse, 0);
}

void SheetWriter::Foot() {
    Paper.Rule();
    if (Look.KpDoubleTableId) Place();
    Barcode(2);
    Paper.End(SheetFeed, true);
    if (Look.KpBeepMode) Look.KpBeepMode == 1 ? Paper.Beep(9, 9) : Paper.Beep(3, 1);
}

} // namespace

void KitchenSheet_Print(PaperText& paper, const KitchenSheet& sheet) {
    SheetWriter writer(paper, sheet);
    writer.Head();
    sheet.Code == DocumentCode::TakenBack ? writer.TakenBack() : writer.Rows();
    writer.Foot();
}

std::string TakenBack_Text(const TrackRecord& bill) {
    // TakenBack reads none of the look's options, so an empty one will do.
    const TrackSetupRecord look{};
    KitchenSheet sheet{bill, look, DocumentCode::TakenBack};
    // Takes all events, also those that the kitchen knows already, but not the headers of rounds,
    // which are no dishes.
    for (size_t i = 0; i < bill.EventCount; i++) sheet.Rows[i] = !bill.Events[i].IsRound;
    PaperText text(PrinterType::File, PaperText::NarrowPaper);
    text.Line(Word("Void/refund").View());
    SheetWriter(text, sheet).TakenBack();
    return text.Bytes();
}
