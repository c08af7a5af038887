#include "bill/NewOnBill.h"

#include "bill/BillJoin.h"
#include "bill/TrackSplit.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "core/Checksum.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"

#include <map>

namespace {

bool IsAlike(const TrackRow& one, const TrackRow& other) {
    return one.Type == other.Type && one.Item == other.Item && one.Quantity == other.Quantity;
}

// One of the rows, if there is the like of it.
bool TakeRowLike(std::vector<TrackRow>& rows, const TrackRow& like) {
    const auto found = std::ranges::find_if(rows, [&](const TrackRow& row) { return IsAlike(row, like); });
    if (found == rows.end()) return false;
    rows.erase(found);
    return true;
}

// What has arrived is stored, also the pieces by which a line had grown. Some may have gone into a menu since.
TrackRecord WithArrived(TrackRecord bill, const TrackRecord& arrived) {
    std::vector<TrackRow*> rows;
    for (TrackRow& row : Rows(bill)) rows.push_back(&row);
    for (const TrackRow& sent : Rows(arrived)) {
        const auto isSame = [&](const TrackRow* row) {
            return row->Type == sent.Type && row->Item == sent.Item && row->Saved == sent.Saved &&
                   (LineRows(sent) || row->Quantity == sent.Quantity);
        };
        const auto isAsSent = [&](const TrackRow* row) { return isSame(row) && row->LinkGroup == sent.LinkGroup; };
        for (int left = std::max<int>(sent.Quantity, 1); left > 0;) {
            auto found = std::ranges::find_if(rows, isAsSent);
            if (found == rows.end()) found = std::ranges::find_if(rows, isSame);
            if (found == rows.end()) break;
            TrackRow& row = **found;
            const int there = LineRows(row) ? std::min<int>(left, row.Quantity) : left;
            if (LineRows(row)) row.RoundQuantity = static_cast<uint16_t>(there);
            row.Saved = 1;
            left -= std::max(there, 1);
            rows.erase(found);
        }
    }
    return bill;
}

// What was added to a stored line names the place of that line, counted from 1.
TrackRecord WithPlaces(TrackRecord bill) {
    uint8_t line = 0;
    for (uint8_t i = 0; i < bill.RowCount; ++i) {
        TrackRow& row = bill.Row[i];
        const bool hasGrown = row.RoundQuantity && row.RoundQuantity < row.Quantity; // what is new comes with the line
        if (!AttachedRows(row)) line = row.Saved && !hasGrown ? i + 1 : 0;
        row.WorkIndex = AttachedRows(row) ? line : 0;
    }
    return bill;
}

// Behind what others have ordered it would belong to that. Nothing is added to a line that they took back.
void PutToLines(TrackRecord& joined, const TrackRecord& bill) {
    for (int i = 0; i < joined.RowCount; ++i) {
        const int place = std::exchange(joined.Row[i].WorkIndex, 0);
        if (place == 0) continue;
        const TrackRow& own = bill.Row[place - 1];
        const auto isSameItem = [&](const TrackRow& row) { return row.Type == own.Type && row.Item == own.Item; };
        int line = FindRow(joined, [&](const TrackRow& row) { return IsAlike(row, own); });
        if (line < 0) line = FindRow(joined, isSameItem); // there are more or fewer of it now
        const int end = line < 0 ? i : EndOfRun(joined, line, AttachedRows);
        if (end < i) std::rotate(joined.Row + end, joined.Row + i, joined.Row + i + 1);
        if (line < 0) DropRow(joined, i--);
    }
}

// Guests are counted, not ordered: the last count holds, unless others have counted them since. Who takes some off a
// pre-bill is asked to do it again, for that is logged.
bool TakeCoversOf(const TrackRecord& own, const TrackRecord& known, TrackRecord& bill) {
    const int here = Track_FindCovers(own), before = Track_FindCovers(known), there = Track_FindCovers(bill);
    if (here < 0 || before < 0 || there < 0 || !IsAlike(bill.Row[there], known.Row[before])) return false;
    const TrackRow &now = own.Row[here], &then = known.Row[before];
    if (IsAlike(now, then) || (own.RoundHeader && now.Amount < then.Amount)) return false;
    bill.Row[there] = now;
    return true;
}

void TakeCustomerOf(const TrackHeader& own, TrackHeader& bill) {
    bill.Customer = own.Customer;
    bill.PromotionCard = own.PromotionCard;
    bill.Points = own.Points;
    bill.CardPoints = own.CardPoints;
    bill.VatOverride = own.VatOverride;
    bill.AskEmployee = own.AskEmployee;
}

} // namespace

uint32_t Bill_Checksum(const TrackRecord& bill) {
    uint32_t sum = Crc32_Compute(BytesOf(std::array<uint32_t, 3>{bill.OpenDate, bill.OpenTime, bill.PartsClosed}));
    for (const TrackRow& row : Rows(bill)) {
        const std::array<uint32_t, 4> values{static_cast<uint32_t>(row.Type), row.Item, row.Quantity, row.Amount};
        sum = Crc32_Compute(BytesOf(values), sum);
    }
    return sum | 1;
}

bool Bill_HasRowsOf(const TrackRecord& sent, const TrackRecord& stored) {
    std::vector<TrackRow> rows(Rows(stored).begin(), Rows(stored).end());
    return std::ranges::all_of(Rows(sent), [&](const TrackRow& row) { return TakeRowLike(rows, row); });
}

bool Bill_HasSameLog(const TrackHeader& one, const TrackHeader& other) {
    return one.EventCount == other.EventCount && one.Provisional == other.Provisional &&
           one.SecondTotal == other.SecondTotal && std::ranges::equal(one.VoidAmounts, other.VoidAmounts);
}

bool Bill_HasSameCustomer(const TrackHeader& one, const TrackHeader& other) {
    return one.Customer == other.Customer && one.PromotionCard == other.PromotionCard;
}

bool Bill_HasCalled(const TrackRecord& own, const TrackRecord& known) {
    const auto waits = [](const TrackRow& row) { return row.Saved && row.OnHold && !Is(row, RowType::Payment); };
    return (own.CalledCourses & ~known.CalledCourses) != 0 ||
           std::ranges::count_if(Rows(own), waits) < std::ranges::count_if(Rows(known), waits);
}

bool Bill_LacksPiecesOf(const TrackRecord& known, const TrackRecord& own) {
    std::map<uint16_t, int> pieces;
    for (const TrackRow& row : Rows(known))
        if (Is(row, RowType::Item)) pieces[row.Item] += row.Quantity;
    for (const TrackRow& row : Rows(own))
        if (Is(row, RowType::Item)) pieces[row.Item] -= row.Quantity;
    return std::ranges::any_of(pieces, [](const auto& item) { return item.second > 0; });
}

bool Bill_KeepNewVoids(TrackRecord& own, const TrackHeader& known) {
    bool hasNew = false;
    for (int slot = 0; slot < WaiterRoom && own.WaiterSlots[slot] != 0; ++slot) {
        for (int there = 0; there < WaiterRoom; ++there) {
            if (known.WaiterSlots[there] != own.WaiterSlots[slot]) continue;
            own.VoidQuantities[slot] = std::max(own.VoidQuantities[slot] - known.VoidQuantities[there], 0);
            own.VoidAmounts[slot] = std::max(own.VoidAmounts[slot] - known.VoidAmounts[there], 0);
        }
        hasNew |= own.VoidAmounts[slot] != 0;
    }
    return hasNew;
}

bool Bill_HasMoney(const TrackRecord& known, const TrackRow& row) {
    return Is(row, RowType::Payment) && AnyRow(known, [&](const TrackRow& other) {
               return Is(other, RowType::Payment) && other.Item == row.Item && other.Sequence == row.Sequence;
           });
}

bool Bill_PutOnto(TrackRecord& bill, const TrackRecord& known, const std::optional<TrackRecord>& stored,
                  const TrackRecord* arrived) {
    std::vector<TrackRow> fresh = Track_NewRows(WithPlaces(arrived ? WithArrived(bill, *arrived) : bill));
    std::erase_if(fresh, [&](const TrackRow& row) {
        // What was added to a line that is gone goes with it. A promotion is reckoned anew.
        const bool isOver = row.WorkIndex && (!stored || Is(row, RowType::Promotion));
        const bool isCounted = Is(row, RowType::Covers) && stored && Track_FindCovers(*stored) >= 0;
        return isOver || isCounted || Bill_HasMoney(known, row);
    });
    const auto wasCalled = [&](const TrackRow& row) { // meanwhile, and nobody calls its course once more
        return stored && Track_CourseWaits(known, row.Course) && !Track_CourseWaits(*stored, row.Course);
    };
    for (TrackRow& row : fresh)
        if (!Is(row, RowType::Payment) && wasCalled(row)) row.OnHold = 0;

    TrackRecord own = bill;
    SetRows(own, fresh);
    own.EventCount = own.VoidCount = own.RoundHeader = 0;
    own.PreBillSavings = 0; // the stored bill tells them
    own.SavedRowCount = own.MarkedCount = own.ViewTop = 0;
    Track_Recompute(own);
    const bool hasVoids = Bill_KeepNewVoids(own, arrived ? *arrived : known);
    if (!stored) { // it was paid, or has moved: these rows begin a new one
        Track_StampIntoKind(bill.Kind, bill.Number, own);
        own.KeepBill = own.Provisional = own.PaysByParts = own.SplitParts = 0;
        own.Owner = 0;
        bill = own;
        return true;
    }
    TrackRecord joined = bill;
    static_cast<StoredTrack&>(joined) = *stored;
    const TrackRecord& last = arrived ? *arrived : known;
    if (Bill_HasSameCustomer(*stored, last)) TakeCustomerOf(bill, joined); // else others chose him
    for (TrackRow& row : Rows(joined)) row.WorkIndex = 0;
    if ((hasVoids || !fresh.empty()) && !Track_Append(joined, own)) return false;
    PutToLines(joined, bill);
    joined.SavedRowCount = stored->RowCount;
    joined.RoundHeader = 0;
    Track_SetWaiterSlot(joined); // whoever has served them meanwhile may have his place
    const bool isCounted = TakeCoversOf(bill, last, joined);
    joined.Changed = Track_TakeDearerPrices(joined, bill, known) || isCounted || hasVoids || !fresh.empty();
    Track_Recompute(joined);
    bill = joined;
    return true;
}
