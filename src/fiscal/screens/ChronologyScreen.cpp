// The history of one bill, an event a row.
#include "bill/ChronoFiles.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowLook.h"
#include "data/bill/TrackRecord.h"
#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "fiscal/screens/FiscalDesk.h"
#include "fiscal/screens/FiscalScreens.h"
#include "gui/draw/Display.h"
#include "gui/lists/ZoneGrid.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/WatchedScreen.h"
#include "zones/ChronologyZones.h"
#include "zones/Theme.h"

namespace {

// The four cells of a row and its look. HistoryLine_Of fills some of these by position, so
// changing the order of the members would put texts in the wrong columns without an error.
struct HistoryLine {
    Stringx Count = "", Text = "", Value = "", Second = "";
    Colour Ground = Gridx::NotSet, Ink = Gridx::NotSet;
    bool IsStruck = false;
};

// A record that cannot be read gives an empty name, so the history still shows the rest of the
// row.
template<class R> Stringx RecordName(uint32_t number) {
    TableCursor<R> cursor;
    return Stringx("|t", {cursor.Read(number) ? cursor.Name : Stringx("")});
}

Stringx WaiterText(uint32_t number) { return Stringx("(|l) |t", {number, RecordName<WaiterRecord>(number)}); }
// Only the low 16 bits are the kind, and the setups are numbered from 1: kind 0 reads record 1,
// and 0x10002 reads record 3.
Stringx KindName(uint32_t kind) { return RecordName<TrackSetupRecord>((kind & 0xFFFF) + 1); }
// Amounts are stored unsigned but may be negative: 4294967196 is shown as -100 in smallest units.
Stringx MoneyText(uint32_t amount) { return Stringx("€ |E", {static_cast<int32_t>(amount)}); }

HistoryLine DocumentLine(const ChronoRecord& event, const Stringx& prefix, Colour ground) {
    CDocumentCursor document;
    // The document on file decides between invoice and ticket; if it cannot be read, the row is
    // worded as a ticket.
    const bool isInvoice = document.Read(event.Value2) && Document_IsInvoiceForm(document.Record);
    const char* form = isInvoice ? "|t (F|i) Facture N. |l/|i" : "|t (T|i) Ticket N. |l/|i";
    return {.Text = {form, {prefix, +event.Value2, +event.Value4, +event.Value3}}, .Ground = ground};
}

HistoryLine CourseLine(const ChronoRecord& event, const char* mark, Colour ground) {
    return {.Text = {"*** |s|t |i ***", {mark, Word("Level Course"), +event.Value2}}, .Ground = ground};
}

HistoryLine PaymentLine(const ChronoRecord& event) {
    const Stringx name = RecordName<PaymentRecord>(event.Value2);
    // Value3 is read as a signed number, so a stored 65535 is the -1 below. 0 shows both amounts,
    // 1 a payment added, and -1 one taken back, struck out and with its amount negated in the last
    // column: 500 becomes -500. Other values give a blank row, not a missing one.
    switch (static_cast<int16_t>(event.Value3)) {
    case 0: return {.Text = name, .Value = MoneyText(event.Value4), .Second = MoneyText(event.Value5)};
    case 1: return {.Text = {"+|s", {name}}, .Value = MoneyText(event.Value4)};
    case -1: return {.Text = {"-|s", {name}}, .Second = MoneyText(-event.Value4), .IsStruck = true};
    default: return {};
    }
}

Stringx ReasonOf(const ChronoRecord& event) {
    constexpr const char* losses[] = {"Broken", "Waste", "Cork"};
    if (event.Code == ChronoCode::RowChanged || event.Code == ChronoCode::RowRepriced) return Word("New value");
    if (event.Code == ChronoCode::Sent) return RecordName<RefundReasonRecord>(event.Value5);
    // Losses count from 1. For 0 the subtraction wraps to a huge number and fails the comparison,
    // so 0 and anything above 3 give no reason.
    const bool isLoss = event.Code == ChronoCode::Offered && event.Value5 - 1 < std::size(losses);
    return isLoss ? Dict_Text({Diz_WaiterReport, losses[event.Value5 - 1]}) : Stringx("");
}

// Serves the events that concern a row of the bill. It builds such a row from the event's type,
// item and quantity and lets Row_Shown name it against an empty bill, so the history words its
// rows by the same function.
std::optional<HistoryLine> RowLine(const ChronoRecord& event) {
    static const TrackRecord noBill{};
    TrackRow row{};
    row.Type = static_cast<RowType>(event.Value1);
    row.Item = event.Value2;
    row.Quantity = event.Value3;
    const RowLook look = Row_Shown(noBill, row);
    // Nothing to show for a row without a name. Course rows are left out as well; the course
    // events have lines of their own.
    if (look.Name.IsEmpty() || row.Type == RowType::Course) return {};
    HistoryLine line{.Text = {"|t", {look.Name}}};
    // Only items, groups and covers get a count. It is signed, so a quantity stored as 65534 shows
    // as -2.
    if (look.Fiscal == FiscalLetter::Item || look.Fiscal == FiscalLetter::Group || look.Fiscal == FiscalLetter::Covers)
        line.Count = Stringx("|i x", {static_cast<int16_t>(event.Value3)});
    // Rows that add nothing to the bill, and subtotals, show no amount.
    if (look.Sign != 0 && row.Type != RowType::Subtotal) line.Value = MoneyText(event.Value4);
    if (const Stringx reason = ReasonOf(event); !reason.IsEmpty()) line.Text = Stringx("|t (|t)", {line.Text, reason});
    // Needs the amount set above: it moves to the last column and "Offer" takes its place. Set any
    // later, the amount would overwrite that word.
    if (event.Code == ChronoCode::ToSecondTotal) line.Second = std::exchange(line.Value, Word("Offer"));
    // Here the last column holds what the row was changed to, a quantity with "x" or, for a new
    // price, an amount. ReasonOf has already added "New value" to the text of both.
    if (event.Code == ChronoCode::RowChanged) line.Second = Stringx("x |l", {+event.Value5});
    if (event.Code == ChronoCode::RowRepriced) line.Second = MoneyText(event.Value5);
    line.IsStruck = event.Code == ChronoCode::Voided || event.Code == ChronoCode::HandedRow;
    if (event.Code == ChronoCode::HandedRow) line.Ink = Theme::TableBusy;
    return line;
}

// Types count from 0, so 1 is "Cash Less"; from 5 on the text is empty.
Stringx TypeOfCard(uint16_t type) {
    constexpr const char* names[] = {"Function", "Cash Less", "Order", "Fidelity", "Waiter"};
    return type < std::size(names) ? Dict_Text({Diz_Card, names[type]}) : Stringx();
}

// Turns an event into its row. What the five values mean depends on the code, so each case reads
// them in its own way: Value2 is a waiter when a bill is opened, but a document, a card or an
// article elsewhere. Codes without a case go to RowLine, the only one that may return nothing.
std::optional<HistoryLine> HistoryLine_Of(const ChronoRecord& event) {
    using enum ChronoCode;
    const uint16_t c = event.Value1, d = event.Value2, e = event.Value3;
    const uint32_t f = event.Value4, g = event.Value5;
    switch (event.Code) {
    case Opened: return HistoryLine{{"Pos |i", {c}}, WaiterText(d), {"|4D", {g}}, {"|O", {e}}, Theme::Group1};
    case CourseCalled: return CourseLine(event, "GO ", Theme::CourseNow);
    case CourseAdded: return CourseLine(event, "", Theme::CourseWaiting);
    case CourseHeld: return CourseLine(event, "", Theme::Group9);
    case Document: return DocumentLine(event, "", Theme::Accent);
    case ClosedBill: return DocumentLine(event, Word("SPLITTING    "), Theme::Group9);
    // The second amount is shown only when there is one, so a plain tip has no zero beside it.
    case Tips: return HistoryLine{.Text = Word("Tips"), .Value = MoneyText(f), .Second = g ? MoneyText(g) : ""};
    case Closed: return HistoryLine{.Text = {"(N|i) |t", {d, RecordName<DocumentRecord>(d)}}};
    case CardRead: return HistoryLine{.Text = {"(|i)|t |t", {d, TypeOfCard(c), RecordName<CardRecord>(d)}}};
    case PaidPart: return HistoryLine{"", {"Stock (|i) |t", {d, RecordName<PluRecord>(d)}}, {"|i", {e}}, {"|l", {g}}};
    case PriceList: return HistoryLine{"", Word(" Price list    "), {"|l", {f}}, {"|l", {g}}};
    case Repaid: return PaymentLine(event);
    case HistoryDocument: return HistoryLine{.Text = Word("Last-Bill Resumed"), .Ground = Theme::Accent};
    // Value4 and Value5 are the kind and number the bill came from, Value2 and Value3 those it
    // went to.
    case Moved: return HistoryLine{.Text = {"|t |t |l -> |t |i", {Word("Transfer"), KindName(f), g, KindName(d), e}}};
    case OwnerChanged:
        // The text shows the owner before and after, from Value3 and Value4. The waiter in the
        // last column is a third value, Value2.
        return HistoryLine{"", {"|s -> |s", {WaiterText(e), WaiterText(f)}}, "", WaiterText(d), Theme::Group1};
    case EqualPart: return HistoryLine{.Text = {"|t |i/|i", {Word("Fast Splitting"), d, e}}, .Ink = Theme::Warn};
    case End:
        return HistoryLine{.Text = {"|t |t |i", {Word("SPLITTING    "), KindName(e), d}}, .Ground = Theme::Group9};
    case SelfConsumed:
        return HistoryLine{.Text = Dict_Text({Diz_WaiterReport, "Order Offer"}), .Ink = Theme::TablePrebill};
    case KitchenReprint: return HistoryLine{.Text = Word("Reprint"), .Ground = Theme::Group12};
    default: return RowLine(event);
    }
}

Stringx BillNumberText(uint16_t number) {
    if (!IsTableNumber(number)) return "";
    // A part is written behind its table: part 3 of table 12 becomes "12.3". Numbers that are no
    // table number give an empty text.
    return MayBePart(number) ? Stringx("|i.|i", {TableOfPart(number), PartOf(number)}) : Stringx("|i", {number});
}

// Loads the events once on entering and builds all rows then; afterwards the screen only pages and
// leaves.
class ChronologyScreen : public WatchedScreen {
    using Zones = ChronologyZones;

    void Enter(EventRecord& event) override {
        // The zones carry more than places. The four coordinates of Widths are the widths of the
        // four columns, and the zone of the rows holds the font in Value and the row height in
        // Code. A change of the layout must keep these meanings.
        const TouchZone place = ScreenLayout_Zone(Zones::Rows), widths = ScreenLayout_Zone(Zones::Widths);
        const auto font = static_cast<uint8_t>(place.Value);
        Lines.Column(CellType::Text, widths.X0, font, 'C');
        Lines.Column(CellType::Text, widths.Y0, font);
        Lines.Column(CellType::Text, widths.X1, font, 'R');
        Lines.Column(CellType::Text, widths.Y1, font, 'R');
        Lines.RowHeight = place.Code;
        Lines.Place({place.X0, place.Y0}, place.Arg, Zones::Up, Zones::Down);
        // With a value in the event the history of a finished document is loaded, else that of the
        // bill with this kind and number.
        Fill(event.Value != 0 ? Chrono_Load(ChronoDocument{event.TrackKind, event.Arg, event.KeyId, event.Value})
                              : Chrono_Load(BillKey{event.TrackKind, event.TrackNumber}));
        Zone_ShowLine(Zones::Bill, Stringx("|t |s", {KindName(event.TrackKind), BillNumberText(event.TrackNumber)}),
                      'C');
    }

    void Fill(const ChronoList& events) {
        // Stands in when the list has no opening event: waiter and total then come from its blank
        // values. If there are several openings, the last one counts.
        ChronoRecord opening{ChronoCode::Opened};
        for (const ChronoRecord& event : events) {
            if (event.Code == ChronoCode::Opened) opening = event;
            const auto line = HistoryLine_Of(event);
            // Skipped events leave no gap, as the next row number is the count of rows so far.
            if (!line) continue;
            GridxRow& row = Lines.SetRow(Lines.Rows.size(), {line->Count, line->Text, line->Value, line->Second});
            row.Back = line->Ground;
            row.Ink = line->Ink;
            row.Struck = line->IsStruck;
        }
        // Opens on the last page, so the end of the history is seen first.
        Lines.Show(Gridx::LastFullPage);
        const TouchZone photo = ScreenLayout_Zone(Zones::Photo);
        App.DrawImage(ClassCApp::ScreenLayer, CImage(Waiter_PhotoFile(opening.Value2)), photo.X0, photo.Y0,
                      {0, 0, photo.X1 - 1, photo.Y1 - 1});
        Zone_ShowLine(Zones::Waiter, RecordName<WaiterRecord>(opening.Value2), 'C');
        // The total comes from the opening event and is not added up from the rows.
        Zone_ShowLine(Zones::Total, MoneyText(opening.Value4), 'R');
    }

    void On(EventRecord& event) override {
        // The grid is asked first, and Back counts only when the event was not one of its paging
        // keys.
        if (!Lines.Turns(event) && event.Code == ZoneCode::Back) Screen_Leave(event);
    }

    ZoneGrid Lines{4};
};

} // namespace

void ChronologyViewer_Screen(EventRecord& event) { ChronologyScreen().Run(event); }
