#include "sale/table/split/TableSplit.h"

#include "bill/BillJoin.h"
#include "bill/OrderRounds.h"
#include "bill/TrackPayments.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/DateTime.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Discounts.h"
#include "sale/bill/RowSelection.h"
#include "sale/promotions/Promotions.h"
#include "sale/table/SplitOff.h"

#include <bit>
#include <map>

namespace {

constexpr uint8_t AddedHere = 0; // as the WorkIndex of a row that the table never had

bool IsOfPayer(const TrackRow& row) { return Is(row, RowType::Payment) || Row_IsForBill(row); }
bool IsOfCustomer(const TrackRow& row) { return Row_IsForBill(row) && row.Extra == RowMark::Customer; }

bool IsFixedAmount(const TrackRow& row) {
    if (Is(row, RowType::Subtotal) || row.Item == BillItem::PercentDiscount) return false;
    CDiscountCursor discount;
    return row.Item == BillItem::Discount || !discount.Read(row.Quantity) || discount.Record.IsAmount;
}

int Track_FindRowId(const TrackRecord& bill, uint8_t id) {
    return FindRow(bill, [=](const TrackRow& row) { return row.WorkIndex == id; });
}

// A percentage on the whole bill holds for each of its parts; a fixed amount goes with the last row.
void CarryBillRows(TrackRecord& to, TrackRecord& from, const TrackRecord& before) {
    if (Track_HasNoSaleRows(from)) DropRows(from, Row_IsForBill);
    for (TrackRow row : Rows(before)) {
        if (!Row_IsForBill(row) || row.WorkIndex == AddedHere || Track_FindRowId(to, row.WorkIndex) >= 0) continue;
        row.Marked = 0;
        if (!IsFixedAmount(row) || Track_FindRowId(from, row.WorkIndex) < 0) InsertRows(to, to.RowCount, {&row, 1});
    }
}

// What has gone to the other bill was not taken back from the kitchen.
void Tidy(TrackRecord& bill) {
    for (TrackRow& row : Rows(bill)) row.RoundQuantity = std::min(+row.RoundQuantity, +row.Quantity);
    Track_ClearMarks(bill);
    Track_Recompute(bill);
    Track_SetServiceMode(bill);
    if (bill.RowCount == 0) bill.ServiceMode = BillOffer::None;
    bill.SavedRowCount = bill.RowCount;
}

bool Move(TrackRecord& to, TrackRecord& from, const TransferOrder& order) {
    const TrackRecord before = from;
    if (Track_TransferMarked(to, from, order) < 0) return false;
    if (!Track_HasNoSaleRows(to)) CarryBillRows(to, from, before);
    Tidy(to);
    Tidy(from);
    return true;
}

// Before discounts.
int64_t WorthOf(const TrackRecord& bill) {
    constexpr RowTypes more = LineRows + AddingRows - SurchargeRows + RowTypes{RowType::Covers};
    int64_t sum = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (more(row)) sum += Row_Worth(row);
        if ((SubtractingRows - DiscountRows)(row)) sum -= row.Amount;
    }
    return sum;
}

// What was taken back goes into the books with one of the bills.
void MoveLogs(TrackRecord& to, TrackRecord& from) {
    BillJoin join(to, from);
    if (!join.AppendLogs()) return;
    for (int slot = 0; slot < WaiterRoom; ++slot) {
        join.Target.VoidQuantities[slot] = join.Target.VoidQuantities[slot] + from.VoidQuantities[slot];
        join.Target.VoidAmounts[slot] = join.Target.VoidAmounts[slot] + from.VoidAmounts[slot];
    }
    to = join.Target;
    to.Ordered |= from.Ordered;
    to.OrderDue |= from.OrderDue;
    to.Changed |= from.Changed;
    Track_ForgetTakenBack(from);
}

// The kitchen's rounds know earlier quantities only of what it cooks.
void NoteEarlierPieces(TrackRecord& sold, const TrackRecord& before) {
    std::map<std::pair<RowType, int>, int> added;
    for (const TrackRow& row : Rows(sold)) added[{row.Type, +row.Item}] += row.Saved ? row.Quantity : 0;
    for (const TrackRow& row : Rows(before)) added[{row.Type, +row.Item}] -= row.Quantity;
    for (TrackRow& row : Rows(sold)) {
        if (!row.Saved || !LineRows(row)) continue;
        int& more = added[{row.Type, +row.Item}];
        const int here = std::clamp(more, 0, std::max(row.Quantity - 1, 0));
        row.RoundQuantity = static_cast<uint16_t>(row.Quantity - here);
        more -= here;
    }
}

// Dishes of the part of which none waits any more.
bool TakeFired(TrackRecord& part, const TrackRecord& sold) {
    bool isFired = false;
    for (TrackRow& row : Rows(part)) {
        const auto isThere = [&](bool onHold) {
            return AnyRow(sold, [&](const TrackRow& now) {
                return now.Saved && now.Type == row.Type && now.Item == row.Item && now.OnHold == onHold;
            });
        };
        if (!row.OnHold || Is(row, RowType::Payment) || isThere(true) || !isThere(false)) continue;
        row.OnHold = 0;
        isFired = true;
    }
    return isFired;
}

// The line of the part that is this one on the sales page, where lines stand by course.
int FindLineOf(const TrackRecord& part, const TrackRecord& sold, int line) {
    const auto isLike = [&](const TrackRow& row) {
        const TrackRow& own = sold.Row[line];
        return row.Type == own.Type && row.Item == own.Item && row.Quantity == own.Quantity && row.Seat == own.Seat &&
               row.LinkGroup == own.LinkGroup && row.Amount == own.Amount;
    };
    int found = FindRow(part, isLike);
    for (auto before = std::count_if(sold.Row, sold.Row + line, isLike); before > 0 && found >= 0; --before)
        found = FindRow(part, isLike, found + 1);
    return found;
}

// What the guest was given there on lines that he has from the table
void TakeDiscounts(TrackRecord& part, const TrackRecord& sold) {
    for (int i = 0; i < sold.RowCount; ++i) {
        if (!LineRows(sold.Row[i]) || !sold.Row[i].Saved) continue;
        const int own = FindLineOf(part, sold, i), end = EndOfRun(sold, i, AttachedRows);
        for (int row = i + 1; row < end && own >= 0; ++row) {
            TrackRow discount = sold.Row[row];
            if (!DiscountRows(discount) || discount.Saved) continue;
            discount.WorkIndex = AddedHere;
            discount.Saved = 1;
            InsertRows(part, EndOfRun(part, own, AttachedRows), {&discount, 1});
        }
    }
}

// No two parts, and no part and its table, begin in the same second.
uint32_t NewOpeningTime(const TrackHeader& table) {
    static uint32_t last = 0;
    const auto next = [](uint32_t time) {
        const uint32_t seconds = (time / 10000 * 3600 + time / 100 % 100 * 60 + time % 100 + 1) % 86400;
        return seconds / 3600 * 10000 + seconds / 60 % 60 * 100 + seconds % 60;
    };
    const auto now = static_cast<uint32_t>(Time_NowHHMMSS());
    last = now <= last && last - now < 100 ? next(last) : now;
    if (last == table.OpenTime) last = next(last);
    return last;
}

// The statistics count a bottle with the first of its portions.
void TableScreen_FlagPaidPortions(TrackRecord& table, const TrackRecord& part) {
    for (const TrackRow& row : Rows(part)) {
        const int rest = Row_IsPortion(row) ? Track_FindRowId(table, row.WorkIndex) : -1;
        if (rest >= 0) table.Row[rest].PortionPaid = 1;
    }
}

} // namespace

TableSplit::TableSplit(const TrackRecord& table) : Table(table), Part{} {
    Track_RegisterOrderRound(Table, Table.SavedRowCount, false);
    Track_ClearMarks(Table);
    Table.ViewTop = 0;
    BeginPart();
}

void TableSplit::BeginPart() {
    for (uint8_t i = 0; i < Table.RowCount; ++i) Table.Row[i].WorkIndex = i + 1;
    Part = Table;
    EndRows(Part, 0);
    Track_ForgetTakenBack(Part);
    Track_DropPaymentRows(Part);
    Part.ExtraRecordCount = Part.ViewTop = 0;
    Part.Owner = 0;
    Part.KeepBill = Part.Ordered = Part.OrderDue = Part.Changed = 0;
    Part.PrintFailMask = 0;
    Part.SlipChange = Part.VoucherExcess = 0;
    Tidy(Part);
}

bool TableSplit::MoveToPart(const TransferOrder& order) { return Move(Part, Table, order); }

bool TableSplit::MoveBack(const TransferOrder& order) {
    DropPayments();
    DropRows(Part, [](const TrackRow& row) { return row.WorkIndex == AddedHere && DiscountRows(row); });
    for (int i = 0; i < Part.RowCount; ++i)
        if (Part.Row[i].WorkIndex == AddedHere) Track_Mark(Part, i, false);
    if (!Move(Table, Part, order)) return false;
    for (TrackRow& row : Rows(Table)) {
        if (!row.Shared || row.PortionPaid || row.Quantity != row.Portions * row.PortionsTaken) continue;
        row.Quantity = row.Portions;
        row.PortionsTaken = 1;
    }
    Tidy(Table);
    return true;
}

void TableSplit::DropPayments() {
    const auto isKeyed = [](const TrackRow& row) { return row.WorkIndex == AddedHere && Is(row, RowType::Payment); };
    for (const TrackRow& row : Rows(Part))
        if (isKeyed(row)) Ticket_WithdrawPayment(row);
    DropRows(Part, isKeyed);
}

bool TableSplit::GiveUp() {
    Track_ClearMarks(Table);
    DropRows(Part, [](const TrackRow& row) { return row.WorkIndex == AddedHere; });
    Track_MarkAll(Part, true);
    if (!MoveBack(Everything)) return false;
    MoveLogs(Table, Part);
    return true;
}

bool TableSplit::TakeAdded(TrackRecord sold) {
    const int64_t shown = WorthOf(sold) + (sold.RoundHeader ? Track_LastRoundAmount(sold) : 0);
    const bool isAdded = TakeNewRows(sold);
    // The lines of the table, and its covers, go back there as they were. What was typed for them is taken back.
    const int64_t lacking = shown - WorthOf(Part);
    if (lacking > 0) Track_CountVoided(sold, 1, static_cast<int32_t>(lacking));
    // The sale began with what was taken back from the table. One that is over has been booked.
    for (int slot = 0; sold.RowCount && slot < WaiterRoom; ++slot) {
        Part.VoidQuantities[slot] = sold.VoidQuantities[slot] - Table.VoidQuantities[slot];
        Part.VoidAmounts[slot] = sold.VoidAmounts[slot] - Table.VoidAmounts[slot];
    }
    return isAdded;
}

bool TableSplit::TakeNewRows(TrackRecord sold) {
    NoteEarlierPieces(sold, Part);
    Track_TakeOffStoredLines(sold);
    constexpr RowTypes heads = LineRows + RowTypes{RowType::OpenCombo};
    TrackRecord part = Part;
    int id = 0; // the table will have the rows behind its own
    for (const TrackRecord* bill : {&Table, &Part})
        for (const TrackRow& row : Rows(*bill)) id = std::max<int>(id, row.WorkIndex);
    const bool isChanged = Track_TakeDearerPrices(part, sold, Part) | TakeFired(part, sold);
    bool isAdded = false;
    for (TrackRow row : Track_NewRows(sold)) {
        if (!AttachedRows(row)) isAdded = heads(row);
        if (!isAdded) continue;
        if (Is(row, RowType::Info)) {
            if (part.ExtraRecordCount == TextRoom) return false;
            part.Texts[part.ExtraRecordCount] = sold.Texts[row.Item];
            row.Item = part.ExtraRecordCount++;
        }
        row.WorkIndex = static_cast<uint8_t>(++id);
        part.HasStockItems |= row.StockTracked;
        if (id > UINT8_MAX || !InsertRows(part, part.RowCount, {&row, 1}, JoinedRows)) return false;
    }
    if (part.RowCount == Part.RowCount && !isChanged) return false;
    std::ranges::copy(sold.WaiterSlots, part.WaiterSlots);
    part.NextLinkGroup = Table.NextLinkGroup = sold.NextLinkGroup;
    Tidy(part);
    Part = part;
    return true;
}

void TableSplit::TakePayer(const TrackRecord& sold) {
    if (sold.RowCount == 0) return; // that sale is over
    const bool isOther = sold.Customer != Part.Customer;
    const auto isIn = [](const TrackRecord& bill, const TrackRow& row) {
        return AnyRow(bill, [&](const TrackRow& own) {
            return own.Type == row.Type && own.Item == row.Item && own.Sequence == row.Sequence;
        });
    };
    DropRows(Part, [&](const TrackRow& row) {
        const bool isGivenBack = Is(row, RowType::Payment) && !isIn(sold, row);
        return isGivenBack || (row.WorkIndex == AddedHere && IsOfPayer(row)) || (isOther && IsOfCustomer(row));
    });
    for (TrackRow row : Rows(sold)) {
        if (!IsOfPayer(row) || isIn(Part, row)) continue;
        row.WorkIndex = AddedHere;
        InsertRows(Part, Part.RowCount, {&row, 1});
    }
    TakeDiscounts(Part, sold);
    Part.Customer = sold.Customer;
    Part.VatOverride = sold.VatOverride;
    Part.AskEmployee = sold.AskEmployee;
    Part.PromotionCard = sold.PromotionCard;
    Part.CardPoints = sold.CardPoints;
    Part.HasCardPayment = sold.HasCardPayment;
    Part.LastPaymentSequence = sold.LastPaymentSequence;
    Tidy(Part);
}

void TableSplit::NoteOrdered() {
    for (TrackRow& row : Rows(Part)) {
        row.Saved = 1;
        row.Sent |= !row.OnHold;
    }
}

bool TableSplit::MayTakeBack() const {
    const int marked = Part.MarkedCount;
    return Table.EventCount + Part.EventCount + marked < EventRoom &&
           Table.VoidCount + Part.VoidCount + marked <= VoidRoom;
}

bool TableSplit::HasCategory(uint8_t category) const {
    return AnyRow(Table,
                  [=](const TrackRow& row) { return !row.LinkGroup && Track_RowInGroupCategory(row, category); });
}

void TableSplit::ToggleCategory(uint8_t category) {
    const auto belongs = [=](const TrackRow& row) { return !row.LinkGroup && Track_RowInGroupCategory(row, category); };
    const bool marks = AnyRow(Table, [&](const TrackRow& row) { return belongs(row) && !row.Marked; });
    for (int i = 0; i < Table.RowCount; ++i)
        if (belongs(Table.Row[i]) && Table.Row[i].Marked != marks)
            Track_MarkRow(Table, i - Table.ViewTop, true, MarkUnit::Line);
}

bool TableSplit::SharePortions(uint8_t portions) {
    const int marked = Track_FirstMarkedRow(Table);
    if (marked < 0 || portions < 2) return false;
    TrackRow& row = Table.Row[marked];
    if (!row.Shared || row.OfferReason || row.PortionsTaken > 1 || row.Quantity > UINT8_MAX) return false;
    if (Track_FindRowId(Part, row.WorkIndex) >= 0) return false;
    row.Portions = static_cast<uint8_t>(row.Quantity);
    row.PortionsTaken = portions;
    row.Quantity *= portions;
    return true;
}

TableSplit::CoversCheck TableSplit::CheckCovers() const {
    if (Part.Covers || !Table.Covers) return CoversCheck::Fine;
    return Table.RowCount == 1 ? CoversCheck::MoveThem : CoversCheck::Ask;
}

TableSplit::Parting TableSplit::Apart() const {
    Parting both{Part, Table};
    Track_ClearMarks(both.Part);
    Track_ClearMarks(both.Rest);
    TableScreen_FlagPaidPortions(both.Rest, both.Part);
    Promotions_KeepApart(both.Part, both.Rest); // what they were given for is no longer all there
    for (TrackRecord* bill : {&both.Part, &both.Rest}) Promotions_GivePoints(*bill); // to each guest for what he pays
    MoveLogs(both.Part, both.Rest);
    both.Part.OpenDate = both.Part.StampDate = Date_TodayYYMMDD();
    both.Part.OpenTime = both.Part.StampTime = NewOpeningTime(Table);
    return both;
}

void TableSplit::Parted(const TrackRecord& rest) {
    Table = rest;
    Table.ViewTop = 0;
    ++Counter;
    BeginPart();
}

// What a promotion takes off the total is shared by who pays which lines.
bool Track_IsDiscountedAsWhole(TrackRecord bill) {
    DropRows(bill, [](const TrackRow& row) { return Is(row, RowType::Promotion) && row.Promo == PromoKind::Total; });
    return !Track_NoSubtotalDiscount(bill);
}

bool Track_EverySeatHasCover(const TrackRecord& bill) {
    uint64_t seats = 0;
    for (const TrackRow& row : Rows(bill)) seats |= uint64_t{1} << row.Seat;
    return bill.RowCount && Is(bill.Row[0], RowType::Covers) && std::popcount(seats >> 1) == bill.Row[0].Quantity;
}
