/*
 * Turns a request into one row of the bill: the request's kind picks a form, whose builder fills
 * the row of a LineDraft or refuses it. An accepted row is then inserted or put over the old one,
 * logged, and the totals are made again. The builders share the draft's At and Replaces, and those
 * that change an item call LinkToItem before they look at the rows above At. Amounts go through
 * SetAmount, AddToTotal or TakeFromTotal, which keep them in range. The caller's bill and entry
 * are assigned from the draft only after the last possible refusal.
 */
#include "sale/order/OrderLine.h"

#include "bill/Chronology.h"
#include "bill/RowOrder.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluRecord.h"
#include "data/system/SetupRecord.h"
#include "sale/order/LineDraft.h"
#include "sale/screen/WaiterRights.h"

#include <iterator>

namespace {

struct LineForm {
    LineKind Kind;
    RowType Type;
    LineBuilder Build;
};

// The type is where the row starts, and a builder may change it: a modifier begins as
// ItemSurcharge and may end as a discount. Kinds can share a builder, as the three payments do. A
// kind without a form is refused.
constexpr LineForm Forms[] = {
    {LineKind::Item, RowType::Item, Line_Item},
    {LineKind::Menu, RowType::Item, Line_Item},
    {LineKind::Group, RowType::Department, Line_Group},
    {LineKind::Payment, RowType::Payment, Line_Payment},
    {LineKind::MealVoucher, RowType::Payment, Line_Payment},
    {LineKind::DefaultPayment, RowType::Payment, Line_Payment},
    {LineKind::Modifier, RowType::ItemSurcharge, Line_Modifier},
    {LineKind::Condiment, RowType::Addition, Line_Condiment},
    {LineKind::CookingInstruction, RowType::Instruction, Line_Instruction},
    {LineKind::Promotion, RowType::Promotion, Line_Promotion},
    {LineKind::Subtotal, RowType::Subtotal, Line_Subtotal},
    {LineKind::PercentDiscount, RowType::PercentDiscount, Line_PercentDiscount},
    {LineKind::FixedDiscount, RowType::FixedDiscount, Line_FixedDiscount},
    {LineKind::PercentSurcharge, RowType::PercentSurcharge, Line_PercentSurcharge},
    {LineKind::FixedSurcharge, RowType::FixedSurcharge, Line_FixedSurcharge},
    {LineKind::Covers, RowType::Covers, Line_Covers},
    {LineKind::TotalAdjustment, RowType::FixedSurcharge, Line_TotalAdjustment},
    {LineKind::CourseLevel, RowType::Course, Line_Course},
    {LineKind::DayMenu, RowType::DayMenu, Line_DayMenu},
    {LineKind::InfoLine, RowType::Info, Line_Info},
    {LineKind::AttachedAmount, RowType::OpenCombo, Line_AttachedAmount},
    {LineKind::Empty, RowType::None, Line_Empty},
};

bool HasRoom(TrackRecord& bill, const LineRequest& request, RowType type) {
    if (bill.RowCount < JoinedRows) return true;
    // Grouping may change the number of rows, so it is read again below. A request that keeps room
    // then stops at JoinedRows, while a payment may go on up to RowRoom.
    if (!bill.PaysByParts) Track_GroupRowsByCourse(bill); // a share stays behind all that it is a share of
    return bill.RowCount < (request.KeepRoom && type != RowType::Payment ? JoinedRows : RowRoom);
}

TrackRow NewRow(const LineDraft& line, RowType type) {
    TrackRow row{};
    row.Type = type;
    // Only the type is set when Row_NamesGiver is asked, so the answer can rest on nothing else in
    // the row.
    const bool isOfOwner = Setup().ReportToOwner & 1 && !Row_NamesGiver(row);
    row.VatCode = line.PriceLevel; // until the line knows its VAT
    row.WaiterSlot = isOfOwner ? 0 : line.Request.WaiterSlot;
    row.KeepsQuantity = line.Entry.KeepsQuantity;
    row.Sent = line.Bill.NoChronology;
    row.Seat = line.Bill.SplitCounter;
    row.Course = line.Bill.CurrentCourse;
    row.LastCourse = line.Bill.ToLastCourse;
    return row;
}

// As if the line were given away by whoever adds to it.
bool AddsToGift(const LineDraft& line) {
    const bool isAddition = (CondimentRows + ModifierRows)(line.Row) && AddingRows(line.Row) && line.Row.Amount != 0;
    return isAddition && Row_IsGift(line.Bill, line.Row);
}

bool Place(LineDraft& line) {
    const TrackRow* before = line.At > 0 ? &line.Bill.Row[line.At - 1] : nullptr;
    // An attached row follows the one above it in course and, unless that seat has paid, in seat.
    // At the top of the bill there is none to follow, and the row keeps what NewRow gave it.
    const bool isOfLine = before && AttachedRows(line.Row) && !Row_IsForBill(line.Row);
    if (isOfLine && !IsSeatPaid(line.Bill, *before)) line.Row.Seat = before->Seat; // whoever orders by now
    if (isOfLine) line.Row.Course = before->Course; // or it would go to a dish of the current one
    if (!line.Replaces) return InsertRows(line.Bill, line.At, {&line.Row, 1});
    TrackRow& old = line.Bill.Row[line.At];
    // The old row is about to be overwritten, so a discount that replaces a discount must carry
    // this mark over.
    if (DiscountRows(old) && DiscountRows(line.Row)) line.Row.OnPreBill = old.OnPreBill;
    old = line.Row;
    return true;
}

// Gives the place of the new row after the totals are made, which may order the rows anew.
uint16_t Finish(LineDraft& line) {
    TrackRecord& bill = line.Bill;
    TrackRow& row = bill.Row[line.At];
    // Marks the row so that it can be found again when Track_Recompute has moved it; At may be
    // wrong by then. If no marked row of its type is left, the caller gets AtEnd.
    row.Fresh = 1;
    if (bill.ServiceMode == BillOffer::Self) row.SecondTotal = 1;
    Chrono(bill, ChronoCode::RowAdded, row);

    Track_Recompute(bill);
    if (bill.ServiceMode == BillOffer::Whole) Track_SumRunningTotal(bill);
    bill.PrintFailed = 0;
    bill.Voided = 0;
    constexpr RowTypes noNews{RowType::Subtotal, RowType::Payment}; // the guest owes what he was told
    if (!noNews(line.Row)) bill.KeepBill = 0;
    bill.Changed = 1;

    // Payments that a document has added are marked, too.
    const int at = FindRowBack(bill, [&](const TrackRow& r) { return r.Fresh && Is(r, line.Row.Type); });
    if (at < 0) return LineRequest::AtEnd;
    bill.Row[at].Fresh = 0;
    return static_cast<uint16_t>(at);
}

} // namespace

LineResult Order_AddLine(TrackRecord& bill, RegEntry& entry, const LineRequest& request, uint16_t* newRow) {
    if (newRow) *newRow = LineRequest::AtEnd;
    const auto form =
        std::find_if(std::begin(Forms), std::end(Forms), [&](const LineForm& f) { return f.Kind == request.Kind; });
    if (form == std::end(Forms)) return LineResult::ValueRefused;

    LineDraft line{request, bill, entry};
    line.PriceLevel = entry.MenuPosition ? SupplementLevel : request.PriceLevel;
    line.Replaces = request.Row != LineRequest::AtEnd;
    // Room is made before At is taken from RowCount, since grouping may change that number.
    if (!line.Replaces && !HasRoom(line.Bill, request, form->Type)) return LineResult::BillFull;
    line.At = line.Replaces ? request.Row : line.Bill.RowCount;
    if (line.Replaces && line.At >= line.Bill.RowCount) return LineResult::ValueRefused;
    line.Row = NewRow(line, form->Type);

    const LineResult result = form->Build(line);
    if (!LineAdded(result)) return result;
    const bool addsToGift = AddsToGift(line);
    if (addsToGift && !May(CurrentWaiter(line.Bill), Right::Offer)) return LineResult::GiftRefused;
    // Copied before Place writes over it: Track_TellLowerCharge compares the old row with the new
    // one.
    const TrackRow replaced = line.Replaces ? line.Bill.Row[line.At] : TrackRow{};
    if (!Place(line)) return LineResult::BillFull;

    const uint16_t at = Finish(line);
    if (line.Replaces && at != LineRequest::AtEnd) // now a percentage has its amount
        Track_TellLowerCharge(line.Bill, replaced, line.Bill.Row[at]);
    if (const int item = Track_FindTypeBackward(line.Bill, RowType::Item, at); addsToGift && item >= 0)
        Track_TakeOverGift(line.Bill, line.Bill.Row[Track_PricedRow(line.Bill, item)]);
    if (newRow) *newRow = at;
    bill = line.Bill;
    entry = line.Entry;
    return result;
}

LineResult Order_AddLine(TrackRecord& bill, const LineOrder& line, const LineRequest& request, uint16_t* newRow) {
    // This entry lives only for the call, so what a builder writes back into it does not reach the
    // caller.
    RegEntry entry;
    static_cast<LineOrder&>(entry) = line;
    return Order_AddLine(bill, entry, request, newRow);
}

bool LineDraft::Insert(int at, const TrackRow& row) {
    if (!InsertRows(Bill, at, {&row, 1})) return false;
    // A row put in at or above At pushes the draft's place down: with At 5, an insertion at 3
    // makes it 6, and one at 6 leaves it.
    if (at <= At) ++At;
    return true;
}

bool LineDraft::SetAmount(int64_t amount) {
    // Checked before the cast and before either total function moves the total, so a refusal
    // leaves row and total alone.
    if (amount < 0 || amount > MostAmount) return false;
    Row.Amount = static_cast<uint32_t>(amount);
    return true;
}

bool LineDraft::AddToTotal(int64_t amount) {
    if (!SetAmount(amount)) return false;
    Bill.RunningTotal += static_cast<int32_t>(amount);
    return true;
}

bool LineDraft::TakeFromTotal(int64_t amount) {
    if (!SetAmount(amount)) return false;
    Bill.RunningTotal -= static_cast<int32_t>(amount);
    return true;
}

// A new row goes right behind the last one sold, a replacing row stays where it is. It waits if
// the course of the row above waits; with no row above, the current course decides.
void LineDraft::LinkToItem() {
    if (!Replaces) At = Track_LastSold(Bill) + 1;
    Row.LinkGroup = Entry.LinkGroup;
    Row.MenuPosition = Entry.MenuPosition;
    Row.Attached = 1;
    Row.OnHold = At ? Track_CourseWaits(Bill, Bill.Row[At - 1].Course) : Waits();
}

bool LineDraft::Waits() const { return Track_CourseWaits(Bill, Bill.CurrentCourse); }

// Walks up from the given row to the item it belongs to. A row that subtracts 20, one that adds 50
// and an item of 800 give 830. An attached item is added too, but the walk goes on to the one
// above it. Rows with SecondTotal add nothing, yet an unattached one still ends the walk. A
// negative index gives 0.
int32_t Track_LastLineAmount(const TrackRecord& bill, int at) {
    constexpr RowTypes sold = ItemRows + RowTypes{RowType::Department};
    int32_t sum = 0;
    for (; at >= 0; --at) {
        const TrackRow& row = bill.Row[at];
        const auto amount = static_cast<int32_t>(row.Amount);
        if (row.Type == RowType::Subtotal) return amount;
        if (row.Type == RowType::Course) return sum;
        const bool counts = !row.SecondTotal;
        if (sold(row)) {
            if (counts) sum += amount;
            if (!row.Attached) return sum;
        } else if (counts && !AdjustmentRows(row)) {
            if (AddingRows(row)) sum += amount;
            if (SubtractingRows(row)) sum -= amount;
        }
    }
    return sum;
}
