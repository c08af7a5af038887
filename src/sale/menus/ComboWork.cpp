/*
 * Keeps the choice of menu parts apart from the bill until it is merged. Read turns the
 * composition of a menu into Levels, and there is one place to fill for each level and portion. No
 * list says which are filled: IsFilled looks in Staging for a row with the same link group, menu
 * position and Parts. Prepare and TakeRows must therefore put these on new rows, and deleting a
 * row opens its place again.
 */
#include "sale/menus/ComboWork.h"

#include "bill/PortionMasks.h"
#include "bill/RowOrder.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/system/SetupRecord.h"
#include "sale/keypages/KeyLayerFill.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/WaiterRights.h"

namespace {

// What takes up a place in a level: a dish, or the row that keeps the place open.
constexpr RowTypes PartRows{RowType::Item, RowType::OpenCombo};

bool IsOfDisabledDepartment(const CPluCursor& item) {
    // Departments are read with the same cursor as items. One that cannot be read does not count
    // as disabled.
    CPluCursor department;
    return department.Read(item.Record.DeptIndex) && department.Record.Disabled;
}

int32_t SignedAmount(const TrackRow& row) {
    const auto amount = static_cast<int32_t>(row.Amount);
    return SubtractingRows(row) ? -amount : Is(row, RowType::Item) || AddingRows(row) ? amount : 0;
}

} // namespace

std::vector<ComboPortion> Combo_PortionsOf(const TrackRow& row, uint32_t parts) {
    std::vector<ComboPortion> portions;
    // One portion per set bit, lowest first: 0b101 gives 0b001 and 0b100. A row without bits
    // counts as a single portion with part 1.
    for (; parts; parts &= parts - 1) portions.push_back({row.LinkGroup, parts & -parts});
    if (portions.empty()) portions.push_back({row.LinkGroup, 1});
    return portions;
}

ComboWork::ComboWork(const TrackRecord& bill, std::vector<ComboPortion> portions) : Portions(std::move(portions)) {
    Staging.CurrentOperator = bill.CurrentOperator;
    Track_New(Staging);
    Staging.Number = bill.Number;
    Staging.Kind = bill.Kind;
    Staging.LinkedTrack = FirstCounterNumber; // no bill's: what is held for it is let go without touching theirs
    Staging.KeepsPlaces = bill.KeepsPlaces;
    Staging.Training = bill.Training;
    Staging.SplitCounter = bill.SplitCounter;
    Staging.HoldFrom = bill.HoldFrom;
    Staging.CurrentCourse = bill.NewCourse ? 0 : bill.CurrentCourse;
    Staging.CurrentWaiterSlot = bill.CurrentWaiterSlot;
    Reg_ResetEntry(Entry);
}

bool ComboWork::Read(uint16_t number, int32_t amount, uint8_t onlyLevel) {
    CPluCursor menu, item;
    if (!menu.Read(number)) return false;
    Item = number;
    Name = menu.Name;
    PriceText = Stringx("|E", {amount});
    Levels.clear();
    uint8_t place = 0;
    for (const MenuLevel& stored : Composition_Read(menu).Levels) {
        // Places count from 1 and keep their number when one level is read alone; 0 reads them
        // all.
        if (++place != onlyLevel && onlyLevel) continue;
        // An automatic level gets no choices, as Next leaves it open without asking. Read alone,
        // it is there to be asked for and has to offer them. A disabled department hides its items
        // only when the whole menu is read.
        ComboLevel& level = Levels.emplace_back(
            ComboLevel{place, stored.Record, stored.Name, stored.Course, stored.Automatic && !onlyLevel});
        for (const Component& part : stored.Parts) {
            const bool isSold = !level.Automatic && item.Read(part.Item) && !item.Record.Disabled;
            if (isSold && (onlyLevel || !IsOfDisabledDepartment(item))) level.Choices.push_back(KeyLayer_Item(item));
        }
    }
    return !Levels.empty();
}

bool ComboWork::BuildLevels(uint16_t menu, int32_t amount) { return Read(menu, amount, 0); }
bool ComboWork::BuildLevel(uint16_t menu, uint8_t level, int32_t amount) { return level && Read(menu, amount, level); }

bool ComboWork::IsFilled(const ComboLevel& level, const ComboPortion& portion) const {
    return AnyRow(Staging, [&](const TrackRow& row) {
        return PartRows(row) && row.MenuPosition == level.Number && row.LinkGroup == portion.LinkGroup &&
               row.Parts == portion.Parts;
    });
}

// Goes level by level, so the first level is settled for every portion before the second is asked
// for. Automatic levels are left open on the way, which adds rows to Staging. The turn points into
// Levels.
std::optional<ComboWork::Turn> ComboWork::Next() {
    for (const ComboLevel& level : Levels) {
        for (int portion = 0; portion < std::ssize(Portions); ++portion) {
            if (IsFilled(level, Portions[portion])) continue;
            if (!level.Automatic) return Turn{&level, portion};
            LeaveOpen({&level, portion});
        }
    }
    return {};
}

int ComboWork::PortionsOpen(const Turn& turn) const {
    const auto isOpen = [&](const ComboPortion& portion) { return !IsFilled(*turn.Level, portion); };
    return static_cast<int>(std::ranges::count_if(Portions, isOpen));
}

void ComboWork::Prepare(const Turn& turn) {
    Reg_ResetEntry(Entry);
    Entry.LinkGroup = Portions[turn.Portion].LinkGroup;
    Entry.MenuPosition = turn.Level->Number;
    Entry.MenuCourse = turn.Level->Course;
    Entry.Attached = 1;
}

void ComboWork::TakeRows(const Turn& turn) {
    for (TrackRow& row : Rows(Staging)) {
        // Parts of 0 tells rows just added from those of earlier portions.
        if (PartRows(row) && row.LinkGroup && row.Parts == 0) row.Parts = Portions[turn.Portion].Parts;
    }
    JoinFollowers();
}

void ComboWork::JoinFollowers() {
    // Attached rows belong to the nearest part above them. Any that stand before the first part
    // are left alone.
    const TrackRow* head = nullptr;
    for (TrackRow& row : Rows(Staging)) {
        if (PartRows(row)) head = &row;
        if (AttachedRows(row) && head) Row_JoinItem(row, *head);
    }
}

bool ComboWork::LeaveOpen(const Turn& turn) {
    Prepare(turn);
    // The entry names the menu itself, and its price field carries the record of the level instead
    // of an amount.
    Entry.Record = Item;
    Entry.Price = turn.Level->Record;
    uint16_t at = 0;
    const LineRequest request{.Kind = LineKind::AttachedAmount, .WaiterSlot = Staging.CurrentWaiterSlot};
    if (!LineAdded(Order_AddLine(Staging, Entry, request, &at))) return false;
    if (Setup().PresetLevelCourse && turn.Level->Course != CPluCursor::NoCourse)
        Staging.Row[at].Course = turn.Level->Course;
    TakeRows(turn);
    return true;
}

void ComboWork::DropMarked() {
    const int first = Track_FirstMarkedRow(Staging);
    // If the first marked row is an open place, nothing is dropped: the marks are just cleared.
    if (first >= 0 && !Is(Staging.Row[first], RowType::OpenCombo)) {
        // Stock is booked back while the rows can still be read.
        for (const TrackRow& row : Rows(Staging))
            if (row.Marked && row.StockTracked) StockControl_Book(Staging, row.Item, -row.Quantity);
        DropRows(Staging, [](const TrackRow& row) { return row.Marked; });
    }
    Track_ClearMarks(Staging);
    Track_CompactInfoTexts(Staging);
    Track_Recompute(Staging);
}

// MergeInto copies the texts without checking their room, so a choice has to pass this first.
bool ComboWork::Fits(const TrackRecord& bill) const {
    return bill.RowCount + Staging.RowCount <= JoinedRows &&
           bill.ExtraRecordCount + Staging.ExtraRecordCount <= TextRoom;
}

// The cooks get the head of a menu again with its new parts: alone, while they wait for their course or others make
// them, it would be another menu. One that includes them costs no more for them.
void ComboWork::ChargeMenus(TrackRecord& bill) const {
    for (TrackRow& menu : Rows(bill)) {
        if (!Is(menu, RowType::ComboMenu) ||
            std::ranges::count(Portions, menu.LinkGroup, &ComboPortion::LinkGroup) == 0)
            continue;
        // A portion whose row has no Parts counts as part 1 too, so head and dishes agree.
        if (menu.Parts == 0) menu.Parts = 1;
        uint32_t cooks = 0; // who make something for it now
        int64_t parts = 0;
        for (const TrackRow& row : Rows(Staging)) {
            if (row.LinkGroup != menu.LinkGroup) continue;
            parts += SignedAmount(row);
            CPluCursor dish;
            // Dishes that are held back or wait for their course add no cook, so the head is not
            // sent again on their account.
            const bool isMadeNow = Is(row, RowType::Item) && !Waits && !Track_CourseWaits(bill, row.Course);
            if (isMadeNow && dish.Read(row.Item)) cooks |= Item_Cooks(bill, dish.Record);
        }
        // With PrinterMask 0b110 and cooks 0b010, the mask becomes 0b100 and the head counts as
        // not sent. Cooks outside the mask change nothing.
        if (menu.Sent && menu.PrinterMask & cooks) {
            menu.PrinterMask &= ~cooks;
            menu.Sent = 0;
        }
        // The parts carry their own amounts, so the head gives them up: 2500 with parts of 300
        // becomes 2200, and the sum stays 2500. Parts that come to less than zero leave the head
        // as it is.
        if (Menu_IncludesItems(menu)) menu.Amount = RowAmount(menu.Amount - std::max<int64_t>(parts, 0));
    }
}

bool ComboWork::HasSupplement(const TrackRow& part) const {
    return AnyRow(Staging, [&](const TrackRow& row) {
        return row.LinkGroup == part.LinkGroup && row.MenuPosition == part.MenuPosition && row.Parts == part.Parts &&
               SignedAmount(row) > 0;
    });
}

// A supplement is given away with its menu by who may do so; others sell it.
void ComboWork::MergeInto(TrackRecord& bill) const {
    const bool mayGive = May(CurrentWaiter(bill), Right::Offer);
    ChargeMenus(bill);
    for (TrackRow row : Rows(Staging)) {
        const auto isSameHead = [&](const TrackRow& old) {
            return Is(old, RowType::Course) && old.Course == row.Course;
        };
        const bool hasHead = AnyRow(bill, isSameHead);
        // Looked up again for each row, since the one before may have lengthened the bill.
        const int at = Track_LastSold(bill) + 1;
        // No second head is needed when the row it would follow is already in that course.
        if (Is(row, RowType::Course) && at > 0 && bill.Row[at - 1].Course == row.Course) continue;
        if (hasHead && !Is(row, RowType::OpenCombo)) row.OnHold = Track_CourseWaits(bill, row.Course);
        if (Waits && !(RowTypes{RowType::OpenCombo, RowType::Course})(row)) row.OnHold = 1;
        // Item of an info row is an index into the texts. Those of Staging go behind the bill's,
        // so with 4 on the bill, index 1 becomes 5. The bill's count must therefore not be raised
        // before the loop is done.
        if (Is(row, RowType::Info)) row.Item += bill.ExtraRecordCount;
        bool givesMore = false;
        if (const int head = Track_MenuOfLink(bill, row.LinkGroup); head >= 0) {
            const TrackRow& menu = bill.Row[head];
            givesMore = Row_IsGift(bill, menu) && !Menu_IncludesItems(menu) && HasSupplement(row);
            // A part follows its menu here, except a supplement to a gift that this waiter may not
            // give away.
            row.SecondTotal = menu.SecondTotal && (mayGive || !givesMore);
            row.Seat = menu.Seat;
        }
        row.Marked = 0;
        const bool fits = InsertRows(bill, at, {&row, 1});
        // Row[at] is the new row only if the insertion went through.
        if (fits && givesMore && mayGive) Track_TakeOverGift(bill, bill.Row[at]);
    }
    std::copy_n(Staging.Texts, Staging.ExtraRecordCount, bill.Texts + bill.ExtraRecordCount);
    bill.ExtraRecordCount = bill.ExtraRecordCount + Staging.ExtraRecordCount;
    bill.OrderDue |= Staging.OrderDue;
    bill.HasStockItems |= Staging.HasStockItems;
    bill.EndOfMeal |= Staging.EndOfMeal;
    bill.Changed = 1;
    bill.KeepBill = 0;
    Track_ClearMarks(bill);
    Track_RegroupBehindMenu(bill);
}
