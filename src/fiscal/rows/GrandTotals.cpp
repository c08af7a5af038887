/*
 * Keeps the file of day, month and year closings, each a head row "H", a row "T" for each tax rate
 * and a foot row "F". The file is also the memory of the totals: GrandTotal_WriteClosing loads the
 * state from it, clears the periods that begin anew, adds a day's counters, and signs and appends
 * the new rows. ClosingReader does the reading for loading, verifying and the last summary, and
 * checks how rows and numbers follow one another. A signature also covers that of the closing
 * before, so the rows must be built before signing and signed before they become text.
 */
#include "fiscal/rows/GrandTotals.h"

#include "core/file/TextFile.h"

#include <numeric>

namespace {

// The values are places in the row, and those given for three periods lie in fixed steps. Total is
// 7, 8 and 9, while RateTotal is 20, 23 and 26. A new column shifts the ones behind it and needs
// its name at the same place in TotalColumnNames.
enum class Column {
    RowType,
    Signature,
    RowUid,
    Period,
    Number, // of the day, then of the month and the year; so are Total and Vat
    Total = Number + 3,
    Vat = Total + 3,
    Stamp = Vat + 3,
    Grand,
    Absolute,
    Negative,
    Rate,
    RateNet, // then its VAT and its total; these three again for the month and the year
    RateVat,
    RateTotal,
    IsFirstSignature = RateNet + 9,
    Closing,
    Count
};
constexpr size_t Columns = static_cast<size_t>(Column::Count);
static_assert(Columns == 29);
using Row = CsvRow<Column, Columns>;

constexpr const char* TotalColumnNames[] = {"Row Type",
                                            "Signature",
                                            "Row UID",
                                            "Period",
                                            "ZReport1",
                                            "ZReport2",
                                            "ZReport3",
                                            "Total TTC1",
                                            "Total TTC2",
                                            "Total TTC3",
                                            "Total TVA1",
                                            "Total TVA2",
                                            "Total TVA3",
                                            "GDH",
                                            "GrandTotal",
                                            "Cumul GrandTotal",
                                            "Subtract GrandTotal",
                                            "TVA%",
                                            "HT1",
                                            "TVA1",
                                            "TTC1",
                                            "HT2",
                                            "TVA2",
                                            "TTC2",
                                            "HT3",
                                            "TVA3",
                                            "TTC3",
                                            "Is First Signature",
                                            "Ticket UID"};
static_assert(std::size(TotalColumnNames) == Columns);

constexpr int Periods = 3;
constexpr Column Of(Column first, int period) { return static_cast<Column>(static_cast<int>(first) + period); }
// The three columns of a rate stand together for each period, hence the step of 3: RateNet is 18
// for the day, 21 for the month and 24 for the year.
constexpr Column OfRate(Column first, int period) { return Of(first, 3 * period); }

Stringx Amount(int64_t amount) { return {"|e", {amount}}; }
int64_t AmountIn(const Row& row, Column column) { return Csv_Amount(row[column].View()); }
uint32_t NumberIn(const Row& row, Column column) { return static_cast<uint32_t>(Csv_Number(row[column].View())); }

// One closing without its foot, which LinesOf derives from the head. Period is 0 for a day, 1 for
// a month and 2 for a year, and serves as the offset for Of and OfRate.
struct Closing {
    Row Head;
    std::vector<Row> Rates;
    int Period = 0;
};

// Without flag and previous signature
std::string SignedText(const Closing& closing) {
    // Takes the amounts from the rows' text, so a closing just built and one read from the file
    // give the same result. Rates of 12000 with VAT 2000 and of 500 untaxed give "120002000" and
    // "5000", followed by the total "12500", the stamp, the number and the period's letter.
    // Nothing separates the parts, and existing signatures depend on this exact form.
    std::string text;
    for (const Row& rate : closing.Rates) {
        const int64_t total = AmountIn(rate, OfRate(Column::RateTotal, closing.Period));
        const bool isTaxed = AmountIn(rate, Column::Rate) != 0;
        const int64_t vat = isTaxed ? AmountIn(rate, OfRate(Column::RateVat, closing.Period)) : 0;
        // A rate whose total is zero or negative is left out. If that leaves none, "000" stands in
        // their place.
        if (total > 0) text += std::to_string(total) + std::to_string(static_cast<uint64_t>(vat));
    }
    if (text.empty()) text = "000";
    // A negative total is signed as an unsigned 64-bit number, so -1 reads 18446744073709551615.
    text += std::to_string(static_cast<uint64_t>(AmountIn(closing.Head, Of(Column::Total, closing.Period))));
    text.append(closing.Head[Column::Stamp].View());
    text += std::to_string(NumberIn(closing.Head, Of(Column::Number, closing.Period)));
    return text + ReportPeriod_Letter(static_cast<ReportPeriod>(closing.Period));
}

// Goes through the text once and hands out whole closings. It keeps a view, so the text must
// outlive it. Once Next has returned false, IsAtEnd tells an end, even a torn one, from a row that
// doesn't fit. Signatures are left to the caller.
class ClosingReader {
public:
    explicit ClosingReader(std::string_view text) : Rest(text) {}

    // False: the end, perhaps in the middle of a closing, or a row that doesn't belong there.
    bool Next(Closing& closing) {
        // What is left here after the last call tells GrandTotal_VerifyFile whether a closing was
        // begun and not finished.
        closing = {};
        while (!Rest.empty()) {
            const size_t end = Rest.find("\r\n");
            // A line without its end stays in Rest, so that Left counts it, and is not taken for a
            // stranger.
            if (end == std::string_view::npos) return false;
            const bool isRow = Line.Parse(Rest.substr(0, end));
            Rest.remove_prefix(end + 2);
            // The first line is passed over whatever it says.
            const bool isHeader = std::exchange(AtStart, false);
            if (isHeader) continue;
            if (!isRow || !TakeRow(closing)) {
                FoundStranger = true;
                return false;
            }
            if (Line[Column::RowType] == "F") return true;
        }
        return false;
    }
    bool IsAtEnd() const { return !FoundStranger; }
    size_t Left() const { return Rest.size(); }

    // The number that the next row, and the next closing, must have. Both also count the rows of
    // an unfinished closing, so they are good for use only right after Next has returned true.
    uint32_t NextRowUid = 1, NextClosing = 1;
    // The last number of each period, 0 as long as there is none.
    std::array<uint32_t, Periods> Numbers{};

private:
    bool TakeRow(Closing& closing) {
        // Row numbers run through the whole file without a gap, whatever the row type.
        if (NumberIn(Line, Column::RowUid) != NextRowUid++) return false;
        const Stringx& type = Line[Column::RowType];
        if (type != "H" && type != "T" && type != "F") return false;
        const bool isHead = type == "H", isBegun = !closing.Head[Column::RowType].IsEmpty();
        // Refuses a head within a closing that is already begun, and a rate or foot without a
        // head.
        if (isHead == isBegun) return false;
        if (isHead && !Begin(closing)) return false;
        if (type == "T") closing.Rates.push_back(Line);
        const Column number = Of(Column::Number, closing.Period);
        // Ties the row to its head, so that rows of two closings can't mix. The foot repeats the
        // signature as well.
        return Line[number] == closing.Head[number] && Line[Column::Closing] == closing.Head[Column::Closing] &&
               (type != "F" || Line[Column::Signature] == closing.Head[Column::Signature]);
    }
    bool Begin(Closing& closing) {
        const uint32_t period = NumberIn(Line, Column::Period);
        if (period >= Periods || NumberIn(Line, Column::Closing) != NextClosing++) return false;
        closing.Head = Line;
        closing.Period = static_cast<int>(period);
        // Must be read before the loop overwrites it. After day 41 the next day must be 42, while
        // a 0 lets a file start at another number. A head carries the numbers of the other two
        // periods too, and they are taken over unchecked.
        const uint32_t before = Numbers[period];
        for (int i = 0; i < Periods; ++i) Numbers[i] = NumberIn(Line, Of(Column::Number, i));
        return before == 0 || Numbers[period] == before + 1;
    }

    std::string_view Rest;
    Row Line;
    bool AtStart = true, FoundStranger = false;
};

// Finds the rate's slot or claims the first free one. This relies on slots being filled from the
// front without gaps, as a free slot ahead of the rate's own would be taken first. Null when the
// slots are used up by other rates.
TaxRateTotals* SlotOf(GrandTotalState& state, uint16_t rate) {
    const auto slot = std::ranges::find_if(
        state.Rates, [&](const auto& other) { return other.Rate == rate || other.Rate == TaxCounterRecord::Free; });
    if (slot == state.Rates.end()) return nullptr;
    slot->Rate = rate;
    return &*slot;
}

// Replaces the totals in the state with those of the closing. Rates that it doesn't mention keep
// their values. False if there are more rates than slots.
bool TakeOver(GrandTotalState& state, const Closing& closing) {
    state.Grand = AmountIn(closing.Head, Column::Grand);
    state.Absolute = AmountIn(closing.Head, Column::Absolute);
    state.Negative = AmountIn(closing.Head, Column::Negative);
    state.LastPeriod = static_cast<ReportPeriod>(closing.Period);
    // YearSince is the stamp of the first closing after a yearly one, and is empty when the year
    // has just been closed.
    if (state.LastPeriod == ReportPeriod::Year)
        state.YearSince = "";
    else if (state.YearSince.IsEmpty())
        state.YearSince = closing.Head[Column::Stamp];
    for (int i = 0; i < Periods; ++i) {
        state.Total[i] = AmountIn(closing.Head, Of(Column::Total, i));
        state.Vat[i] = AmountIn(closing.Head, Of(Column::Vat, i));
    }
    for (const Row& row : closing.Rates) {
        TaxRateTotals* slot = SlotOf(state, static_cast<uint16_t>(AmountIn(row, Column::Rate)));
        if (!slot) return false;
        for (int i = 0; i < Periods; ++i) {
            slot->Net[i] = AmountIn(row, OfRate(Column::RateNet, i));
            slot->Vat[i] = AmountIn(row, OfRate(Column::RateVat, i));
            slot->Total[i] = AmountIn(row, OfRate(Column::RateTotal, i));
        }
    }
    return true;
}

// From the period on that begins anew down to the day.
void Restart(GrandTotalState& state, int longest) {
    // An index, not a count: 0 clears the day, 1 the day and the month, and -1 nothing. A day
    // after a closed month comes with 1, a month after a day with 0, which keeps the month's sums
    // for its closing. Grand, Absolute and Negative run on.
    for (int i = 0; i <= longest; ++i) {
        state.Total[i] = state.Vat[i] = 0;
        for (TaxRateTotals& slot : state.Rates) slot.Net[i] = slot.Vat[i] = slot.Total[i] = 0;
    }
}

void AddDay(GrandTotalState& state, const TaxCounterRecord& counters) {
    // The 64-bit start value makes the whole sum run in 64 bits.
    const int64_t total = std::accumulate(std::begin(counters.Total), std::end(counters.Total), int64_t{0});
    const int64_t vat = std::accumulate(std::begin(counters.Vat), std::end(counters.Vat), int64_t{0});
    state.Grand += total;
    // Takes negative amounts as positive ones. With a total of 900 and Negative at -100, 900 + 200
    // = 1100 is added here, while Grand grows by 900.
    state.Absolute += total - 2 * int64_t{counters.Negative};
    state.Negative += counters.Negative;
    for (int i = 0; i < Periods; ++i) {
        state.Total[i] += total;
        state.Vat[i] += vat;
    }
    for (size_t n = 0; n < std::size(counters.Rate); ++n) {
        // Counters are matched by rate, not by place, so the rates may come in another order on
        // another day.
        TaxRateTotals* slot = counters.Rate[n] == TaxCounterRecord::Free ? nullptr : SlotOf(state, counters.Rate[n]);
        for (int i = 0; slot && i < Periods; ++i) {
            slot->Net[i] += counters.Net[n];
            slot->Vat[i] += counters.Vat[n];
            slot->Total[i] += counters.Total[n];
        }
    }
}

// Gives the rows without a signature. It uses up row numbers in the state: from 10 on, with two
// rates, the head gets 10 and the rates 11 and 12. NextRowUid then stands at 13, which is the
// foot's.
Closing RowsOf(GrandTotalState& state, const ClosingOrder& order) {
    Closing closing;
    closing.Period = static_cast<int>(order.Period);
    Row common;
    common[Column::Period] = Stringx(closing.Period);
    common[Column::Stamp] = order.Stamp;
    common[Column::Closing].AssignUnsigned(state.NextClosing);
    for (int i = 0; i < Periods; ++i) common[Of(Column::Number, i)].AssignUnsigned(state.Numbers[i]);

    closing.Head = common;
    closing.Head[Column::RowType] = "H";
    closing.Head[Column::RowUid].AssignUnsigned(state.NextRowUid++);
    closing.Head[Column::Grand] = Amount(state.Grand);
    closing.Head[Column::Absolute] = Amount(state.Absolute);
    closing.Head[Column::Negative] = Amount(state.Negative);
    closing.Head[Column::IsFirstSignature] = Stringx(Chain_Flag(state.Previous));
    // Totals of the three periods go into each closing, as the next load takes the running month
    // and year from the last one.
    for (int i = 0; i < Periods; ++i) {
        closing.Head[Of(Column::Total, i)] = Amount(state.Total[i]);
        closing.Head[Of(Column::Vat, i)] = Amount(state.Vat[i]);
    }
    for (const TaxRateTotals& slot : state.Rates) {
        if (slot.Rate == TaxCounterRecord::Free) continue;
        Row row = common; // also when all is 0: a reader keeps the values of rates that are left out
        row[Column::RowType] = "T";
        row[Column::RowUid].AssignUnsigned(state.NextRowUid++);
        row[Column::Rate] = Amount(slot.Rate);
        for (int i = 0; i < Periods; ++i) {
            row[OfRate(Column::RateNet, i)] = Amount(slot.Net[i]);
            row[OfRate(Column::RateVat, i)] = Amount(slot.Vat[i]);
            row[OfRate(Column::RateTotal, i)] = Amount(slot.Total[i]);
        }
        closing.Rates.push_back(row);
    }
    return closing;
}

std::string LinesOf(const Closing& closing, uint32_t lastUid) {
    std::string text = closing.Head.Line();
    for (const Row& row : closing.Rates) text += row.Line();
    Row foot = closing.Head;
    // The foot keeps the signature, the numbers and the closing, which ClosingReader compares with
    // the head, and the stamp, which GrandTotal_LastGdh reads from it.
    for (int i = static_cast<int>(Column::Total); i <= static_cast<int>(Column::IsFirstSignature); ++i) {
        const auto column = static_cast<Column>(i);
        if (column != Column::Stamp) foot[column] = "";
    }
    foot[Column::RowType] = "F";
    foot[Column::RowUid].AssignUnsigned(lastUid);
    return text + foot.Line();
}

// Fields carry their column number counted from 1, as in the header: the closing is (29), the
// total of a month (9). The previous signature is handed in because the rows don't hold it.
Stringx Summary(const Closing& closing, const Stringx& previous) {
    const auto field = [](const char* form, const Row& row, Column column) {
        return Stringx(form, {static_cast<int>(column) + 1, row[column]});
    };
    constexpr const char* plain = "(|i) |t||";
    const Row& head = closing.Head;
    Stringx text = field(plain, head, Column::Closing) + field("(Current |i) |t||", head, Column::Signature).View();
    text += field(plain, head, Column::IsFirstSignature).View();
    for (const Column column : {Of(Column::Number, closing.Period), Of(Column::Total, closing.Period), Column::Grand,
                                Column::Absolute, Column::Negative})
        text += field(plain, head, column).View();
    for (const Row& row : closing.Rates) {
        // From the rate to the last total of the year, which makes ten fields for each rate, (18)
        // to (27).
        for (int i = static_cast<int>(Column::Rate); i < static_cast<int>(Column::IsFirstSignature); ++i)
            text += field(plain, row, static_cast<Column>(i)).View();
    }
    return text + Stringx("(Previus |i) |s||", {static_cast<int>(Column::Signature) + 1, previous}).View();
}

std::string TotalsHeaderLine() {
    Row names;
    for (size_t i = 0; i < Columns; ++i) names[static_cast<Column>(i)].Format("(|i) |s", {i + 1, TotalColumnNames[i]});
    return names.Line();
}

// By the names in its header, whatever columns it has.
std::optional<Closing> LastClosingOfOld(const Path& path) {
    CsvLines lines(path);
    std::string line;
    if (lines.Next(line) != CsvLines::Line) return {};
    // For each column of the old file, its place in today's row. A name unknown today gets
    // Columns, one past the last place, and its fields are skipped below.
    std::vector<size_t> places;
    for (const Stringx& field : Stringx(line).Split(';', true)) {
        const Stringx name("|t", {field.Mid(field.Find(")") + 1)});
        const auto same = std::ranges::find_if(TotalColumnNames, [&](const char* ours) { return name.IsSame(ours); });
        places.push_back(static_cast<size_t>(same - TotalColumnNames));
    }
    Closing closing;
    while (lines.Next(line) == CsvLines::Line) {
        const std::vector<Stringx> fields = Stringx(line).Split(';', true);
        Row row;
        for (size_t i = 0; i < std::min(fields.size(), places.size()); i++)
            if (places[i] < Columns) row[static_cast<Column>(places[i])] = fields[i];
        // A new head drops the rates gathered so far, so the last closing remains. Order and
        // signatures are not checked here. With a header alone, the result is a closing with an
        // empty row type.
        if (row[Column::RowType] == "H") closing = {row, {}, std::min<int>(NumberIn(row, Column::Period), Periods - 1)};
        if (row[Column::RowType] == "T" && closing.Rates.size() < 9) closing.Rates.push_back(row);
    }
    return closing;
}

} // namespace

Path GrandTotal_File() { return Nf525_Path(NfFolder::Live, "GrandTotal.csv"); }

// Replaces what the file held. GrandTotal_Load takes a file with just this line as sound.
bool GrandTotal_WriteHeader(const Path& path) {
    const std::string header = TotalsHeaderLine();
    return File_Replace(path, TextBytes(header));
}

// Replays the closings from the first to the last and cuts off an unfinished one at the end. Only
// the last signature is checked; GrandTotal_VerifyFile checks the whole chain. An empty file is
// sound.
FileCheck GrandTotal_Load(GrandTotalState& state, const Path& path) {
    state = {};
    const auto text = File_ReadText(path);
    if (!text) return FileCheck::NotOpened;
    if (text->empty()) return FileCheck::Sound;
    ClosingReader reader(*text);
    Closing closing, last;
    // The offset behind the last whole closing, at first behind the header.
    size_t sound = text->find("\r\n");
    if (sound == std::string::npos) return FileCheck::Broken;
    sound += 2;
    while (reader.Next(closing)) {
        // The signature before this closing's, since last is still the one before. The check after
        // the loop needs it.
        state.Previous = last.Head[Column::Signature].IsEmpty() ? NoSignature : last.Head[Column::Signature];
        state.NextRowUid = reader.NextRowUid;
        state.NextClosing = reader.NextClosing;
        state.Numbers = reader.Numbers;
        if (!TakeOver(state, closing)) return FileCheck::Broken;
        sound = text->size() - reader.Left();
        last = closing;
    }
    // A stranger row makes the file broken and nothing is cut. A mere torn end is removed: with
    // whole closings up to byte 5000 of 5300, the last 300 go.
    if (!reader.IsAtEnd() || (sound < text->size() && !Csv_CutAt(path, sound))) return FileCheck::Broken;
    if (last.Head[Column::Signature].IsEmpty()) return FileCheck::Sound;
    if (!Chain_Verify(SignedText(last), state.Previous, last.Head[Column::Signature])) return FileCheck::BadSignature;
    // From here on it is the last closing's own signature, to which the next one is chained.
    state.Previous = last.Head[Column::Signature];
    return FileCheck::Sound;
}

FileCheck GrandTotal_VerifyFile(const Path& path) {
    const auto text = File_ReadText(path);
    if (!text) return FileCheck::NotOpened;
    ClosingReader reader(*text);
    Closing closing;
    // The chain is followed from its start, so the file must hold its first closing.
    Stringx previous = NoSignature;
    while (reader.Next(closing)) {
        const Stringx& signature = closing.Head[Column::Signature];
        if (!Chain_Verify(SignedText(closing), previous, signature)) return FileCheck::BadSignature;
        previous = signature;
    }
    // Unlike loading, this accepts no torn end, neither half a line nor a closing without its
    // foot.
    const bool isWhole = reader.IsAtEnd() && reader.Left() == 0 && closing.Head[Column::RowType].IsEmpty();
    return isWhole ? FileCheck::Sound : FileCheck::Broken;
}

// Empty if the last line is not a foot, as in a file with a header alone.
Stringx GrandTotal_LastGdh() {
    const auto line = Csv_LastLine(GrandTotal_File());
    Row row;
    if (!line || !row.Parse(*line) || row[Column::RowType] != "F") return {};
    return row[Column::Stamp];
}

Stringx GrandTotal_LastSummary() {
    const std::string text = File_ReadText(GrandTotal_File()).value_or("");
    ClosingReader reader(text);
    Stringx previous = NoSignature;
    Closing last;
    for (Closing closing; reader.Next(closing); last = closing)
        if (!last.Head[Column::Signature].IsEmpty()) previous = last.Head[Column::Signature];
    return Summary(last, previous);
}

// Carries over the last closing alone and makes it number 1 of a new chain. The period numbers and
// totals stay, so the next closing can follow on. The old file remains until File_Replace.
bool GrandTotal_Restructure() {
    auto closing = LastClosingOfOld(GrandTotal_File());
    if (!closing) return false;
    Row& head = closing->Head;
    if (head[Column::RowType].IsEmpty()) return GrandTotal_WriteHeader();
    // The old grand total becomes the start of both sums, with nothing negative so far.
    head[Column::Absolute] = head[Column::Grand];
    head[Column::Negative] = Amount(0);
    head[Column::IsFirstSignature] = "O";
    head[Column::Closing] = head[Column::RowUid] = "1";
    // The head has row 1. Two rates get 2 and 3, and the foot then takes 4.
    uint32_t uid = 2;
    for (Row& rate : closing->Rates) {
        rate[Column::Closing] = "1";
        rate[Column::RowUid].AssignUnsigned(uid++);
    }
    head[Column::Signature] = Chain_Sign(SignedText(*closing), NoSignature);
    return !head[Column::Signature].IsEmpty() &&
           File_Replace(GrandTotal_File(), TextBytes(TotalsHeaderLine() + LinesOf(*closing, uid)));
}

// Nothing of the state outlives the call, so a failed signature or write needs no undoing in
// memory. If the append was cut short, the next load removes the remains. On success the result is
// the summary of the new closing.
std::optional<Stringx> GrandTotal_WriteClosing(const ClosingOrder& order, const TaxCounterRecord& counters) {
    GrandTotalState state;
    const int period = static_cast<int>(order.Period);
    if (GrandTotal_Load(state) != FileCheck::Sound) return {};
    if (state.Numbers[period] != 0 && order.Number != state.Numbers[period] + 1) return {}; // nothing could follow it

    // A closed month or year still shows its totals; they begin anew with the next day.
    Restart(state, std::max(static_cast<int>(state.LastPeriod), period - 1));
    // Only a day brings new amounts. A month or year closing shows what its days have already
    // added up.
    if (order.Period == ReportPeriod::Day) AddDay(state, counters);
    // Set after the check against the old number and before RowsOf, which writes it into the rows.
    state.Numbers[period] = order.Number;

    Closing closing = RowsOf(state, order);
    closing.Head[Column::Signature] = Chain_Sign(SignedText(closing), state.Previous);
    if (closing.Head[Column::Signature].IsEmpty()) return {};
    // Only after signing, as the foot repeats the head's signature.
    const std::string text = LinesOf(closing, state.NextRowUid);
    if (!File_Append(GrandTotal_File(), TextBytes(text))) return {};
    return Summary(closing, state.Previous);
}
