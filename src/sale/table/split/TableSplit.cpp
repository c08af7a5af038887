#include "sale/table/split/TableSplit.h"

#include "bill/BillJoin.h"
#include "bill/KindCharge.h"
#include "bill/OrderRounds.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/DateTime.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/Courses.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Discounts.h"
#include "data/system/SetupRecord.h"
#include "sale/bill/RowSelection.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/promotions/Promotions.h"
#include "sale/table/SplitOff.h"
#include "sale/table/split/ReturnedPart.h"

#include <bit>

namespace {

// As the WorkIndex of a row that the table never had: a payment, or what the guest is given on all of his lines.
constexpr uint8_t AddedHere = 0;
bool IsGivenHere(const TrackRow& row) {
    return row.WorkIndex == AddedHere && !Is(row, RowType::Payment) && !Row_IsForBill(row);
}

bool IsFixedAmount(const TrackRow& row) {
    if (Is(row, RowType::Subtotal) || row.Item == BillItem::PercentDiscount) return false;
    CDiscountCursor discount;
    return row.Item == BillItem::Discount || !discount.Read(row.Quantity) || discount.Record.IsAmount;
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
    Track_NameGiver(from);
    if (Track_TransferMarked(to, from, order) < 0) {
        from = before;
        return false;
    }
    if (!Track_HasNoSaleRows(to)) CarryBillRows(to, from, before);
    Tidy(to);
    Tidy(from);
    return true;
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
    if (!to.Provisional) to.PreBillSavings = from.PreBillSavings;
    to.Provisional |= from.Provisional; // what its guest was told
    to.MarksDiscounts |= from.MarksDiscounts;
    Track_ForgetTakenBack(from);
}

// What the pre-bill of the table had less counts once: else it would hide what is given after it.
void ShareSavings(TrackRecord& part, TrackRecord& rest) {
    if (!rest.Provisional) return;
    part.PreBillSavings = std::min<uint32_t>(Promotions_SavedOnTold(part), rest.PreBillSavings);
    rest.PreBillSavings -= part.PreBillSavings;
}

// The courses of guests who sit down elsewhere can still be called there. None is called for dishes that have gone.
void ShareCourses(TrackRecord& part, TrackRecord& rest) {
    for (const TrackRow& head : Rows(rest)) {
        const auto isOfCourse = [&](const TrackRow& row) { return LineRows(row) && row.Course == head.Course; };
        const int first = Is(head, RowType::Course) ? FindRow(part, isOfCourse) : -1;
        if (first > 0 && Is(part.Row[first - 1], RowType::Course)) continue;
        if (first >= 0) part.SavedRowCount += InsertRows(part, first, {&head, 1});
    }
    Track_CollapseCourseSeparators(rest);
    rest.SavedRowCount = std::min(rest.SavedRowCount, rest.RowCount);
    for (TrackRecord* bill : {&part, &rest}) { // what is ordered next would wait for a call that can't come
        const auto isCurrent = [=](const TrackRow& row) { return row.Course == bill->CurrentCourse; };
        if (!AnyRow(*bill, isCurrent)) bill->CurrentCourse = 0;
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

// The price of the day stood where the portions are kept.
void GiveUpTypedPrice(TrackRow& row) {
    CPluCursor item;
    if (row.Shared || row.OfferReason || !Is(row, RowType::Item) || !row.Weighed) return;
    if (!item.Read(row.Item) || !item.Record.ShareOnBill) return;
    row.UnitPrice = 0;
    row.Shared = row.PortionsTaken = 1;
}

// The next guest's share is asked for like the first one's, or as one of those that are left. A couple takes two.
bool IsOneShare(const TrackRow& row, int portions) {
    return Row_IsPortion(row) && portions * row.Portions >= row.Quantity;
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
    Part.TaxIdentifier[0] = '\0'; // another guest's
    Tidy(Part);
}

bool TableSplit::MoveToPart(const TransferOrder& order) { return Move(Part, Table, order); }

bool TableSplit::MoveBack(const TransferOrder& order) {
    DropPayments();
    for (int i = 0; i < Part.RowCount; ++i)
        if (Part.Row[i].WorkIndex == AddedHere) Track_Mark(Part, i, false);
    if (!Move(Table, Part, order)) return false;
    for (TrackRow& row : Rows(Table)) {
        if (!row.Shared || row.PortionPaid || row.Quantity != row.Portions * row.PortionsTaken) continue;
        row.Quantity = row.Portions;
        row.PortionsTaken = 1;
    }
    Tidy(Table);
    if (Part.RunningTotal < 0 && DropRows(Part, IsGivenHere)) Tidy(Part); // it was for more
    return true;
}

void TableSplit::DropPayments() {
    const auto isKeyed = [](const TrackRow& row) { return row.WorkIndex == AddedHere && Is(row, RowType::Payment); };
    for (const TrackRow& row : Rows(Part))
        if (isKeyed(row)) Ticket_WithdrawPayment(row);
    DropRows(Part, isKeyed);
}

bool TableSplit::GiveUp() {
    std::vector<TrackRow> given; // to the guest for all of his lines: the table pays as much less
    for (const TrackRow& row : Rows(Part))
        if (IsGivenHere(row)) Row_FixPercentage(given.emplace_back(row));
    if (std::ranges::any_of(given, Row_IsOfPromotion))
        Table.KeepBill = 0; // for his card: it comes to its line with the receipt
    DropRows(Part, [](const TrackRow& row) { return row.WorkIndex == AddedHere; });
    Track_ClearMarks(Table);
    Track_MarkAll(Part, true);
    if (!MoveBack(Everything) || !InsertRows(Table, Table.RowCount, given, JoinedRows)) return false;
    MoveLogs(Table, Part);
    Tidy(Table);
    return true;
}

bool TableSplit::TakeBack(TrackRecord sold) {
    if (sold.RowCount == 0) return true; // that sale is over
    Promotions_TakeBack(sold);           // what he has alone earns them when he pays
    Track_RegisterOrderRound(sold, sold.SavedRowCount, false);
    for (TrackRow& row : Rows(sold)) {
        const int before = row.WorkIndex ? Track_FindRowId(Part, row.WorkIndex) : -1;
        if (before >= 0) row.Locked = Part.Row[before].Locked; // only while it was apart
    }
    DropRows(sold, RowTypes{RowType::Course});
    if (!ReturnedPart_Place(sold, Part, Table)) return false;
    Part = sold;
    Part.Number = Table.Number;
    Part.KeepsPlaces = 0;
    Table.NextLinkGroup = Part.NextLinkGroup;
    Track_ForgetTakenBack(Table); // the part tells of it
    Tidy(Part);
    return true;
}

bool TableSplit::OrderHeld() {
    TrackRecord called = Part;
    Track_OrderHeld(called);
    if (!ReturnedPart_Place(called, Part, Table)) return false; // of a line that the table shares some may still wait
    Part = called;
    for (const TrackRow& row : Rows(Part)) { // but nobody cooks a share of a platter
        const int rest = Row_IsPortion(row) ? Track_FindRowId(Table, row.WorkIndex) : -1;
        if (rest >= 0) Table.Row[rest].OnHold = 0;
    }
    return true;
}

bool TableSplit::HasNews() const {
    const auto isNew = [](const TrackRow& row) { return !row.Saved && (LineRows + RowTypes{RowType::OpenCombo})(row); };
    return Part.OrderDue || AnyRow(Part, isNew);
}

void TableSplit::NoteOrdered(TrackRecord& table) {
    for (TrackRecord* bill : {&Part, &Table}) { // a silent dispenser gets the rest with the next order
        for (TrackRow& row : Rows(*bill)) {
            const auto isDue = [&](const TrackRow& other) {
                return other.CreditMode == Dispensed::Due && other.Type == row.Type && other.Item == row.Item;
            };
            if (isDue(row) && !AnyRow(table, isDue)) row.CreditMode = Dispensed::Credited;
        }
        Track_Recompute(*bill);
    }
    for (TrackRecord* bill : {&Part, &Table}) Track_ForgetTakenBack(*bill); // all of it stands in the whole one
    Part.Ordered = 0;
    MoveLogs(Part, table);
    Part.OrderDue = 0;
    for (TrackRow& row : Rows(Part)) {
        row.Saved = 1;
        if (Is(row, RowType::Payment)) continue; // there the bit means cash
        row.Sent |= !row.OnHold;
        row.RoundQuantity = 0;
        const int rest = Row_IsPortion(row) ? Track_FindRowId(Table, row.WorkIndex) : -1;
        if (rest >= 0) Table.Row[rest].Sent |= !Table.Row[rest].OnHold;
    }
}

bool TableSplit::MayTakeBack() const {
    const int marked = Part.MarkedCount;
    return Table.EventCount + Part.EventCount + marked < EventRoom &&
           Table.VoidCount + Part.VoidCount + marked <= VoidRoom;
}

std::vector<int> TableSplit::LinesOf(uint8_t category) const {
    std::vector<int> lines;
    for (int i = 0; i < Table.RowCount; ++i) {
        const TrackRow& row = Table.Row[i];
        const bool isPart = row.LinkGroup ? !Is(row, RowType::ComboMenu) : Track_PricedRow(Table, i) != i;
        if (!isPart && Track_RowInGroupCategory(row, category)) lines.push_back(i);
    }
    return lines;
}

void TableSplit::ToggleCategory(uint8_t category) {
    const std::vector<int> lines = LinesOf(category);
    const bool marks = std::ranges::any_of(lines, [&](int row) { return !Table.Row[row].Marked; });
    for (const int row : lines)
        if (Table.Row[row].Marked != marks) Track_MarkRow(Table, row - Table.ViewTop, true, MarkUnit::Menu);
}

bool TableSplit::SharePortions(uint8_t portions, const RowIds& rows) {
    bool isShared = false;
    for (int i = 0; i < Table.RowCount; ++i) {
        TrackRow& row = Table.Row[i];
        if (!row.Marked || !LineRows(row) || !rows[row.WorkIndex] || portions < 2) continue;
        isShared |= IsOneShare(row, portions);
        const TrackRow& menu = Table.Row[Row_PaidWith(Table, i)]; // its dishes go with it, whole or not
        if (&menu != &row && (!menu.Shared || menu.OfferReason)) continue;
        GiveUpTypedPrice(row);
        if (!row.Shared || row.OfferReason || row.PortionsTaken > 1 || row.Quantity > UINT8_MAX) continue;
        if (Track_FindRowId(Part, row.WorkIndex) >= 0) continue;
        row.Portions = static_cast<uint8_t>(row.Quantity);
        row.PortionsTaken = portions;
        row.Quantity *= portions;
        isShared = true;
    }
    return isShared;
}

TableSplit::CoversCheck TableSplit::CheckCovers(bool pays) const {
    if (pays && Bill_HasOnlyIncluded(Table)) return CoversCheck::MoveThem;
    if (Part.Covers || !Table.Covers) return CoversCheck::Fine;
    // The last guest pays the bread, too. The first of several leaves the others their places, and nobody takes along
    // covers that cost more than what he had: they are the meals of those who stay.
    const bool isFirst = Counter == 1 && Table.Covers > 1;
    const bool othersStay = Table.RunningTotal > (isFirst ? 0 : Part.RunningTotal);
    const bool hasLines = AnyRow(Table, LineRows + RowTypes{RowType::OpenCombo});
    return hasLines || othersStay ? CoversCheck::Ask : CoversCheck::MoveThem;
}

TableSplit::Parting TableSplit::Apart(bool pays) const {
    Parting both{Part, Table};
    Track_ClearMarks(both.Part);
    Track_ClearMarks(both.Rest);
    ShareCourses(both.Part, both.Rest);
    TableScreen_FlagPaidPortions(both.Rest, both.Part);
    Promotions_Divide(both.Part, both.Rest);
    ShareSavings(both.Part, both.Rest);
    // Whoever moves leaves them here: at the other table they would take the room of what is taken back there.
    if (pays || Track_HasNoSaleRows(both.Rest))
        MoveLogs(both.Part, both.Rest);
    else
        MoveLogs(both.Rest, both.Part);
    both.Part.OpenDate = both.Part.StampDate = Date_TodayYYMMDD();
    both.Part.OpenTime = both.Part.StampTime = NewOpeningTime(Table);
    both.Part.Terminal = Setup().PosNumber;
    return both;
}

void TableSplit::KeepEarned(TrackRecord& part) const {
    TrackRecord rest = Table;
    Promotions_KeepApart(part, rest);
    if (Table.KeepBill) Promotions_End(part);
}

TrackRecord TableSplit::PartToPay() const {
    TrackRecord part = Part;
    KeepEarned(part);
    Promotions_GiveUnseen(part);
    return part;
}

void TableSplit::Enter(const std::function<void()>& key) {
    const TrackRecord before = Part;
    KeepEarned(Part);
    key();
    for (TrackRow& row : Rows(Part)) { // it may still go back to the others
        const int there = row.WorkIndex == AddedHere ? -1 : Track_FindRowId(before, row.WorkIndex);
        row.Locked = there >= 0 && before.Row[there].Locked;
    }
}

void TableSplit::Parted(const TrackRecord& rest) {
    Table = rest;
    Table.ViewTop = 0;
    ++Counter;
    BeginPart();
}

// What a promotion takes off the total is shared by who pays which lines.
bool Track_IsDiscountedAsWhole(TrackRecord bill) {
    // Who pays apart has his share of the service, also behind a subtotal.
    DropRows(bill, [](const TrackRow& row) {
        return Row_IsKindCharge(row) || (Is(row, RowType::Promotion) && row.Promo == PromoKind::Total);
    });
    return !Track_NoSubtotalDiscount(bill);
}

bool Track_EverySeatHasCover(const TrackRecord& bill) {
    uint64_t seats = 0;
    for (const TrackRow& row : Rows(bill)) seats |= uint64_t{1} << row.Seat;
    return bill.RowCount && Is(bill.Row[0], RowType::Covers) && std::popcount(seats >> 1) == bill.Row[0].Quantity;
}
