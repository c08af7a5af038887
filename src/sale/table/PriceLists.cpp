/*
 * Finds the price list a bill is sold by and lends it to the till. Choose asks in a fixed order:
 * the kind's own list, the hour, the range of the table, the automatic menu; if none has one, the
 * till's usual list holds. Use then lends the result or takes a loan back. Begin does so at once,
 * while Follow and FollowHour first check whether the till may change by itself, and
 * PriceList_Choose puts a list picked by key above them. Lists count from 0 here, but from 1 in
 * the records of kinds and menus, where 0 means none.
 */
#include "sale/table/PriceLists.h"

#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/records/Menus.h"
#include "data/records/TimeRanges.h"
#include "data/records/Waiters.h"
#include "data/system/SystemData.h"
#include "sale/screen/SaleStatus.h"
#include "sale/table/MenuSets.h"

#include <optional>

namespace {

using PriceList = std::optional<uint8_t>;

// Answers the size of the list if no range fits, so callers have to compare before they use it. If
// the ranges in use are 1 to 20 and 50 to 60, table 55 gives 1 and table 30 the size. A range that
// begins at 0 is unused.
int RangeOf(std::span<const NumberRange> ranges, uint16_t table) {
    const auto holds = [&](const NumberRange& range) { return range.From != 0 && range.Holds(table); };
    return static_cast<int>(std::ranges::find_if(ranges, holds) - ranges.begin());
}

// A counter sale that has a number of its own keeps the counter's hours, unless its kind has some.
uint8_t KindOfHours(const TrackRecord& bill) {
    const auto isOn = [](const TimeSlot& slot) { return slot.On != 0; };
    CTimeRangeCursor own;
    // Records of hours are numbered one above the kind, so kind 0 has record 1. A record whose
    // slots are all off counts as none.
    const bool hasOwn = own.Read(bill.Kind + 1) && std::ranges::any_of(own.Record.Slots, isOn);
    return bill.Kind == HotelKind && !hasOwn ? 0 : bill.Kind;
}

PriceList OfHour(const TrackRecord& bill) {
    const uint8_t kind = KindOfHours(bill);
    CTimeRangeCursor times;
    if (!times.Read(kind + 1)) return {};
    const int now = Time_NowHHMM(), weekday = Date_TodayWeekDay();
    const auto slot =
        std::ranges::find_if(times.Record.Slots, [&](const TimeSlot& s) { return s.Holds(weekday, now); });
    if (slot == std::end(times.Record.Slots)) return {};
    // Ranges are looked up only in the hours of the bill's own kind. A sale that borrows the
    // counter's hours passes -1, for no range.
    const bool isTable = IsTableBill(bill) && kind == bill.Kind;
    const int list = slot->PriceList(isTable ? RangeOf(times.Record.TableRanges, TableNumberOf(bill)) : -1);
    return list < TimeSlot::NoPriceList ? PriceList(static_cast<uint8_t>(list)) : PriceList();
}

struct Choice {
    PriceList List{}; // nothing: the one that holds without a bill
    bool IsOfHour = false;
};

// The position of the range is itself the list: a table in the third range sells by list 2.
PriceList OfRange(const TrackSetupRecord& kind, uint16_t table) {
    if (!kind.PriceListByRange) return {};
    const int range = RangeOf(kind.TableRanges, table);
    return range < std::ssize(kind.TableRanges) ? PriceList(static_cast<uint8_t>(range)) : PriceList();
}

// Menu 0 is no menu and isn't read. A menu with 3 as its price list gives list 2.
PriceList OfMenu(uint16_t number) {
    CMenuCursor menu;
    const bool isThere = number && menu.Read(number) && menu.Record.Enabled;
    return isThere && menu.Record.PriceList ? PriceList(menu.Record.PriceList - 1) : PriceList();
}

// A kind's own list holds at any hour.
Choice Choose(const TrackRecord& bill) {
    // Away from a table an empty setup stands in, which leaves the hour alone to decide.
    const TrackSetupRecord kind = IsTableBill(bill) ? TrackSetup_Of(bill.Kind).Record : TrackSetupRecord{};
    if (kind.PriceList) return {kind.PriceList - 1};
    if (const PriceList hour = OfHour(bill)) return {hour, true};
    const PriceList range = OfRange(kind, TableNumberOf(bill));
    return {range ? range : OfMenu(kind.AutoMenu)};
}

void Use(const TrackRecord& bill, PriceList list) {
    // Kept so that the screen is redrawn only if the loan really changed the level.
    const uint8_t before = SystemData.PriceLevel;
    if (list)
        PriceList_Lend(*list, IsTableBill(bill) ? PriceListFor::Table : PriceListFor::Hour);
    else
        PriceList_TakeBack();
    if (SystemData.PriceLevel != before) SaleStatus::ShowPriceList();
}

// The list of the waiter's menu, or the till's active one if he can't be read or his menu has
// none.
uint8_t UsualList(uint16_t waiter) {
    CWaiterCursor seller;
    const uint8_t menu = seller.Read(waiter) ? MenuSet_Of(seller) : uint8_t{0};
    return OfMenu(menu).value_or(SystemData_Get().ActivePriceList);
}

} // namespace

uint8_t PriceList_Of(const TrackRecord& bill, uint16_t waiter) {
    const PriceList own = Choose(bill).List;
    return own ? *own : UsualList(waiter);
}

void PriceList_Begin(const TrackRecord& bill) { Use(bill, Choose(bill).List); }

void PriceList_Follow(const TrackRecord& bill) {
    const Choice choice = Choose(bill);
    // With nothing lent and no list of the hour, the till is left alone. If something is lent, an
    // empty choice takes it back.
    if (PriceList_IsLent() || choice.IsOfHour) Use(bill, choice.List);
}

void PriceList_FollowHour(const TrackRecord& bill) {
    // Once a row is sold or a table is pending, a new hour no longer changes the prices of this
    // bill.
    const bool mayChange = bill.RowCount == 0 && !SystemData.PendingTable;
    if (mayChange && !PriceList_IsLentTo(PriceListFor::Customer)) PriceList_Follow(bill);
}

// It holds until another one is chosen, but for this customer only where the hour or his table has its own. The usual
// one after another, or for the next customer, means to sell as before: by that of the hour or the table.
bool PriceList_Choose(const TrackRecord& bill, uint8_t list) {
    const Choice own = Choose(bill);
    const bool isChosen = PriceList_IsLentTo(PriceListFor::Customer);
    const bool isForOne = own.List || isChosen || PriceList_IsLentTo(PriceListFor::Table); // whose part has none
    const bool isUsual = list == UsualList(bill.CurrentOperator);
    // For one customer an unusual list skips this and is only lent below. All else becomes the
    // till's active list, and a refusal ends here with nothing lent.
    if ((!isForOne || isUsual) && !PriceList_SetActive(list)) return false;
    // Say the usual list is 0, the hour has 1 and the bill is empty. Key 2 is lent to the
    // customer; key 0 then finds it chosen and begins anew, which brings back list 1. With rows on
    // the bill and nothing chosen, key 0 is lent to the customer instead.
    if (isUsual && (isChosen || (own.IsOfHour && bill.RowCount == 0)))
        PriceList_Begin(bill);
    else if (isForOne)
        return PriceList_Lend(list, PriceListFor::Customer);
    return true;
}
