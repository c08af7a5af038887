/*
 * Shortens a bill by writing its rows anew. One path folds the amounts of attached rows into the
 * line before them and drops the leftovers; the other two add the lines up by item group and put
 * one or more Department rows in their place. Both of these walk the rows once in bill order and
 * book an amount that follows a line to that line's group. Before a subtotal with adjustments they
 * write out what was added up so far, so that the adjustments still stand below the amounts they
 * were made on. The fiscal path also tracks unit prices, and balances the rows with what was paid.
 */
#include "sale/bill/ConsolidateByGroup.h"

#include "core/Money.h"
#include "data/bill/Rows.h"
#include "data/items/ItemGroup.h"

#include <map>

namespace {

constexpr RowTypes Grouped = LineRows - RowTypes{RowType::DayMenu}; // a day menu has no group
constexpr RowTypes OnSubtotal = AdjustmentRows + RowTypes{RowType::Promotion};

// The quantity must fit into 16 bits, since the cast keeps no more than those.
TrackRow GroupRow(uint16_t group, int64_t quantity, int64_t amount) {
    TrackRow row{};
    row.Type = RowType::Department;
    row.Item = group;
    row.Quantity = static_cast<uint16_t>(quantity);
    row.Amount = RowAmount(amount);
    return row;
}

// The item group of each row; parts of a menu count with the menu.
class Groups {
public:
    // A row that is a group sum already keeps its group, so a bill can be consolidated again.
    uint16_t Of(const TrackRow& row) {
        if (Is(row, RowType::Department)) return row.Item;
        // The menu must stand before its parts: a link whose ComboMenu row has not come by yet
        // gives group 0.
        if (IsPart(row)) return OfMenu[row.LinkGroup];
        const uint16_t group = Item_Group(row.Item);
        if (Is(row, RowType::ComboMenu)) OfMenu[row.LinkGroup] = group;
        return group;
    }
    static bool IsPart(const TrackRow& row) { return Is(row, RowType::Item) && row.LinkGroup != 0; }

private:
    std::array<uint16_t, 256> OfMenu{};
};

struct GroupSum {
    uint16_t Group;
    int64_t Quantity = 0, Amount = 0;
};

// Sums by group up to a subtotal on which something is given or charged.
class GroupSums {
public:
    // Groups stay in the order in which they first came up. The reference holds only until the
    // next call, which may move the vector.
    GroupSum& At(uint16_t group) {
        const auto sum = std::ranges::find(Sums, group, &GroupSum::Group);
        return sum != Sums.end() ? *sum : Sums.emplace_back(GroupSum{group});
    }
    void MoveTo(std::vector<TrackRow>& rows) {
        for (const GroupSum& sum : Sums) rows.push_back(GroupRow(sum.Group, sum.Quantity, sum.Amount));
        Sums.clear();
    }

private:
    std::vector<GroupSum> Sums;
};

// Prices of the fiscal receipt: quantity times price must give the amount.
class PricedSums {
public:
    // A part brings its amount but no quantity, so one menu with three dishes counts as 1. The
    // line itself gets at least quantity 1, because Change divides by it.
    void Sell(uint16_t group, const TrackRow& row, bool isPart) {
        Groups[group].Quantity += isPart ? 0 : row.Quantity;
        Groups[group].Amount += row.Amount;
        Lines.push_back({group, std::max<int32_t>(row.Quantity, 1), UnitAmount(row)});
    }
    // Applies to the line sold last; without one it is dropped. The division cuts off: 10 off 3
    // pieces at 100 makes the group 290 but the price 97, and 3 times 97 is 291. Balance later
    // takes off the 1.
    void Change(int32_t amount) {
        if (Lines.empty()) return;
        Line& last = Lines.back();
        Groups[last.Group].Amount += amount;
        last.Price += amount / last.Quantity;
    }
    void MoveTo(std::vector<TrackRow>& rows, bool secondTotal) {
        const size_t first = rows.size();
        for (const auto& [group, sum] : Groups) {
            // One row is enough when the amount divides evenly. Otherwise there is a row for each
            // price: 2 at 300 and 1 at 400 are 1000 for 3 pieces, which leaves 1, so rows of 600
            // and 400 are written.
            if (sum.Quantity && sum.Amount % sum.Quantity == 0) {
                rows.push_back(GroupRow(group, sum.Quantity, sum.Amount));
                continue;
            }
            std::map<int64_t, int64_t> quantities; // by price
            for (const Line& line : Lines) {
                if (line.Group == group) quantities[line.Price] += line.Quantity;
            }
            for (const auto& [price, quantity] : quantities)
                rows.push_back(GroupRow(group, quantity, quantity * price));
        }
        // Starts at first, so that rows written by earlier calls keep their own mark.
        for (size_t i = first; i < rows.size(); ++i) rows[i].SecondTotal = secondTotal;
        Groups.clear();
        Lines.clear();
    }

private:
    struct Sum {
        int64_t Quantity = 0, Amount = 0;
    };
    struct Line {
        uint16_t Group;
        int32_t Quantity;
        int64_t Price;
    };
    std::map<uint16_t, Sum> Groups;
    std::vector<Line> Lines;
};

// A subtotal is printed with all that applies to it, and left out when nothing does. Gives the rows of both.
template<class P> std::span<const TrackRow> WithAdjustments(const TrackRecord& bill, int subtotal, P applies) {
    // EndOfRun stops right behind the subtotal when nothing applies, and the span is then empty.
    // It points into the bill: copy from it before SetRows replaces the rows.
    const int end = EndOfRun(bill, subtotal, applies);
    return Rows(bill).subspan(subtotal, end == subtotal + 1 ? 0 : end - subtotal);
}

// The receipt must come to what was paid, whatever was lost by rounding the prices.
void Balance(std::vector<TrackRow>& rows, int64_t paid) {
    int64_t total = 0;
    for (const TrackRow& row : rows) {
        // Subtotals repeat what is counted already, and the second total is not part of what was
        // paid.
        if (Is(row, RowType::Subtotal) || row.SecondTotal) continue;
        total += (DiscountRows + RowTypes{RowType::Promotion})(row) ? -int64_t{row.Amount} : int64_t{row.Amount};
    }
    if (total == paid) return;
    TrackRow subtotal{};
    subtotal.Type = RowType::Subtotal;
    subtotal.Quantity = 1;
    subtotal.Amount = RowAmount(total);
    TrackRow rest = subtotal;
    // With rows of 999 and 1000 paid, a subtotal of 999 and a surcharge of 1 are added; with 1001,
    // a discount of 1.
    rest.Type = total > paid ? RowType::FixedDiscount : RowType::FixedSurcharge;
    rest.Item = BillItem::PercentDiscount;
    rest.Amount = RowAmount(std::abs(total - paid));
    rows.insert(rows.end(), {subtotal, rest});
}

} // namespace

void Track_CompactRows(TrackRecord& bill) {
    constexpr RowTypes kept = LineRows + OnSubtotal + RowTypes{RowType::Subtotal, RowType::Payment, RowType::Covers};
    // Adjustments are not folded in: they stay as rows of their own and would count twice.
    constexpr RowTypes added = AddingRows - AdjustmentRows, removed = SubtractingRows - AdjustmentRows;
    TrackRow* item = nullptr;
    for (TrackRow& row : Rows(bill)) {
        if (LineRows(row)) item = &row;
        if (item && added(row)) item->Amount = RowAmount(int64_t{item->Amount} + row.Amount);
        if (item && removed(row)) item->Amount = RowAmount(int64_t{item->Amount} - row.Amount);
    }
    // Only after the loop, which still needs the amounts of the rows that go.
    DropRows(bill, [&](const TrackRow& row) { return !kept(row); });
}

void Track_ConsolidateByGroup(TrackRecord& bill) {
    constexpr RowTypes copied{RowType::Payment, RowType::Covers, RowType::Promotion, RowType::DayMenu};
    Groups groups;
    GroupSums sums;
    std::vector<TrackRow> rows;
    uint16_t group = 0;
    bool secondTotal = true; // nothing to add to yet
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        if (Grouped(row)) {
            group = groups.Of(row);
            // Holds for the attached rows behind the line too: nothing of a second total is added
            // to the amounts, though its quantity is. A Department row always counts.
            secondTotal = row.SecondTotal && !Is(row, RowType::Department);
            sums.At(group).Quantity += Groups::IsPart(row) ? 0 : row.Quantity;
        }
        if (!secondTotal && (Grouped + AddingRows)(row)) sums.At(group).Amount += row.Amount;
        if (!secondTotal && SubtractingRows(row)) sums.At(group).Amount -= row.Amount;
        if (copied(row)) rows.push_back(row);
        // A subtotal without adjustments vanishes, and the sums run on across it.
        if (!Is(row, RowType::Subtotal)) continue;
        if (const auto run = WithAdjustments(bill, i, OnSubtotal); !run.empty()) {
            sums.MoveTo(rows);
            rows.insert(rows.end(), run.begin(), run.end());
            // The run starts with the subtotal itself. If it has 3 rows from 5 on, i becomes 7 and
            // the loop goes on at 8, so the copied adjustments are not added to a group as well.
            i += static_cast<int>(run.size()) - 1;
        }
    }
    sums.MoveTo(rows);
    SetRows(bill, rows);
}

void Track_ConsolidateByGroupFiscal(TrackRecord& bill) {
    const auto onPart = [](const TrackRow& row) {
        // A promotion above BillItem::First does not belong to the run; the loop meets it as a row
        // by itself.
        return AdjustmentRows(row) || (Is(row, RowType::Promotion) && row.Item <= BillItem::First);
    };
    Groups groups;
    PricedSums sums[2]; // of the bill, and of its second total
    std::vector<TrackRow> rows, payments;
    bool second = false;
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        if (Grouped(row)) {
            second = row.SecondTotal;
            sums[second].Sell(groups.Of(row), row, Groups::IsPart(row));
        }
        if (AddingRows(row)) sums[second].Change(row.Amount);
        if (SubtractingRows(row)) sums[second].Change(-row.Amount);
        if (RowTypes{RowType::Covers, RowType::DayMenu}(row)) rows.push_back(row);
        if (Is(row, RowType::Payment)) payments.push_back(row);
        if (!Is(row, RowType::Subtotal)) continue;
        if (const auto run = WithAdjustments(bill, i, onPart); !run.empty()) {
            // Only the first sums are written here. Those of the second total wait for the end,
            // whatever subtotals come between.
            sums[0].MoveTo(rows, false);
            rows.insert(rows.end(), run.begin(), run.end());
            i += static_cast<int>(run.size()) - 1;
        }
    }
    sums[0].MoveTo(rows, false);
    sums[1].MoveTo(rows, true);
    Balance(rows, int64_t{bill.PaidTotal} - bill.Change);
    // Behind Balance, which would otherwise add the payments to the total of the goods.
    rows.insert(rows.end(), payments.begin(), payments.end());
    SetRows(bill, rows);
}
