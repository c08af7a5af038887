#include "bill/ConsolidateByGroup.h"

#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/Rows.h"
#include "data/items/ItemGroup.h"
#include "data/system/SetupRecord.h"

#include <map>

namespace {

constexpr RowTypes Grouped = LineRows - RowTypes{RowType::DayMenu}; // a day menu has no group
constexpr RowTypes OnSubtotal = AdjustmentRows + RowTypes{RowType::Promotion};

// What is printed as one row: its tax must be that of all that is in it.
struct GroupKey {
    uint16_t Group;
    uint8_t VatCode;
    auto operator<=>(const GroupKey&) const = default;
};

// Parts of a menu that are taxed in another way than the menu have no quantity of their own.
TrackRow GroupRow(GroupKey key, int64_t quantity, int64_t amount) {
    TrackRow row{};
    row.Type = RowType::Department;
    row.Item = key.Group;
    row.VatCode = key.VatCode;
    row.Quantity = static_cast<uint16_t>(std::max<int64_t>(quantity, 1));
    row.Amount = RowAmount(amount);
    return row;
}

// The item group of each row; parts of a menu count with the menu.
class Groups {
public:
    GroupKey KeyOf(const TrackRow& row) { return {Of(row), row.VatCode}; }
    static bool IsPart(const TrackRow& row) { return Is(row, RowType::Item) && row.LinkGroup != 0; }

private:
    uint16_t Of(const TrackRow& row) {
        if (Is(row, RowType::Department)) return row.Item;
        if (IsPart(row)) return OfMenu[row.LinkGroup];
        const uint16_t group = Item_Group(row.Item);
        if (Is(row, RowType::ComboMenu)) OfMenu[row.LinkGroup] = group;
        return group;
    }

    std::array<uint16_t, 256> OfMenu{};
};

struct GroupSum {
    GroupKey Key;
    int64_t Quantity = 0, Amount = 0;
};

// Sums by group up to a subtotal on which something is given or charged.
class GroupSums {
public:
    GroupSum& At(GroupKey key) {
        const auto sum = std::ranges::find(Sums, key, &GroupSum::Key);
        return sum != Sums.end() ? *sum : Sums.emplace_back(GroupSum{key});
    }
    void MoveTo(std::vector<TrackRow>& rows) {
        for (const GroupSum& sum : Sums) {
            if (sum.Quantity || sum.Amount) rows.push_back(GroupRow(sum.Key, sum.Quantity, sum.Amount));
            IsBelowZero |= sum.Amount < 0;
        }
        Sums.clear();
    }

    bool IsBelowZero = false; // one of them: no row can say that

private:
    std::vector<GroupSum> Sums;
};

// Prices of the fiscal receipt: quantity times price must give the amount.
class PricedSums {
public:
    void Sell(GroupKey key, const TrackRow& row, bool isPart) {
        Groups[key].Quantity += isPart ? 0 : row.Quantity;
        Groups[key].Amount += row.Amount;
        Lines.push_back({key, std::max<int32_t>(row.Quantity, 1), UnitAmount(row)});
    }
    void Change(int32_t amount) {
        if (Lines.empty()) return;
        Line& last = Lines.back();
        Groups[last.Key].Amount += amount;
        last.Price += amount / last.Quantity;
    }
    void MoveTo(std::vector<TrackRow>& rows, bool secondTotal) {
        const size_t first = rows.size();
        for (const auto& [key, sum] : Groups) {
            if (sum.Quantity == 0 && sum.Amount == 0) continue;
            if (sum.Quantity && sum.Amount % sum.Quantity == 0) {
                rows.push_back(GroupRow(key, sum.Quantity, sum.Amount));
                continue;
            }
            std::map<int64_t, int64_t> quantities; // by price
            for (const Line& line : Lines) {
                if (line.Key == key) quantities[line.Price] += line.Quantity;
            }
            for (const auto& [price, quantity] : quantities) rows.push_back(GroupRow(key, quantity, quantity * price));
        }
        for (size_t i = first; i < rows.size(); ++i) rows[i].SecondTotal = secondTotal;
        Groups.clear();
        Lines.clear();
    }

private:
    struct Sum {
        int64_t Quantity = 0, Amount = 0;
    };
    struct Line {
        GroupKey Key;
        int32_t Quantity;
        int64_t Price;
    };
    std::map<GroupKey, Sum> Groups;
    std::vector<Line> Lines;
};

// A subtotal is printed with all that applies to it, and left out when nothing does. Gives the rows of both.
template<class P> std::span<const TrackRow> WithAdjustments(const TrackRecord& bill, int subtotal, P applies) {
    const int end = EndOfRun(bill, subtotal, applies);
    return Rows(bill).subspan(subtotal, end == subtotal + 1 ? 0 : end - subtotal);
}

// The receipt must come to what was due, whatever was lost by rounding the prices.
void Balance(std::vector<TrackRow>& rows, int64_t due) {
    int64_t total = 0;
    for (const TrackRow& row : rows) {
        if (Is(row, RowType::Subtotal) || row.SecondTotal) continue;
        total += (DiscountRows + RowTypes{RowType::Promotion})(row) ? -int64_t{row.Amount} : int64_t{row.Amount};
    }
    if (total == due) return;
    TrackRow subtotal{};
    subtotal.Type = RowType::Subtotal;
    subtotal.Quantity = 1;
    subtotal.Amount = RowAmount(total);
    TrackRow rest = subtotal;
    rest.Type = total > due ? RowType::FixedDiscount : RowType::FixedSurcharge;
    rest.Item = BillItem::PercentDiscount;
    rest.Amount = RowAmount(std::abs(total - due));
    rows.insert(rows.end(), {subtotal, rest});
}

} // namespace

void Track_CompactRows(TrackRecord& bill) {
    constexpr RowTypes kept = LineRows + OnSubtotal + RowTypes{RowType::Subtotal, RowType::Payment, RowType::Covers};
    constexpr RowTypes added = AddingRows - AdjustmentRows, removed = SubtractingRows - AdjustmentRows;
    TrackRow* item = nullptr;
    for (TrackRow& row : Rows(bill)) {
        if (LineRows(row)) item = &row;
        if (item && added(row)) item->Amount = RowAmount(int64_t{item->Amount} + row.Amount);
        if (item && removed(row)) item->Amount = RowAmount(int64_t{item->Amount} - row.Amount);
    }
    DropRows(bill, [&](const TrackRow& row) { return !kept(row); });

    TrackRecord again = bill;
    Track_Recompute(again);
    if (again.RunningTotal == bill.RunningTotal) return;
    for (TrackRow& row : Rows(bill)) { // percentages of prices that others have been added to: they stay as agreed
        if (Is(row, RowType::PercentDiscount)) row.Type = RowType::FixedDiscount;
        if (Is(row, RowType::PercentSurcharge)) row.Type = RowType::FixedSurcharge;
    }
}

void Track_ConsolidateByGroup(TrackRecord& bill) {
    constexpr RowTypes copied{RowType::Payment, RowType::Covers, RowType::Promotion, RowType::DayMenu};
    Groups groups;
    GroupSums sums;
    std::vector<TrackRow> rows;
    GroupKey group{};
    bool secondTotal = true; // nothing to add to yet
    bool isListed = true;    // the line before stands as a row of its own, and so does what changes it
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        if (LineRows(row)) isListed = !Grouped(row);
        if (Grouped(row)) {
            group = groups.KeyOf(row);
            secondTotal = row.SecondTotal;
            sums.At(group).Quantity += Groups::IsPart(row) ? 0 : row.Quantity;
        }
        const bool isSummed = !isListed && !secondTotal;
        if (isSummed && (Grouped + AddingRows)(row)) sums.At(group).Amount += row.Amount;
        if (isSummed && SubtractingRows(row)) sums.At(group).Amount -= row.Amount;
        if (copied(row) || (isListed && (AddingRows + SubtractingRows)(row))) rows.push_back(row);
        if (!Is(row, RowType::Subtotal)) continue;
        if (const auto run = WithAdjustments(bill, i, OnSubtotal); !run.empty()) {
            sums.MoveTo(rows);
            rows.insert(rows.end(), run.begin(), run.end());
            i += static_cast<int>(run.size()) - 1;
        }
    }
    sums.MoveTo(rows);
    if (!sums.IsBelowZero) SetRows(bill, rows);
}

void Track_ConsolidateByGroupFiscal(TrackRecord& bill) {
    const auto onPart = [](const TrackRow& row) {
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
            sums[second].Sell(groups.KeyOf(row), row, Groups::IsPart(row));
        }
        if (AddingRows(row)) sums[second].Change(row.Amount);
        if (SubtractingRows(row)) sums[second].Change(-row.Amount);
        if (RowTypes{RowType::Covers, RowType::DayMenu}(row)) rows.push_back(row);
        if (Is(row, RowType::Payment)) payments.push_back(row);
        if (!Is(row, RowType::Subtotal)) continue;
        if (const auto run = WithAdjustments(bill, i, onPart); !run.empty()) {
            sums[0].MoveTo(rows, false);
            rows.insert(rows.end(), run.begin(), run.end());
            i += static_cast<int>(run.size()) - 1;
        }
    }
    sums[0].MoveTo(rows, false);
    sums[1].MoveTo(rows, true);
    int64_t due = bill.RunningTotal; // neither a tip nor what is given back as a slip was sold
    if (Setup().TaxExcluded)         // the VAT has lines of its own
        for (const int32_t vat : bill.VatAmount) due -= vat;
    Balance(rows, due);
    rows.insert(rows.end(), payments.begin(), payments.end());
    SetRows(bill, rows);
}
