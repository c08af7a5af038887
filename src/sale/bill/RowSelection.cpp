/*
 * Finds out which rows belong to a touched one and marks them, and answers some questions about a
 * bill and its customer. Track_MarkRow turns the row on the screen into a row of the bill by way
 * of ViewTop, has TouchedUnit collect the row numbers, and marks or unmarks those. What was
 * touched within a menu or pair is kept in the Chosen fields, from which Track_MarkDishOfPair
 * later finds the single dish. Marking a seat and repeating the last item go through Track_MarkRow
 * too.
 */
#include "sale/bill/RowSelection.h"

#include "customers/accounts/AccountDesk.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Customers.h"
#include "data/records/Groups.h"
#include "data/records/Payments.h"
#include "data/records/Promotions.h"
#include "data/system/Dictionary.h"
#include "gui/screen/Ask.h"
#include "sale/screen/RegEntry.h"
#include "sale/screen/SaleMessages.h"

namespace {

bool IsBillPromotion(const TrackRow& row) { return Is(row, RowType::Promotion) && row.Item > BillItem::First; }

bool IsAutomatic(const TrackRow& row) {
    CPromotionCursor promotion;
    // The type is tested first, so records are read for promotions only.
    return Is(row, RowType::Promotion) && promotion.Read(row.Item) && promotion.Record.Automatic;
}

// The rows that are marked together with the touched one.
class TouchedUnit {
public:
    TouchedUnit(const TrackRecord& bill, int row, MarkUnit unit, bool marks)
        : Bill(bill), Touched(bill.Row[row]), Whole(unit == MarkUnit::Menu), Marks(marks) {
        // A dish of a set menu can be marked by itself, so its menu counts only when the whole is
        // wanted, the menu row was touched, or marks are taken away.
        const uint32_t menu = !Marks || Whole || Is(Touched, RowType::Menu) ? MenuNumber(Touched) : 0;
        // A linked row that isn't itself a part stands for its whole group.
        if (Touched.LinkGroup && (Whole || Touched.MenuPosition == 0)) {
            TakeAll([&](const TrackRow& other) { return other.LinkGroup == Touched.LinkGroup; });
        } else if (menu) {
            TakeAll([menu, isTaken = false](const TrackRow& other) mutable { // with what changes its price
                // Attached rows go along only directly behind a row that was taken; the first
                // other row ends that.
                const bool goesAlong = isTaken && AttachedRows(other) && !IsBillPromotion(other);
                return isTaken = goesAlong || MenuNumber(other) == menu;
            });
        } else if (TakeBackward(row)) {
            TakeForward(row + 1);
        }
    }

    std::vector<int> Rows;

private:
    template<class P> void TakeAll(P belongs) {
        for (int i = 0; i < Bill.RowCount; ++i) {
            if (!Is(Bill.Row[i], RowType::Course) && belongs(Bill.Row[i])) Rows.push_back(i);
        }
    }

    // Up to the item that the row belongs to. A promotion on the whole bill belongs to none.
    bool TakeBackward(int row) {
        for (; row >= 0; --row) {
            // Holds for the touched row too: touching such a promotion marks nothing. Taking its
            // mark away still works.
            if (Marks && IsBillPromotion(Bill.Row[row])) return false;
            Rows.push_back(row);
            if (!BelongsToRowBefore(Bill.Row[row])) break;
        }
        return true;
    }

    void TakeForward(int row) {
        constexpr RowTypes ends{RowType::Subtotal, RowType::Department, RowType::Payment, RowType::Covers,
                                RowType::Course};
        // Rows.back() is where the way back ended. It exists, because TakeBackward has put in at
        // least the touched row when it gives true.
        const bool hasItem = IsItem(Bill.Row[Rows.back()]); // what is taken off a pair stands before its dishes
        for (; row < Bill.RowCount; ++row) {
            const TrackRow& next = Bill.Row[row];
            // The next item ends the unit, unless it is linked to the touched one.
            if (ends(next) || IsBillPromotion(next) || (IsItem(next) && !(hasItem && IsLinked(next)))) break;
            Rows.push_back(row);
        }
    }

    bool BelongsToRowBefore(const TrackRow& row) const {
        constexpr RowTypes always =
            CondimentRows + ModifierRows +
            RowTypes{RowType::None, RowType::Info, RowType::Instruction, RowType::Document, RowType::FixedText};
        if (always(row) || (Whole && AdjustmentRows(row))) return true;
        // Items and adjustments belong to the row before only by their link. Of the other rows
        // just automatic promotions do, and only while marking.
        return (IsItem(row) || AdjustmentRows(row)) ? IsLinked(row) : Marks && IsAutomatic(row);
    }

    static bool IsItem(const TrackRow& row) { return ItemRows(row) || Is(row, RowType::OpenCombo); }
    bool IsLinked(const TrackRow& row) const {
        // A touched part of a menu is linked to nothing, so it can be marked without the other
        // parts.
        return row.Attached && row.LinkGroup == Touched.LinkGroup && Touched.MenuPosition == 0;
    }

    const TrackRecord& Bill;
    const TrackRow& Touched;
    const bool Whole, Marks;
};

void RememberPart(TrackRecord& bill, int row) {
    const TrackRow& touched = bill.Row[row];
    bill.ChosenPosition = touched.MenuPosition;
    if (touched.MenuPosition == 0) {
        // Of a pair: how far behind it the touched dish stands.
        const int dish = FindRowBack(bill, LineRows, row), whole = dish < 0 ? dish : Track_PricedRow(bill, dish);
        // With the pair in row 4 and the dish in row 6 this is 2. It stays 0 when the pair itself
        // was touched.
        if (whole >= 0 && PairRows(bill.Row[whole])) bill.ChosenPosition = static_cast<uint8_t>(dish - whole);
        return;
    }
    // Written for parts only; after another touch these three keep what they held.
    bill.ChosenLink = touched.LinkGroup;
    bill.ChosenCourse = touched.Course;
    bill.ChosenParts = touched.Parts;
}

} // namespace

// Returns by how much the number of marked fresh rows changed, negative when marks were taken
// away. Without toggle the touched unit replaces the other marks, and touching a marked row just
// clears them all, which gives 0.
int Track_MarkRow(TrackRecord& bill, int visibleRow, bool toggle, MarkUnit unit) {
    const int row = visibleRow + bill.ViewTop;
    if (row < 0 || row >= bill.RowCount) return 0;
    // Has to be read before the marks are cleared below.
    const bool marks = !bill.Row[row].Marked;
    if (!toggle) Track_ClearMarks(bill);
    if (!toggle && !marks) return 0;

    int fresh = 0;
    for (const int other : TouchedUnit(bill, row, unit, marks).Rows) {
        // Rows that are as wanted already are passed over, or they would be counted again.
        if (bill.Row[other].Marked == marks) continue;
        Track_Mark(bill, other, marks);
        fresh += bill.Row[other].Fresh;
    }
    if (marks) RememberPart(bill, row);
    return marks ? fresh : -fresh;
}

void Track_MarkDishOfPair(TrackRecord& bill) {
    const int pair = Track_FirstMarkedRow(bill);
    // Position 0 means that no single dish was touched; the pair then stays marked as a whole.
    if (pair < 0 || !PairRows(bill.Row[pair]) || bill.ChosenPosition == 0) return;
    Track_ClearMarks(bill);
    Track_Mark(bill, pair + bill.ChosenPosition, true);
}

int Track_MarkSeat(TrackRecord& bill, uint8_t seat) {
    int result = 0;
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        const bool isWanted = Row_SeatOfPayer(bill, i) == seat;
        // Marked rows of other seats lose their mark, whatever their type, but only lines gain
        // one; their attached rows come along in Track_MarkRow.
        const bool changes = row.Marked ? !isWanted : LineRows(row) && isWanted;
        // Track_MarkRow adds ViewTop again, so a negative number is fine here: with ViewTop 10,
        // row 3 is passed as -7.
        if (changes) result = Track_MarkRow(bill, i - bill.ViewTop, true, MarkUnit::Menu);
    }
    return result;
}

bool Track_RowInGroupCategory(const TrackRow& row, uint8_t category) {
    CGroupCursor group;
    return LineRows(row) && group.Read(Row_Group(row)) && group.Record.Category == category;
}

// In place of an amount it holds the level of its menu that is still to be chosen.
Stringx Row_OpenCourse(const TrackRow& row) {
    CPluCursor level;
    level.Read(static_cast<uint16_t>(row.Amount));
    return Stringx("|t |t", {Word("?-On Hold"), level.Name});
}

// Stops at the first row that is in the way and names it in item, which stays empty when all rows
// pass.
PriceCheck Track_CheckPricesBeforeStore(const TrackRecord& bill, Stringx& item) {
    item.Clear();
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::OpenCombo)) {
            item = Row_OpenCourse(row);
            return PriceCheck::OpenCombo;
        }
        // An amount of 0 alone is no obstacle; the row must also be one that lacks a price.
        if (row.Amount != 0 || !Row_LacksPrice(row)) continue;
        CPluCursor plu;
        plu.Read(row.Item);
        item = plu.Name;
        return PriceCheck::NoPrice;
    }
    return PriceCheck::Passed;
}

bool Track_RepeatLastItem(TrackRecord& bill, RegEntry& entry) {
    constexpr RowTypes ends{RowType::Subtotal, RowType::Covers, RowType::ComboMenu};
    const int last = FindRowBack(bill, ItemRows + ends, Track_LastSold(bill)); // a regular's discount stands behind it
    if (last < 0) return false;
    // Nothing is repeated across a subtotal, covers or a combo menu, yet this isn't a failure.
    if (ends(bill.Row[last])) return true;
    const int row = Track_PricedRow(bill, last); // of a set menu with all its dishes

    // A typed number is the new quantity, not an addition. Without one, 2 becomes 3.
    const uint32_t quantity = entry.Number ? entry.Number : bill.Row[row].Quantity + 1;
    entry.Number = 0;
    if (quantity >= MostQuantity) return false;
    Track_ClearMarks(bill);
    Track_MarkRow(bill, row - bill.ViewTop, false, MarkUnit::Line);
    entry.PlainEcho = 1;
    entry.Quantity = static_cast<uint16_t>(quantity);
    entry.DigitsTyped = entry.PointLast = entry.PriceLast = entry.Idle = 0;
    // The row is only marked and the entry filled in, as if the quantity had been typed; the
    // change itself is up to whoever finishes the marked rows.
    entry.QuantityTaken = 1;
    return true;
}

bool Track_OnlyExcludedPayments(const TrackRecord& bill) {
    if (IsTableBill(bill)) return false;
    // A row that is no payment makes this false, and so does a card payment. A bill without rows
    // passes.
    return std::ranges::all_of(Rows(bill), [](const TrackRow& row) {
        CPaymentCursor payment;
        const bool isPayment = Is(row, RowType::Payment) && !Payment_IsCard(row);
        return isPayment && payment.Read(row.Item) && payment.Record.Gift;
    });
}

bool Customer_CheckSpendingLimit(uint16_t number, int32_t amount) {
    CCustomerCursor customer;
    // A limit of 0 means none, and an unknown customer isn't held up.
    if (!customer.Read(number) || customer.Record.MaxDebit == 0) return true;
    const int32_t balance = CustomerAccount_Balance(number).value_or(0); // without an account he owes nothing yet
    // Debt is a negative balance: with a limit of 5000 and a balance of -2000, an amount of 3000
    // still passes and 3001 doesn't. In 64 bits the subtraction can't overflow.
    if (customer.Record.MaxDebit >= int64_t{amount} - balance) return true;
    Tell(SaleSays::LimitExceeded);
    // The message comes either way; the tick box decides whether it is a refusal or just a
    // warning.
    return !customer.Record.TickBox22;
}

void Track_EnterEmployeeName(TrackRecord& bill) {
    constexpr int most = 40;
    // A name that is there already is kept, and nothing is asked.
    if (bill.EmployeeName[0]) return;
    const auto typed = AskText(Word("Employee").CStr(), {}, most);
    if (!typed) return;
    Stringx name, info;
    // What is typed before the comma is the name, what follows it the info.
    typed->SplitAt(',', name, info);
    // One byte less than the buffer holds, which leaves room for the closing zero.
    name.CopyToBuffer(bill.EmployeeName, sizeof(bill.EmployeeName) - 1, '\0');
    info.CopyToBuffer(bill.EmployeeInfo, sizeof(bill.EmployeeInfo) - 1, '\0');
}
