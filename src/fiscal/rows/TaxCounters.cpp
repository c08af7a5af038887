/*
 * Sums documents by tax rate in a record with its own checksum, kept in one file, while a control
 * file holds a state and the checksum of the counters it speaks of. An update marks the control
 * file as begun, changes the counters in memory, writes them and then marks the end.
 * TaxCounter_Read compares both files and so tells a finished update from one that stopped on the
 * way.
 */
#include "fiscal/rows/TaxCounters.h"

#include "core/DateTime.h"

#include <numeric>

namespace {

constexpr char Begun = 'B', Ended = 'E';

Path CounterFile() { return Nf525_Path(NfFolder::Live, "TaxCounter.bin"); }
Path ControlFile() { return Nf525_Path(NfFolder::Live, "TaxCtrlCounter.bin"); }

// In place and not flushed: after a power cut the documents tell what belongs there.
bool Overwrite(const Path& path, Bytes bytes) {
    _CFile file;
    return file.OpenAlways(path, ShareAll) && file.Write(bytes);
}

bool Mark(char state, const TaxCounterRecord& counters) {
    const TaxControlRecord control{state, counters.Crc};
    return Overwrite(ControlFile(), BytesOf(control));
}

template<class R> bool ReadWhole(const Path& path, R& record) {
    const auto bytes = File_Read(path);
    // A file of another length is refused before anything is copied, so the caller's record stays
    // as it was.
    if (!bytes || bytes->size() != sizeof(R)) return false;
    std::ranges::copy(*bytes, RoomOf(record).begin());
    return true;
}

} // namespace

TaxCounterRecord TaxCounter_Empty() {
    TaxCounterRecord counters{};
    // TaxCounter_AddAmounts knows an unused slot by Free alone, so zeroing the record is not
    // enough.
    std::ranges::fill(counters.Rate, Any<uint16_t>{TaxCounterRecord::Free});
    counters.Crc = Record_Crc(counters);
    return counters;
}

bool TaxCounter_AddAmounts(TaxCounterRecord& counters, uint16_t rate, int32_t total, int32_t vat, int32_t net) {
    for (size_t slot = 0; slot < std::size(counters.Rate); ++slot) {
        // Takes the first slot that is free or has this rate. Slots fill from the front, so a rate
        // never gets a second one: with 2000, 1000 and then free slots, 550 goes to the third.
        if (counters.Rate[slot] != TaxCounterRecord::Free && counters.Rate[slot] != rate) continue;
        counters.Rate[slot] = rate;
        counters.Total[slot] = counters.Total[slot] + total;
        counters.Vat[slot] = counters.Vat[slot] + vat;
        counters.Net[slot] = counters.Net[slot] + net;
        // Sums the negative totals of all rates on their own: +2000 and then -500 leave 1500 in
        // the slot and -500 here.
        if (total < 0) counters.Negative += total;
        counters.Crc = Record_Crc(counters);
        return true;
    }
    // All slots belong to other rates; the counters are unchanged.
    return false;
}

void TaxCounter_AddDocument(TaxCounterRecord& counters, const DocumentLines& document) {
    if (!document.CountsInPeriod()) return;
    const int sign = DocumentKind_Of(document.Kind()).TaxSign;
    const auto amount = [&](std::string_view field) { return static_cast<int32_t>(sign * Csv_Amount(field)); };
    for (const std::string& line : document.Taxes) {
        FiscalFields tax;
        tax.Parse(line);
        const auto rate = static_cast<uint16_t>(Csv_Amount(tax[FiscalColumn::TaxRate]));
        const int32_t total = amount(tax[FiscalColumn::TaxTotal]), vat = amount(tax[FiscalColumn::TaxVat]);
        // The net is worked out, not read, so net and VAT add up to the total. With a TaxSign of
        // -1, "12,00" and "2,00" become -1200 and -200, and the net is -1000.
        TaxCounter_AddAmounts(counters, rate, total, vat, total - vat);
    }
}

int32_t TaxCounter_SumTotals(const TaxCounterRecord& counters) {
    return std::accumulate(std::begin(counters.Total), std::end(counters.Total), int32_t{0});
}

CounterCheck TaxCounter_Read(TaxCounterRecord& counters) {
    TaxControlRecord control;
    // Starts from empty counters, so that a missing file does not leave the caller's old values in
    // place.
    counters = TaxCounter_Empty();
    if (!ReadWhole(CounterFile(), counters) || counters.Crc != Record_Crc(counters)) return CounterCheck::Damaged;
    // If the update stopped before the counters were written, the checksums still agree and the
    // state says unfinished. If it stopped between the counters and the end mark, changed counters
    // no longer match the control file and count as damaged.
    if (!ReadWhole(ControlFile(), control) || control.CounterCrc != counters.Crc) return CounterCheck::Damaged;
    return control.State == Ended ? CounterCheck::Sound : CounterCheck::Unfinished;
}

bool TaxCounter_BeginUpdate(const TaxCounterRecord& counters) { return Mark(Begun, counters); }

bool TaxCounter_EndUpdate(TaxCounterRecord& counters) {
    counters.Crc = Record_Crc(counters);
    // Counters first, then the mark: the other way round, a stop in between would leave an end
    // mark for values that are not on file. If the first write fails, the mark stays at begun.
    return Overwrite(CounterFile(), BytesOf(counters)) && Mark(Ended, counters);
}

bool TaxCounter_Reset() {
    const TaxCounterRecord none = TaxCounter_Empty();
    const TaxControlRecord control{Ended, none.Crc};
    return File_Replace(CounterFile(), BytesOf(none)) && File_Replace(ControlFile(), BytesOf(control));
}

bool TaxCounter_SetAside(const TaxCounterRecord& counters) {
    std::string text;
    // Unused slots are written too, so the table has the same number of lines each time.
    for (size_t slot = 0; slot < std::size(counters.Rate); ++slot) {
        const Stringx line("|E;|E;|E;|E;\r\n",
                           {+counters.Rate[slot], +counters.Net[slot], +counters.Vat[slot], +counters.Total[slot]});
        text.append(line.View());
    }
    const Stringx name("TaxCounter_|s.csv", {std::string_view(Date_NowStamp())});
    return File_Replace(Nf525_Path(NfFolder::NextArchive, name.View()), TextBytes(text));
}
