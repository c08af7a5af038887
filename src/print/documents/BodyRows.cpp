/*
 * Writes the rows of a bill in their order, or sorted by seat for a bill per guest, and after them
 * the sums of the groups if the document wants these. Row() picks the form for articles, fixed
 * texts and other rows. Add() writes a pair and counts it, while note lines and net prices bypass
 * it and add to Lines themselves. Seats() and Groups() go through Model.Rows in order, because
 * what a row belongs to can depend on the rows before it.
 */
#include "print/documents/BodyRows.h"
#include "core/Money.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Groups.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/documents/FixedLines.h"

#include <map>

namespace {

class BodyWriter {
public:
    BodyWriter(PaperText& paper, const PrintModel& model) : Paper(paper), Model(model) {}

    void Row(const PrintedRow& row) {
        if (LineRows(*row.Source) || Is(*row.Source, RowType::Covers)) return Article(row);
        if (Is(*row.Source, RowType::FixedText)) return TextRow(row);
        const Stringx amount = row.ShowsAmount ? Stringx("|E|s", {row.Amount, MarkOf(row)}) : Stringx("");
        Add(Stringx("|7B|t", {row.Text}), amount);
    }
    void Seats();
    void Groups();

    int Lines = 0;

private:
    void Add(const Stringx& left, const Stringx& right) {
        Paper.Pair(left.View(), right.View());
        Lines++;
    }
    // Amounts end in one column, whether a mark follows or not.
    static Stringx MarkOf(const PrintedRow& row) {
        // Four blanks are as wide as a mark of one letter with its blank and brackets.
        return row.VatMark.IsEmpty() ? Stringx("    ") : Stringx(" (|s)", {row.VatMark});
    }

    void Article(const PrintedRow& row);
    void NetPrices(const PrintedRow& row);
    void TextRow(const PrintedRow& row);

    PaperText& Paper;
    const PrintModel& Model;
};

void BodyWriter::Article(const PrintedRow& row) {
    const TrackRow& source = *row.Source;
    Lines += Print_NoteLines(Paper, row.Note, NoteLine::Title);
    const Stringx left("|4I x |t", {source.Quantity, row.Text});
    if (source.OfferReason) {
        Add(left, Stringx("Offert") + MarkOf(row).View());
    } else if (!row.ShowsAmount) {
        Add(left, "");
    } else if (source.Quantity < 2 || Model.Document.Record.ShortMode) {
        Add(left, Stringx("|7E|s", {row.Amount, MarkOf(row)}));
    } else {
        // The price moves to the right for a long name, as far as there is room.
        const Stringx unit("|E", {Amount_DivRound(row.Amount, source.Quantity)}), mark = MarkOf(row);
        const Stringx amount("|E", {row.Amount});
        const size_t others = left.Length() + 1 + unit.Length() + mark.Length(), width = Paper.Width();
        // Compared first, as the unsigned difference would wrap to a huge number for a long name.
        // At width 42, with left 24, unit 5 and mark 4 long, others is 34 and room 8, so an amount
        // of 5 characters gets a column of 8. The limits are 6 and 10 here.
        const size_t room = width > others ? width - others : 0;
        const int column = static_cast<int>(std::clamp<size_t>(room, amount.Length() + 1, 10));
        Add(left, Stringx("|?S|?S|s", {std::max<int>(unit.Length(), 8), unit, column, amount, mark}));
    }
    if (Model.Kind == PaperKind::Invoice && row.ShowsAmount && !source.OfferReason) NetPrices(row);
    Lines += Print_NoteLines(Paper, row.Note, NoteLine::Document);
}

void BodyWriter::NetPrices(const PrintedRow& row) {
    const uint8_t code = Row_VatCode(Model.Bill, *row.Source);
    const bool hasVat = code < Model.Vat.size() && !Setup().TaxExcluded;
    // A rate of 2200 gives a base of 12200, so 1220 with tax becomes 1220 * 10000 / 12200 = 1000.
    // Without tax the base is 10000 and the amount stays as it is.
    const int64_t base = 10000 + (hasVat ? Model.Vat[code].Rate : 0);
    const int32_t net = Amount_DivRound(int64_t{row.Amount} * 10000, base);
    // Taken from the full amount and not from net, so that it is rounded only once: 1220 for 2
    // pieces gives 500. The lower limit of 1 keeps a quantity of 0 from dividing by zero.
    const int32_t unit = Amount_DivRound(int64_t{row.Amount} * 10000, base * std::max<int>(row.Source->Quantity, 1));
    Paper.Mode(SmallPrint);
    Paper.Line("|25B|12E|14E", {unit, net});
    Paper.Mode(NormalPrint);
    Lines++;
}

// In place of the items of a part payment: the shop's own words for them.
void BodyWriter::TextRow(const PrintedRow& row) {
    TextRowsRecord texts;
    const bool isRead = Table_Read(row.Source->Item, texts);
    Add(Stringx("|2I x |20t", {row.Source->Quantity, row.Text}), Stringx("|13E", {row.Amount}));
    for (size_t i = 1; isRead && i < std::size(texts.Lines); i++)
        if (texts.EnabledLines >> i & 1) Add(Stringx("|5B|20s", {texts.Lines[i]}), "");
}

// A subtotal is for all, with what is taken off it, and so is the charge for a kind of table, which has none before it.
bool IsForAll(const TrackRow& row, bool isForAllBefore) {
    // An attached row follows the one before it, so callers must pass the rows in order and hand
    // in the last result each time.
    return Is(row, RowType::Subtotal) || Row_IsForBill(row) || (isForAllBefore && AttachedRows(row));
}

void BodyWriter::Seats() {
    std::map<uint8_t, std::vector<const PrintedRow*>> seats;
    std::vector<const PrintedRow*> forAll;
    bool isForAll = false;
    for (const PrintedRow& row : Model.Rows) {
        isForAll = IsForAll(*row.Source, isForAll);
        // Works only because Source points into the rows of this same bill.
        const int place = static_cast<int>(row.Source - Model.Bill.Row);
        (isForAll ? forAll : seats[Row_SeatOfPayer(Model.Bill, place)]).push_back(&row);
    }
    // The map gives the seats in rising order. Rows of seat 0 come first, without a heading or a
    // subtotal.
    for (const auto& [number, rows] : seats) {
        if (number) Add(Stringx("|t |i", {Dict_Text({Dizionario, "Guest"}), number}), "");
        int32_t sum = 0;
        for (const PrintedRow* row : rows) {
            Row(*row);
            if (row->ShowsAmount) sum += row->Amount;
        }
        if (number) Add(Stringx("|7B|t", {Dict_Text({Dizionario, "Sub-Total  "})}), Stringx("|E    ", {sum}));
    }
    // Held back until each seat has its subtotal, since they count for the whole bill.
    for (const PrintedRow* row : forAll) Row(*row);
}

void BodyWriter::Groups() {
    std::map<uint16_t, int32_t> sums;
    uint16_t group = 0;
    bool isForAll = false;
    for (const PrintedRow& row : Model.Rows) {
        isForAll = IsForAll(*row.Source, isForAll);
        if (isForAll) continue;
        // Other rows keep the group of the last article: 1000 in group 3 followed by a row of -100
        // leaves 900 there.
        if (LineRows(*row.Source) || Is(*row.Source, RowType::Covers)) group = Row_Group(*row.Source);
        if (row.ShowsAmount && !row.Source->OfferReason) sums[group] += row.Amount;
    }
    Paper.Rule();
    for (const auto& [number, sum] : sums) {
        CGroupCursor name;
        // A group whose record can't be read gets no line.
        if (name.Read(number)) Add(Stringx("|7B|t", {name.Name}), Stringx("|E    ", {sum}));
    }
}

} // namespace

int BodyRows_Print(PaperText& paper, const PrintModel& model) {
    BodyWriter body(paper, model);
    if (model.Document.Record.BillPerGuest) {
        body.Seats();
    } else {
        for (const PrintedRow& row : model.Rows) body.Row(row);
    }
    if (model.Document.Record.GroupCategories) body.Groups();
    return body.Lines;
}
