#include "bill/stock/TakenBills.h"

#include "core/Checksum.h"
#include "core/file/File.h"
#include "data/bill/Rows.h"

// The file holds a mark for each bill, then the checksum of the levels as they were before the last one.

namespace {

constexpr size_t MostTakenBills = 1000; // more than ever wait for a printer

uint32_t StockMark(const TrackRecord& bill, uint32_t document) {
    const uint32_t head[] = {bill.Kind,       bill.Number,       bill.OpenDate, bill.OpenTime,
                             bill.SeatFilter, bill.DocumentType, document,      bill.EntryTerminal};
    uint32_t mark = Crc32_Compute(BytesOf(head));
    for (const TrackRow& row : Rows(bill)) {
        const uint16_t sold[] = {row.Item, row.Quantity};
        if (row.StockTracked) mark = Crc32_Compute(BytesOf(sold), mark);
    }
    return mark;
}

} // namespace

void TakenBills::Load(const Path& file, Bytes levels) {
    File = file;
    const Buffer bytes = File_Read(File).value_or(Buffer());
    Marks.resize(bytes.size() / sizeof(uint32_t));
    std::copy_n(bytes.begin(), Marks.size() * sizeof(uint32_t), reinterpret_cast<uint8_t*>(Marks.data()));
    if (Marks.empty()) return;
    const uint32_t before = Marks.back();
    Marks.pop_back();
    if (Marks.empty() || before != Crc32_Compute(levels)) return;
    Marks.pop_back(); // the power went between the mark and the levels
    Write(~before);
}

void TakenBills::Add(const TrackRecord& bill, Bytes levels) { Add(StockMark(bill, bill.CloseStamp), levels); }

void TakenBills::Add(uint32_t mark, Bytes levels) {
    if (Marks.size() >= MostTakenBills) Marks.erase(Marks.begin());
    Marks.push_back(mark);
    Write(Crc32_Compute(levels));
}

// One that waits for a fiscal printer gets its number later.
bool TakenBills::Has(const TrackRecord& bill) const {
    return Has(StockMark(bill, bill.CloseStamp)) || Has(StockMark(bill, 0));
}

void TakenBills::Write(uint32_t levelsBefore) const {
    std::vector<uint32_t> words = Marks;
    words.push_back(levelsBefore);
    File_Replace(File, {reinterpret_cast<const uint8_t*>(words.data()), words.size() * sizeof words[0]});
}
