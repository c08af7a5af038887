// Lines that sell something: items and menus, and amounts keyed on a group.
#include "sale/order/LineDraft.h"

#include "bill/ItemPrices.h"
#include "bill/TimedItems.h"
#include "bill/VatTotals.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Groups.h"
#include "data/records/TrackSetups.h"
#include "data/system/FeatureLimits.h"
#include "data/system/SetupRecord.h"

#include <algorithm>

namespace {

// Stands for "no course of its own" and differs from 0: PlaceInCourse leaves such a line in the
// current course, while 0 is a course that the line moves to.
constexpr uint8_t NoCourse = 15;

// Unless the row has KeepsQuantity, a combo menu is held as one piece, whatever quantity was
// keyed. CopyItem and PriceOf both ask this, so that quantity and amount agree.
bool IsOneCombo(const LineDraft& line, const PluRecord& item) {
    return item.Type == PluType::ComboMenu && !line.Row.KeepsQuantity;
}

// When every course was called, what comes now starts without one.
bool LeaveCalledCourses(LineDraft& line) {
    if (!line.Bill.NewCourse || line.Replaces) return true;
    // The head without a course is needed only when the row before still stands in a numbered
    // course. False means that the head found no room, and Line_Item then gives up the line.
    if (line.At > 0 && line.Bill.Row[line.At - 1].Course > 0 && !line.Insert(line.At, CourseRow(0))) return false;
    line.Row.Course = 0;
    line.Bill.CurrentCourse = 0;
    return true;
}

void CopyItem(LineDraft& line, const PluRecord& item) {
    TrackRow& row = line.Row;
    row.Type = static_cast<RowType>(line.Entry.RowType);
    row.Item = line.Entry.Record;
    row.Quantity = IsOneCombo(line, item) ? 1 : line.Entry.Quantity;
    row.LinkGroup = line.Entry.LinkGroup;
    row.MenuPosition = line.Entry.MenuPosition;
    row.Attached = line.Entry.Attached;
    row.NoZeroPrice = item.NoZeroPrice;
    row.StockTracked = item.Stock != 0;
    row.OnScale = item.Balance != 0;
    row.Commission = item.Commission != 0;
    row.CreditMode = item.Dispencer;
    if (item.ShareOnBill) {
        row.Shared = 1;
        row.PortionsTaken = 1;
        row.Portions = static_cast<uint8_t>(row.Quantity);
    }
    // These two marks are only added to: a later item without them must not clear what an earlier
    // one set.
    line.Bill.HasStockItems |= row.StockTracked;
    line.Bill.EndOfMeal |= item.EndOfMeal;
    // Takes the quantity of the row and not the one keyed, so a combo keyed three times leaves 1
    // here.
    line.Entry.LastQuantity = row.Quantity;
}

// A price in the entry is for the whole line: with an own price of 250 and quantity 3, an entry
// price of 0 gives 750, and one of 600 stays 600. NoPrice gives 0 and marks the row as lacking its
// price if the item has an open one.
int64_t PriceOf(LineDraft& line, const PluRecord& item) {
    const RegEntry& entry = line.Entry;
    const int64_t own = item.Prices[line.PriceLevel];
    if (entry.Price == RegEntry::NoPrice) {
        line.Row.PriceMissing = item.OpenPrice;
        return 0;
    }
    // One combo takes its part of the price for all: 2400 keyed for 3 gives 800. The lower bound
    // of 1 keeps a quantity of 0 from dividing by zero.
    if (IsOneCombo(line, item)) return entry.Price ? entry.Price / std::max<uint16_t>(entry.Quantity, 1) : own;
    return entry.Price ? int64_t{entry.Price} : own * entry.Quantity;
}

// The price of a weighed or timed item comes later, from its weight or its end.
LineResult PriceItem(LineDraft& line, const PluRecord& item) {
    int64_t amount = PriceOf(line, item);
    if (item.Weight || item.Balance) {
        const int32_t typed = Reg_UnitPrice(line.Entry);
        if (typed) line.Row.Shared = 0; // its portions would stand where the price is kept
        if (!line.Row.Shared) line.Row.UnitPrice = typed ? typed : +item.Prices[line.PriceLevel];
    }
    if (item.Weight) {
        if (!SysMode_FeatureEnabled(Feature::WeighedItems)) return LineResult::ItemRefused;
        line.Row.Weighed = 1;
        amount = 0;
    }
    // A weighed line comes here with 0 and passes. A timed one is still tested with its price,
    // which is cleared only afterwards.
    if (Group_IsTooDear(item.GroupIndex, amount, line.Row.Quantity)) return LineResult::PriceTooHigh;
    if (item.TimerMode) {
        Track_StartTimer(line.Row);
        amount = 0;
    }
    return line.AddToTotal(amount) ? LineResult::Done : LineResult::PriceTooHigh;
}

// What the lines after this one are: parts of the menu that it opens, or items of their own.
LineResult OpenMenu(LineDraft& line, CPluCursor& item) {
    RegEntry& entry = line.Entry;
    switch (item.Record.Type) {
    case PluType::Menu:
        if (!item.Record.Links[0]) return LineResult::ItemRefused;
        line.Row.Type = RowType::Menu;
        Menu_SetPriceLevel(line.Row, line.PriceLevel);
        line.Bill.OrderDue = 1;
        // Type 0 lets Line_Item price the lines that follow. The other two kinds of menu set a
        // type here, and their parts then skip PriceItem.
        entry.ComponentType = 0;
        break;
    case PluType::ComboMenu:
        if (!SysMode_FeatureEnabled(Feature::ComboMenus) || !item.Record.Links[0]) return LineResult::ItemRefused;
        line.Row.Type = RowType::ComboMenu;
        line.Row.LinkGroup = line.Bill.NextLinkGroup;
        entry.ComponentType = static_cast<uint8_t>(RowType::ComboMenu);
        break;
    case PluType::Multiple: entry.ComponentType = static_cast<uint8_t>(RowType::PairItem); break;
    case PluType::DrinkCard: // settled when the bill is paid
        // PriceItem has already added the amount to the bill, so it is taken out of the total
        // before the row loses it.
        line.Bill.RunningTotal -= static_cast<int32_t>(line.Row.Amount);
        line.Row.Amount = 0;
        if (!line.Row.Shared) line.Row.UnitPrice = item.Record.Prices[0];
        break;
    default: break;
    }
    return LineResult::Done;
}

uint8_t CourseOf(const LineDraft& line, const PluRecord& item) {
    if (line.Entry.MenuPosition) return line.Entry.MenuCourse;
    if (line.Entry.Attached) return NoCourse; // a pair is served together
    CPluCursor department;
    // Without a department the line goes to course 0. A department that presets no course gives
    // NoCourse instead, and the line stays where the bill is.
    if (!department.Read(item.DeptIndex) || department.Record.Type != PluType::Department) return 0;
    return department.Record.PresetRound == NoLevelCourse ? NoCourse : department.Record.PresetRound;
}

// Puts the line into its course, which gets a head of its own when the line opens it.
bool PlaceInCourse(LineDraft& line, uint8_t course) {
    TrackRecord& bill = line.Bill;
    if (course == NoCourse) {
        line.Row.Course = bill.NewCourse ? 0 : bill.CurrentCourse;
        return true;
    }
    bill.CourseCount = std::max<uint8_t>(bill.CourseCount, course);
    line.Row.Course = course;
    if (course == bill.CurrentCourse) return true;

    bill.CurrentCourse = course;
    // A head at the end of the bill has no rows yet and would stay empty. If head 2 follows rows
    // of course 1 and the new item is for course 1, head 2 is dropped, the line takes its place,
    // and no second head 1 is needed.
    const int last = Track_LastSold(bill);
    if (last >= 0 && bill.Row[last].Type == RowType::Course) { // the course before got no rows
        DropRow(bill, last);
        line.At = last;
        if (last > 0 && bill.Row[last - 1].Course == course) return true;
    }
    return line.Insert(line.At, CourseRow(bill, course));
}

} // namespace

// The limit is for one piece: 1200 for 2 pieces is 600 each, too dear where 500 is the most. A
// quantity of 0, an unknown group or a limit of 0 refuses nothing.
bool Group_IsTooDear(uint16_t group, int64_t amount, uint16_t quantity) {
    CGroupCursor limits;
    return quantity && limits.Read(group) && limits.Record.MaxPrice && amount / quantity > limits.Record.MaxPrice;
}

LineResult Line_Item(LineDraft& line) {
    RegEntry& entry = line.Entry;
    CPluCursor item;
    if (entry.Record) {
        if (!item.Read(entry.Record)) return LineResult::ItemRefused;
        // A record whose name is blank counts as no item, even though it can be read.
        Stringx name = item.Name;
        name.Trim();
        if (name.IsEmpty()) return LineResult::ItemRefused;
    }
    const PluRecord& record = item.Record;
    if (!LeaveCalledCourses(line)) return LineResult::BillFull;
    CopyItem(line, record);

    if (entry.ComponentType == 0) {
        const LineResult priced = PriceItem(line, record);
        if (priced != LineResult::Done) return priced;
    }
    line.Row.VatCode =
        entry.MenuPosition ? Dish_VatCode(record, line.Request.PriceLevel) : Item_VatCode(record, line.PriceLevel);
    entry.Group = record.GroupIndex;
    entry.VatCode = line.Row.VatCode;

    // Must follow the pricing, since it may take the amount back, and come before LastAmount,
    // which has to hold what is left.
    const LineResult opened = OpenMenu(line, item);
    if (opened != LineResult::Done) return opened;
    entry.LastAmount = line.Row.Amount;

    const CTrackSetupCursor kind = TrackSetup_Of(line.Bill.Kind);
    line.Row.PrinterMask = kind.Record.DisabledPrinters;
    // Only printers that this kind of bill leaves enabled make an order due: mask 6 with 2
    // disabled leaves 4, but mask 2 leaves nothing to send.
    if (record.PrinterMask & ~kind.Record.DisabledPrinters) line.Bill.OrderDue = 1;

    const bool placed = line.Request.PlaceCourse && !line.Replaces && !line.Bill.NoChronology;
    if (placed && !PlaceInCourse(line, CourseOf(line, record))) return LineResult::BillFull;
    // Asked after the course is settled, because the row waits for that course.
    line.Row.OnHold = line.Waits();
    return LineResult::Done;
}

LineResult Line_Group(LineDraft& line) {
    RegEntry& entry = line.Entry;
    CGroupCursor group;
    if (!group.Read(entry.Record)) return LineResult::GroupNotFound;
    // Quantity 0 counts as one piece for the limit, yet the row keeps the 0. The entry's price is
    // the total of the line and is added without multiplying.
    const uint16_t pieces = std::max<uint16_t>(entry.Quantity, 1);
    if (Group_IsTooDear(entry.Record, entry.Price, pieces)) return LineResult::PriceTooHigh;

    line.Row.Item = entry.Record;
    line.Row.Quantity = entry.Quantity;
    line.Row.VatCode = group.Record.TaxFree ? NoVat : group.Record.TaxIndex;
    entry.Group = entry.Record;
    entry.VatCode = line.Row.VatCode;
    return line.AddToTotal(entry.Price) ? LineResult::Done : LineResult::PriceTooHigh;
}
