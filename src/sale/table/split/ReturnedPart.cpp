/*
 * Renumbers the WorkIndex of a part and its table together, so that rows which belong to each
 * other carry the same number in both. Places first gives each row of the part a place on a wide
 * scale, by comparing its line with the part as it was before. ReturnedPart_Place then ranks the
 * places of both bills and writes the ranks back as numbers. The table is left alone until the
 * ranks are known to fit.
 */
#include "sale/table/split/ReturnedPart.h"

#include "bill/BillJoin.h"
#include "bill/KindCharge.h"
#include "bill/TrackTransfer.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"

#include <set>

namespace {

constexpr int Gap = 1024; // between two places of the table, for those that are new
constexpr RowTypes PlacedRows = LineRows + RowTypes{RowType::OpenCombo, RowType::Covers};

template<class B> auto LineAt(B& bill, int head) {
    return std::span(bill.Row + head, bill.Row + EndOfRun(bill, head, Row_IsOfLine));
}

// Pieces, price and what the kitchen and the promotions know of them add up.
bool IsLike(TrackRow now, const TrackRow& before) {
    if (now.RoundQuantity) return false; // more of it is still to be ordered
    now.Quantity = before.Quantity;
    now.RoundQuantity = before.RoundQuantity;
    now.Amount = before.Amount;
    now.PrinterMask = before.PrinterMask;
    now.Sent = before.Sent;
    now.Saved = before.Saved;
    now.Marked = before.Marked;
    now.Highlighted = before.Highlighted;
    now.Locked = before.Locked;
    now.UsedByGroup = before.UsedByGroup;
    now.InPromoHour = before.InPromoHour;
    now.OnPreBill = before.OnPreBill;
    now.NewPieces = before.NewPieces;
    // All bytes not copied above have to match, so a field added to TrackRow makes a line
    // different unless it is copied here, too.
    return memcmp(&now, &before, sizeof now) == 0;
}

class Places {
public:
    Places(const TrackRecord& before, const TrackRecord& table) : Before(before), Covers(Track_FindCovers(table)) {
        for (const TrackRecord* bill : {&before, &table})
            for (const TrackRow& row : Rows(*bill)) Last = std::max(Last, row.WorkIndex);
        if (Covers < 0) return;
        // From here on Covers is a row's number instead of its position; without covers it stays
        // negative.
        AreFree = table.Row[Covers].SecondTotal;
        Covers = table.Row[Covers].WorkIndex;
    }

    // Each line adds one place per row, so the size of places is also where the next line begins.
    std::vector<int> Of(TrackRecord& part) {
        std::vector<int> places;
        while (std::ssize(places) < part.RowCount) Add(places, LineAt(part, static_cast<int>(places.size())));
        return places;
    }

private:
    void Add(std::vector<int>& places, std::span<TrackRow> line) {
        TrackRow& head = line[0];
        const bool hasTwin = Covers > 0 && head.SecondTotal == AreFree; // else some were given away here
        const bool joinsTable = Is(head, RowType::Covers) && (hasTwin || Covers <= 0);
        if (joinsTable && hasTwin) head.WorkIndex = static_cast<uint8_t>(Covers);
        const int twin = head.WorkIndex ? Track_FindRowId(Before, head.WorkIndex) : -1;
        const std::span<const TrackRow> before = twin < 0 ? std::span<const TrackRow>() : LineAt(Before, twin);
        const bool isFirst = Taken.insert(head.WorkIndex).second; // a promotion may have cut it in two
        const bool isSame = !PlacedRows(head) || (isFirst && std::ranges::equal(line, before, IsLike));
        const bool staysOne = Row_IsPortion(head) || joinsTable;
        for (TrackRow& row : line) {
            const bool keepsPlace = isSame || (staysOne && row.WorkIndex);
            // As the first new row, one of a changed line that ended at 2 gets 2 * 1024 + 1 =
            // 2049, still before row 3 at 3072. Without a twin it goes behind Last.
            places.push_back(keepsPlace ? row.WorkIndex * Gap
                                        : (twin < 0 ? Last : before.back().WorkIndex) * Gap + ++Added);
            if (staysOne && !keepsPlace) Row_FixPercentage(row); // it is not for the other guests' portions
        }
    }

    const TrackRecord& Before;
    int Covers;
    bool AreFree = false;
    std::set<uint8_t> Taken;
    uint8_t Last = 0;
    int Added = 0;
};

} // namespace

bool ReturnedPart_Place(TrackRecord& part, const TrackRecord& before, TrackRecord& table) {
    const std::vector<int> places = Places(before, table).Of(part);
    std::set<int> all(places.begin(), places.end());
    for (const TrackRow& row : Rows(table)) all.insert(row.WorkIndex * Gap);
    // Rank 0 is kept for rows without a number, which so stay at 0.
    all.insert(0);
    if (all.size() > UINT8_MAX) return false;
    const auto number = [&](int place) { return static_cast<uint8_t>(std::distance(all.begin(), all.find(place))); };
    // With the places 0, 1024, 2048, 2049 and 3072, the table's row 3 becomes 4 and the new row
    // gets 3.
    for (TrackRow& row : Rows(table)) row.WorkIndex = number(row.WorkIndex * Gap);
    for (int row = 0; row < part.RowCount; ++row) part.Row[row].WorkIndex = number(places[row]);
    return true;
}
